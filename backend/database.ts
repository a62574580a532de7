import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { PGlite, parse, protocol, type Results, type Transaction } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { CALL_AS, type Caller, callValues } from '../functions/caller.ts';
import { createEmpty, openInMemory, placeCopy, placeInFolder, snapshotOf, startWith } from './snapshot.ts';
import { adviceOn, OtherVersion } from './trouble.ts';

export interface Database {
  /** The database's owner, past every row right: for start-up and the server's own tables. */
  pg: PGlite;
  /** One transaction with the caller's role and claims. */
  as<T>(caller: Caller, work: (tx: Transaction) => Promise<T>): Promise<T>;
  /** The same for a single statement, in half the time. */
  statement<T>(caller: Caller, sql: string, values: (string | null)[]): Promise<Results<T>>;
  close(): Promise<void>;
}

export interface Preparation {
  key: string;
  run: (pg: PGlite) => Promise<void>;
  /** Some hundred megabytes: made on disk, and only for a database with a `dataDir`. */
  isLarge?: boolean;
}

export interface DatabaseOptions {
  /** The installation's folder, where the data gets one of its own; in memory when left out. */
  dataDir?: string;
  /** Fills a new database once; the outcome is remembered under `key`. */
  prepare?: Preparation;
}

const here = import.meta.dirname;
const migrationsDir = `${here}/../supabase/migrations`;

/** Role and statement go to the database in one message, which is one transaction. */
async function runStatement<T>(pg: PGlite, caller: Caller, sql: string, values: (string | null)[]) {
  const { serialize } = protocol;
  const one = (text: string, given: (string | null)[]) => [
    serialize.parse({ text }),
    serialize.bind({ values: given }),
    serialize.describe({ type: 'P' }),
    serialize.execute({}),
  ];
  const message = Buffer.concat([...one(CALL_AS, callValues(caller)), ...one(sql, values), serialize.sync()]);
  const answer = await pg._runExclusiveTransaction(() =>
    pg._runExclusiveQuery(() => pg.execProtocolStream(message)),
  );
  return parse.parseResults(answer, pg.parsers)[1] as Results<T>;
}

export async function openDatabase(options: DatabaseOptions = {}): Promise<Database> {
  const pg = await open(options);
  let told: string | undefined;
  /** A damaged file shows only where it is read: the request fails, and whoever runs the server must hear why. */
  const tell = (error: unknown): never => {
    const { code } = error as { code?: string };
    const advice = options.dataDir && code && adviceOn(error, options.dataDir);
    if (advice && advice !== told) console.error(advice);
    told = advice || told;
    throw error;
  };
  return {
    pg,
    as: (caller, work) =>
      pg
        .transaction(async tx => {
          await tx.query(CALL_AS, callValues(caller));
          return work(tx);
        })
        .catch(tell),
    statement: <T>(caller: Caller, sql: string, values: (string | null)[]) =>
      runStatement<T>(pg, caller, sql, values).catch(tell),
    close: () => pg.close(),
  };
}

const withSchema = () =>
  snapshotOf('', async () => {
    const pg = await createEmpty();
    await migrate(pg);
    return pg;
  });

async function openFolder(dataDir: string, startParams: string[]): Promise<PGlite> {
  const pg = await PGlite.create({ dataDir, extensions: { pgcrypto }, startParams });
  // An engine that has given up answers nothing more, and a further question would hold up this process for good.
  pg.Module.onAbort = () => {
    console.error(
      `Basis data di ${dataDir} berhenti, biasanya karena disk penuh. Kosongkan ruang, lalu jalankan lagi: yang sudah tersimpan tetap ada.`,
    );
    process.exit(1);
  };
  return pg;
}

/** Whatever goes wrong here starts again from nothing, so the log may be thin. */
const IN_BULK = startWith(
  '512MB',
  'full_page_writes=off',
  'max_wal_size=4GB',
  'max_wal_senders=0',
  'wal_level=minimal',
  'wal_recycle=off',
);

async function makeInFolder(folder: string, run: Preparation['run']): Promise<void> {
  await placeInFolder(folder, withSchema);
  const pg = await openFolder(folder, IN_BULK);
  try {
    await run(pg);
  } finally {
    await pg.close();
  }
}

async function open({ dataDir, prepare }: DatabaseOptions): Promise<PGlite> {
  const prepared = async () => {
    if (!prepare) return withSchema();
    return snapshotOf(prepare.key, async () => {
      const pg = await openInMemory(await withSchema());
      await prepare.run(pg);
      return pg;
    });
  };
  if (!dataDir) return openInMemory(await prepared());
  const folder = `${dataDir}/database`;
  if (prepare?.isLarge) await placeCopy(folder, prepare.key, made => makeInFolder(made, prepare.run));
  else await placeInFolder(folder, prepared);
  const pg = await openFolder(folder, startWith('32MB'));
  try {
    await migrate(pg);
    return pg;
  } catch (error) {
    await pg.close();
    throw error;
  }
}

/** Applies what is new. What was applied must not change: nobody could say which of its forms the data has. */
async function migrate(pg: PGlite) {
  const isNew = (await pg.query("select from pg_namespace where nspname = 'auth'")).rows.length === 0;
  if (isNew) {
    await pg.exec(readFileSync(`${here}/platform.sql`, 'utf8'));
    await pg.exec(`create schema backend;
      create table backend.migrations (name text primary key, hash text not null)`);
  }
  const { rows } = await pg.query<{ name: string; hash: string }>(
    'select name, hash from backend.migrations',
  );
  const applied = new Map(rows.map(({ name, hash }) => [name, hash]));
  const names = readdirSync(migrationsDir).filter(file => file.endsWith('.sql'));
  for (const name of names.sort()) {
    const sql = readFileSync(`${migrationsDir}/${name}`, 'utf8');
    const hash = createHash('sha256').update(sql).digest('hex');
    const known = applied.get(name);
    if (known === hash) continue;
    if (known) throw new OtherVersion(name);
    try {
      await pg.transaction(async tx => {
        await tx.exec(sql);
        await tx.query('insert into backend.migrations values ($1, $2)', [name, hash]);
      });
    } catch (error) {
      (error as Error).message += ` (${name})`;
      throw error;
    }
  }
}
