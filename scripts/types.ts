/** Writes the types of all tables, views and procedures from the migrations; `--check` only compares. */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from '../backend/database.ts';
import { readCatalog } from '../backend/rest/catalog.ts';

const FILE = join(import.meta.dirname, '../src/core/backend/database.types.ts');

/**
 * Tied to the beginning only, so a type with a precision, such as `numeric(10,2)`, matches too.
 */
const NUMBER = /^(smallint|integer|bigint|numeric|real|double precision)/;

/**
 * Turns the name of a Postgres type into a TypeScript one. Arrays come first, because `NUMBER`
 * would also match `integer[]` and lose the brackets; peeled, it becomes `number[]`. Both `json`
 * and `jsonb` give `Json`. Whatever is left, such as uuid, text or a timestamp, counts as a
 * string.
 */
function typeOf(sql: string): string {
  if (sql.endsWith('[]')) return `${typeOf(sql.slice(0, -2))}[]`;
  if (NUMBER.test(sql)) return 'number';
  if (sql === 'boolean') return 'boolean';
  return sql.startsWith('json') ? 'Json' : 'string';
}

/** Subjects are found by their key alone: a plain name in a filter is a type error. */
const columnType = ({ name, type }: Pick<ColumnFacts, 'name' | 'type'>) =>
  name === 'kunci_mapel' ? 'SubjectKey' : typeOf(type);

interface ColumnFacts {
  relation: string;
  kind: string;
  name: string;
  type: string;
  nullable: boolean;
  /**
   * Has a default or is an identity column, so an insert may leave it out.
   */
  filled: boolean;
  /** Worked out from the others: nobody writes it. */
  generated: boolean;
}

/**
 * Reads tables ('r') and views ('v') of the public schema, without system columns and dropped
 * ones. Postgres marks no view column as not null, so those come out nullable. The fixed order
 * matters: `--check` compares the whole text, and another order would look like a change.
 */
const COLUMNS = `
  select c.relname as relation, c.relkind as kind, a.attname as name, format_type(a.atttypid, null) as type,
    not a.attnotnull as nullable, a.atthasdef or a.attidentity <> '' as filled,
    a.attgenerated <> '' as generated
  from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v')
  order by c.relname, a.attname`;

/**
 * `single` is true when a unique index lies wholly within the columns of the foreign key. For a
 * key on (a, b), a unique index on a is enough, but one on (a, c) is not.
 */
const KEYS = `
  select k.conname as name, f.relname as "from", t.relname as "to",
    (select json_agg(a.attname) from pg_attribute a where a.attrelid = k.conrelid and a.attnum = any(k.conkey)) as columns,
    (select json_agg(a.attname) from pg_attribute a where a.attrelid = k.confrelid and a.attnum = any(k.confkey)) as target,
    exists (select 1 from pg_index i where i.indrelid = k.conrelid and i.indisunique and i.indkey::int2[] <@ k.conkey) as single
  from pg_constraint k join pg_class f on f.oid = k.conrelid join pg_class t on t.oid = k.confrelid
  where k.contype = 'f' and f.relnamespace = 'public'::regnamespace order by k.conname`;

interface Key {
  name: string;
  from: string;
  to: string;
  columns: string[];
  target: string[];
  single: boolean;
}

/**
 * All reading happens here, and the database is closed before any text is made; the functions
 * below work on these lists alone.
 */
const db = await openDatabase();
const columns = (await db.pg.query<ColumnFacts>(COLUMNS)).rows;
const keys = (await db.pg.query<Key>(KEYS)).rows;
const { procedures } = await readCatalog(db.pg);
await db.close();

const texts = (list: string[]) => `[${list.map(text => JSON.stringify(text)).join(', ')}]`;
const record = (lines: string[]) => (lines.length > 0 ? `{\n${lines.join('\n')}\n}` : 'Record<never, never>');

/**
 * Builds the entry of one table or view. A not-null text column `nama` without a default is `nama:
 * string;` in Row and Insert, and `nama?: string;` in Update. A nullable column or one that fills
 * itself is optional in Insert as well. Views get no Insert or Update.
 */
function relation(name: string): string {
  const own = columns.filter(column => column.relation === name);
  const isView = own[0]?.kind === 'v';
  const field = (optional: (column: ColumnFacts) => boolean) => (column: ColumnFacts) =>
    `${column.name}${optional(column) ? '?' : ''}: ${columnType(column)}${column.nullable ? ' | null' : ''};`;
  const relationships = keys
    .filter(key => key.from === name)
    .map(
      key => `{
foreignKeyName: "${key.name}";
columns: ${texts(key.columns)};
isOneToOne: ${key.single};
referencedRelation: "${key.to}";
referencedColumns: ${texts(key.target)};
},`,
    );
  // Postgres refuses values for generated columns, so they appear in Row only.
  const written = own.filter(column => !column.generated);
  const writes = isView
    ? ''
    : `Insert: ${record(written.map(field(column => column.nullable || column.filled)))};
Update: ${record(written.map(field(() => true)))};
`;
  return `${name}: {
Row: ${record(own.map(field(() => false)))};
${writes}Relationships: [${relationships.join('\n')}];
};`;
}

/**
 * There is one fact per column, so the Set reduces them to one name per relation and keeps the
 * order of the query.
 */
const relationsOf = (kind: string) =>
  [...new Set(columns.filter(column => column.kind === kind).map(column => column.relation))].map(relation);

function rowTypeOf(name: string): string {
  const kind = columns.find(column => column.relation === name)?.kind;
  return `Database["public"]["${kind === 'v' ? 'Views' : 'Tables'}"]["${name}"]["Row"]`;
}

/**
 * Sorted by name, so that the text doesn't depend on the order of the catalog. Only the first
 * procedure listed under a name is described.
 */
const functions = [...procedures.entries()]
  .sort(([a], [b]) => (a < b ? -1 : 1))
  .map(([name, [procedure]]) => {
    const { args, rowOf, gives, givesOne, returnsSet, isVoid, returns } = procedure!;
    // A known relation wins, and its Row is referred to; otherwise the function's own output
    // columns are spelled out. With neither, the plain return type is used.
    const row = gives
      ? rowTypeOf(gives)
      : procedure!.columns &&
        record([...procedure!.columns].map(([key, type]) => `${key}: ${columnType({ name: key, type })};`));
    const value = isVoid ? 'undefined' : (row ?? typeOf(returns));
    const listed = args.map(arg => `${arg.name}${arg.isOptional ? '?' : ''}: ${typeOf(arg.type)};`);
    // A function of a table's row serves as a relation of that table in selects.
    const computed = rowOf
      ? `\nSetofOptions: { from: "${rowOf}"; to: "${gives}"; isOneToOne: ${givesOne}; isSetofReturn: ${returnsSet} };`
      : '';
    return `${name}: {
Args: ${rowOf ? `{ "": ${rowTypeOf(rowOf)} }` : args.length > 0 ? record(listed) : 'never'};
Returns: ${value}${returnsSet ? '[]' : ''};${computed}
};`;
  });

/**
 * Indents by the brackets at the ends of lines: a closing one at the start steps back before its
 * line is placed, an opening one at the end steps in for the next. `Relationships: [{` therefore
 * counts once, and so does the `},];` that ends it, which keeps the depth even.
 */
const indented = (text: string) => {
  let depth = 0;
  return text
    .split('\n')
    .map(line => {
      if (/^[}\]]/.test(line)) depth -= 1;
      const shifted = '  '.repeat(Math.max(depth, 0)) + line;
      if (/[{[]$/.test(line)) depth += 1;
      return line ? shifted : line;
    })
    .join('\n');
};

const source = indented(`// Written by \`npm run types\` from the migrations.
import type { SubjectKey } from '../lib/subjects';

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

export type Database = {
public: {
Tables: {
${relationsOf('r').join('\n')}
};
Views: {
${relationsOf('v').join('\n')}
};
Functions: {
${functions.join('\n')}
};
Enums: Record<never, never>;
CompositeTypes: Record<never, never>;
};
};
`);

// With `--check` the file stays untouched, and a single differing character gives exit code 1.
if (!process.argv.includes('--check')) writeFileSync(FILE, source);
else if (readFileSync(FILE, 'utf8') !== source) {
  console.error('src/core/backend/database.types.ts is not what the migrations say. Run `npm run types`.');
  process.exitCode = 1;
}
