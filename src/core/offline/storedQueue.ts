import { changeEntry, readEntry } from './deviceStore';
import { overtaken } from './flushRules';
import type { OfflineQueueItem } from './queueStore';

/** The queue as it lies on the device, for code that shows nothing of it. */
const QUEUE_KEY = 'TaviNelo_GlobalOfflineQueue';

/** What this page is sending for one of its forms, which says itself what has become of it. */
export const inForms = new Set<string>();

/** All that lies in the queue, also what its own page is sending. */
export const readStoredQueue = async (): Promise<OfflineQueueItem[]> =>
  (await readEntry<OfflineQueueItem[]>(QUEUE_KEY)) ?? [];

export async function storeChange(
  change: (items: OfflineQueueItem[]) => readonly OfflineQueueItem[],
): Promise<readonly OfflineQueueItem[]> {
  let items: readonly OfflineQueueItem[] = [];
  await changeEntry<OfflineQueueItem[]>(QUEUE_KEY, stored => {
    items = change(stored ?? []);
    return [...items];
  });
  return items;
}

/** Stores what is left of an item, perhaps nothing. Screens learn of it when the queue is read again. */
export async function settleItem(id: string, left: readonly OfflineQueueItem[]): Promise<void> {
  await storeChange(items => items.flatMap(item => (item.id === id ? left : item)));
}

/**
 * Asks whether what this page is sending may replace somebody else's work. Should the page be closed meanwhile, nothing goes
 * without the answer: its user finds it among what was refused.
 */
export async function askBeforeSending<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  if (inForms.size === 0) return ask();
  const asked = new Map<string, OfflineQueueItem>();
  const holdBack = (item: OfflineQueueItem) => {
    if (!inForms.has(item.id)) return item;
    asked.set(item.id, item);
    return overtaken(item);
  };
  const change = (each: typeof holdBack) =>
    storeChange(items => items.map(each)).catch(error => console.error('Antrean perangkat:', error));
  await change(holdBack);
  const answer = await ask();
  await change(item => asked.get(item.id) ?? item);
  return answer;
}
