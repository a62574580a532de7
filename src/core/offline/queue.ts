import { dialogService } from '../app/dialogService';
import { useOfflineStore } from '../app/stores';
import { isNetworkError } from '../backend/filters';
import { ChangedMeanwhile } from '../backend/writes';
import { DEMO_REFUSAL, isDemoSession, readSession, SESSION_CHANGED } from '../session/sessionRecord';
import { DEVICE_QUEUES } from './deviceQueues';
import { flushOfflineQueue, isFlushing } from './flush';
import {
  afterFailure,
  isLessonRoll,
  isSetAside,
  MAX_ATTEMPTS,
  mustWait,
  overtaken,
  receiptOf,
  sentRows,
  withoutUndecided,
  withWrite,
} from './flushRules';
import type { AnyRow } from './naturalKeys';
import type { RowOf, TableName } from './naturalKeyWriter';
import {
  changeQueue,
  heldUserId,
  type OfflineQueueItem,
  type PlainWrite,
  readOfflineQueue,
  takeItem,
  useOfflineQueue,
} from './queueStore';
import { readStoredQueue, settleItem } from './storedQueue';

const AFTER_ENQUEUE_MS = 500;
const PERIOD_MS = 20_000;
const DAY_MS = 86_400_000;

/** A write of one table's own columns. */
export interface OfflineWrite<T extends TableName = TableName> extends PlainWrite {
  table: T;
  payload: Partial<RowOf<T>> | Partial<RowOf<T>>[];
  matchQuery?: Partial<RowOf<T>>;
}

function queueItem(
  prefix: string,
  randomLength: number,
  write: PlainWrite,
  ownerAuthId: string,
): OfflineQueueItem {
  const random = Math.random()
    .toString(36)
    .slice(2, 2 + randomLength)
    .padEnd(randomLength, '0');
  const timestamp = Date.now();
  const id = `${prefix}_${timestamp}_${random}`;
  return { ...write, id, ownerAuthId, timestamp, retryCount: 0, nextRetryTimestamp: 0 };
}

/**
 * Keeps a write on the device until its user has a connection; the caller shows its own notice and goes on. Whoever has
 * waited for an answer first names the `owner` from before: another user may have signed in meanwhile.
 */
export async function enqueueOfflineWrite<T extends TableName>(
  write: OfflineWrite<T>,
  owner = heldUserId(),
): Promise<OfflineQueueItem> {
  // It could never be sent, and would wait on this device for good.
  if (isDemoSession()) throw new Error(DEMO_REFUSAL);
  if (!owner) {
    throw new Error('Sesi Supabase tidak tersedia; data offline belum disimpan. Login kembali saat online.');
  }
  const item = queueItem('queue', 7, write, owner);
  await changeQueue(items => withWrite(items, item));
  if (navigator.onLine && !isFlushing()) setTimeout(flushOfflineQueue, AFTER_ENQUEUE_MS);
  return item;
}

/**
 * Sends a refused write once more: what stood in its way may have been put right. Resolves to whether it has arrived. One
 * more refusal sets it aside again at once.
 */
export async function sendAgain(id: string): Promise<boolean> {
  await changeQueue(items =>
    items.map(item => {
      if (item.id !== id) return item;
      const { seen, undecided, ...again } = item;
      const attempt = { retryCount: MAX_ATTEMPTS - 1, nextRetryTimestamp: 0 };
      // Its sender has seen the other marks by now, and replaces them.
      return undecided ? { ...again, ...attempt, timestamp: Date.now() } : { ...item, ...attempt };
    }),
  );
  await flushOfflineQueue();
  return (await readOfflineQueue()).every(item => item.id !== id);
}

/** For marks that the school had otherwise, and that somebody has decided on since. */
export async function decideMarks(table: TableName, rows: readonly AnyRow[]): Promise<void> {
  if (useOfflineQueue.getState().some(({ undecided }) => undecided))
    await changeQueue(items => withoutUndecided(items, table, rows));
}

/** Leaves the school's marks as they are, and tells so where the others came from. */
export async function keepMarks(id: string): Promise<void> {
  await changeQueue(items => items.flatMap(item => (item.id === id ? receiptOf(item) : item)));
  await flushOfflineQueue();
}

/** Resolves with the first press after a busy screen has gone: whoever presses has the message about it before him. */
function untilRead(): Promise<void> {
  return new Promise(resolve => {
    const presses = ['pointerdown', 'keydown'] as const;
    const heed = () => {
      if (dialogService.isLoading()) return;
      for (const press of presses) window.removeEventListener(press, heed, true);
      resolve();
    };
    for (const press of presses) window.addEventListener(press, heed, true);
  });
}

/** What a form's write leaves once its user knows that it didn't arrive: the form has it, or for a lesson its draft. */
const afterReading = (item: OfflineQueueItem, error: unknown): OfflineQueueItem[] =>
  isLessonRoll(item) && isNetworkError(error) ? [{ ...item, isLeft: true }] : [];

export interface Sending {
  /**
   * When the write stays here until there is a connection, instead of being the form's again: if the device knows that it is
   * `offline`, also if the line is `lost` meanwhile, or `never`.
   */
  waits?: 'offline' | 'lost' | 'never';
}

/** Whether a change belongs behind others of this user that still wait here, such as the entry that it changes. */
async function isBehindOthers(item: OfflineQueueItem): Promise<boolean> {
  if (item.action !== 'update' && item.action !== 'delete') return false;
  const waiting = await readOfflineQueue();
  const own = waiting.filter(other => other.ownerAuthId === item.ownerAuthId && !isSetAside(other));
  return mustWait(item, own);
}

/**
 * The one way from a form's button to the school. The write lies on the device before anything is sent: whatever ends the
 * page, be it the whole device, the next page that opens here sends it. Meanwhile `send` sends it at once, with the rows as
 * they are to be stored, and the form says what has become of it.
 *
 * Resolves to what `send` does, or to null where the write waits on this device for a connection. Throws what has gone
 * wrong; then the write leaves the device once its user has read so.
 */
export async function sendWrite<T extends TableName, Answer>(
  write: OfflineWrite<T>,
  send: (rows: Partial<RowOf<T>>[], item: OfflineQueueItem) => Promise<Answer>,
  { waits = 'offline' }: Sending = {},
): Promise<Answer | null> {
  const owner = heldUserId();
  const item = queueItem('queue', 7, write, owner ?? '');
  if (waits !== 'never' && (!navigator.onLine || (await isBehindOthers(item)))) {
    await enqueueOfflineWrite(write);
    return null;
  }
  const rowsOfItem = (sent: OfflineQueueItem) => sentRows(sent) as Partial<RowOf<T>>[];
  if (!owner || isDemoSession()) return send(rowsOfItem(item), item);
  const letGo = await takeItem(item.id, true);
  const leave = async (left: OfflineQueueItem[]) => {
    try {
      await changeQueue(items => items.flatMap(other => (other.id === item.id ? left : other)));
      letGo?.();
      // Only now it is one of those that wait.
      if (left.length > 0) await readOfflineQueue();
    } catch (error) {
      console.error('Antrean perangkat:', error);
      letGo?.();
    }
  };
  let held = item;
  let isReplacing = false;
  try {
    await changeQueue(items => {
      const next = withWrite(items, item);
      held = next.find(({ id }) => id === item.id) ?? item;
      isReplacing = items.some(other => !other.isLeft && !next.includes(other));
      return next;
    });
  } catch (error) {
    // A full device keeps nobody from saving: what can't be held is still sent.
    console.error('Data belum tertahan:', error);
  }
  try {
    const answer = await send(rowsOfItem(held), held);
    await leave([]);
    return answer;
  } catch (error) {
    // What it has taken the place of was promised to be sent.
    if ((waits === 'lost' || isReplacing) && isNetworkError(error)) {
      await leave([afterFailure(held, error)]);
      return null;
    }
    const hasRead = untilRead();
    // Sent by the next page, it would replace after all what somebody else has changed.
    if (error instanceof ChangedMeanwhile)
      await settleItem(held.id, error.isChosen ? [] : [overtaken(held)]).catch(reason =>
        console.error('Antrean perangkat:', reason),
      );
    void hasRead.then(() => leave(afterReading(held, error)));
    throw error;
  }
}

const heldIds = new Map<string, string>();

/**
 * Keeps on the device what its page sends a moment later, together with what comes meanwhile. Each call replaces the last one
 * of the same module; a write without rows leaves nothing.
 */
export async function holdOfflineWrite<T extends TableName>(
  write: OfflineWrite<T> & { payload: unknown[] },
): Promise<void> {
  const owner = heldUserId();
  if (!owner || isDemoSession()) return;
  const next = queueItem('held', 7, write, owner);
  const id = heldIds.get(write.module) ?? next.id;
  if (!heldIds.has(write.module)) {
    heldIds.set(write.module, id);
    await takeItem(id, true);
  }
  const kept = write.payload.length > 0 ? [{ ...next, id }] : [];
  await changeQueue(items => [...items.filter(item => item.id !== id), ...kept]);
}

/** Forgets which rows of a lesson may be one's own: its marks are the school's, or were thrown away. */
export async function forgetLeft(isMeant: (item: OfflineQueueItem) => boolean): Promise<void> {
  const isOver = (item: OfflineQueueItem) => Boolean(item.isLeft) && isMeant(item);
  if ((await readStoredQueue()).some(isOver)) await changeQueue(items => items.filter(item => !isOver(item)));
}

/** The entries of each list that waits on this device beside the queue. */
function readDeviceQueues() {
  const idSekolah = readSession()?.id_sekolah ?? '';
  return DEVICE_QUEUES.flatMap(({ key, read }) => {
    try {
      const entries: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
      return Array.isArray(entries) ? { key, count: entries.length, ...read(entries, idSekolah) } : [];
    } catch (error) {
      console.error(`Gagal membaca ${key}`, error);
      return [];
    }
  });
}

/** Scans and older writes that aren't in the queue. */
export const countOutsideQueue = (): number =>
  readDeviceQueues().reduce((sum, { count, unread }) => sum + count - unread.length, 0);

let takenUpFor: string | null = null;

/** Once for each user of this page: later the lists are in the hands of their screens. What can't be read stays. */
async function takeUpDeviceQueues(): Promise<void> {
  const owner = heldUserId();
  if (!owner || owner === takenUpFor || isDemoSession()) return;
  takenUpFor = owner;
  for (const { key, writes, unread } of readDeviceQueues()) {
    if (writes.length > 0)
      await changeQueue(items => [...items, ...writes.map(write => queueItem('migrated', 6, write, owner))]);
    if (unread.length > 0) localStorage.setItem(key, JSON.stringify(unread));
    else localStorage.removeItem(key);
    // Browsers tell only other tabs. A scanner that is open here would send its cards once more.
    window.dispatchEvent(new StorageEvent('storage', { key }));
  }
}

const flushWhenVisible = () => {
  if (document.visibilityState === 'visible') void flushOfflineQueue();
};
const flushWaiting = () => {
  if (useOfflineStore.getState().queueCount > 0) flushWhenVisible();
};
const takeUpForUser = () =>
  void takeUpDeviceQueues()
    .then(flushWaiting)
    .catch(error => console.error('Gagal mengambil antrean perangkat:', error));
const goOnline = () => {
  useOfflineStore.getState().setOnline(true);
  void flushOfflineQueue();
};
const goOffline = () => useOfflineStore.getState().setOnline(false);

let timer: ReturnType<typeof setInterval> | undefined;

/** Sends waiting writes whenever the device may have a connection again. Returns what ends it. */
export function startOfflineSync(): () => void {
  window.addEventListener('online', goOnline);
  window.addEventListener('offline', goOffline);
  document.addEventListener('visibilitychange', flushWhenVisible);
  // On a shared device a teacher may sign in just to send what waits, and put it down again.
  window.addEventListener(SESSION_CHANGED, takeUpForUser);
  timer ??= setInterval(flushWaiting, PERIOD_MS);

  forgetLeft(({ timestamp }) => timestamp < Date.now() - DAY_MS)
    .then(takeUpDeviceQueues)
    .then(readOfflineQueue)
    .then(flushWaiting)
    .catch(error => console.error('Gagal memulihkan antrean offline lama:', error));

  return () => {
    window.removeEventListener('online', goOnline);
    window.removeEventListener('offline', goOffline);
    document.removeEventListener('visibilitychange', flushWhenVisible);
    window.removeEventListener(SESSION_CHANGED, takeUpForUser);
    clearInterval(timer);
    timer = undefined;
  };
}
