/** A refusal in the form that the client reads. */
export class RestFailure extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details: string | null = null,
    readonly hint: string | null = null,
  ) {
    super(message);
  }
}

export const unknownColumn = (relation: string, column: string) =>
  new RestFailure(400, '42703', `column ${relation}.${column} does not exist`);

export const unreadable = (what: string, text: string) =>
  new RestFailure(400, 'PGRST100', `"failed to parse ${what} (${text.slice(0, 200)})"`);

/**
 * The first match counts, and codes that match nothing become 400. A duplicate key, 23505, gives
 * 409, and the connection errors of class 08 give 503.
 */
const STATUS: [code: RegExp, status: number][] = [
  [/^(23503|23505)$/, 409],
  [/^(42883|42P01)$/, 404],
  [/^(08|53)/, 503],
  [/^(40|55|57|58|XX)/, 500],
];

/** What the database refused, as the hosted service answers it. */
export function failureOf(error: unknown, isSignedIn: boolean): RestFailure | null {
  if (error instanceof RestFailure) return error;
  const { code, message, detail, hint } = error as {
    code?: unknown;
    message?: string;
    detail?: string;
    hint?: string;
  };
  // Database errors carry a five-character SQLSTATE. A code such as ECONNRESET does not fit, and
  // null leaves that error to the caller.
  if (typeof code !== 'string' || !/^[0-9A-Z]{5}$/.test(code)) return null;
  const status =
    code === '42501'
      ? isSignedIn
        ? 403
        : 401
      : (STATUS.find(([pattern]) => pattern.test(code))?.[1] ?? 400);
  return new RestFailure(status, code, message ?? '', detail ?? null, hint ?? null);
}
