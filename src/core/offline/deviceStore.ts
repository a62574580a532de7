import { createStore, get, promisifyRequest, type UseStore } from 'idb-keyval';

export const readEntry = <Value>(key: string): Promise<Value | undefined> => get<Value>(key);

/** The library's own store, in transactions that are ended here. */
let device: UseStore | undefined;

/** Changes one entry of this device in one transaction: neither another call nor another tab can slip in between. */
export async function changeEntry<Value>(
  key: string,
  change: (stored: Value | undefined) => Value,
): Promise<void> {
  device ??= createStore('keyval-store', 'keyval');
  await device('readwrite', store => {
    const { transaction } = store;
    return new Promise<unknown>((resolve, reject) => {
      const stored = store.get(key);
      stored.onerror = () => reject(stored.error);
      stored.onsuccess = () => {
        try {
          store.put(change(stored.result), key);
          // A page that is closed or killed now would never answer the store, which then drops what isn't committed.
          transaction.commit?.();
          resolve(promisifyRequest(transaction));
        } catch (error) {
          reject(error);
        }
      };
    });
  });
}
