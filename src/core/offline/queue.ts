import { useOfflineStore } from '../app/stores';
import { DEMO_REFUSAL, isDemoSession, readSession, SESSION_CHANGED } from '../session/sessionRecord';
import { DEVICE_QUEUES } from './deviceQueues';
import { flushOfflineQueue, isFlushing } from './flush';
import { MAX_ATTEMPTS, receiptOf, withoutUndecided, withWrite } from './flushRules';
import type { AnyRow } from './naturalKeys';
import type { RowOf, TableName } from './naturalKeyWriter';
import {
  changeQueue,
  heldUserId,
  type OfflineQueueItem,
  type PlainWrite,
  readOfflineQueue,
  storeHeldItem,
  takeUpHeldItems,
  useOfflineQueue,
} from './queueStore';

const AFTER_ENQUEUE_MS = 500;
const PERIOD_MS = 20_000;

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

/**
 * The same for a write that its page is about to send itself: whatever ends the page before that, be it the whole
 * device, the next page that opens here takes the write up. Each call replaces the last one in its `place`; a write
 * without rows leaves nothing.
 */
export async function holdOfflineWrite<T extends TableName>(
  write: OfflineWrite<T> & { payload: unknown[] },
  place = write.module,
): Promise<void> {
  const owner = heldUserId();
  const isHeld = owner && !isDemoSession() && write.payload.length > 0;
  await storeHeldItem(place, isHeld ? queueItem('held', 7, write, owner) : null);
}

let sendings = 0;

/** Holds a write while its page sends it: the phone goes back into the pocket before a bad line has answered. */
export async function whileHeld<T extends TableName, Answer>(
  write: OfflineWrite<T> & { payload: unknown[] },
  send: () => Promise<Answer>,
): Promise<Answer> {
  // A lesson may still be on its way when its journal is written.
  const place = `${write.module}-${++sendings}`;
  const hold = (payload: typeof write.payload) =>
    holdOfflineWrite({ ...write, payload }, place).catch(error =>
      console.error('Data belum tertahan:', error),
    );
  await hold(write.payload);
  try {
    return await send();
  } finally {
    await hold([]);
  }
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

  takeUpHeldItems()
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
