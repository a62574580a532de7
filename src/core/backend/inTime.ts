import { learnServerClock } from './clock';
import { fetchPastDeadlocks } from './deadlocks';

/** The slowest line on which a photo is still worth sending. */
const BYTES_PER_MS = 10;

const sizeOf = (body: unknown): number => {
  if (body instanceof FormData) return [...body.values()].reduce((sum, part) => sum + sizeOf(part), 0);
  return body instanceof Blob ? body.size : 0;
};

const PROMPT_MS = 2000;

/** How long an answer may take: tables and sign-in give theirs at once, procedures and functions have work to do. */
function patienceFor(address: string, body: unknown): number {
  if (address.includes('functions/')) return 60_000;
  if (address.includes('/rest/v1/rpc/')) return 40_000;
  return 20_000 + sizeOf(body) / BYTES_PER_MS;
}

/** As a caller's own `AbortSignal.timeout` says it. */
const NO_ANSWER = 'TimeoutError';

/** A lost line: the entry may wait, the session holds. */
export const lostLine = (why = '') => new TypeError(`Failed to fetch ${why}`.trim());

/** Whether a request has already waited for as long as anybody would. */
export const hasTimedOut = (error: unknown) => String(error).includes(NO_ANSWER);

/**
 * On a dead line a browser waits for minutes. A request that is left without an answer for too long ends like one without
 * a connection. What the answer then holds may take its time.
 */
export const fetchInTime: typeof fetch = async (input, init) => {
  const address = String(input instanceof Request ? input.url : input);
  const end = new AbortController();
  const timer = setTimeout(() => end.abort(lostLine(NO_ANSWER)), patienceFor(address, init?.body));
  const begun = Date.now();
  const own = init?.signal;
  const follow = () => end.abort(own?.reason);
  if (own?.aborted) follow();
  own?.addEventListener('abort', follow);
  try {
    const reply = await fetchPastDeadlocks(input, { ...init, signal: end.signal });
    // An answer that was long on its way names a moment that has passed.
    if (Date.now() - begun < PROMPT_MS) learnServerClock(reply);
    // Only a refusal ends a session. A server that has too much to do renews it later.
    if (address.includes('grant_type=refresh_token') && (reply.status === 429 || reply.status >= 500))
      throw lostLine();
    return reply;
  } finally {
    clearTimeout(timer);
  }
};
