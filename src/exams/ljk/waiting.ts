import { payloadRows } from '@/core/offline/flushRules';
import { heldUserId, type OfflineQueueItem, readOfflineQueue } from '@/core/offline/queueStore';
import type { AnswerSheetExam, AnswerSheetResult } from './exam';

interface Waiting {
  ljk_ujian: AnswerSheetExam;
  ljk_hasil: AnswerSheetResult;
}

/** Whether a queued write belongs to an exam, be it the exam itself or a result of it. */
export const belongsTo = (examId: string) => (item: OfflineQueueItem) =>
  (item.table === 'ljk_ujian' && payloadRows(item).some(row => row.id === examId)) ||
  (item.table === 'ljk_hasil' && payloadRows(item).some(row => row.ujian_id === examId));

/** The user's rows of a table that still wait on this device, in the order in which they were written. */
export async function waitingRows<Name extends keyof Waiting>(table: Name): Promise<Waiting[Name][]> {
  const owner = heldUserId();
  const items = await readOfflineQueue();
  return items
    .filter(item => item.table === table && item.ownerAuthId === owner)
    .flatMap(item => payloadRows(item) as unknown as Waiting[Name][]);
}

/** The stored rows as they will be once everything has arrived. */
export function withWaiting<Row>(
  stored: readonly Row[],
  waiting: readonly Row[],
  key: (row: Row) => string,
  change: (row: Row, waiting: Row) => Row = (row, waiting) => ({ ...row, ...waiting }),
): Row[] {
  const rows = new Map(stored.map(row => [key(row), row]));
  for (const row of waiting) {
    const known = rows.get(key(row));
    rows.set(key(row), known ? change(known, row) : row);
  }
  return [...rows.values()];
}

/**
 * Whether a write of this exam, or of a result of it, must go behind others that wait: it would find no exam yet, or be
 * undone by an older form that arrives later.
 */
export const mustQueue = async (table: keyof Waiting, examId: string): Promise<boolean> =>
  !navigator.onLine ||
  (await readOfflineQueue()).some(
    item => belongsTo(examId)(item) && (item.table === table || item.action === 'insert'),
  );
