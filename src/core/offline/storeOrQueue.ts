import { closeEntries, storeRows } from '../backend/writes';
import type { RowOf, TableName } from './naturalKeyWriter';
import { enqueueOfflineWrite } from './queue';

/**
 * Stores new rows, each with the id from `useNewEntry`; without a connection they wait on this device. Resolves to whether
 * they do.
 */
export async function storeOrQueue<T extends TableName>(
  module: string,
  table: T,
  rows: (RowOf<T> & { id: string })[],
): Promise<boolean> {
  if (navigator.onLine) {
    await storeRows(table, rows);
    return false;
  }
  await enqueueOfflineWrite({ module, table, action: 'insert', payload: rows });
  closeEntries(rows.map(({ id }) => id));
  return true;
}
