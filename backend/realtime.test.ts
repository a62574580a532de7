/*
 * Tries live updates from end to end: clients join channels, the tests change rows straight in the
 * database and then check who hears of it. One backend with two schools and four accounts serves
 * all the tests, and the permits are cleared before each. listen() returns an array that goes on
 * filling, so a test waits for its length to grow or, where nothing may arrive, lets a fixed time
 * pass.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';

let school: TestBackend;

beforeAll(async () => {
  school = await startTestBackend({ port: 0 });
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into akun (username, id_sekolah, role) values
      ('piket', 'A', 'guru_piket'), ('guru', 'A', 'guru'), ('lain', 'B', 'guru'), ('siswa', 'A', 'siswa')`);
});
afterAll(() => school.close());
beforeEach(() => school.db.pg.exec('delete from izin_siswa'));

interface Change {
  eventType: string;
  new: Record<string, unknown>;
  old: Record<string, unknown>;
}

/** Everything that reaches a listener, once its channel stands. */
async function listen(client: Client, table = 'izin_siswa', filter = 'id_sekolah=eq.A') {
  const changes: Change[] = [];
  const system: { status: string }[] = [];
  // The random name gives each call its own topic, because a second join under the same topic on
  // one connection would replace the first.
  const status = await new Promise<string>(done => {
    client
      .channel(`piket_live_updates_${Math.random()}`)
      .on('postgres_changes', { event: '*', schema: 'public', table, filter }, change =>
        changes.push(change as unknown as Change),
      )
      .on('system', {}, message => system.push(message))
      .subscribe(done);
  });
  expect(status).toBe('SUBSCRIBED');
  // SUBSCRIBED means just that the join was answered; whether changes will come is told by the
  // system message after it.
  await vi.waitFor(() => expect(system).toHaveLength(1));
  return { changes, system: system[0]! };
}

const permit = { id: 'P1', id_sekolah: 'A', tanggal: '2027-01-04', status: 'Diajukan', kelas: 'X-1' };

it('tells the school, with old and new values, and nobody else', async () => {
  const desk = await listen(await school.as('piket'));
  // These filters let school A's rows through, so silence here proves that visibility is checked,
  // and not merely the filter.
  const strangers = [
    await listen(await school.as('lain')),
    await listen(await school.as('lain'), 'izin_siswa', 'id_sekolah=neq.B'),
    await listen(school.anonymous()),
  ];
  const student = await listen(await school.as('siswa'));
  const { pg } = school.db;
  // Columns missing from the JSON arrive as null and bypass their defaults, so both timestamps are
  // given here.
  await pg.query(
    'insert into izin_siswa select * from jsonb_populate_record(null::izin_siswa, $1::jsonb || $2)',
    [permit, { created_at: '2027-01-04T00:05:00Z', updated_at: '2027-01-04T00:05:00Z' }],
  );
  // Each step waits for the one before to arrive: visibility is found by joining to the live
  // table, where a row deleted too early would be missing.
  await vi.waitFor(() => expect(desk.changes).toHaveLength(1));
  await pg.exec("update izin_siswa set status = 'Disetujui'");
  await vi.waitFor(() => expect(desk.changes).toHaveLength(2));
  await pg.exec('delete from izin_siswa');
  await pg.exec(
    "insert into izin_siswa (id, id_sekolah, tanggal, status) values ('P2', 'B', '2027-01-04', 'x')",
  );

  await vi.waitFor(() => expect(desk.changes).toHaveLength(3));
  const [inserted, updated, deleted] = desk.changes;
  expect(inserted).toMatchObject({
    eventType: 'INSERT',
    new: { ...permit, created_at: '2027-01-04T00:05:00+00:00' },
    old: {},
  });
  expect(updated).toMatchObject({
    eventType: 'UPDATE',
    new: { status: 'Disetujui' },
    old: { status: 'Diajukan', id_sekolah: 'A' },
  });
  expect(deleted).toMatchObject({ eventType: 'DELETE', new: {}, old: { id: 'P1' } });
  // The deleted row had a class, X-1, but a deletion carries the primary key alone.
  expect(deleted!.old).not.toHaveProperty('kelas');
  // The last change of the other school has passed by now as well.
  const other = await listen(await school.as('lain'), 'izin_siswa', 'id_sekolah=eq.B');
  await pg.exec('delete from izin_siswa');
  await vi.waitFor(() => expect(other.changes).toHaveLength(1));
  expect(strangers.flatMap(each => each.changes.filter(change => change.old.id !== 'P2'))).toEqual([]);
  // A deleted row has no reader to ask about: within the school its key alone goes round.
  expect(student.changes).toMatchObject([{ eventType: 'DELETE', old: { id: 'P1' } }]);
});

it('stops with the token that it was opened with', async () => {
  const client = await school.as('guru');
  const { changes } = await listen(client);
  // This is no valid token, so the server drops the channel instead of keeping the earlier caller.
  await client.realtime.setAuth('x.y.z');
  await new Promise(done => setTimeout(done, 50));
  await school.db.pg.exec(
    "insert into izin_siswa (id, id_sekolah, tanggal, status) values ('P3', 'A', '2027-01-04', 'x')",
  );
  // Absence cannot be waited for, so the change gets 100 ms in which it could have arrived.
  await new Promise(done => setTimeout(done, 100));
  expect(changes).toEqual([]);
});

it('asks once what visitors may see, and refuses a connection its hundred and first channel', async () => {
  const visitors = Array.from({ length: 3 }, () => school.anonymous());
  for (const visitor of visitors) for (let n = 0; n < 3; n++) await listen(visitor);
  const desk = await listen(await school.as('piket'));
  // The spy starts after the joins, so it counts the calls of this one delivery.
  const asked = vi.spyOn(school.db, 'as');
  await school.db.pg.exec(
    "insert into izin_siswa (id, id_sekolah, tanggal, status) values ('P5', 'A', '2027-01-04', 'x')",
  );
  await vi.waitFor(() => expect(desk.changes).toHaveLength(1));
  // Nine visitor channels match the same change and share one answer; the desk asks under another
  // role.
  expect(asked.mock.calls.filter(([{ role }]) => role === 'anon')).toHaveLength(1);
  asked.mockRestore();

  const join = (client: Client, name: string) =>
    new Promise<string>(done => client.channel(name).subscribe(done));
  // This connection already holds three channels, so 98 more make 101, and exactly one is refused.
  const joined = await Promise.all(Array.from({ length: 98 }, (_, n) => join(visitors[0]!, `c${n}`)));
  expect(joined.filter(status => status !== 'SUBSCRIBED')).toEqual(['CHANNEL_ERROR']);
  // The limit counts per connection: the second visitor, with three channels, may still join.
  expect(await join(visitors[1]!, 'c')).toBe('SUBSCRIBED');
});

// The join itself succeeds for such a table, which is why listen() gets through and the error
// shows in the system message.
it('says so when a table has no live updates', async () => {
  const { system } = await listen(await school.as('guru'), 'nilai');
  expect(system.status).toBe('error');
});

it('stays up whatever comes in', async () => {
  const address = school.backend.url.replace('http', 'ws');
  const refused = new WebSocket(`${address}/realtime/v1/websocket?apikey=guess`);
  await expect(new Promise((_, fail) => refused.on('error', fail))).rejects.toThrow('401');

  const { publishable } = school.backend.tokens.keys;
  // These range from broken JSON to a filter whose toString is no function, which would throw if
  // it were matched as text. None may bring down the server or stop later deliveries.
  for (const message of [
    '{',
    '[]',
    '[null,null,null,"phx_join",null]',
    '["1","1","t","phx_join",{"config":{"postgres_changes":[null,1,{"table":"__proto__"}]}}]',
    '["1","1","t","phx_join",{"config":{"postgres_changes":[{"event":"*","schema":"public","table":"izin_siswa","filter":{"toString":1}}]}}]',
  ]) {
    const socket = new WebSocket(`${address}/realtime/v1/websocket?apikey=${publishable}`);
    await new Promise(done => socket.on('open', done));
    socket.send(message);
    await new Promise(done => setTimeout(done, 20));
    // The last of them goes on listening.
    if (!message.includes('toString')) socket.terminate();
  }
  const { changes } = await listen(await school.as('guru'));
  await school.db.pg.exec(
    "insert into izin_siswa (id, id_sekolah, tanggal, status) values ('P4', 'A', '2027-01-04', 'x')",
  );
  await vi.waitFor(() => expect(changes).toHaveLength(1));
});
