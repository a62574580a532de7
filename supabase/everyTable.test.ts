/*
 * Derives a row for each public table from the database catalogue, stores it, and then runs four
 * statements per table in the name of each kind of caller. Every attempt happens in a transaction
 * that is abandoned, so callers and tables do not influence one another through it; the names of
 * the tables reached are collected and compared with the expected lists. Two further tests ask the
 * catalogue directly about procedures and about columns withheld from logged-in users.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Database, openDatabase } from '../backend/database.ts';
import type { Caller } from '../functions/caller.ts';

/**
 * Walks through all tables, those of later modules included: each holds one row of school A that belongs to the
 * account "A", and every kind of caller tries to read, insert, update and delete it. A table that turns up here where
 * nobody expects it has been opened by mistake.
 */
const CALLERS: [name: string, account: [school: string, role: string] | null, reached: Reached][] = [
  ['a visitor', null, { read: 'app_versions' }],
  ['a login without account', null, { read: 'app_versions' }],
  ['a blocked principal', ['A', 'kepala_sekolah, nonaktif'], { read: 'akun app_versions' }],
  ['the sandbox', ['DEMO_99', 'admin_akademik, admin_tu, admin_keuangan'], { read: 'app_versions' }],
  ['the administrator of another school', ['B', 'admin'], { read: 'app_versions' }],
  [
    'a student',
    ['A', 'siswa'],
    {
      read: 'akun app_versions kalender notifikasi_modul pengumuman sekolah setoran_hafalan',
      insert: 'audit_log setoran_hafalan',
      update: 'akun',
    },
  ],
  [
    'a parent',
    ['A', 'ortu'],
    { read: 'akun app_versions kalender pengumuman sekolah', insert: 'audit_log', update: 'akun' },
  ],
];

/**
 * Table names separated by spaces, in the order in which the catalogue query sorts them. A kind
 * that is left out means that no table may be reached that way.
 */
interface Reached {
  read: string;
  insert?: string;
  update?: string;
  delete?: string;
}

/** A value for every column that needs one. All of a type are equal, so that the rows belong together. */
const ROWS = `
  select c.relname as name, bool_or(a.attname = 'id_sekolah') as has_school,
    (select quote_ident(u.attname) from pg_attribute u where u.attrelid = c.oid and u.attnum > 0
       and has_column_privilege('authenticated', c.oid, u.attnum, 'update') limit 1) as updatable,
    jsonb_object_agg(a.attname, case
      when a.attname = 'periode' then '"2027-01"'
      when a.atttypid in ('int'::regtype, 'bigint'::regtype, 'numeric'::regtype) then '1'
      when a.atttypid = 'jsonb'::regtype then '{}'
      when a.atttypid = 'text[]'::regtype then '[]'
      when a.atttypid = 'uuid'::regtype then to_jsonb('0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a01'::text)
      when a.atttypid = 'timestamptz'::regtype then to_jsonb(now())
      when a.atttypid = 'boolean'::regtype then 'true'
      else '"A"' end) as row
  from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and a.attnotnull and a.attgenerated = ''
  where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
  group by c.oid, c.relname order by c.relname`;

/**
 * The row holds just the columns that may not be null and are not generated. The updatable column
 * is one that logged-in users may write; with a closed column the update would be refused for the
 * column and say nothing about the rows.
 */
interface Table {
  name: string;
  has_school: boolean;
  updatable: string;
  row: object;
}

let db: Database;
let tables: Table[];

/**
 * The JSON object becomes a typed record of the table, and the named columns are copied from it.
 * Columns not named get their defaults. The statement expects the row as its one parameter.
 */
const insertInto = ({ name, row }: Table) => {
  const columns = Object.keys(row).join(', ');
  return `insert into ${name} (${columns}) select ${columns} from jsonb_populate_record(null::${name}, $1)`;
};

beforeAll(async () => {
  db = await openDatabase();
  // Taken from the catalogue, so a table added later joins the walk without a change here.
  tables = (await db.pg.query<Table>(ROWS)).rows;
  // The order of the tables is not the one that their keys ask for.
  await db.pg.exec('set session_replication_role = replica');
  // Nor does any value mean something: a month, say, or one of a few words.
  const { rows: checks } = await db.pg.query<{ drop: string }>(
    `select format('alter table %s drop constraint %I', conrelid::regclass, conname) as drop from pg_constraint
     where contype = 'c' and connamespace = 'public'::regnamespace`,
  );
  // Only check constraints go; keys and not-null rules stay in force.
  for (const { drop } of checks) await db.pg.exec(drop);
  for (const table of tables) await db.pg.query(insertInto(table), [table.row]);
  // Triggers and foreign keys work again from here, so the callers meet the usual rules.
  await db.pg.exec('set session_replication_role = origin');
});
afterAll(() => db.close());

async function callerOf(name: string, account: [school: string, role: string] | null): Promise<Caller> {
  if (name === 'a visitor') return { role: 'anon', claims: {} };
  // The claims carry nothing but this id, so school and role can only be found through the akun
  // row that bears it. A login without account gets an id that no row knows.
  const sub = crypto.randomUUID();
  if (account) {
    const values = [name, ...account, sub];
    await db.pg.query(
      'insert into akun (username, id_sekolah, role, auth_id) values ($1, $2, $3, $4)',
      values,
    );
  }
  return { role: 'authenticated', claims: { sub } };
}

/** Whether a statement reaches a row; whatever it changed is undone. */
async function reaches(caller: Caller, sql: string, values: object[] = []): Promise<boolean> {
  let rows = 0;
  // One particular object, compared by identity, so that the deliberate end cannot be confused
  // with an error of the database.
  const undo = new Error('undo');
  try {
    await db.as(caller, async tx => {
      const answer = await tx.query(sql, values);
      // A select changes nothing, so its rows are counted instead. Zero in both means that nothing
      // was reached.
      rows = answer.affectedRows || answer.rows.length;
      // Leaving by an error makes the transaction roll back; the count has been put aside before.
      throw undo;
    });
  } catch (error) {
    // Any other refusal, such as a key that exists, comes after the rights.
    if (error !== undo) return (error as { code?: string }).code !== '42501';
  }
  // Row security refuses in two ways. A forbidden insert fails with 42501, the same code as a
  // missing grant, and is handled above; on reading, updating or deleting it silently hides the
  // rows, and the count stays 0.
  return rows > 0;
}

it.each(CALLERS)('%s reaches no more than this', async (name, account, expected) => {
  const caller = await callerOf(name, account);
  const reached = { read: '', insert: '', update: '', delete: '' };
  for (const table of tables) {
    // Restricted to school A, because callers have akun rows of their own: without it the
    // administrator of school B might reach his own and seem to reach a foreign one.
    const where = table.has_school ? "where id_sekolah = 'A'" : '';
    // The select names no columns, so a table with some withheld columns can still be read. The
    // update sets a column to itself, which still counts the row as affected.
    const attempts = {
      read: `select from ${table.name} ${where}`,
      insert: insertInto(table),
      update: `update ${table.name} set ${table.updatable} = ${table.updatable} ${where}`,
      delete: `delete from ${table.name} ${where}`,
    };
    for (const [kind, sql] of Object.entries(attempts)) {
      // The insert alone has a placeholder; the other statements would fail if given a parameter.
      const values = kind === 'insert' ? [table.row] : [];
      if (await reaches(caller, sql, values)) reached[kind as keyof Reached] += ` ${table.name}`;
    }
  }
  const trimmed = Object.entries(reached).map(([kind, names]) => [kind, names.trim()]);
  // Kinds without an expectation must stay empty, so any additional table fails the test.
  expect(Object.fromEntries(trimmed)).toEqual({ insert: '', update: '', delete: '', ...expected });
});

it("hands visitors four procedures, and fixes the search path of whatever runs with its owner's rights", async () => {
  // The first list holds public procedures that anon may execute, the second those with owner's
  // rights whose settings lack an empty search path. Without coalesce a procedure with no settings
  // would yield null in the condition and drop out of the second list unnoticed.
  const { rows } = await db.pg.query(`select
    array(select proname::text from pg_proc where pronamespace = 'public'::regnamespace
      and has_function_privilege('anon', oid, 'execute') order by 1) as open,
    array(select proname::text from pg_proc where prosecdef and pronamespace::regnamespace::text in ('public', 'akses', 'layanan')
      and not 'search_path=""' = any (coalesce(proconfig, '{}'))) as loose`);
  const open = ['ajukan_pinjaman_publik', 'aset_pinjaman_publik', 'baca_izin_gerbang', 'sekolah_publik'];
  expect(rows).toEqual([{ open, loose: [] }]);
});

it('a new column of a table that keeps some to itself has a grant of its own', async () => {
  // Looks at tables of which logged-in users may read at least one column and lists the columns
  // they may not read. Tables closed to them altogether do not appear.
  const { rows } = await db.pg.query<{ kept: string }>(`
    select c.relname || '.' || a.attname as kept from pg_class c join pg_attribute a on a.attrelid = c.oid
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and a.attnum > 0 and not a.attisdropped
      and has_any_column_privilege('authenticated', c.oid, 'select')
      and not has_column_privilege('authenticated', c.oid, a.attnum, 'select')
    order by 1`);
  // The columns withheld on purpose. A column added to akun or siswa without a grant would turn up
  // here as a fourth entry and fail the test.
  expect(rows.map(({ kept }) => kept)).toEqual([
    'akun.fcm_token',
    'akun.web_push_sub',
    'siswa.arsip_akademik',
  ]);
});
