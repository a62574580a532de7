import { create } from 'zustand';
import { dialogService } from '@/core/app/dialogService';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from '@/core/backend/address';
import { storedSession, supabase } from '@/core/backend/client';
import { serverTime } from '@/core/backend/clock';
import { isNetworkError } from '@/core/backend/filters';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { groupBy } from '@/core/lib/groupBy';
import { isSetAside } from '@/core/offline/flushRules';
import { OFFLINE_NATURAL_KEYS } from '@/core/offline/naturalKeys';
import { enqueueOfflineWrite, holdOfflineWrite } from '@/core/offline/queue';
import { heldUserId, useOfflineQueue } from '@/core/offline/queueStore';
import { readSession } from '@/core/session/sessionRecord';
import {
  type CellMark,
  joinChanges,
  type MarksMap,
  markKey,
  type P5Assessment,
  type P5Period,
} from './rules/capaian';
import { asMark, MARK_COLUMNS, type StoredMark } from './storedMarks';

const SAVE_DELAY_MS = 300;
const PATIENCE_MS = 15_000;
/** Browsers let a closing page send 64 KB. */
const LAST_WORDS = 50_000;

const KEY = OFFLINE_NATURAL_KEYS.p5_nilai!.join();

const keyOf = (row: P5Assessment) =>
  JSON.stringify([row.id_sekolah, row.tahun_ajaran, row.semester, row.projek_id, row.nis, row.dimensi]);

/** Marks that the school doesn't have yet, one a cell. Leaving the grid forgets none. */
export const useUnsavedMarks = create<ReadonlyMap<string, P5Assessment>>()(() => new Map());

/** Takes rows off the list, unless the cell has been marked anew meanwhile. */
function settle(rows: readonly P5Assessment[]): void {
  const left = new Map(useUnsavedMarks.getState());
  for (const row of rows) if (left.get(keyOf(row)) === row) left.delete(keyOf(row));
  useUnsavedMarks.setState(left, true);
}

const marksOf = ({ id_sekolah, tahun_ajaran, semester, projek_id }: P5Assessment) => [
  'p5_nilai',
  id_sekolah,
  tahun_ajaran,
  semester,
  projek_id,
];

/** What has been saved is known without asking for it: the answer also holds what colleagues have marked meanwhile. */
function keepSaved(sent: readonly P5Assessment[], stored: readonly StoredMark[]): void {
  const answers = groupBy(stored, row => row.projek_id);
  for (const [projek_id, [first]] of groupBy(sent, row => row.projek_id)) {
    const queryKey = marksOf(first!);
    const saved = Object.fromEntries(
      (answers.get(projek_id) ?? []).map(row => [markKey(row.nis, row.dimensi), asMark(row)]),
    );
    queryClient.setQueryData<MarksMap>(queryKey, marks => marks && { ...marks, ...saved });
    // An answer that is still on its way may be older than the save.
    if (queryClient.isFetching({ queryKey }) > 0) void queryClient.invalidateQueries({ queryKey });
  }
}

const offlineWrite = (payload: P5Assessment[]) =>
  ({ module: 'p5', table: 'p5_nilai', action: 'insert', payload }) as const;

/** From the tap until the school has it, a mark lies on the device: a phone ends applications without a word. */
useUnsavedMarks.subscribe(marks => {
  // A full device keeps nobody from marking: what can't be held is still sent.
  holdOfflineWrite(offlineWrite([...marks.values()])).catch(error => console.error('Hold P5 error:', error));
});

/** A mark that was given offline must not arrive after a newer one. */
function hasQueuedMarks(): boolean {
  const owner = heldUserId();
  return useOfflineQueue
    .getState()
    .some(item => item.table === 'p5_nilai' && item.ownerAuthId === owner && !isSetAside(item));
}

/** By the server's clock, whatever this device's says. */
const sentRow = (row: P5Assessment): P5Assessment => ({
  ...row,
  updated_at: serverTime(row.updated_at).toISOString(),
});

async function write(rows: P5Assessment[]): Promise<void> {
  const owner = heldUserId();
  if (navigator.onLine && !hasQueuedMarks()) {
    const patience = AbortSignal.timeout(PATIENCE_MS);
    try {
      const request = supabase.from('p5_nilai').upsert(rows.map(sentRow), { onConflict: KEY });
      keepSaved(rows, rowsOf(await request.select(MARK_COLUMNS).abortSignal(patience)));
      return;
    } catch (error) {
      if (!patience.aborted && !isNetworkError(error)) throw error;
    }
  }
  await enqueueOfflineWrite(offlineWrite(rows), owner);
}

async function sendUnsaved(): Promise<boolean> {
  const rows = [...useUnsavedMarks.getState().values()];
  if (rows.length === 0) return true;
  try {
    await write(rows);
    return true;
  } catch (error) {
    console.error('Save P5 error:', error);
    for (const row of rows) void queryClient.invalidateQueries({ queryKey: marksOf(row) });
    void dialogService.fire(
      'Nilai gagal disimpan',
      'Periksa koneksi atau izin akses, lalu coba lagi.',
      'error',
    );
    return false;
  } finally {
    settle(rows);
  }
}

let timer: ReturnType<typeof setTimeout> | undefined;
let lastRequest = Promise.resolve(true);

/** One request after the other: on a slow line an older mark could overtake a newer one. */
function sendNow(): Promise<boolean> {
  clearTimeout(timer);
  timer = undefined;
  lastRequest = lastRequest.then(sendUnsaved);
  return lastRequest;
}

/**
 * What was marked just before the page closes. Whether it arrives nobody will hear: the next page sends it as well,
 * unless a newer mark stands there by then.
 */
function sendLastMarks(): void {
  const rows = [...useUnsavedMarks.getState().values()];
  const body = JSON.stringify(rows.map(sentRow));
  if (rows.length === 0 || !navigator.onLine || body.length > LAST_WORDS) return;
  void fetch(`${SUPABASE_URL}/rest/v1/p5_nilai?on_conflict=${KEY}`, {
    method: 'POST',
    keepalive: true,
    headers: {
      apikey: SUPABASE_PUBLISHABLE_KEY,
      Authorization: `Bearer ${storedSession()?.access_token}`,
      'Content-Type': 'application/json',
      Prefer: 'resolution=merge-duplicates,return=minimal',
    },
    body,
  });
}

interface SaveOptions {
  /** Sent now; the answer is whether the marks are safe. */
  isUrgent?: boolean;
  /** When they were made, if not now. */
  updated_at?: string;
}

/**
 * Saves marks of a project by itself: they show at once and are sent a moment later, together with what is marked
 * meanwhile. Without a connection they wait on the device.
 */
export function saveCapaian(
  { id_sekolah, tahun_ajaran, semester }: P5Period,
  projek_id: string,
  cells: readonly CellMark[],
  { isUrgent = false, updated_at = new Date().toISOString() }: SaveOptions = {},
): Promise<boolean> | undefined {
  const updated_by = readSession()?.username ?? '';
  const unsaved = new Map(useUnsavedMarks.getState());
  for (const { nis, dimensi, change } of cells) {
    const cell = { id_sekolah, tahun_ajaran, semester, nis, projek_id, dimensi };
    const row: P5Assessment = { ...cell, ...change, updated_by, updated_at };
    const waiting = unsaved.get(keyOf(row));
    unsaved.set(keyOf(row), waiting ? { ...row, ...joinChanges(waiting, change) } : row);
  }
  useUnsavedMarks.setState(unsaved, true);
  window.addEventListener('pagehide', sendLastMarks);
  if (isUrgent || !navigator.onLine) return sendNow();
  timer ??= setTimeout(sendNow, SAVE_DELAY_MS);
  return undefined;
}
