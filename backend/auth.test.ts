/*
 * Exercises sign-up, sign-in, password changes, sessions and tokens through real clients against a
 * running test backend. Most tests share the one backend in `school`, and their order matters: the
 * first test signs up the `login` account that later ones sign in with, and the password change
 * makes `login` useless from then on. The rate-limit tests and the README test start backends of
 * their own, because the former use up the counters and the latter needs empty tables. Where the
 * client would hide details, requests are built by hand and sent straight to the backend.
 */
import { createHmac } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { format } from 'node:util';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { readSettings } from '../src/core/settings.ts';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';
import { keepInitialPassword } from './auth.ts';

let school: TestBackend;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into akun (username, id_sekolah, role) values ('budi', 'A', 'guru'), ('tu', 'A', 'admin_tu'), ('demo', 'DEMO_99', 'guru');`);
});
afterAll(() => school.close());

/**
 * Created by the first test below and used until the password change. Tests that need another
 * address spread this object and override `email`.
 */
const login = { email: 'sari@akun.internal', password: 'rahasia1' };

describe('a login', () => {
  // The metadata asks for the highest role and for school A. Sign-up stores it as a mere profile,
  // so the new login still sees no row of `akun`.
  it('is made by sign-up, works at once and opens nothing by its metadata', async () => {
    const visitor = school.anonymous();
    const { data, error } = await visitor.auth.signUp({
      ...login,
      options: { data: { username: 'sari', role: 'super_admin', id_sekolah: 'A' } },
    });
    expect(error).toBeNull();
    expect(data.user?.id).toMatch(/^[0-9a-f-]{36}$/);

    // A fresh client holds no session from the sign-up, so this proves that the stored password
    // works.
    const client = school.anonymous();
    expect((await client.auth.signInWithPassword(login)).error).toBeNull();
    expect((await client.from('akun').select('username')).data).toEqual([]);
  });

  // The cases stop at different depths. `SARI@` is lower-cased and meets the existing row, five
  // characters are one short of the minimum, and `sari` fails the address pattern. The null byte
  // passes that pattern and is refused only by the database, whose error is then turned into a
  // 400.
  it.each([
    [
      'a taken e-mail',
      { ...login, email: 'SARI@akun.internal' },
      'user_already_exists',
      422,
      /already registered/,
    ],
    [
      'a short password',
      { email: 'x@akun.internal', password: '12345' },
      'weak_password',
      422,
      /6 characters/,
    ],
    [
      'no e-mail address',
      { email: 'sari', password: 'rahasia1' },
      'validation_failed',
      400,
      /invalid format/,
    ],
    [
      'details nested without end',
      { ...login, options: { data: { a: JSON.parse(`${'['.repeat(999)}${']'.repeat(999)}`) } } },
      'bad_json',
      400,
      /JSON/,
    ],
    [
      'a profile of more than a few KB',
      { ...login, email: 'x@akun.internal', options: { data: { a: 'x'.repeat(4000) } } },
      'validation_failed',
      422,
      /too large/,
    ],
    ['a null byte', { email: 'x\0@akun.internal', password: 'rahasia1' }, 'validation_failed', 400, /./],
  ])('is refused for %s', async (_, credentials, code, status, message) => {
    const { error } = await school.anonymous().auth.signUp(credentials);
    expect(error).toMatchObject({ code, status, message: expect.stringMatching(message) });
  });

  it('keeps a small profile, also when it grows drop by drop', async () => {
    const client = school.anonymous();
    await client.auth.signInWithPassword(login);
    // Either field fits alone, but the update merges the second into the first. The stored profile
    // would then exceed 6000 characters, so the limit has to hold for the whole and not for one
    // request.
    const drops = ['b', 'c'].map(key => ({ [key]: 'x'.repeat(3000) }));
    expect((await client.auth.updateUser({ data: drops[0] })).error).toBeNull();
    expect((await client.auth.updateUser({ data: drops[1] })).error?.status).toBe(422);
  });

  it('leaves no password in the log when the database fails', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // Sign-up writes this column, so the insert now fails with 42703, undefined column. No refusal
    // is prepared for that code, which sends it down the path that logs and answers 500.
    await school.db.pg.exec('alter table auth.users rename column last_sign_in_at to gone');
    const { error } = await school.anonymous().auth.signUp({ ...login, email: 'x@akun.internal' });
    // The name is put back before anything is asserted, so a failed expectation can't leave the
    // table broken for the tests that follow.
    await school.db.pg.exec('alter table auth.users rename column gone to last_sign_in_at');
    expect(error?.status).toBe(500);
    // Finding the code shows that the failure was logged at all; without it, the missing password
    // would prove nothing.
    expect(format(log.mock.calls)).toContain('42703');
    expect(format(log.mock.calls)).not.toContain(login.password);
    log.mockRestore();
  });

  // A wrong password and an unknown address must get the same code and message, so the answer
  // doesn't tell which addresses have an account. The SQL text reaches the query as plain
  // parameters and simply matches no row.
  it.each([
    ['wrong password', { ...login, password: 'rahasia2' }],
    ['unknown e-mail', { ...login, email: 'siapa@akun.internal' }],
    ['SQL in both', { email: "' or 1=1 --", password: "' or 1=1 --" }],
  ])('stays closed for a %s', async (_, credentials) => {
    const { data, error } = await school.anonymous().auth.signInWithPassword(credentials);
    expect(data.session).toBeNull();
    expect(error).toMatchObject({ code: 'invalid_credentials', message: 'Invalid login credentials' });
  });

  it('takes a new password, which signs out the other devices', async () => {
    const [phone, desktop] = [school.anonymous(), school.anonymous()];
    await phone.auth.signInWithPassword(login);
    await desktop.auth.signInWithPassword(login);
    // Refused before any session is touched, so the desktop is still signed in at this point.
    expect((await phone.auth.updateUser({ password: login.password })).error?.code).toBe('same_password');
    expect((await phone.auth.updateUser({ password: 'rahasia-baru' })).error).toBeNull();
    // The change deletes the refresh tokens of the user's other sessions and spares the one that
    // asked. The desktop's token is therefore not found, rather than already used.
    expect((await phone.auth.refreshSession()).error).toBeNull();
    expect((await desktop.auth.refreshSession()).error?.code).toBe('refresh_token_not_found');
    expect((await school.anonymous().auth.signInWithPassword(login)).error?.code).toBe('invalid_credentials');
  });
});

describe('too many from one address are refused:', () => {
  const FULL = 'over_request_rate_limit';
  let crowd: TestBackend;
  // The counters belong to one backend, so filling them here leaves the sign-ins and sign-ups of
  // `school` alone.
  beforeAll(async () => {
    crowd = await startTestBackend();
    // These two count as sign-ups as well, which matters for the sum in the last test of this
    // group.
    for (const email of ['ani@akun.internal', 'beni@akun.internal'])
      await crowd.anonymous().auth.signUp({ ...login, email });
  });
  afterAll(() => crowd.close());

  it('guesses at one name, even with the right password at last', async () => {
    const signIn = async (name: string, password: string) =>
      (await crowd.anonymous().auth.signInWithPassword({ email: `${name}@akun.internal`, password })).error
        ?.code;
    // All twelve are sent at once. Check and count happen in one turn of the queue, so the
    // eleventh already sees ten failures; if they were separate, parallel guesses could all pass
    // the check before the first was counted.
    const guesses = await Promise.all(Array.from({ length: 12 }, (_, n) => signIn('ani', `tebakan${n}`)));
    expect(guesses).toEqual([...Array(10).fill('invalid_credentials'), FULL, FULL]);
    // The limit is checked before the password, so even the right one is refused now.
    expect(await signIn('ani', login.password)).toBe(FULL);
    // The name is part of the counter's key. `beni` has no failures, and the ten from this address
    // are far below the 100 allowed for all names together.
    expect(await signIn('beni', login.password)).toBeUndefined();
  });

  it('sign-ups, and those that come at once let other requests between them', async () => {
    let done = 0;
    const signUps = Array.from({ length: 60 }, async (_, n) => {
      const { error } = await crowd.anonymous().auth.signUp({ ...login, email: `baru${n}@akun.internal` });
      if (!error) done += 1;
      return error?.code;
    });
    // Gives the sign-ups time to arrive and queue up before the other request is sent.
    await new Promise(resolve => setTimeout(resolve, 50));
    await crowd.anonymous().rpc('sekolah_publik', { p_id_sekolah: 'A' });
    // 48 of the 60 will succeed in the end. Fewer than 20 being done when the call returns shows
    // that it got in between and did not wait for the whole queue.
    expect(done).toBeLessThan(20);
    // Two sign-ups in `beforeAll` and 60 here make 62, and 50 are allowed, so 12 are refused.
    expect((await Promise.all(signUps)).filter(code => code === FULL)).toHaveLength(12);
  });
});

// The route asks the database for permission as the caller before it changes anything, and the
// database's own message is passed on to the client.
it('the demo keeps its password', async () => {
  const { error } = await (await school.as('demo')).auth.updateUser({ password: 'milikku' });
  expect(error?.message).toBe('Perubahan data dinonaktifkan pada Mode Sandbox.');
});

it('the first password of new logins is told to those who make them, and stands in no file of the page', async () => {
  // Without a given password one is made up: `masuk-` and four random bytes as eight hex digits.
  await keepInitialPassword(school.db);
  const office = await school.as('tu');
  const made = (await office.rpc('password_awal')).data;
  expect(made).toMatch(/^masuk-\w{8}$/);
  // A repeated call, as at a restart, must not replace the password that has already been handed
  // out.
  await keepInitialPassword(school.db);
  expect((await office.rpc('password_awal')).data).toBe(made);
  // A password given by the operator does replace the stored one.
  await keepInitialPassword(school.db, 'dari-operator');
  expect((await office.rpc('password_awal')).data).toBe('dari-operator');
  // A visitor, a teacher and the demo account all get 42501, insufficient privilege; of the
  // accounts here only the `admin_tu` one may read it.
  for (const client of [school.anonymous(), await school.as('budi'), await school.as('demo')]) {
    expect((await client.rpc('password_awal')).error?.code).toBe('42501');
  }
  // Compares the top-level values of the settings with the exact text.
  expect(Object.values(readSettings({ INITIAL_PASSWORD: 'dari-operator' }))).not.toContain('dari-operator');
});

it("the operator's first account, and a student's, sign in after the README's commands on an empty database", async () => {
  const empty = await startTestBackend();
  const admin = empty.anonymous();
  const credentials = { email: 'admin@akun.internal', password: 'pilihan-operator' };
  expect((await admin.auth.signUp(credentials)).error).toBeNull();
  const readme = readFileSync(`${import.meta.dirname}/../README.md`, 'utf8');
  // Takes the SQL blocks of the README in the order they stand there: the first sets up the
  // operator, the second the students. A block inserted before them would shift both.
  const [first, students] = [...readme.matchAll(/```sql\n(.*?)```/gs)].map(([, commands]) => commands!);
  await empty.db.pg.exec(first!);
  expect((await admin.auth.signInWithPassword(credentials)).error).toBeNull();
  // The school, the semester and the first password expected here come from the README's own
  // commands, so a change of its examples has to be repeated in these lines.
  expect((await admin.from('akun').select('username,id_sekolah')).data).toEqual([
    { username: 'admin', id_sekolah: 'SMA_1' },
  ]);
  expect((await admin.from('config').select('semester')).data).toEqual([{ semester: 'Ganjil' }]);
  expect((await admin.rpc('password_awal')).data).toBe('ganti-dengan-milik-Anda');

  const student = empty.anonymous();
  const own = { email: '1001@akun.internal', password: 'pilihan-siswa' };
  expect((await student.auth.signUp(own)).error).toBeNull();
  // Only 1001 has signed up. The second student shows that the commands cope with one who has no
  // login yet, and that 1001 sees no account but their own.
  await empty.db.pg.exec(
    "insert into siswa (id_sekolah, nis, nama, kelas) values ('SMA_1', '1001', 'Ayu', 'X-1'), ('SMA_1', '1002', 'Bima', 'X-1')",
  );
  await empty.db.pg.exec(students!);
  expect((await student.auth.signInWithPassword(own)).error).toBeNull();
  // `kelas` is text holding a JSON array, hence the quoted brackets.
  expect((await student.from('akun').select('username,role,kelas')).data).toEqual([
    { username: '1001', role: 'siswa', kelas: '["X-1"]' },
  ]);
  await empty.close();
});

describe('a session', () => {
  // Gives the next refresh token, or the error code when there is none. A new client each time
  // keeps stored sessions from interfering.
  const refresh = async (token: string) => {
    const { data, error } = await school.anonymous().auth.refreshSession({ refresh_token: token });
    return data.session?.refresh_token ?? error?.code;
  };

  it('survives an answer lost on the way, and ends when a token comes back after its successor', async () => {
    const client = await school.as('budi');
    const first = (await client.auth.getSession()).data.session!.refresh_token;
    const second = (await refresh(first))!;
    expect(second).not.toBe(first);
    // The successor is computed from the token, so asking again with `first` yields the same
    // `second` as long as that one is unused.
    expect(await refresh(first)).toBe(second);
    const third = (await refresh(second))!;
    // `second` has been spent by now, so the return of `first` counts as reuse and deletes the
    // whole session. That is why even the newest token, `third`, is unknown afterwards.
    expect(await refresh(first)).toBe('refresh_token_already_used');
    expect(await refresh(third)).toBe('refresh_token_not_found');
  });

  it('of one device ends alone', async () => {
    const [phone, desktop] = [await school.as('budi'), await school.as('budi')];
    // Read before the sign-out, since the client drops its session then.
    const token = (await phone.auth.getSession()).data.session!.access_token;
    await phone.auth.signOut({ scope: 'local' });
    expect((await desktop.auth.getUser()).error).toBeNull();
    // The token is still correctly signed and not expired; it is refused because its session has
    // no refresh tokens left.
    expect((await school.anonymous().auth.getUser(token)).error?.name).toBe('AuthSessionMissingError');
  });
});

describe('a token', () => {
  // Sends the header exactly as given, without a client that could replace it or refuse it first.
  const ask = (authorization: string) =>
    school.backend.fetch(
      new Request(`${school.backend.url}/rest/v1/akun?select=username`, {
        headers: { apikey: school.backend.tokens.keys.publishable, authorization },
      }),
    );

  // Builds a JWT by hand: header and claims in base64url, then an HMAC over both. An empty key
  // leaves the signature empty but keeps the final dot, so the token still has three parts.
  const forge = (header: object, claims: object, key: string) => {
    const text = [header, claims]
      .map(part => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    return `${text}.${key && createHmac('sha256', key).update(text).digest('base64url')}`;
  };

  it('that expired, was forged or is unsigned is refused everywhere', async () => {
    const client = await school.as('budi');
    const { access_token: valid, user } = (await client.auth.getSession()).data.session!;
    const claims = { sub: user.id, role: 'authenticated', exp: Math.floor(Date.now() / 1000) + 3600 };
    // With the real signing key, the expired token is wrong in its `exp` alone and must reach the
    // expiry check.
    const { signing } = school.backend.tokens.keys;
    // Shows that the request itself is sound, so the refusals below are due to the tokens.
    expect((await ask(`Bearer ${valid}`)).status).toBe(200);

    // In the fourth case new claims are put between the original header and signature, which then
    // no longer fit them.
    const refused = {
      expired: forge({ alg: 'HS256', typ: 'JWT' }, { ...claims, exp: 1 }, signing),
      'signed with another key': forge({ alg: 'HS256', typ: 'JWT' }, claims, 'guess'),
      unsigned: forge({ alg: 'none', typ: 'JWT' }, claims, ''),
      'with another user': valid.replace(
        /\.[^.]+\./,
        `.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.`,
      ),
      garbage: 'x.y.z',
    };
    for (const [name, token] of Object.entries(refused)) {
      const response = await ask(`Bearer ${token}`);
      // The name is compared along with the answer so that a failure tells which token it was.
      expect([name, response.status, (await response.json()).message]).toEqual([
        name,
        401,
        name === 'expired' ? 'JWT expired' : 'Invalid JWT',
      ]);
      expect((await school.anonymous().auth.getUser(token)).data.user, name).toBeNull();
    }
  });

  it('is worth nothing without the key of the installation', async () => {
    for (const apikey of ['', 'sb_publishable_other']) {
      const response = await school.backend.fetch(
        new Request(`${school.backend.url}/auth/v1/user`, { headers: { apikey } }),
      );
      expect(response.status).toBe(401);
    }
  });
});
