/** A value inside an either-or filter: quoted, so that commas, points and brackets in names stay part of it. */
export function quoted(value: string): string {
  return `"${value.replaceAll('\\', '\\\\').replaceAll('"', '\\"')}"`;
}

/** The text of an either-or filter from [column, operator, value] conditions: `.or(anyOf([...]))`. */
export function anyOf(
  conditions: readonly (readonly [column: string, operator: string, value: string | null])[],
): string {
  return conditions
    .map(([column, operator, value]) => `${column}.${operator}.${value === null ? 'null' : quoted(value)}`)
    .join(',');
}

/**
 * Typed text inside a `like` pattern: its own wildcards lose their meaning. The backend reads every `*` as "anything",
 * escaped or not; "any one character" comes nearest to it. So it does to an apostrophe: phones type "Nur’aini" where the
 * office has "Nur'aini".
 */
export function escapePattern(text: string): string {
  return text.replace(/[\\%_]/g, character => `\\${character}`).replace(/[*'’‘ʼ`]/g, '_');
}

const NETWORK_FAILURE = /failed to fetch|load failed|fetcherror|timeouterror|network/i;

/**
 * Whether a failure means "no connection", so that a write may wait in the offline queue. A server that is down or has
 * too much to do is as good as none.
 */
export function isNetworkError(error: unknown): boolean {
  if (typeof navigator !== 'undefined' && navigator.onLine === false) return true;
  const status = Number((error as { status?: unknown } | null)?.status);
  if (status >= 500 || status === 429) return true;
  const text =
    error instanceof Error
      ? `${error.name} ${error.message}`
      : String((error as { message?: unknown })?.message ?? error);
  return NETWORK_FAILURE.test(text);
}
