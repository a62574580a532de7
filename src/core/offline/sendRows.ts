import { closeEntries, storeRows } from '../backend/writes';
import type { RowOf, TableName } from './naturalKeyWriter';
import { type Sending, sendWrite } from './queue';
import type { PlainWrite } from './queueStore';

interface NewRows<Row> extends Sending, Pick<PlainWrite, 'files' | 'receipt' | 'tells'> {
  /** The rows with what needs a line: the addresses of their photos. */
  complete?: () => Promise<Row[]>;
}

/** Sends new rows, each with the id from `useNewEntry`. Resolves to whether they wait on this device. */
export async function sendRows<T extends TableName>(
  module: string,
  table: T,
  rows: (RowOf<T> & { id: string })[],
  { waits, complete = async () => rows, ...beside }: NewRows<RowOf<T>> = {},
): Promise<boolean> {
  const store = async () => {
    await storeRows(table, await complete());
    return true;
  };
  if (await sendWrite({ module, table, action: 'insert', payload: rows, ...beside }, store, { waits }))
    return false;
  closeEntries(rows.map(({ id }) => id));
  return true;
}
