/*
 * Reads from PostgreSQL's system catalogs what schema public holds: tables and views, the foreign
 * keys between them, and functions with their arguments and results. Three queries let the
 * database build the nested lists as JSON, and readCatalog() turns the pairs of name and type into
 * Maps. The result is a snapshot, so a later change of the schema needs another call.
 */
import type { PGlite } from '@electric-sql/pglite';

export interface Relation {
  name: string;
  /** Column name to SQL type. */
  columns: Map<string, string>;
  /**
   * In the order of the primary key; empty for views and for tables without one.
   */
  key: string[];
}

/**
 * A foreign key. Both column lists run in step: fromColumns[0] points to toColumns[0], and so on.
 */
export interface Link {
  from: string;
  fromColumns: string[];
  to: string;
  toColumns: string[];
}

export interface Procedure {
  name: string;
  args: { name: string; type: string; isOptional: boolean }[];
  returnsSet: boolean;
  isVoid: boolean;
  /** SQL type of what it gives. */
  returns: string;
  /** Columns of the rows it gives; null for a single value. */
  columns: Map<string, string> | null;
  /** The table whose row it takes, when it serves as a computed relation, and the table that it gives. */
  rowOf: string | null;
  gives: string | null;
  /**
   * True for a set-returning function declared with ROWS 1. PostgreSQL stores 1000 when nothing is
   * declared, and 0 when no set is returned.
   */
  givesOne: boolean;
}

/** What schema `public` holds. Only names that stand here ever reach a statement. */
export interface Catalog {
  relations: Map<string, Relation>;
  links: Link[];
  procedures: Map<string, Procedure[]>;
}

/**
 * array_position() sorts by place in the index, not in the table: a key declared as (b, a) gives b
 * first.
 */
const RELATIONS = `
  select c.relname as name,
    (select json_agg(json_build_array(a.attname, format_type(a.atttypid, a.atttypmod)) order by a.attnum)
       from pg_attribute a where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    coalesce((select json_agg(a.attname order by array_position(i.indkey::int2[], a.attnum))
       from pg_index i join pg_attribute a on a.attrelid = c.oid and a.attnum = any(i.indkey)
      where i.indrelid = c.oid and i.indisprimary), '[]') as key
  from pg_class c
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p')`;

/**
 * The ordinality numbers keep the columns of a composite key paired, since a join alone promises
 * no order.
 */
const LINKS = `
  select f.relname as "from", t.relname as "to",
    (select json_agg(a.attname order by n) from unnest(k.conkey) with ordinality u(num, n)
       join pg_attribute a on a.attrelid = k.conrelid and a.attnum = num) as "fromColumns",
    (select json_agg(a.attname order by n) from unnest(k.confkey) with ordinality u(num, n)
       join pg_attribute a on a.attrelid = k.confrelid and a.attnum = num) as "toColumns"
  from pg_constraint k join pg_class f on f.oid = k.conrelid join pg_class t on t.oid = k.confrelid
  where k.contype = 'f' and f.relnamespace = 'public'::regnamespace and t.relnamespace = 'public'::regnamespace`;

/**
 * Defaults belong to the last arguments: with three arguments and one default, n > 3 - 1 holds for
 * the third alone. Columns come from the returned row type or else from the output parameters;
 * with neither, json_agg() over no rows gives null, the sign of a single value.
 */
const PROCEDURES = `
  select p.proname as name, format_type(p.prorettype, null) as returns, p.proretset as "returnsSet", p.prorettype = 'void'::regtype as "isVoid", p.prorows = 1 as "givesOne",
    (select c.relname from pg_type y join pg_class c on c.oid = y.typrelid
      where y.oid = p.proargtypes[0] and c.relnamespace = 'public'::regnamespace) as "rowOf",
    r.relname as gives,
    coalesce((select json_agg(json_build_object('name', coalesce(p.proargnames[n], ''), 'type', format_type(t, null),
         'isOptional', n > p.pronargs - p.pronargdefaults) order by n)
       from unnest(p.proargtypes::oid[]) with ordinality u(t, n)), '[]') as args,
    coalesce(
      (select json_agg(json_build_array(a.attname, format_type(a.atttypid, a.atttypmod)) order by a.attnum)
         from pg_attribute a where a.attrelid = r.oid and a.attnum > 0 and not a.attisdropped),
      (select json_agg(json_build_array(p.proargnames[n], format_type(t, null)) order by n)
         from unnest(p.proallargtypes, p.proargmodes) with ordinality u(t, mode, n) where mode in ('t', 'o'))
    ) as columns
  from pg_proc p
    left join pg_type y on y.oid = p.prorettype left join pg_class r on r.oid = y.typrelid and r.relkind in ('r', 'v', 'c')
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype`;

type Columns = [name: string, type: string][];

export async function readCatalog(pg: PGlite): Promise<Catalog> {
  const relations = await pg.query<{ name: string; columns: Columns; key: string[] }>(RELATIONS);
  const links = await pg.query<Link>(LINKS);
  const procedures = await pg.query<Omit<Procedure, 'columns'> & { columns: Columns | null }>(PROCEDURES);
  const byName = new Map<string, Procedure[]>();
  for (const row of procedures.rows) {
    const procedure = { ...row, columns: row.columns && new Map(row.columns) };
    // Overloaded functions share a name, so each name leads to a list.
    byName.set(row.name, [...(byName.get(row.name) ?? []), procedure]);
  }
  return {
    relations: new Map(relations.rows.map(row => [row.name, { ...row, columns: new Map(row.columns) }])),
    links: links.rows,
    procedures: byName,
  };
}
