/*
 * Checks that databases on disk survive closing, refuse changed migrations and recover from a full
 * disk, and that databases in memory stay separate. It also checks which errors are explained as a
 * folder problem.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { SERVICE } from '../functions/caller.ts';
import { type Database, openDatabase } from './database.ts';
import { adviceOn } from './trouble.ts';

/**
 * Shared by the tests on disk; the one for the full disk uses a subfolder, so it starts without
 * the first test's data.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(dataDir, { recursive: true }));

/**
 * Undefined when there is no school yet.
 */
const nameOf = async (db: Database) =>
  (await db.pg.query<{ nama_sekolah: string }>('select nama_sekolah from sekolah')).rows[0]?.nama_sekolah;

it('keeps what was written, and refuses data made from a migration that has changed since', async () => {
  let db = await openDatabase({ dataDir });
  await db.as(SERVICE, tx =>
    tx.query("insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A')"),
  );
  await db.close();
  db = await openDatabase({ dataDir });
  expect(await nameOf(db)).toBe('SMA A');
  // Altering the stored hash has the same effect as editing the file, since the two are only
  // compared with each other.
  await db.pg.exec("update backend.migrations set hash = 'x' where name like '%_people.sql'");
  await db.close();
  // Turns the rejection into a value. Should the database open after all, it has no `message` and
  // the next line fails.
  const refusal = await openDatabase({ dataDir }).catch(error => error);
  expect(refusal.message).toContain('_people.sql was changed');
  expect(adviceOn(refusal, dataDir)).toContain(`\`DATA_DIR='${dataDir}' npm run reset\``);
});

// Both errors have the code EACCES, but one concerns a path and the other listening on a port.
// Advice about the folder would mislead in the second case, so none is expected.
it.each([
  ['of another user', { code: 'EACCES', path: '/srv/data/keys.json' }, '/srv/data tidak dapat dipakai'],
  ['not the port below 1024', { code: 'EACCES', syscall: 'listen' }, undefined],
])('names a folder %s', (_, error, advice) => {
  const given = adviceOn(Object.assign(new Error('permission denied'), error), '/srv/data');
  expect(given).toEqual(advice && expect.stringContaining(advice));
});

/** Run apart, since the database takes the process along: its journal finds no room for the second school. */
const FILL_DISK = `
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  import { openDatabase } from './backend/database.ts';
  const dataDir = process.env.FOLDER;
  const { pg } = await openDatabase({ dataDir });
  const add = id => pg.query('insert into sekolah (id_sekolah, nama_sekolah) values ($1, $1)', [id]);
  await add('A');
  const journal = dataDir + '/database/pg_wal/';
  const files = fs.readdirSync(journal).map(name => fs.statSync(journal + name).ino);
  const write = fs.writeSync;
  fs.writeSync = (file, ...given) => {
    if (files.includes(fs.fstatSync(file).ino)) throw Object.assign(new Error('full'), { code: 'ENOSPC' });
    return write(file, ...given);
  };
  syncBuiltinESMExports();
  await add('B');
`;

it('ends the process when the disk is full, and has everything at the next start', async () => {
  const folder = join(dataDir, 'full');
  // A child process is needed because the database's abort handler calls `process.exit`, which
  // would end the test run too.
  const ended = spawnSync(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', FILL_DISK], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, FOLDER: folder },
    timeout: 60_000,
  });
  expect(String(ended.stderr)).toContain('disk penuh');
  // 1 comes from that handler; a child stopped by the timeout would have no status.
  expect(ended.status).toBe(1);
  const db = await openDatabase({ dataDir: folder });
  // The school written before the disk filled up is still there.
  expect(await nameOf(db)).toBe('A');
  await db.close();
});

it('gives every database in memory rows of its own', async () => {
  // Opened at the same time, so both may start from the same prepared snapshot and still must not
  // share rows.
  const [one, other] = await Promise.all([openDatabase(), openDatabase()]);
  await one.pg.exec("insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A')");
  expect([await nameOf(one), await nameOf(other)]).toEqual(['SMA A', undefined]);
  await Promise.all([one.close(), other.close()]);
});
