import {
  createStore,
  delMany,
  get,
  getMany,
  keys,
  promisifyRequest,
  type UseStore,
  update,
} from 'idb-keyval';
import { create } from 'zustand';
import { useOfflineStore } from '../app/stores';
import { storedSession } from '../backend/client';
import { isSetAside } from './flushRules';
import type { AnyRow, SeenMarks } from './naturalKeys';

const QUEUE_KEY = 'TaviNelo_GlobalOfflineQueue';

export type OfflineAction = 'insert' | 'upsert' | 'update' | 'delete';

export interface PlainWrite {
  /** The module that queued the write. */
  module: string;
  table: string;
  action?: OfflineAction;
  payload: AnyRow | AnyRow[];
  /** The rows that an update or delete applies to. */
  matchQuery?: AnyRow;
  /** For marks that are worked out, such as an exam's: only those are replaced that their sender knew. */
  seen?: SeenMarks;
  /** Rows that say elsewhere that those of the same students have arrived: an exam's results are then handed over. */
  receipt?: { table: string; payload: AnyRow[] };
  /** What parents hear once it has arrived, by the name of `notifyParents`. */
  tells?: string;
  /** For prayers that nobody has looked at one by one: whatever the school has of them by then holds. */
  assumed?: boolean;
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
}

/** All waiting writes of this device as last read, those of other users included, for screens that show them. */
export const useOfflineQueue = create<readonly OfflineQueueItem[]>()(() => []);

function publish(items: readonly OfflineQueueItem[]): void {
  useOfflineQueue.setState(items, true);
  useOfflineStore.getState().setQueueCount(items.length);
}

/** All waiting writes of this device, those of other users included. */
export async function readOfflineQueue(): Promise<OfflineQueueItem[]> {
  const items = (await get<OfflineQueueItem[]>(QUEUE_KEY)) ?? [];
  publish(items);
  return items;
}

/** Reads and writes in one transaction: neither another call nor another tab can slip in between. */
async function storeChange(
  change: (items: OfflineQueueItem[]) => readonly OfflineQueueItem[],
): Promise<readonly OfflineQueueItem[]> {
  let items: readonly OfflineQueueItem[] = [];
  await update<OfflineQueueItem[]>(QUEUE_KEY, stored => {
    items = change(stored ?? []);
    return [...items];
  });
  return items;
}

export async function changeQueue(
  change: (items: OfflineQueueItem[]) => readonly OfflineQueueItem[],
): Promise<void> {
  publish(await storeChange(change));
}

/** Stores what is left of an item, perhaps nothing. Screens learn of it when the queue is read again. */
export async function settleItem(id: string, left: readonly OfflineQueueItem[]): Promise<void> {
  await storeChange(items => items.flatMap(item => (item.id === id ? left : item)));
}

const HELD = 'TaviNelo_HeldWrite_';
const ownPage = Math.random().toString(36).slice(2);
/** The library's own store, in transactions that are ended here. */
let device: UseStore | undefined;

/** Keeps one item in each place of this page, or forgets it. */
export async function storeHeldItem(place: string, item: OfflineQueueItem | null): Promise<void> {
  const key = `${HELD}${place}_${ownPage}`;
  device ??= createStore('keyval-store', 'keyval');
  await device('readwrite', store => {
    if (item) store.put(item, key);
    else store.delete(key);
    // A page that is closed or killed now would never answer the store, which then drops what isn't committed.
    store.transaction.commit?.();
    return promisifyRequest(store.transaction);
  });
}

/** Moves what earlier pages held into the queue. */
export async function takeUpHeldItems(): Promise<void> {
  const held = (await keys<string>()).filter(key => key.startsWith(HELD) && !key.endsWith(ownPage));
  if (held.length === 0) return;
  const left = (await getMany<OfflineQueueItem | undefined>(held)).filter(item => item !== undefined);
  await changeQueue(items => [...items, ...left.filter(({ id }) => !items.some(item => item.id === id))]);
  await delMany(held);
}

/** The user whose writes wait here. */
export const heldUserId = (): string | null => storedSession()?.user?.id ?? null;

/** Of the signed-in user alone: what others of the device have written is none of his business. */
export const isRefusedHere = (item: OfflineQueueItem): boolean =>
  isSetAside(item) && item.ownerAuthId === heldUserId();
