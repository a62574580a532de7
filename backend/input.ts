/** Reading what a visitor sent, which may be anything. */

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A text field; empty when it is missing or something else. */
export const textOf = (value: unknown, maxLength = 2000): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, maxLength) : '';

/** A table's entry under a name that was sent: "constructor" finds nothing. */
export const entryOf = <T>(table: Record<string, T>, name: string): T | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;
