/*
 * Builds the entry for one late arrival; its id, date and clock time all come from the same
 * moment, so they can't disagree around midnight.
 */
import { clockWithPoint, localDate } from '@/core/lib/dates';
import type { LateRow } from '@/core/lib/lateRows';
import { activePeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { LATE_POINTS, USUAL_REASON } from '../../shared/points';
import type { RollStudent } from '../../shared/roll';

/** A late arrival that waits on this device. */
export interface GateScanEntry extends LateRow {
  /**
   * Stays on the device: the upload strips it from the row.
   */
  poin: number;
}

/**
 * The random part tells apart entries of the same millisecond, which matters because removeSent
 * goes by id.
 */
export const lateEntry = (
  user: SessionUser,
  student: RollStudent,
  reason: string,
  now = new Date(),
  random = Math.floor(Math.random() * 9999),
): GateScanEntry => ({
  id: `TLT_${now.getTime()}_${random}`,
  id_sekolah: user.id_sekolah,
  ...activePeriod(user),
  tanggal: localDate(now),
  jam_kedatangan: clockWithPoint(now),
  nis: student.nis,
  nama_siswa: student.nama,
  kelas: student.kelas ?? '',
  alasan: reason.trim() || USUAL_REASON,
  petugas_piket: user.nama || 'Petugas Piket',
  poin: LATE_POINTS,
});
