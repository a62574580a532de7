import type { PGlite } from '@electric-sql/pglite';
import type { Database } from '../../src/core/backend/database.types.ts';

type Tables = Database['public']['Tables'];

interface Login {
  id: string;
  email: string;
  encrypted_password: string;
  raw_app_meta_data: object;
}

export type Row<Table extends keyof Tables> = Tables[Table]['Insert'];

/** Rows by table, in an order that suits their references. */
export type Rows = { [Table in keyof Tables]?: Row<Table>[] } & { 'auth.users'?: Login[] };

type Batches = Map<string, object[]>;

/** Rows with the same columns go together, so that a column left out keeps its default. */
function batches(parts: readonly Rows[]): Batches {
  const found: Batches = new Map();
  for (const part of parts) {
    for (const [table, rows] of Object.entries(part) as [string, object[]][]) {
      for (const row of rows) {
        const key = `${table} ${Object.keys(row).join()}`;
        const batch = found.get(key);
        if (batch) batch.push(row);
        else found.set(key, [row]);
      }
    }
  }
  return found;
}

const CHUNK = 5000;

/**
 * Stores the rows; one that the database already holds stays as it is. Triggers are off meanwhile:
 * the rows are complete, and what stands in for other systems would only add to them.
 */
export async function insertRows(pg: PGlite, ...parts: Rows[]): Promise<void> {
  await pg.transaction(async tx => {
    await tx.query('set local session_replication_role = replica');
    for (const [key, rows] of batches(parts)) {
      const [table = '', columns = ''] = key.split(' ');
      for (let start = 0; start < rows.length; start += CHUNK) {
        await tx.query(
          `insert into ${table} (${columns})
           select ${columns} from json_populate_recordset(null::${table}, $1) on conflict do nothing`,
          [JSON.stringify(rows.slice(start, start + CHUNK))],
        );
      }
    }
  });
}

/**
 * Keeps no indexes of these tables while `work` fills them, and builds them at the end: a fifth of the time where rows
 * come by the hundred thousand. Meanwhile nothing holds back a double row; one that is left then fails by name.
 */
export async function withoutIndexes(pg: PGlite, tables: string[], work: () => Promise<void>): Promise<void> {
  await pg.query(
    'update pg_index set indisready = false, indisvalid = false where indrelid = any ($1::regclass[])',
    [tables],
  );
  await work();
  await pg.exec("set maintenance_work_mem = '512MB'");
  for (const table of tables) await pg.exec(`reindex table ${table}`);
  await pg.exec('reset maintenance_work_mem');
}
