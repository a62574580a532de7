import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { PGlite, type Transaction } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { openCopy } from './snapshot.ts';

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

async function open(options: DatabaseOptions): Promise<PGlite> {
  const { dataDir, prepare } = options;
  const extensions = { pgcrypto };
  if (!dataDir) return openCopy(prepare?.key ?? '', { extensions }, pg => migrate(pg, options));
  const pg = await PGlite.create({ dataDir, extensions });
  await migrate(pg, options);
  return pg;
}

async function migrate(pg: PGlite, { prepare }: DatabaseOptions) {
  const fresh = (await pg.query("select 1 from pg_namespace where nspname = 'auth'")).rows.length === 0;
  if (fresh) {
    await pg.exec(readFileSync(`${here}/platform.sql`, 'utf8'));
    await pg.exec(`create schema backend;
      create table backend.migrations (name text primary key, hash text not null)`);
  }
  for (const name of readdirSync(migrationsDir)
    .filter(file => file.endsWith('.sql'))
    .sort()) {
    const sql = readFileSync(`${migrationsDir}/${name}`, 'utf8');
    const hash = createHash('sha256').update(sql).digest('hex');
    const done = await pg.query<{ hash: string }>('select hash from backend.migrations where name = $1', [
      name,
    ]);
    if (done.rows[0]) continue;
    await pg.transaction(async tx => {
      await tx.exec(sql);
      await tx.query('insert into backend.migrations values ($1, $2)', [name, hash]);
    });
  }
  if (fresh && prepare) await prepare.run(pg);
}
