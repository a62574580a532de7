/** Reading what a visitor sent, which may be anything. */

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The database and this server read JSON by recursion: what nests deeper than any screen writes would end them. */
const MAX_DEPTH = 100;

const isDeeper = (value: unknown, depth: number): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (depth === 0 || Object.values(value).some(inner => isDeeper(inner, depth - 1)));

/** What a request's body says. Throws when it is no JSON, or too deep. */
export function readJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  if (isDeeper(value, MAX_DEPTH)) throw new RangeError(`The JSON is nested deeper than ${MAX_DEPTH} levels`);
  return value;
}

/** A text field; empty when it is missing or something else. */
export const textOf = (value: unknown, maxLength = 2000): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, maxLength) : '';

/** A table's entry under a name that was sent: "constructor" finds nothing. */
export const entryOf = <T>(table: Record<string, T>, name: string): T | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;
