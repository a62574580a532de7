import { get, update } from 'idb-keyval';
import { create } from 'zustand';
import { useOfflineStore } from '../app/stores';
import { storedSession } from '../backend/client';
import { isSetAside } from './flushRules';
import type { AnyRow } from './naturalKeys';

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

/** Stores what has become of an item, null when it was sent. Screens learn of it when the queue is read again. */
export async function settleItem(id: string, failed: OfflineQueueItem | null): Promise<void> {
  await storeChange(items => items.flatMap(item => (item.id === id ? (failed ?? []) : item)));
}

/** The user whose writes wait here. */
export const heldUserId = (): string | null => storedSession()?.user?.id ?? null;

/** Of the signed-in user alone: what others of the device have written is none of his business. */
export const isRefusedHere = (item: OfflineQueueItem): boolean =>
  isSetAside(item) && item.ownerAuthId === heldUserId();
