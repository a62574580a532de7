import { create } from 'zustand';
import { useOfflineStore } from '../app/stores';
import { storedSession } from '../backend/client';
import { isSetAside } from './flushRules';
import type { AnyRow, SeenMarks } from './naturalKeys';
import { inForms, readStoredQueue, storeChange } from './storedQueue';

export type OfflineAction = 'insert' | 'upsert' | 'update' | 'delete';

export interface WaitingFile {
  /** `['foto']`, or deeper in a row: `['data_inval', 0, 'file_url']`. */
  place: readonly (string | number)[];
  bucket: string;
  path: string;
  file: File;
}

export interface PlainWrite {
  /** The module that queued the write. */
  module: string;
  table: string;
  action?: OfflineAction;
  payload: AnyRow | AnyRow[];
  /** The rows that an update or delete applies to. */
  matchQuery?: AnyRow;
  /** What a change belongs to, in words for its user: its own columns don't name it. */
  about?: string;
  /** For marks that are worked out, such as an exam's: only those are replaced that their sender knew. */
  seen?: SeenMarks;
  /**
   * Rows that say elsewhere that those of the same students have arrived: an exam's results are handed over, a late permit
   * is in the conduct book.
   */
  receipt?: { table: string; payload: AnyRow[] };
  /** What parents hear once it has arrived, by the name of `notifyParents`. */
  tells?: string;
  /** For prayers that nobody has looked at one by one: whatever the school has of them by then holds. */
  assumed?: boolean;
  /** Files that go first, each with the place in the row that holds its address. */
  files?: WaitingFile[];
}

/** One write that waits on this device for its user's connection. */
export interface OfflineQueueItem extends PlainWrite {
  id: string;
  ownerAuthId: string;
  timestamp: number;
  /** Failed attempts; at 5 the item is set aside for good. */
  retryCount: number;
  nextRetryTimestamp: number;
  lastError?: string;
  /** The school's own marks, by student, where it has others: which ones hold is for the sender to say. */
  undecided?: Record<string, number>;
  /** Ids under which the same lesson may have arrived before. */
  formerIds?: string[];
  /** Its user knows that it didn't arrive, and has the marks in a draft. It only tells whose the school's rows are. */
  isLeft?: true;
}

/** All waiting writes of this device as last read, those of other users included, for screens that show them. */
export const useOfflineQueue = create<readonly OfflineQueueItem[]>()(() => []);

/** Lessons whose marks are in their draft alone. */
export const useLeftWrites = create<readonly OfflineQueueItem[]>()(() => []);

const isWaiting = (item: OfflineQueueItem) => !item.isLeft && !inForms.has(item.id);

function publish(items: readonly OfflineQueueItem[]): void {
  const waiting = items.filter(isWaiting);
  useOfflineQueue.setState(waiting, true);
  useLeftWrites.setState(
    items.filter(({ isLeft }) => isLeft),
    true,
  );
  useOfflineStore.getState().setQueueCount(waiting.length);
}

/** All waiting writes of this device, those of other users included. */
export async function readOfflineQueue(): Promise<OfflineQueueItem[]> {
  const items = await readStoredQueue();
  publish(items);
  return items.filter(isWaiting);
}

export async function changeQueue(
  change: (items: OfflineQueueItem[]) => readonly OfflineQueueItem[],
): Promise<void> {
  publish(await storeChange(change));
}

const taken = new Set<string>();

/**
 * Takes an item for one sender alone, and resolves to what lets go of it; null while another has it. A page that is closed or
 * killed lets go of all that it has: the next one sends it.
 */
export async function takeItem(id: string, isOfForm = false): Promise<(() => void) | null> {
  if (taken.has(id)) return null;
  taken.add(id);
  if (isOfForm) inForms.add(id);
  let release = () => {};
  const letGo = () => {
    taken.delete(id);
    inForms.delete(id);
    release();
  };
  const isFree = await new Promise<boolean>(resolve => {
    // Where nothing can be locked, two tabs may send the same: it arrives once all the same.
    if (!navigator.locks) return resolve(true);
    void navigator.locks.request(`tavinelo-write-${id}`, { ifAvailable: true }, lock => {
      resolve(lock !== null);
      return lock && new Promise<void>(end => (release = end));
    });
  });
  if (isFree) return letGo;
  letGo();
  return null;
}

/** The user whose writes wait here. */
export const heldUserId = (): string | null => storedSession()?.user?.id ?? null;

/** Of the signed-in user alone: what others of the device have written is none of his business. */
export const isRefusedHere = (item: OfflineQueueItem): boolean =>
  isSetAside(item) && item.ownerAuthId === heldUserId();
