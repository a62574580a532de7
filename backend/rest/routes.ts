/*
 * Answers REST requests for tables and functions with the parameters, headers and error codes that
 * the Supabase client expects. A route first prepares its work, reading the body and finding the
 * name in the catalog, and `answer` then runs that work under the caller's role. The functions in
 * between write SQL text and collect the request's values in a `Values` list that is sent beside
 * it, so a statement must always run with the list it was built with. The database makes the JSON
 * itself, and it is passed on as text without being parsed. A `RestFailure` thrown along the way
 * becomes the error answer.
 */
import type { Results } from '@electric-sql/pglite';
import { type Context, Hono } from 'hono';
import type { Caller } from '../../functions/caller.ts';
import { readJson } from '../../functions/input.ts';
import type { Database } from '../database.ts';
import { type Catalog, type Procedure, type Relation, readCatalog } from './catalog.ts';
import { failureOf, RestFailure } from './failure.ts';
import { boundedList, ident, orderOf, type Source, selectOf, sourceOf, Values, whereOf } from './sql.ts';

/** The hosted service's cap: a read that needs more than this must come in pages. */
const MAX_ROWS = 1000;

interface Answer {
  status: number;
  /** JSON text made by the database; null sends nothing. */
  body: string | null;
  /**
   * Has the form `0-9/25` for rows 0 to 9 of 25. A star stands for an unknown part, and the client
   * takes its count from behind the slash.
   */
  contentRange?: string;
}

/**
 * Already bound to the caller and, where needed, to a transaction, so the functions that build SQL
 * need not know about either.
 */
type Run = <T>(sql: string, values: (string | null)[]) => Promise<Results<T>>;

interface Wishes {
  wantsObject: boolean;
  wantsRows: boolean;
  wantsCount: boolean;
  prefer: string;
}

/**
 * Headers are searched for parts rather than compared, because one `prefer` may hold several
 * wishes, such as `return=representation,count=exact`.
 */
function wishesOf(request: Request): Wishes {
  const prefer = request.headers.get('prefer') ?? '';
  return {
    prefer,
    wantsObject: (request.headers.get('accept') ?? '').includes('vnd.pgrst.object'),
    wantsRows: prefer.includes('return=representation'),
    wantsCount: prefer.includes('count=exact'),
  };
}

/**
 * Missing and empty text give the fallback. Signs, fractions and more than nine digits are
 * refused, which matters because offset and limit are written into the SQL text itself and not
 * sent as values.
 */
const wholeNumber = (text: string | null | undefined, fallback: number): number => {
  if (text === null || text === undefined || text === '') return fallback;
  if (!/^\d{1,9}$/.test(text)) throw new RestFailure(400, 'PGRST103', `"${text}" is no whole number`);
  return Number(text);
};

function pageOf(request: Request, query: URLSearchParams) {
  const range = /^(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '');
  const offset = wholeNumber(query.get('offset') ?? range?.[1], 0);
  // Both ends of a range count: `3-9` means offset 3 and 9 - 3 + 1 = 7 rows. An open end such as
  // `3-` asks for as many as the cap allows.
  const wanted = range?.[2] ? Number(range[2]) - offset + 1 : MAX_ROWS;
  return { offset, limit: Math.min(wholeNumber(query.get('limit'), wanted), MAX_ROWS) };
}

/**
 * The single row that a statement returns: the list as JSON text, how many rows it holds, and how
 * many there would be without paging, or null if nobody asked.
 */
interface Found {
  body: string;
  count: number;
  total: number | null;
}

/** One object instead of a list, or the refusal that says how many there were. */
function asObject({ body, count }: Found): string {
  // The text is a list with one element, so cutting off its brackets leaves the object:
  // `[{"nis":"7"}]` becomes `{"nis":"7"}`. Nothing is parsed, so large numbers keep their digits.
  if (count === 1) return body.trim().slice(1, -1);
  throw new RestFailure(
    406,
    'PGRST116',
    'Cannot coerce the result to a single JSON object',
    `The result contains ${count} rows`,
  );
}

/**
 * Serves tables and set-returning functions alike. `from` writes the source of the rows and may
 * add values of its own; `skip` names the query keys that are arguments of a function and must not
 * be read as filters.
 */
async function readRows(
  run: Run,
  catalog: Catalog,
  source: Source,
  from: (values: Values) => string,
  request: Request,
  query: URLSearchParams,
  skip?: ReadonlySet<string>,
): Promise<Answer> {
  const { wantsObject, wantsCount } = wishesOf(request);
  const { offset, limit } = pageOf(request, query);
  const values = new Values();
  const rows = from(values);
  const where = whereOf(source, 't', query, values, skip);
  // Same source and same filter as the page, but without limit and offset. It is placed inside the
  // same statement, so it can share the values already collected.
  const number = `select count(*)::int as total from ${rows} t${where}`;
  const isHead = request.method === 'HEAD';
  // Who asks only for the number names columns and order, too: they are checked, but no row is read.
  const shown = isHead ? new Values() : values;
  // For HEAD these texts are built but left out of the statement. Their values go into a list that
  // is thrown away, since Postgres refuses a statement sent with more values than it uses.
  const columns = selectOf(catalog, source, 't', query.get('select'), shown);
  const order = orderOf(source, 't', query.get('order'), shown);
  const page = `select ${columns} from ${rows} t${where}${order} limit ${limit} offset ${offset}`;
  // Works out how many rows the page would hold: with 5 in total, offset 3 and limit 1000, that is
  // 2. An offset past the end would give a negative number, hence the zero.
  const statement = isHead
    ? `select '' as body, greatest(least(total - ${offset}, ${limit}), 0) as count, total from (${number}) n`
    : `select coalesce(json_agg(row_to_json(s)), '[]')::text as body, count(*)::int as count,
         ${wantsCount ? `(${number})` : 'null'} as total from (${page}) s`;
  const found = await run<Found>(statement, values.list);
  const result = found.rows[0]!;
  if (!wantsCount) result.total = null;
  // Can only be noticed when the total was asked for. An offset equal to the total is allowed and
  // gives an empty page.
  if (result.total !== null && offset > result.total) {
    const details = `An offset of ${offset} was requested, but there are only ${result.total} rows.`;
    throw new RestFailure(416, 'PGRST103', 'Requested range not satisfiable', details);
  }
  const span = result.count > 0 ? `${offset}-${offset + result.count - 1}` : '*';
  const isPartial = result.total !== null && result.count < result.total;
  return {
    status: isPartial ? 206 : 200,
    body: isHead ? null : wantsObject ? asObject(result) : result.body,
    contentRange: `${span}/${result.total ?? '*'}`,
  };
}

/** The given columns of a write, each known to the table. */
function writtenColumns(relation: Relation, rows: readonly object[], listed: string | null): string[] {
  // The `columns` parameter wins, and the client puts its names in quotes. Without it the first
  // row decides, so a key found only in later rows is not written.
  const names = listed
    ? listed.split(',').map(name => name.replace(/^"|"$/g, ''))
    : Object.keys(rows[0] ?? {});
  for (const name of names) {
    if (relation.columns.has(name)) continue;
    const message = `Could not find the '${name}' column of '${relation.name}' in the schema cache`;
    throw new RestFailure(400, 'PGRST204', message);
  }
  // Postgres refuses a statement that names a column twice.
  return [...new Set(names)];
}

async function bodyOf(request: Request): Promise<unknown> {
  const text = await request.text();
  // A procedure without arguments may be called with an empty body, which therefore counts as an
  // empty object.
  if (text === '') return {};
  try {
    return readJson(text);
  } catch (error) {
    const message = error instanceof RangeError ? error.message : 'Empty or invalid json';
    throw new RestFailure(400, 'PGRST102', message);
  }
}

const isObject = (value: unknown): value is object =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

function insertOf(
  relation: Relation,
  payload: unknown,
  query: URLSearchParams,
  prefer: string,
  values: Values,
): string {
  const rows = Array.isArray(payload) ? payload : [payload];
  if (!rows.every(isObject))
    throw new RestFailure(400, 'PGRST102', 'Expected an object or an array of objects');
  const table = `public.${ident(relation.name)}`;
  const names = writtenColumns(relation, rows, query.get('columns'));
  const columns = names.map(ident).join(', ');
  // Without any column the table's defaults fill the row.
  if (names.length === 0) return `insert into ${table} as t default values`;
  // All rows travel as one JSON value, however many there are, and the database converts the
  // fields to the column types. A key that a row lacks becomes null.
  const typed = `json_populate_recordset(null::${table}, ${values.add(JSON.stringify(rows))}::json)`;
  let statement = `insert into ${table} as t (${columns}) select ${columns} from ${typed}`;
  const resolution = /resolution=(merge|ignore)-duplicates/.exec(prefer)?.[1];
  if (resolution) {
    const target = query.get('on_conflict')?.split(',') ?? relation.key;
    // Called only for its refusal: a conflict column the table does not know ends in the same
    // error as an unknown written column.
    for (const name of target) if (!relation.columns.has(name)) writtenColumns(relation, [], name);
    const change =
      resolution === 'merge'
        ? `do update set ${names.map(name => `${ident(name)} = excluded.${ident(name)}`).join(', ')}`
        : 'do nothing';
    statement += ` on conflict (${target.map(ident).join(', ')}) ${change}`;
  }
  return statement;
}

function updateOf(
  relation: Relation,
  payload: unknown,
  query: URLSearchParams,
  values: Values,
): string | null {
  if (!isObject(payload)) throw new RestFailure(400, 'PGRST102', 'Expected an object');
  const names = writtenColumns(relation, [payload], query.get('columns'));
  // Nothing to set, and an empty `set` would not be valid SQL; `writeRows` answers null without
  // running anything.
  if (names.length === 0) return null;
  const table = `public.${ident(relation.name)}`;
  const typed = `json_populate_record(null::${table}, ${values.add(JSON.stringify(payload))}::json)`;
  const changes = names.map(name => `${ident(name)} = new_values.${ident(name)}`).join(', ');
  return `update ${table} as t set ${changes} from ${typed} new_values${filterOf(relation, query, values)}`;
}

/** A change without any condition would hit the whole table: nobody means that. */
function filterOf(relation: Relation, query: URLSearchParams, values: Values): string {
  const where = whereOf(sourceOf(relation), 't', query, values);
  if (!where) throw new RestFailure(400, '21000', 'UPDATE and DELETE require a WHERE clause');
  return where;
}

async function writeRows(
  run: Run,
  catalog: Catalog,
  relation: Relation,
  request: Request,
  query: URLSearchParams,
  payload: unknown,
): Promise<Answer> {
  const { prefer, wantsObject, wantsRows, wantsCount } = wishesOf(request);
  const values = new Values();
  const { method } = request;
  const statement =
    method === 'POST'
      ? insertOf(relation, payload, query, prefer, values)
      : method === 'PATCH'
        ? updateOf(relation, payload, query, values)
        : `delete from public.${ident(relation.name)} as t${filterOf(relation, query, values)}`;
  // A 204 must not carry a body, so it is used only when no rows were asked for.
  const status = method === 'POST' ? 201 : wantsRows ? 200 : 204;
  // For an empty list `insertOf` may have written an insert of default values, which would add a
  // row nobody sent. It must not run.
  const isNothing = statement === null || (Array.isArray(payload) && payload.length === 0);
  if (isNothing) return { status, body: wantsRows ? '[]' : null };
  // Does not read the written rows back, because `returning` would also require the right to
  // select them. The count comes from the database's own report.
  if (!wantsRows) {
    const { affectedRows } = await run(statement, values.list);
    return { status, body: null, contentRange: `*/${wantsCount ? (affectedRows ?? 0) : '*'}` };
  }
  const columns = selectOf(catalog, sourceOf(relation), 't', query.get('select'), values);
  // A caller may write rows of which some columns are closed to him.
  const asked = query.get('select')?.split(',') ?? ['*'];
  // For `nis,status` just these two columns are returned. An alias, a JSON path or an embedded
  // table is no column name, so the whole row is needed to work it out afterwards.
  const isPlain = asked.every(name => relation.columns.has(name));
  const returned = isPlain ? asked.map(name => `t.${ident(name)}`).join(', ') : 't.*';
  const { rows } = await run<Found>(
    `with changed as (${statement} returning ${returned})
     select coalesce(json_agg(row_to_json(s)), '[]')::text as body, count(*)::int as count from (select ${columns} from changed t) s`,
    values.list,
  );
  const found = rows[0]!;
  return {
    status,
    body: wantsObject ? asObject(found) : found.body,
    contentRange: `*/${wantsCount ? found.count : '*'}`,
  };
}

/** A procedure may be asked about every student of a large school. */
const MAX_ARGUMENT = 5000;

function argument(value: unknown, type: string, values: Values): string {
  if (value === null || value === undefined) return `null::${type}`;
  // Comes before the list case, so that a list meant for a JSON argument stays JSON.
  if (type === 'json' || type === 'jsonb') return `${values.add(JSON.stringify(value))}::${type}`;
  if (type.endsWith('[]') && Array.isArray(value)) {
    // The list is sent as one JSON text and unpacked in the database, so `[1,2,3]` needs a single
    // value and not three.
    const items = JSON.stringify(boundedList(value, MAX_ARGUMENT));
    return `array(select jsonb_array_elements_text(${values.add(items)}::jsonb))::${type}`;
  }
  return `${values.add(typeof value === 'object' ? JSON.stringify(value) : String(value))}::${type}`;
}

/**
 * Functions may share a name, so the arguments choose: all given names must exist and all required
 * ones must be given. `tambah` with `a` alone fits because `b` has a default; with `c` it does
 * not.
 */
function findProcedure(catalog: Catalog, name: string, given: readonly string[]): Procedure {
  const found = catalog.procedures
    .get(name)
    ?.find(
      ({ args }) =>
        given.every(key => args.some(arg => arg.name === key)) &&
        args.every(arg => arg.isOptional || given.includes(arg.name)),
    );
  if (found) return found;
  const message = `Could not find the function public.${name}(${given.join(', ')}) in the schema cache`;
  throw new RestFailure(404, 'PGRST202', message);
}

async function callProcedure(
  run: Run,
  catalog: Catalog,
  name: string,
  request: Request,
  query: URLSearchParams,
  payload: unknown,
): Promise<Answer> {
  const isRead = request.method !== 'POST';
  // In an address, arguments and filters stand side by side. In `cari=X.1&order=nis` the first
  // belongs to the function and the second to the reading of its rows.
  const known = new Set(catalog.procedures.get(name)?.flatMap(({ args }) => args.map(arg => arg.name)));
  const given: Record<string, unknown> = isRead
    ? Object.fromEntries([...query].filter(([key]) => known.has(key)))
    : isObject(payload)
      ? (payload as Record<string, unknown>)
      : {};
  const procedure = findProcedure(catalog, name, Object.keys(given));
  // Written as a function because `readRows` makes its own `Values`, and the arguments must end up
  // in that list.
  const call = (values: Values) => {
    const args = procedure.args
      .filter(arg => arg.name in given)
      .map(({ name: key, type }) => {
        // In an address everything is text, also JSON: the database reads it as the argument's type.
        const value = isRead ? `${values.add(query.get(key))}::${type}` : argument(given[key], type, values);
        // Passing by name leaves the order free and lets omitted arguments take their defaults.
        return `${ident(key)} => ${value}`;
      });
    return `public.${ident(name)}(${args.join(', ')})`;
  };
  if (procedure.columns && procedure.returnsSet) {
    const source: Source = { name, columns: procedure.columns, relation: procedure.gives };
    // With POST the arguments are in the body, so a key in the address is a filter even if it is
    // named like an argument.
    return readRows(run, catalog, source, call, request, query, isRead ? known : undefined);
  }
  const values = new Values();
  const result = call(values);
  if (procedure.isVoid) {
    await run(`select ${result}`, values.list);
    return { status: 204, body: null };
  }
  const value = procedure.returnsSet
    ? `(select coalesce(json_agg(v), '[]') from ${result} v)`
    : `to_json(${result})`;
  const { rows } = await run<{ body: string | null }>(`select ${value}::text as body`, values.list);
  // A function that returns null yields no text, but the client still needs valid JSON.
  return { status: 200, body: rows[0]?.body ?? 'null' };
}

export function restRoutes(
  db: Database,
  callerOf: (request: Request) => Promise<Caller>,
  addressOf: (context: Context) => string,
): Hono {
  const app = new Hono();
  // Holds the promise and not the result, so requests that arrive together share one reading.
  let catalog: Promise<Catalog> | undefined;

  /** Read once; a name that is missing may belong to a migration that came later. */
  async function catalogWith(holds: (catalog: Catalog) => boolean): Promise<Catalog> {
    catalog ??= readCatalog(db.pg);
    const known = await catalog;
    if (holds(known)) return known;
    // The new catalog also serves later requests. If the name is still missing, the routes refuse
    // it with a 404.
    catalog = readCatalog(db.pg);
    return catalog;
  }

  async function answer(
    context: Context,
    prepare: (request: Request, query: URLSearchParams) => Promise<(run: Run) => Promise<Answer>>,
  ) {
    const request = context.req.raw;
    const caller = { ...(await callerOf(request)), address: addressOf(context) };
    try {
      // Body, catalog and name are dealt with before any statement runs, so a transaction holds
      // nothing but the work itself.
      const work = await prepare(request, new URL(request.url).searchParams);
      // Only a write that must hit one row can still be refused after its statement, and is then undone.
      const { status, body, contentRange } =
        wishesOf(request).wantsObject && request.method !== 'GET'
          ? await db.as(caller, tx => work((sql, values) => tx.query(sql, values)))
          : await work((sql, values) => db.statement(caller, sql, values));
      const headers = new Headers({ 'Content-Type': 'application/json; charset=utf-8' });
      if (contentRange) headers.set('Content-Range', contentRange);
      return new Response(body, { status, headers });
    } catch (error) {
      // The role matters because a missing right is a 401 for an anonymous caller and a 403 for
      // the others.
      const failure = failureOf(error, caller.role !== 'anon');
      // What is no known refusal is passed on instead of being dressed up as one.
      if (!failure) throw error;
      const { status, code, message, details, hint } = failure;
      return context.json({ code, message, details, hint }, status as 400);
    }
  }

  app.on(['GET', 'HEAD', 'POST'], '/rpc/:name', context =>
    answer(context, async (request, query) => {
      const name = context.req.param('name');
      const payload = request.method === 'POST' ? await bodyOf(request) : null;
      const known = await catalogWith(({ procedures }) => procedures.has(name));
      return run => callProcedure(run, known, name, request, query, payload);
    }),
  );

  // Matches a single segment, so `/rpc/name` does not end up here. A method that is not listed
  // finds no route and gets a 404.
  app.on(['GET', 'HEAD', 'POST', 'PATCH', 'DELETE'], '/:table', context =>
    answer(context, async (request, query) => {
      const name = context.req.param('table');
      const isRead = request.method === 'GET' || request.method === 'HEAD';
      const payload = isRead || request.method === 'DELETE' ? null : await bodyOf(request);
      const known = await catalogWith(({ relations }) => relations.has(name));
      const relation = known.relations.get(name);
      if (!relation) {
        throw new RestFailure(
          404,
          'PGRST205',
          `Could not find the table 'public.${name}' in the schema cache`,
        );
      }
      return run =>
        isRead
          ? readRows(run, known, sourceOf(relation), () => `public.${ident(name)}`, request, query)
          : writeRows(run, known, relation, request, query, payload);
    }),
  );
  return app;
}
