import { supabase } from '@/core/backend/client';
import { notifyParents } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { updateRow } from '@/core/backend/writes';
import { attendanceOf, type LateRow } from '@/core/lib/lateRows';
import { sendWrite } from '@/core/offline/queue';
import { LATE_POINTS } from '../shared/points';

const PATIENCE_MS = 20_000;

/** Has the book's lists read anew what a write has changed. */
export function refreshBook(idSekolah: string): void {
  for (const name of ['tatatertib_home', 'tatatertib_peringkat', 'tatib_siswa_rekam', 'tatib_rekap_kelas'])
    void queryClient.invalidateQueries({ queryKey: [name, idSekolah] });
}

/**
 * Stores late arrivals, each with the day's attendance; without a connection they wait on the device. Rows that the
 * school has already are skipped, so a failed attempt can simply be repeated. A student comes late once a day: `known` are
 * those whom somebody else has booked.
 */
export async function storeLate(rows: LateRow[]): Promise<{ offline: boolean; known: LateRow[] }> {
  const attendance = rows.map(attendanceOf);
  const signal = AbortSignal.timeout(PATIENCE_MS);
  const skip = { ignoreDuplicates: true };
  const write = { module: 'tatib', action: 'insert' } as const;
  const sent = await Promise.all([
    sendWrite({ ...write, table: 'keterlambatan', payload: rows }, async () =>
      rowsOf(await supabase.from('keterlambatan').upsert(rows, skip).abortSignal(signal)),
    ),
    sendWrite({ ...write, table: 'absensi', payload: attendance }, async () =>
      rowsOf(await supabase.from('absensi').upsert(attendance, skip).abortSignal(signal)),
    ),
  ]);
  if (sent.includes(null)) return { offline: true, known: [] };
  const { id_sekolah } = rows[0]!;
  refreshBook(id_sekolah);
  const ids = rows.map(({ id }) => id);
  const own = supabase.from('keterlambatan').select('id,alasan').eq('id_sekolah', id_sekolah).in('id', ids);
  const stored = new Map(rowsOf(await own.abortSignal(signal)).map(({ id, alasan }) => [id, alasan]));
  for (const { id, alasan } of rows) {
    // It had arrived before its reason was put right.
    if (stored.has(id) && stored.get(id) !== alasan)
      await updateRow('keterlambatan', { id_sekolah, id }, { alasan });
  }
  return { offline: false, known: rows.filter(({ id }) => !stored.has(id)) };
}

/** Tells the parents, each with the words and the day of their own child's arrival. */
export const notifyParentOfLateness = (rows: readonly LateRow[]): Promise<void> =>
  notifyParents(
    'keterlambatan',
    rows.map(({ nis, id_sekolah, kelas, nama_siswa, tanggal, jam_kedatangan, alasan }) => ({
      id: `KTR_${nis}_${Date.now()}`,
      nis,
      id_sekolah,
      pelanggaran: `Terlambat hadir (${jam_kedatangan}) - ${alasan}`,
      poin: LATE_POINTS,
      kelas,
      nama_siswa,
      tanggal,
    })),
  );
