import { createHash, randomUUID } from 'node:crypto';
import {
  constants,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import { MemoryFS, PGlite } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';

const root = join(import.meta.dirname, '..');
/** Several copies of this project on one machine may share what they have made. */
const cache = process.env.CACHE_DIR || join(root, '.cache');
const folder = join(cache, 'database');
const KEPT = 6;

const { PGDATA, PG_ROOT } = PGlite.paths;
/** The engine clears its buffers at every start, which takes longer than all the rest. */
export const startWith = (buffers: string, ...more: string[]) => [
  ...PGlite.defaultStartParams,
  ...[`shared_buffers=${buffers}`, ...more].flatMap(setting => ['-c', setting]),
];

/** Most tests never encrypt a password: the library lies ready, and is loaded only when a statement asks for it. */
const LIBRARY = `${PG_ROOT}/lib/postgresql/pgcrypto.so`;

/** The files of a database at rest; folders, without data, come before what lies in them. */
type Snapshot = { path: string; data?: Uint8Array }[];

/** What a copy depends on besides its name: the scripts that fill a database, and the version of the engine. */
function fingerprint(name: string): string {
  const hash = createHash('sha256').update(name);
  const scripts = readdirSync(join(root, 'supabase'), { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.sql') || (name && file.endsWith('.ts')))
    .sort()
    .map(file => join('supabase', file));
  const own = ['package-lock.json', 'backend/platform.sql', 'backend/database.ts', 'backend/snapshot.ts'];
  for (const file of [...own, ...scripts]) hash.update(readFileSync(join(root, file)));
  return hash.digest('hex').slice(0, 24);
}

function dropOldest(directory: string) {
  const age = (name: string) => statSync(join(directory, name), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  // A dot marks what somebody is still writing; after an hour he was broken off. The folder knows what time it is: a test may
  // have set the clock ahead.
  const hourAgo = age('.') - 3_600_000;
  const old = readdirSync(directory)
    .filter(name => !name.includes('.') || age(name) < hourAgo)
    .sort((a, b) => age(b) - age(a));
  for (const name of old.slice(KEPT)) rmSync(join(directory, name), { recursive: true, force: true });
}

function keep(file: string, snapshot: Snapshot) {
  mkdirSync(folder, { recursive: true });
  // Tests start side by side: none may read the half of another's copy.
  const part = `${file}.${randomUUID()}`;
  writeFileSync(part, serialize(snapshot));
  renameSync(part, file);
  dropOldest(folder);
}

async function filesOf(pg: PGlite): Promise<Snapshot> {
  const { FS } = pg.Module;
  const snapshot: Snapshot = [{ path: LIBRARY, data: FS.readFile(LIBRARY) }];
  // Only a closed database starts again without a look for lost writes.
  await pg.close();
  const collect = (directory: string) => {
    for (const name of FS.readdir(directory)) {
      const path = `${directory}/${name}`;
      if (name === '.' || name === '..') continue;
      if (FS.isDir(FS.stat(path).mode)) {
        snapshot.push({ path });
        collect(path);
      } else snapshot.push({ path, data: FS.readFile(path) });
    }
  };
  collect(PGDATA);
  return snapshot;
}

/** Making a database takes seconds, so it is done once: every later one under the same name starts from its files. */
export async function snapshotOf(name: string, make: () => Promise<PGlite>): Promise<Snapshot> {
  const file = join(folder, fingerprint(name));
  try {
    const snapshot = deserialize(readFileSync(file));
    // The oldest go first, so what is in use stays young.
    utimesSync(file, new Date(), new Date());
    return snapshot;
  } catch {
    const snapshot = await filesOf(await make());
    keep(file, snapshot);
    return snapshot;
  }
}

export async function createEmpty(): Promise<PGlite> {
  const pg = await PGlite.create({ extensions: { pgcrypto }, initDbStartParams: ['--wal-segsize=1'] });
  // Nobody makes further databases from these, and they are half of what would have to be copied.
  await pg.exec("update pg_database set datistemplate = false where datname like 'template%'");
  await pg.exec('drop database template0');
  await pg.exec('drop database template1');
  return pg;
}

class SnapshotFiles extends MemoryFS {
  constructor(private readonly snapshot: Snapshot) {
    super();
  }

  override async initialSyncFs() {
    const { FS } = this.pg!.Module;
    FS.mkdirTree(PGDATA, 0o700);
    for (const { path, data } of this.snapshot) {
      if (data) FS.writeFile(path, new Uint8Array(data), { canOwn: true });
      else FS.mkdir(path, 0o700);
    }
  }
}

export const openInMemory = (snapshot: Snapshot): Promise<PGlite> =>
  PGlite.create({ fs: new SnapshotFiles(snapshot), startParams: startWith('16MB') });

/** Puts the database into a folder that holds none yet. */
export async function placeInFolder(dataDir: string, snapshot: () => Promise<Snapshot>): Promise<void> {
  if (existsSync(join(dataDir, 'PG_VERSION'))) return;
  // The folder gets its name when it is whole: a start that was broken off leaves no half database.
  const part = `${dataDir}.part`;
  rmSync(part, { recursive: true, force: true });
  mkdirSync(part, { recursive: true, mode: 0o700 });
  for (const { path, data } of await snapshot()) {
    if (!path.startsWith(PGDATA)) continue;
    const target = join(part, path.slice(PGDATA.length));
    if (data) writeFileSync(target, data, { mode: 0o600 });
    else mkdirSync(target, { mode: 0o700 });
  }
  if (existsSync(dataDir)) rmdirSync(dataDir);
  renameSync(part, dataDir);
}

const large = join(cache, 'database-large');

/** The same for a database that is too large for memory: it is made in a folder, and kept and copied as one. */
export async function placeCopy(
  dataDir: string,
  name: string,
  make: (folder: string) => Promise<void>,
): Promise<void> {
  if (existsSync(join(dataDir, 'PG_VERSION'))) return;
  const made = join(large, fingerprint(name));
  if (!existsSync(made)) {
    const part = `${made}.${randomUUID()}`;
    mkdirSync(large, { recursive: true });
    try {
      await make(part);
      // Somebody else may have been quicker.
      if (!existsSync(made)) renameSync(part, made);
    } finally {
      rmSync(part, { recursive: true, force: true });
    }
  }
  utimesSync(made, new Date(), new Date());
  dropOldest(large);
  const part = `${dataDir}.part`;
  rmSync(part, { recursive: true, force: true });
  cpSync(made, part, { recursive: true, mode: constants.COPYFILE_FICLONE });
  if (existsSync(dataDir)) rmdirSync(dataDir);
  renameSync(part, dataDir);
}
