import type { Catalog, Relation } from './catalog.ts';
import { RestFailure, unknownColumn, unreadable } from './failure.ts';
import { insideBrackets, listOf, splitOutside, unquote } from './syntax.ts';

/**
 * The database answers one request after the other and can't be interrupted: what a single one may ask for is bounded,
 * far above what a screen needs, so that nobody waits for more than some seconds.
 */
const MAX_COLUMNS = 400;
const MAX_LIST = 1000;
const MAX_PATTERN = 300;

const tooMuch = (what: string) => new RestFailure(400, 'PGRST100', `The request holds too many ${what}`);

export function boundedList<T>(items: T[], max = MAX_LIST): T[] {
  if (items.length > max) throw tooMuch('values in one list');
  return items;
}

/** How much more than a plain column: a search in a text or a whole document, and rows looked up for every row. */
const HEAVY = 5;
const EMBED = 100;

/** The values of a statement; every text of a request goes in here and never into the statement itself. */
export class Values {
  readonly list: (string | null)[] = [];
  private columns = 0;

  /** Each mention of a column is work for every row. */
  countColumns(weight: number): void {
    this.columns += weight;
    if (this.columns > MAX_COLUMNS) throw tooMuch('columns and conditions');
  }

  add(value: string | null): string {
    this.list.push(value);
    return `$${this.list.length}::text`;
  }
}

export const ident = (name: string) => `"${name.replaceAll('"', '""')}"`;

/** The rows a statement works on: a table, a view, or what a procedure gives. */
export interface Source {
  name: string;
  columns: Map<string, string>;
  /** For links to other tables; null for rows without a table. */
  relation: string | null;
}

export const sourceOf = ({ name, columns }: Relation): Source => ({ name, columns, relation: name });

interface Expression {
  sql: string;
  type: string;
  name: string;
}

/** A column, or a path into its JSON. */
function expression(source: Source, alias: string, text: string, values: Values): Expression {
  const [column = '', ...path] = text.split(/(->>?)/);
  const name = unquote(column);
  const type = source.columns.get(name);
  if (type === undefined) throw unknownColumn(source.name, name);
  values.countColumns(path.length > 0 ? HEAVY : 1);
  let sql = `${alias}.${ident(name)}`;
  if (path.length === 0) return { sql, type, name };
  sql = `to_jsonb(${sql})`;
  let last = name;
  for (let at = 0; at < path.length; at += 2) {
    last = unquote(path[at + 1] ?? '');
    sql += ` ${path[at]} ${/^-?\d{1,9}$/.test(last) ? last : values.add(last)}`;
  }
  return { sql: `(${sql})`, type: path.at(-2) === '->>' ? 'text' : 'jsonb', name: last };
}

const COMPARE: Record<string, string> = { eq: '=', neq: '<>', gt: '>', gte: '>=', lt: '<', lte: '<=' };
/** No regular expressions: a short one can keep the database busy for years. */
const PATTERN = new Set(['like', 'ilike']);
const CONTAIN: Record<string, string> = { cs: '@>', cd: '<@', ov: '&&' };
const IS = new Set(['null', 'not_null', 'true', 'false', 'unknown']);

function condition(
  source: Source,
  alias: string,
  column: string,
  rule: string,
  values: Values,
  isNested: boolean,
): string {
  const negated = rule.startsWith('not.');
  const text = negated ? rule.slice(4) : rule;
  const dot = text.indexOf('.');
  const operator = dot < 0 ? text : text.slice(0, dot);
  const raw = dot < 0 ? '' : text.slice(dot + 1);
  const { sql, type } = expression(source, alias, column, values);
  const value = () => values.add(isNested ? unquote(raw) : raw);

  let test: string;
  if (COMPARE[operator]) test = `${sql} ${COMPARE[operator]} ${value()}::${type}`;
  else if (operator === 'isdistinct') test = `${sql} is distinct from ${value()}::${type}`;
  else if (PATTERN.has(operator)) {
    values.countColumns(HEAVY);
    if (raw.length > MAX_PATTERN) throw tooMuch('letters in a pattern');
    test = `${sql}::text ${operator} replace(${value()}, '*', '%')`;
  } else if (CONTAIN[operator]) test = `${sql} ${CONTAIN[operator]} ${value()}::${type}`;
  else if (operator === 'in') {
    const items = JSON.stringify(boundedList(listOf(raw)));
    // Cast one by one: a cast of the whole list would keep the database from using an index.
    test = `${sql} = any(array(select item::${type} from jsonb_array_elements_text(${values.add(items)}::jsonb) item))`;
  } else if (operator === 'is' && IS.has(raw.toLowerCase())) {
    test = `${sql} is ${raw.toLowerCase().replace('_', ' ')}`;
  } else throw unreadable('filter', rule);
  return negated ? `not (${test})` : `(${test})`;
}

/** The conditions of an either-or or all-of list, which may hold further lists. */
function group(source: Source, alias: string, kind: 'and' | 'or', text: string, values: Values): string {
  const tests = splitOutside(insideBrackets(text), ',').map(item => {
    const nested = /^(not\.)?(and|or)(\(.*)$/s.exec(item);
    if (nested) {
      const inner = group(source, alias, nested[2] as 'and' | 'or', nested[3]!, values);
      return nested[1] ? `not ${inner}` : inner;
    }
    const dot = splitOutside(item, '.')[0]!.length;
    return condition(source, alias, item.slice(0, dot), item.slice(dot + 1), values, true);
  });
  return `(${tests.join(` ${kind} `)})`;
}

const RESERVED = new Set(['select', 'order', 'limit', 'offset', 'columns', 'on_conflict', 'apikey']);

export function whereOf(
  source: Source,
  alias: string,
  query: URLSearchParams,
  values: Values,
  skip?: ReadonlySet<string>,
): string {
  const tests: string[] = [];
  for (const [name, value] of query) {
    if (RESERVED.has(name) || skip?.has(name)) continue;
    const list = /^(not\.)?(and|or)$/.exec(name);
    if (list)
      tests.push(`${list[1] ? 'not ' : ''}${group(source, alias, list[2] as 'and' | 'or', value, values)}`);
    else tests.push(condition(source, alias, name, value, values, false));
  }
  return tests.length > 0 ? ` where ${tests.join(' and ')}` : '';
}

export function orderOf(source: Source, alias: string, text: string | null, values: Values): string {
  if (!text) return '';
  const terms = splitOutside(text, ',').map(term => {
    const [column = '', ...words] = splitOutside(term, '.');
    const direction = words.map(word => {
      if (word === 'asc' || word === 'desc') return ` ${word}`;
      if (word === 'nullsfirst' || word === 'nullslast') return ` nulls ${word.slice(5)}`;
      throw unreadable('order', term);
    });
    return expression(source, alias, column, values).sql + direction.join('');
  });
  return ` order by ${terms.join(', ')}`;
}

/** Another table's rows inside each row: to one as an object or null, to many as an array. */
function embed(
  catalog: Catalog,
  source: Source,
  alias: string,
  target: string,
  inner: string,
  values: Values,
): string {
  const [name = '', ...hints] = target.split('!');
  if (hints.includes('inner')) throw new RestFailure(400, 'PGRST200', 'Inner joins are not served here.');
  // Rows of rows of rows: their number multiplies with each level.
  if (alias !== 't') throw tooMuch('tables inside each other');
  values.countColumns(EMBED);
  const row = 'tt';
  const related = catalog.relations.get(name);
  const object = (from: string, join = '') => {
    const columns = selectOf(catalog, sourceOf(related!), row, inner, values);
    return `from (select ${columns} from ${from} ${row}${join}) ${row}_x`;
  };
  const isOne = (from: string, join?: string) => `(select row_to_json(${row}_x) ${object(from, join)})`;

  const computed = catalog.procedures
    .get(name)
    ?.find(({ rowOf, gives }) => rowOf && rowOf === source.relation && gives === name);
  if (computed && related)
    return isOne(`public.${ident(name)}(row(${alias}.*)::public.${ident(source.relation!)})`);

  const link = related && catalog.links.find(({ from, to }) => from === source.relation && to === name);
  const back = related && catalog.links.find(({ from, to }) => from === name && to === source.relation);
  const match = (mine: string[], theirs: string[]) =>
    ` where ${mine.map((column, at) => `${alias}.${ident(column)} = ${row}.${ident(theirs[at]!)}`).join(' and ')}`;
  if (link) return isOne(`public.${ident(name)}`, match(link.fromColumns, link.toColumns));
  if (back) {
    const rows = object(`public.${ident(name)}`, match(back.toColumns, back.fromColumns));
    return `coalesce((select json_agg(row_to_json(${row}_x)) ${rows}), '[]')`;
  }
  throw new RestFailure(
    400,
    'PGRST200',
    `Could not find a relationship between '${source.name}' and '${name}' in the schema cache`,
  );
}

/** One word: after a blank, the rest of the statement could follow. */
const CAST = /^[a-z][a-z0-9_]*(\[\])?$/;

/** The selected columns, with aliases, paths into JSON, casts and other tables' rows. */
export function selectOf(
  catalog: Catalog,
  source: Source,
  alias: string,
  text: string | null,
  values: Values,
): string {
  const items = splitOutside(text || '*', ',').map(item => item.trim());
  return items
    .map(item => {
      if (item === '*') {
        values.countColumns(source.columns.size);
        return `${alias}.*`;
      }
      const renamed = /^("(?:[^"\\]|\\.)*"|[^:"(]+):(?!:)(.+)$/s.exec(item);
      const given = renamed && unquote(renamed[1]!);
      const rest = renamed ? renamed[2]! : item;
      const nested = /^([^("]+)(\(.*\))$/s.exec(rest);
      if (nested) {
        const inner = insideBrackets(nested[2]!);
        return `${embed(catalog, source, alias, nested[1]!, inner, values)} as ${ident(given ?? nested[1]!.split('!')[0]!)}`;
      }
      const [column = '', cast] = rest.split('::');
      const { sql, name } = expression(source, alias, column, values);
      if (cast && !CAST.test(cast)) throw unreadable('select', item);
      return `${sql}${cast ? `::${cast}` : ''} as ${ident(given ?? name)}`;
    })
    .join(', ');
}
