import { messageOf, statusText } from '../lib/text';
import { isNative } from '../shell/nativeShell';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from './address';
import { getValidAccessToken } from './authToken';
import { fetchInTime } from './inTime';
import { chunked } from './paged';

const LOCAL_HOSTS = ['localhost', '127.0.0.1'];

/**
 * A page served from the local machine reaches the server functions through its own origin. The phone shell's pages
 * come from "localhost" too, but nobody answers there.
 */
export function getFunctionsBaseUrl(allowLocalProxy = true): string {
  if (allowLocalProxy && !isNative() && LOCAL_HOSTS.includes(location.hostname))
    return '/api/supabase-functions';
  return `${SUPABASE_URL}/functions/v1`;
}

export interface FunctionReply<T> {
  ok: boolean;
  status: number;
  data: T | null;
  error: string | null;
}

/**
 * Calls a server function as the signed-in user (or as a visitor with `anonymous`). Never throws:
 * `ok` is false with a readable `error` when the request could not be sent or was refused.
 */
export async function callFunction<T = unknown>(
  name: string,
  body: unknown,
  options: { anonymous?: boolean; signal?: AbortSignal } = {},
): Promise<FunctionReply<T>> {
  const token = options.anonymous ? null : await getValidAccessToken();
  if (!options.anonymous && !token) {
    return { ok: false, status: 401, data: null, error: 'Sesi berakhir. Silakan login kembali.' };
  }
  try {
    const response = await fetchInTime(`${getFunctionsBaseUrl()}/${name}`, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        apikey: SUPABASE_PUBLISHABLE_KEY,
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
      },
      body: JSON.stringify(body),
      signal: options.signal,
    });
    const data = (await response.json().catch(() => null)) as
      | (T & { error?: string; success?: boolean })
      | null;
    const refused = !response.ok || data?.success === false;
    return {
      ok: !refused,
      status: response.status,
      data,
      error: refused ? (data?.error ?? statusText(response.status)) : null,
    };
  } catch (error) {
    return {
      ok: false,
      status: 0,
      data: null,
      error: messageOf(error),
    };
  }
}

const NOTICES_AT_ONCE = 6;

/** How the server is told of a written row: in the form of a database's own change event. */
export interface ParentNoticeEvent {
  type: 'INSERT' | 'UPDATE';
  table: string;
  record: object;
  old_record?: object;
}

/**
 * Asks the server to tell the parents about rows that were just written: one request a row, in order. Never throws;
 * what was written stays written, whether or not somebody hears of it. An `UPDATE` of marks, attendance or homework reaches
 * only families that were told what it corrects.
 */
export async function notifyParents(
  table: string,
  records: readonly object[],
  type: ParentNoticeEvent['type'] = 'INSERT',
): Promise<void> {
  for (const batch of chunked(records, NOTICES_AT_ONCE)) {
    await Promise.all(
      batch.map(record => callFunction('notify-ortu', { type, table, record } satisfies ParentNoticeEvent)),
    );
  }
}
