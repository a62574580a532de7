import { supabase } from '../backend/client';
import { rowsOf } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { dayKey } from '../lib/dates';
import {
  afterFailure,
  isLessonRoll,
  isSetAside,
  lessonOf,
  matchOf,
  mustWait,
  refuseTakenLesson,
  sentRows,
} from './flushRules';
import { MADE_AT, UPSERTED_TABLES } from './naturalKeys';
import { anyTable, settled, writeRows } from './naturalKeyWriter';
import { heldUserId, type OfflineQueueItem, readOfflineQueue, settleItem } from './queueStore';

async function insertItem(item: OfflineQueueItem): Promise<void> {
  const rows = sentRows(item);
  if (isLessonRoll(item)) {
    const lesson = lessonOf(rows);
    const saved = supabase
      .from('absensi')
      .select('id')
      .eq('hari', dayKey(String(lesson.tanggal)) ?? '');
    refuseTakenLesson(rows, rowsOf(await saved.match(lesson)));
  }
  try {
    await writeRows(item.table, rows, item.seen);
  } catch (error) {
    // One attendance row a day: whichever arrived first holds. A damage report can't be read back by its author, and is
    // found out only now to have arrived before.
    const isThere = ['absensi_guru', 'inventaris_laporan_kerusakan'].includes(item.table);
    if (!isThere || (error as { code?: string }).code !== '23505') throw error;
  }
}

const GONE = 'Data yang diubah sudah dihapus dari server.';
const CLOSED =
  'Data ini sudah diubah orang lain atau ditutup, jadi perubahan dari perangkat ini tidak disimpan.';

/** Without a changed row nothing was done, whatever the status says; a row that is gone needn't be deleted, though. */
async function changeItem(item: OfflineQueueItem, action: 'update' | 'delete'): Promise<void> {
  const table = anyTable(item.table);
  const match = matchOf(item);
  const [row = {}] = sentRows(item);
  const request = (action === 'update' ? table.update(row) : table.delete()).match(match);
  const isNewest = action === 'update' && MADE_AT[item.table] === 'updated_at';
  if (isNewest) request.lte('updated_at', row.updated_at);
  const columns = Object.keys(match).join();
  if (settled(await request.select(columns)).data?.length) return;
  const isThere = settled(await table.select(columns).match(match).limit(1)).data?.length;
  if (isThere || action === 'update') throw new Error(isThere ? CLOSED : GONE);
}

async function sendItem(item: OfflineQueueItem): Promise<void> {
  const { action = 'insert', payload, table } = item;
  if (action === 'insert' || (action === 'upsert' && UPSERTED_TABLES.includes(table)))
    return insertItem(item);
  if (action === 'update' || action === 'delete') return changeItem(item, action);
  if (action === 'upsert') settled(await anyTable(table).upsert(payload));
}

/** Resolves to whether anything has changed at the school, or been refused there. */
async function sendDueItems(): Promise<boolean> {
  const { data } = await supabase.auth.getUser();
  const owner = data.user?.id;
  if (!owner) return false;
  const now = Date.now();
  const onTheirWay: OfflineQueueItem[] = [];
  let hasNews = false;
  for (const item of await readOfflineQueue()) {
    if (item.ownerAuthId !== owner || isSetAside(item)) continue;
    if ((item.nextRetryTimestamp ?? 0) > now || mustWait(item, onTheirWay)) {
      onTheirWay.push(item);
      continue;
    }
    // The connection may go, and the next user may sign in, while a long queue is being sent.
    if (!navigator.onLine || heldUserId() !== owner) break;
    const failed = await sendItem(item).then(
      () => null,
      error => afterFailure(item, error),
    );
    // Settled one by one: a page closed half-way sends nothing twice.
    await settleItem(item.id, failed);
    if (!failed || isSetAside(failed)) hasNews = true;
    if (failed && !isSetAside(failed)) onTheirWay.push(failed);
  }
  return hasNews;
}

const REFRESH_PATIENCE_MS = 10_000;

async function sendAndRefresh(): Promise<void> {
  if (await sendDueItems()) {
    // Any list on screen may lack what has arrived, or what was there before it. Screens go on showing the writes as
    // waiting until they have read again: between the two the work would seem lost.
    const patience = new Promise(resolve => setTimeout(resolve, REFRESH_PATIENCE_MS));
    await Promise.race([queryClient.invalidateQueries(), patience]);
  }
  await readOfflineQueue();
}

/** Runs in one tab of the device at a time: two would both add the rows that have no key. */
async function inOneTab(run: () => Promise<void>): Promise<void> {
  if (!navigator.locks) return run();
  await navigator.locks.request('tavinelo-offline-flush', { ifAvailable: true }, lock =>
    lock ? run() : undefined,
  );
}

let isRunning = false;

export const isFlushing = (): boolean => isRunning;

/** Sends the signed-in user's waiting writes. Never throws; does nothing while another flush runs. */
export async function flushOfflineQueue(): Promise<void> {
  if (!navigator.onLine || isRunning) return;
  isRunning = true;
  try {
    await inOneTab(sendAndRefresh);
  } catch (error) {
    console.error('[Sync Queue] Error global saat sinkronisasi antrean:', error);
  } finally {
    isRunning = false;
  }
}
