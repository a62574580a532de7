import { showNumber } from '@/ui/numbers';
import { dialogService } from '../app/dialogService';
import { isSameValue } from '../lib/changes';
import { spokenDay } from '../lib/dates';
import { anyTable, type TableName } from '../offline/naturalKeyWriter';
import { supabase } from './client';
import type { Database, Json } from './database.types';
import { failureOf } from './paged';
import { queryClient } from './queryClient';

type StoredRow<T extends TableName> = Database['public']['Tables'][T]['Row'];

/** Somebody else was faster. `now` holds what the row says in the columns that the change was decided on. */
export class ChangedMeanwhile extends Error {
  constructor(readonly now: Record<string, unknown>) {
    super(
      'Data ini baru saja diubah oleh orang lain, jadi perubahan Anda belum disimpan. Periksa isi terbarunya, lalu ulangi bila masih perlu.',
    );
  }
}

/** A stored value as people read it; of a long text enough to know it by. */
function spoken(value: unknown): string {
  if (typeof value === 'number') return showNumber(value);
  const text = String(value);
  if (/^\d{4}-\d\d-\d\d(T.*)?$/.test(text)) return spokenDay(text);
  return text.length > 100 ? `${text.slice(0, 100)}…` : text;
}

/**
 * Two people may correct the same entry. Whoever is later is asked before the one goes that a colleague has made since the
 * form was filled from `before`.
 */
export async function askBeforeReplacing(now: object, before: object, change: object): Promise<void> {
  const [stored, shown] = [new Map(Object.entries(now)), new Map(Object.entries(before))];
  const theirs = Object.entries(change).flatMap(([field, mine]) => {
    const value = stored.get(field);
    const isTheirs =
      mine !== undefined &&
      shown.has(field) &&
      !isSameValue(value, shown.get(field)) &&
      !isSameValue(value, mine);
    return isTheirs ? [value] : [];
  });
  if (theirs.length === 0) return;
  const words = new Set(
    theirs.filter(value => value && typeof value !== 'object').map(value => `“${spoken(value)}”`),
  );
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Baru Saja Diubah Orang Lain',
    text: `Sejak Anda membukanya, isian yang sama sudah diubah${words.size > 0 ? ` menjadi ${[...words].join(', ')}` : ''}. Ganti dengan isian Anda?`,
    confirmButtonText: 'Ya, Ganti',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) throw new ChangedMeanwhile(Object.fromEntries(stored));
}

export const GONE =
  'Data ini sudah dihapus, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

/**
 * Changes the named columns of one row. Where the change depends on what its maker saw (a decision, a list of roles),
 * `shown` holds those columns as they were on the screen: when they say something else now, it throws
 * `ChangedMeanwhile`. Whatever stood in the way, all that is in sight is read again.
 *
 * A form that was filled from `before` asks instead, and only if a colleague has changed the very same fields.
 */
export async function updateRow<T extends TableName>(
  table: T,
  key: Partial<StoredRow<T>>,
  change: Partial<StoredRow<T>>,
  { shown = {}, before, gone = GONE }: { shown?: Partial<StoredRow<T>>; before?: object; gone?: string } = {},
): Promise<void> {
  if (Object.values(change).every(value => value === undefined)) return;
  if (before) {
    const { data: now } = await anyTable(table).select(Object.keys(change).join()).match(key).maybeSingle();
    if (now) await askBeforeReplacing(now, before, change);
  }
  let update = anyTable(table)
    .update(change as object)
    .match(key);
  for (const [column, value] of Object.entries(shown)) {
    if (value === null) update = update.is(column, null);
    else update = update.eq(column, typeof value === 'object' ? JSON.stringify(value) : value);
  }
  const columns = Object.keys({ ...key, ...shown }).join();
  const reply = await update.select(Object.keys(key).join());
  if (reply.error) throw failureOf(reply, gone);
  if (reply.data.length > 0) return;
  const { data: now } = await anyTable(table).select(columns).match(key).maybeSingle();
  const row = now as Record<string, unknown> | null;
  void queryClient.invalidateQueries();
  // A row that still says the same was refused by its rights.
  if (!row || isSameValue({ ...row, ...shown }, row)) throw new Error(gone);
  throw new ChangedMeanwhile(row);
}

type SettingsColumn =
  'pengaturan_akademik' | 'pengaturan_persuratan' | 'pengaturan_piket' | 'pengaturan_keuangan';

/**
 * Changes the named settings of a school and resolves to them as they are stored now. Of those named in `merged` only
 * the given entries change, and null removes one. Throws when nothing was stored.
 */
export async function changeSettings(
  idSekolah: string,
  column: SettingsColumn,
  change: object,
  merged: string[] = [],
): Promise<Record<string, unknown>> {
  if (Object.keys(change).length === 0) return {};
  const { data, error } = await supabase.rpc('simpan_pengaturan', {
    p_id_sekolah: idSekolah,
    p_kolom: column,
    p_ubah: change as Json,
    p_gabung: merged,
  });
  if (error) throw new Error(error.message);
  if (!data) throw new Error('Sekolah ini belum memiliki data pengaturan.');
  return data as Record<string, unknown>;
}
