import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { SERVICE } from './caller.ts';
import { type Database, openDatabase } from './database.ts';

const dataDir = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(dataDir, { recursive: true }));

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
  await db.pg.exec("update backend.migrations set hash = 'x' where name like '%_people.sql'");
  await db.close();
  await expect(openDatabase({ dataDir })).rejects.toThrow(/_people\.sql was changed .* `npm run reset`/);
}, 30_000);

it('gives every database in memory rows of its own', async () => {
  const [one, other] = await Promise.all([openDatabase(), openDatabase()]);
  await one.pg.exec("insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A')");
  expect([await nameOf(one), await nameOf(other)]).toEqual(['SMA A', undefined]);
  await Promise.all([one.close(), other.close()]);
}, 30_000);
