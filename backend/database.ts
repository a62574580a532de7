import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { PGlite, type Transaction } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { createEmpty, openInMemory, placeInFolder, snapshotOf, startWith } from './snapshot.ts';

export type Role = 'anon' | 'authenticated' | 'service_role';

/** Who asks: the database role and the claims of the verified token (`sub` is the auth user's id). */
export interface Caller {
  role: Role;
  claims: Record<string, unknown>;
}

export const SERVICE: Caller = { role: 'service_role', claims: { role: 'service_role' } };

export interface Database {
  /** The database's owner, past every row right: for start-up and the server's own tables. */
  pg: PGlite;
  /** One transaction with the caller's role and claims. */
  as<T>(caller: Caller, work: (tx: Transaction) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface DatabaseOptions {
  /** Where the data is kept; in memory when left out. */
  dataDir?: string;
  /** Fills a new database once; the outcome is remembered under `key`. */
  prepare?: { key: string; run: (pg: PGlite) => Promise<void> };
}

const here = import.meta.dirname;
const migrationsDir = `${here}/../supabase/migrations`;

export async function openDatabase(options: DatabaseOptions = {}): Promise<Database> {
  const pg = await open(options);
  return {
    pg,
    as: (caller, work) =>
      pg.transaction(async tx => {
        await tx.query("select set_config('request.jwt.claims', $1, true), set_config('role', $2, true)", [
          JSON.stringify(caller.claims),
          caller.role,
        ]);
        return work(tx);
      }),
    close: () => pg.close(),
  };
}

const withSchema = () =>
  snapshotOf('', async () => {
    const pg = await createEmpty();
    await migrate(pg);
    return pg;
  });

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
  await placeInFolder(dataDir, prepared);
  const pg = await PGlite.create({ dataDir, extensions: { pgcrypto }, startParams: startWith('32MB') });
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
    if (known) {
      throw new Error(
        `${name} was changed after this database was made from it. Put the change into a new migration, or start over with \`npm run reset\`, which deletes the data.`,
      );
    }
    await pg.transaction(async tx => {
      await tx.exec(sql);
      await tx.query('insert into backend.migrations values ($1, $2)', [name, hash]);
    });
  }
}
