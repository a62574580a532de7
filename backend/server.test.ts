/*
 * Runs the backend on a real port, with a small built site and a data folder on disk, and checks
 * it from outside with HTTP requests and raw sockets. The tests share one running server through
 * `school` and one data folder, so they build on what earlier ones left there. Two tests close the
 * server and start it again on the same folder, then put the new one into `school` for those that
 * follow. The free space on the disk is simulated through `room`, while ports, locks and files are
 * real.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

/**
 * Module mocks are moved above the imports, so the state they read has to be hoisted with them.
 */
const room = vi.hoisted(() => ({ isLeft: true }));
// Only `hasRoom` is replaced. It reads the flag on each call, so a test can fill and empty the
// disk while the server runs.
vi.mock(import('./trouble.ts'), async load => ({ ...(await load()), hasRoom: () => room.isLeft }));

const folder = mkdtempSync(join(tmpdir(), 'backend-'));
const staticDir = join(folder, 'site');
const dataDir = join(folder, 'data');
let school: TestBackend;

const files: Record<string, string> = {
  'index.html': '<title>Aplikasi</title>',
  'assets/app.js': 'a'.repeat(5000),
  'GAME/Kuis [1]/index.html': 'permainan',
  'alert.mp3': 'tuuuut',
  _headers:
    '/*\n  X-Frame-Options: SAMEORIGIN\n/assets/*\n  Cache-Control: public, max-age=31536000, immutable\n',
  _redirects: '/GAME/* /GAME/:splat 200\n/assets/* /assets/:splat 200\n/* /index.html 200\n',
};

beforeAll(async () => {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(join(staticDir, name, '..'), { recursive: true });
    writeFileSync(join(staticDir, name), text);
  }
  // Lies one level above the served folder: a path that climbs out of the site would reach it.
  writeFileSync(join(folder, 'secret.txt'), 'rahasia');
  school = await startTestBackend({ port: 0, staticDir, dataDir });
});
afterAll(async () => {
  await school.close();
  rmSync(folder, { recursive: true });
});

/**
 * Looks up `school` on each call, so it also reaches a server that was started later.
 */
const get = (path: string, headers = {}) => fetch(`${school.backend.url}${path}`, { headers });

/** The first line that the server answers to bytes which no browser would send. */
const sendRaw = (text: string) =>
  new Promise<string>(done => {
    // Settles only when the connection ends, so a text must make the server close it, or the test
    // hangs.
    const socket = connect(Number(new URL(school.backend.url).port), '127.0.0.1', () => socket.write(text));
    let answer = '';
    socket.on('data', chunk => (answer += chunk));
    socket.on('close', () => done(answer));
    socket.on('error', () => done(answer));
  });

it('takes a deletion, which has no body', async () => {
  const response = await fetch(`${school.backend.url}/rest/v1/notifikasi_modul?jumlah=eq.0`, {
    method: 'DELETE',
    headers: { apikey: school.backend.tokens.keys.service },
  });
  expect(response.status).toBe(204);
});

it('lets a visitor without an account hold up nobody who has one', async () => {
  const visit = () => get('/rest/v1/app_versions', { apikey: school.backend.tokens.keys.publishable });
  // Visits 1 to 300 pass and 301 to 310 get 429, which makes exactly ten. An earlier visit with
  // the publishable key from this address could shift that number.
  const answers = await Promise.all(Array.from({ length: 310 }, visit));
  expect(answers[0]!.status).toBe(200);
  expect(answers.filter(({ status }) => status === 429)).toHaveLength(10);
  // Same address, but the service key is not counted as a visitor.
  const signedIn = await get('/rest/v1/app_versions', { apikey: school.backend.tokens.keys.service });
  expect(signedIn.status).toBe(200);
});

describe('the built application', () => {
  it.each([
    ['/', 200, 'Aplikasi'],
    ['/keuangan?tab=1', 200, 'Aplikasi'],
    ['/GAME/Kuis%20%5B1%5D/', 200, 'permainan'],
    ['/GAME/hilang.js', 404, 'Not found'],
    ['/assets/hilang.js', 404, 'Not found'],
    ['/_headers', 200, 'Aplikasi'],
    ['/..%2fsecret.txt', 200, 'Aplikasi'],
    ['/%E0%A4%A', 400, 'Bad request'],
    ['/rest/v1/', 401, 'apikey'],
    ['/api/none', 404, 'No such address'],
  ])('answers %s with %i', async (path, status, text) => {
    const response = await get(path);
    expect([response.status, await response.text()]).toEqual([status, expect.stringContaining(text)]);
  });

  it('is sent compressed, with the headers of its own rules', async () => {
    const script = await get('/assets/app.js', { 'accept-encoding': 'gzip, br' });
    // `fetch` has already unpacked the body here, while `content-length` below still tells the
    // packed size: 5000 equal letters in under 100 bytes.
    expect(await script.text()).toBe(files['assets/app.js']);
    expect(Object.fromEntries(script.headers)).toMatchObject({
      'cache-control': 'public, max-age=31536000, immutable',
      'content-encoding': 'br',
      'x-frame-options': 'SAMEORIGIN',
    });
    expect(Number(script.headers.get('content-length'))).toBeLessThan(100);
    const page = await get('/');
    expect(page.headers.get('cache-control')).toBe('no-cache');
    expect((await get('/', { 'if-none-match': page.headers.get('etag') })).status).toBe(304);
  });

  it('is joined by compressed answers of the database', async () => {
    const nama = 'Siswa '.repeat(500);
    await school.db.pg.query("insert into siswa (id_sekolah, nis, nama) values ('A', '1', $1)", [nama]);
    const answer = await get('/rest/v1/siswa?select=nama', {
      apikey: school.backend.tokens.keys.service,
      'accept-encoding': 'gzip',
    });
    expect(answer.headers.get('content-encoding')).toBe('gzip');
    expect(await answer.json()).toEqual([{ nama }]);
  });

  it('gives the part of a sound that a phone asks for', async () => {
    // Both ends of a range count: bytes 1 and 2 of the six in `tuuuut` are `uu`. A range from 9
    // starts behind the end and gets 416.
    const part = await get('/alert.mp3', { range: 'bytes=1-2' });
    expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([
      206,
      'uu',
      'bytes 1-2/6',
    ]);
    expect((await get('/alert.mp3', { range: 'bytes=9-' })).status).toBe(416);
  });
});

it('stays up whatever comes in', async () => {
  const end = '\r\nHost: x\r\nConnection: close\r\n\r\n';
  const upgrade = '\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n';
  // The last two are refused for the length they declare, without a body being sent. 20000 is far
  // below the general 50 MiB, but above the 16384 bytes allowed under `/auth/`.
  for (const [text, answer] of [
    [`GET /../secret.txt HTTP/1.1${end}`, 'HTTP/1.1 200'],
    [`GET http://[ HTTP/1.1${end}`, 'HTTP/1.1 400'],
    ['\x16\x03\x01\r\n\r\n', 'HTTP/1.1 400'],
    [`GET // HTTP/1.1${upgrade}`, 'HTTP/1.1 401'],
    [`POST /rest/v1/siswa HTTP/1.1\r\nContent-Length: 99999999999${end}`, 'HTTP/1.1 413'],
    [`POST /auth/v1/signup HTTP/1.1\r\nContent-Length: 20000${end}`, 'HTTP/1.1 413'],
  ] as const) {
    const reply = await sendRaw(text);
    expect(reply.startsWith(answer), text).toBe(true);
    expect(reply).not.toContain('rahasia');
  }
  expect((await get('/')).status).toBe(200);
});

it('keeps logins, sessions and files over a restart, and its keys to itself', async () => {
  await school.db.pg.exec("insert into akun (username, id_sekolah, role) values ('tu', 'A', 'admin_tu')");
  const client = await school.as('tu');
  const { error } = await client.storage
    .from('berkas_surat')
    .upload('A/lampiran/1.pdf', new Blob(['isi'], { type: 'application/pdf' }));
  expect(error).toBeNull();
  // Taken before the server closes: the session has to be continued by the next one, with nothing
  // but this token.
  const { refresh_token } = (await client.auth.getSession()).data.session!;
  await school.close();

  school = await startTestBackend({ port: 0, staticDir, dataDir });
  const { data } = await school.anonymous().auth.refreshSession({ refresh_token });
  expect(data.user?.email).toBe('tu@akun.internal');
  expect(await (await get('/storage/v1/object/public/berkas_surat/A/lampiran/1.pdf')).text()).toBe('isi');
  // The mask keeps the rights of group and others; zero means that only the owner can open the
  // keys.
  expect(statSync(join(dataDir, 'keys.json')).mode & 0o077).toBe(0);
});

it('has its data to itself, and takes over what a killed server has left', async () => {
  await expect(startTestBackend({ port: 0, dataDir })).rejects.toThrow(
    `belongs to the server that runs at ${school.backend.url}`,
  );
  // Copied while the server still runs, to be put back after an orderly close as if it had been
  // killed.
  const lock = readFileSync(join(dataDir, 'server.json'));
  await school.close();
  // The next start gets the same port: it must not take itself for the one that was killed.
  writeFileSync(join(dataDir, 'server.json'), lock);
  const port = Number(new URL(school.backend.url).port);
  school = await startTestBackend({ port, staticDir, dataDir });
  expect((await get('/')).status).toBe(200);
});

it('can be read on a full disk, and says what is wrong', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const headers = { apikey: school.backend.tokens.keys.service, 'content-type': 'application/json' };
  const ask = (method: string, body?: string) =>
    fetch(`${school.backend.url}/rest/v1/kalender?nama=eq.x`, { method, headers, body });
  room.isLeft = false;
  expect((await ask('GET')).status).toBe(200);
  // Two refused writes but one line in the log: the advice is printed only when the disk turns
  // from having room to full.
  for (const _ of 'ab') expect(await (await ask('POST', '{}')).text()).toContain('Penyimpanan server penuh');
  // The flag is shared by the whole run, so later writes need it back.
  room.isLeft = true;
  expect((await ask('DELETE')).status).toBe(204);
  expect(log.mock.calls).toEqual([[expect.stringContaining('Kosongkan ruang')]]);
  log.mockRestore();
});

it('refuses to start twice on one port', async () => {
  const port = Number(new URL(school.backend.url).port);
  // The folder is taken too, but the port is tried first, so its error is the one that comes out.
  await expect(startTestBackend({ port, dataDir })).rejects.toThrow('EADDRINUSE');
  expect((await get('/')).status).toBe(200);
});
