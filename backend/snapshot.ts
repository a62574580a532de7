import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PGlite, type PGliteOptions } from '@electric-sql/pglite';

const root = join(import.meta.dirname, '..');
const folder = join(root, '.cache/database');
const KEPT = 6;

/** What a copy depends on besides its name: the scripts that fill a database, and the version of the engine. */
function fingerprint(name: string): string {
  const hash = createHash('sha256').update(name);
  const scripts = readdirSync(join(root, 'supabase'), { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.sql') || (name && file.endsWith('.ts')))
    .sort()
    .map(file => join('supabase', file));
  for (const file of ['package-lock.json', 'backend/platform.sql', 'backend/database.ts', ...scripts]) {
    hash.update(readFileSync(join(root, file)));
  }
  return hash.digest('hex').slice(0, 24);
}

function keep(file: string, copy: Uint8Array) {
  mkdirSync(folder, { recursive: true });
  // Tests start side by side: none may read the half of another's copy.
  const part = `${file}.${randomUUID()}`;
  writeFileSync(part, copy);
  renameSync(part, file);
  const age = (name: string) => statSync(join(folder, name), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const old = readdirSync(folder).sort((a, b) => age(b) - age(a));
  for (const name of old.slice(KEPT)) rmSync(join(folder, name), { force: true });
}

/**
 * A database in memory, filled by `fill`. Making one takes seconds, so it is done once: every later one under the same
 * name starts as a copy, within a fraction of a second.
 */
export async function openCopy(
  name: string,
  options: PGliteOptions,
  fill: (pg: PGlite) => Promise<void>,
): Promise<PGlite> {
  const file = join(folder, `${fingerprint(name)}.tar`);
  let copy: Uint8Array<ArrayBuffer>;
  try {
    copy = new Uint8Array(readFileSync(file));
  } catch {
    const pg = await PGlite.create({ ...options, initDbStartParams: ['--wal-segsize=1'] });
    await fill(pg);
    // Nobody makes further databases from these, and they are half of what would have to be copied.
    await pg.exec("update pg_database set datistemplate = false where datname like 'template%'");
    await pg.exec('drop database template0');
    await pg.exec('drop database template1');
    await pg.exec('checkpoint');
    copy = new Uint8Array(await (await pg.dumpDataDir('none')).arrayBuffer());
    await pg.close();
    keep(file, copy);
  }
  return PGlite.create({
    ...options,
    loadDataDir: new Blob([copy]),
    startParams: [...PGlite.defaultStartParams, '-c', 'shared_buffers=16MB'],
  });
}
