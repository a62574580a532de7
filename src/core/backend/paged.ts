interface PageReply<Row> {
  data: Row[] | null;
  error: BackendError | null;
  status?: number;
}

/** What every failed request of the backend client carries. */
export interface BackendError {
  message: string;
  code?: string;
  details?: string | null;
  hint?: string | null;
}

interface PagedQuery<Row> {
  range(from: number, to: number): PromiseLike<PageReply<Row>>;
}

/** For procedures that only read: asked by address, they also answer visitors of the demo, who may post nothing. */
export const READING = { get: true } as const;

/**
 * Reads a query page by page, because an answer holds at most 1,000 rows.
 * The query must be ordered to the end by a unique key: unordered pages repeat and skip rows.
 */
export async function supabaseFetchAll<Row>(
  query: PagedQuery<Row>,
  pageSize = 1000,
): Promise<PageReply<Row>> {
  const rows: Row[] = [];
  for (let from = 0; ; from += pageSize) {
    const { data, error, status } = await query.range(from, from + pageSize - 1);
    if (error) return { data: null, error, status };
    if (data) rows.push(...data);
    if (!data || data.length < pageSize) return { data: rows, error: null };
  }
}

/** Pages count from 1, and the first is there even when it holds nothing. */
export const lastPage = (total: number, size: number): number => Math.max(1, Math.ceil(total / size));

interface CountedQuery<Row> {
  range(from: number, to: number): PromiseLike<PageReply<Row> & { count: number | null }>;
}

/**
 * One page of a query that asks for an exact count, the first being 1. Where it is gone, because its only row was
 * deleted, the last that there is; `page` tells which.
 */
export async function readPage<Row>(
  query: CountedQuery<Row>,
  page: number,
  size: number,
): Promise<{ rows: Row[]; total: number; page: number }> {
  const reply = await query.range((page - 1) * size, page * size - 1);
  const isGone = page > 1 && (reply.error?.code === 'PGRST103' || reply.data?.length === 0);
  if (!isGone) return { rows: rowsOf(reply), total: countOf(reply), page };
  const total = countOf(await query.range(0, 0));
  return readPage(query, Math.min(page - 1, lastPage(total, size)), size);
}

/** Splits a list of ids so that the filter still fits into an address. */
export function chunked<T>(items: readonly T[], size = 100): T[][] {
  const chunks: T[][] = [];
  for (let start = 0; start < items.length; start += size) chunks.push(items.slice(start, start + size));
  return chunks;
}

/** A reply's failure as an exception. Its status tells a busy server, which is worth another try, from a refusal. */
export function failureOf({ error, status }: { error: BackendError; status?: number }, text = ''): Error {
  return Object.assign(new Error(error.message || text), { code: error.code, hint: error.hint, status });
}

/**
 * The backend answers an update or delete that matches no row (deleted meanwhile, or refused by a row right)
 * without an error. Writers therefore ask for the changed rows back and pass the reply through here.
 */
export function changedRows<Row>(reply: PageReply<Row>, failure: string): Row[] {
  if (reply.error) throw failureOf({ ...reply, error: reply.error }, failure);
  if (!reply.data?.length) throw new Error(failure);
  return reply.data;
}

/** The rows of a read, or its failure as an exception: for query functions. */
export function rowsOf<Row>(reply: PageReply<Row>): Row[] {
  if (reply.error) throw failureOf({ ...reply, error: reply.error });
  return reply.data ?? [];
}

/** The number that a request for an exact count answers, or its failure as an exception. */
export function countOf(reply: {
  count: number | null;
  error: BackendError | null;
  status?: number;
}): number {
  if (reply.error) throw failureOf({ ...reply, error: reply.error });
  return reply.count ?? 0;
}
