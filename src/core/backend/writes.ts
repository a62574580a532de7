import { isSameValue } from '../lib/changes';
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

const GONE = 'Data ini sudah dihapus, atau tidak dapat diubah oleh akun Anda.';

/**
 * Changes the named columns of one row. Where the change depends on what its maker saw (a decision, a list of roles),
 * `shown` holds those columns as they were on the screen: when they say something else now, it throws
 * `ChangedMeanwhile`. Whatever stood in the way, all that is in sight is read again.
 */
export async function updateRow<T extends TableName>(
  table: T,
  key: Partial<StoredRow<T>>,
  change: Partial<StoredRow<T>>,
  { shown = {}, gone = GONE }: { shown?: Partial<StoredRow<T>>; gone?: string } = {},
): Promise<void> {
  if (Object.values(change).every(value => value === undefined)) return;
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
