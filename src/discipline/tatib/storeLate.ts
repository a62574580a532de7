import { supabase } from '@/core/backend/client';
import { notifyParents } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { attendanceOf, type LateRow } from '@/core/lib/lateRows';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import { LATE_POINTS } from '../shared/points';

const PATIENCE_MS = 20_000;

/** Has the book's lists read anew what a write has changed. */
export function refreshBook(idSekolah: string): void {
  for (const name of ['tatatertib_home', 'tatatertib_peringkat', 'tatib_siswa_rekam', 'tatib_rekap_kelas'])
    void queryClient.invalidateQueries({ queryKey: [name, idSekolah] });
}

/**
 * Stores late arrivals, each with the day's attendance; without a connection they wait on the device. Rows that the
 * school has already are skipped, so a failed attempt can simply be repeated.
 */
export async function storeLate(rows: LateRow[]): Promise<{ offline: boolean }> {
  const attendance = rows.map(attendanceOf);
  if (!navigator.onLine) {
    const write = { module: 'tatib', action: 'insert' } as const;
    await enqueueOfflineWrite({ ...write, table: 'keterlambatan', payload: rows });
    await enqueueOfflineWrite({ ...write, table: 'absensi', payload: attendance });
    return { offline: true };
  }
  const signal = AbortSignal.timeout(PATIENCE_MS);
  const skip = { ignoreDuplicates: true };
  const [late, present] = await Promise.all([
    supabase.from('keterlambatan').upsert(rows, skip).abortSignal(signal),
    supabase.from('absensi').upsert(attendance, skip).abortSignal(signal),
  ]);
  rowsOf(late);
  rowsOf(present);
  refreshBook(rows[0]!.id_sekolah);
  return { offline: false };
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
