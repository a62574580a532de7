import { supabase } from '../backend/client';
import { quoted } from '../backend/filters';
import { notifyParents } from '../backend/functions';
import { rowsOf } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { isSameValue } from '../lib/changes';
import { dayKey } from '../lib/dates';
import { namesStudent, numbering } from '../lib/studentNumbers';
import {
  afterFailure,
  CLOSED,
  GONE,
  isLessonRoll,
  isSetAside,
  keptOf,
  lessonOf,
  matchOf,
  mustWait,
  payloadRows,
  receiptOf,
  refuseTakenLesson,
  saysTheSame,
  sentRows,
} from './flushRules';
import { takeUpFormerLogins } from './formerLogins';
import { type AnyRow, foundBy, MADE_AT, UPSERTED_TABLES } from './naturalKeys';
import { anyTable, type KeptRow, settled, writePrayers, writeRows } from './naturalKeyWriter';
import { heldUserId, type OfflineQueueItem, readOfflineQueue, takeItem, useOfflineQueue } from './queueStore';
import { readStoredQueue, settleItem } from './storedQueue';

/** What has become of an item's rows: those that the school has taken, and those that gave way to others there. */
interface Sent {
  written: AnyRow[];
  kept: KeptRow[];
}

async function insertItem(item: OfflineQueueItem): Promise<Sent> {
  const rows = sentRows(item);
  if (isLessonRoll(item)) {
    const lesson = lessonOf(rows);
    const named = Object.fromEntries(Object.entries(lesson).map(([column, value]) => foundBy(column, value)));
    const saved = supabase
      .from('absensi')
      .select('id,nis,status')
      .eq('hari', dayKey(String(lesson.tanggal)) ?? '');
    const stored = rowsOf(await saved.match(named));
    if (saysTheSame(rows, stored)) return { written: rows, kept: [] };
    refuseTakenLesson(rows, stored, item.formerIds);
  }
  const kept: KeptRow[] = [];
  try {
    // What is changed in an exam follows by itself, also from the desk: its first form is only added.
    if (item.table === 'ljk_ujian') {
      settled(await anyTable(item.table).insert(rows));
      return { written: rows, kept };
    }
    const sending = item.assumed ? writePrayers(rows, 'tidak') : writeRows(item.table, rows, item.seen, kept);
    return { written: await sending, kept };
  } catch (error) {
    // One attendance row a day: whichever arrived first holds. A damage report can't be read back by its author, and is
    // found out only now to have arrived before.
    const isThere = ['absensi_guru', 'inventaris_laporan_kerusakan', 'ljk_ujian'].includes(item.table);
    if (!isThere || (error as { code?: string }).code !== '23505') throw error;
    return { written: rows, kept };
  }
}

/** Without a changed row nothing was done, whatever the status says; a row that is gone needn't be deleted, though. */
async function changeItem(item: OfflineQueueItem, action: 'update' | 'delete'): Promise<void> {
  const table = anyTable(item.table);
  const match = matchOf(item);
  const [row = {}] = sentRows(item);
  const request = (action === 'update' ? table.update(row) : table.delete()).match(match);
  const moment = MADE_AT[item.table];
  if (action === 'update' && row[moment ?? ''])
    request.or(`${moment}.is.null,${moment}.lte.${quoted(String(row[moment!]))}`);
  const columns = Object.keys(match);
  if (settled(await request.select(columns.join())).data?.length) return;
  const { [moment ?? '']: _, ...change } = action === 'update' ? row : {};
  const asked = table.select([...new Set([...columns, ...Object.keys(change)])].join());
  const [stored] = settled(await asked.match(match).limit(1)).data as unknown as AnyRow[];
  // Its form's own request has arrived after all, by the server's clock a little later than the press.
  if (stored && action === 'update' && isSameValue({ ...stored, ...change }, stored)) return;
  if (stored || action === 'update') throw new Error(stored ? CLOSED : GONE);
}

/** The item under the numbers that its students have now: by the former ones nothing newer would be found. */
async function renumbered(item: OfflineQueueItem): Promise<OfflineQueueItem> {
  const { payload, matchQuery, receipt, seen } = item;
  const rows = payloadRows(item);
  const school = rows[0]?.id_sekolah ?? matchQuery?.id_sekolah;
  if (!school || ![...rows, matchQuery].some(namesStudent)) return item;
  const number = await numbering(String(school));
  return {
    ...item,
    payload: Array.isArray(payload) ? rows.map(number) : number(payload),
    ...(matchQuery && { matchQuery: number(matchQuery) }),
    ...(receipt && { receipt: { ...receipt, payload: receipt.payload.map(number) } }),
    ...(seen && {
      seen: Object.fromEntries(Object.entries(seen).map(([nis, marks]) => [number({ nis }).nis, marks])),
    }),
  };
}

/** A row, or a part of it, with a value at a place in it. */
function withValue(part: unknown, [step, ...rest]: readonly (string | number)[], value: string): unknown {
  if (step === undefined) return value;
  const copy = Array.isArray(part) ? [...part] : { ...(part as object) };
  Reflect.set(copy, step, withValue(Reflect.get(copy, step), rest, value));
  return copy;
}

/** The item once its files have arrived: its row tells where they are. */
async function withFiles(item: OfflineQueueItem): Promise<OfflineQueueItem> {
  if (!item.files) return item;
  const { bucketOf } = await import('../backend/storage');
  let [row] = payloadRows(item);
  for (const { place, bucket, path, file } of item.files) {
    const { error } = await bucketOf(bucket).upload(path, file, { contentType: file.type || undefined });
    // Its name is its own: it has arrived before, and the answer was lost.
    if (error && (error as { statusCode?: string }).statusCode !== '409') throw error;
    row = withValue(row, place, bucketOf(bucket).getPublicUrl(path).data.publicUrl) as AnyRow;
  }
  return { ...item, payload: [row!] };
}

/** Resolves to what is left to be done, or to be decided by its sender. */
async function sendItem(item: OfflineQueueItem): Promise<OfflineQueueItem[]> {
  const { action = 'insert', payload, table, tells } = item;
  if (action === 'insert' || (action === 'upsert' && UPSERTED_TABLES.includes(table))) {
    const { written, kept } = await insertItem(item);
    // What nobody else writes has arrived before, at most, and its page was closed before it could tell.
    if (tells) void notifyParents(tells, MADE_AT[table] === 'created_at' ? sentRows(item) : written);
    // No news from hours ago, but whoever has read another mark hears of this one.
    if (table === 'nilai') void notifyParents(table, written, 'UPDATE');
    const undecided = keptOf(item, kept);
    const open = new Set(undecided.flatMap(payloadRows).map(({ nis }) => nis));
    return [...receiptOf(item, ({ nis }) => !open.has(nis)), ...undecided];
  }
  if (action === 'update' || action === 'delete') await changeItem(item, action);
  else if (action === 'upsert') settled(await anyTable(table).upsert(payload));
  return [];
}

/** Resolves to whether anything has changed at the school, or been refused there. */
async function sendDueItems(): Promise<boolean> {
  const { data } = await supabase.auth.getUser();
  const owner = data.user?.id;
  if (!owner) return false;
  const now = Date.now();
  const onTheirWay: OfflineQueueItem[] = [];
  let hasNews = false;
  await takeUpFormerLogins(owner, await readOfflineQueue()).catch(error =>
    console.error('Login terdahulu belum diketahui:', error),
  );
  const waiting = await readOfflineQueue();
  // What an item leaves to be done joins the end.
  for (const item of waiting) {
    if (item.ownerAuthId !== owner || isSetAside(item)) continue;
    const letGo =
      (item.nextRetryTimestamp ?? 0) <= now && !mustWait(item, onTheirWay) ? await takeItem(item.id) : null;
    if (!letGo) {
      onTheirWay.push(item);
      continue;
    }
    try {
      // Another page may have sent it, and a later save taken its place.
      if (!(await readStoredQueue()).some(({ id }) => id === item.id)) continue;
      // The connection may go, and the next user may sign in, while a long queue is being sent.
      if (!navigator.onLine || heldUserId() !== owner) break;
      const [left, hasFailed] = await renumbered(item)
        .then(withFiles)
        .then(sendItem)
        .then(
          next => [next, false] as const,
          error => [[afterFailure(item, error)], true] as const,
        );
      // Settled one by one: a page closed half-way sends nothing twice.
      await settleItem(item.id, left);
      if (!hasFailed || left.some(isSetAside)) hasNews = true;
      (hasFailed ? onTheirWay : waiting).push(...left.filter(each => !isSetAside(each)));
    } finally {
      letGo();
    }
  }
  return hasNews;
}

const REFRESH_PATIENCE_MS = 10_000;

async function sendAndRefresh(): Promise<void> {
  const shown = useOfflineQueue.getState();
  const hasNews = await sendDueItems();
  const left = new Set((await readStoredQueue()).map(({ id }) => id));
  // Another tab may have sent what waits on this one's screens.
  if (hasNews || shown.some(({ id }) => !left.has(id))) {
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

let running: Promise<void> | undefined;
let following: Promise<void> | undefined;

export const isFlushing = (): boolean => running !== undefined;

/** Sends the signed-in user's waiting writes. Never throws. One that is asked for while another runs comes after it. */
export function flushOfflineQueue(): Promise<void> {
  if (running) {
    // Whoever asks wants to know what has become of all that waits by now.
    following ??= running.then(() => {
      following = undefined;
      return flushOfflineQueue();
    });
    return following;
  }
  if (!navigator.onLine) return Promise.resolve();
  running = inOneTab(sendAndRefresh)
    .catch(error => console.error('[Sync Queue] Error global saat sinkronisasi antrean:', error))
    .finally(() => {
      running = undefined;
    });
  return running;
}
