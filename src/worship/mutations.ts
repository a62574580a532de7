import { create } from 'zustand';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { notifyParents } from '@/core/backend/functions';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow } from '@/core/backend/writes';
import { writePrayers } from '@/core/offline/naturalKeyWriter';
import { type OfflineWrite, sendWrite } from '@/core/offline/queue';
import { sendRows } from '@/core/offline/sendRows';
import type { SessionUser } from '@/core/session/sessionRecord';
import { removeScans, waitingScans } from './deviceLists';
import { type MemorisationEntry, memorisationNotice } from './memorisation';
import { latestRows, type PrayerAttendance, recorderName } from './prayers';

interface Notice {
  id_sekolah: string;
  nis: string;
  nama_siswa: string;
  kelas: string;
  /** A correction may be of yesterday. */
  tanggal: string;
}

/** What the parents' notice is made from. */
const noticeOf = ({ id_sekolah, nis, nama_siswa, kelas, tanggal }: Notice, sesi: string, status: string) => ({
  id: `IBD_${nis}_${Date.now()}`,
  id_sekolah,
  nis,
  tanggal,
  nama_siswa,
  nama_kelas: kelas || '-',
  modul: 'ibadah',
  sesi,
  status: status || 'Hadir',
  keterangan: status,
});

const waitingWrite = (payload: PrayerAttendance[], assumed: boolean) =>
  ({ module: 'ibadah', table: 'log_sholat', action: 'insert', payload, assumed }) satisfies OfflineWrite;

/**
 * Stores prayers: with the school and then the parents are told, or on this device until there is a connection.
 * Resolves to what the school has taken of them, and to null where they wait.
 */
export async function savePrayers(
  rows: readonly PrayerAttendance[],
  replaced: Parameters<typeof writePrayers>[1] = 'semua',
  isNews: (row: PrayerAttendance) => boolean = () => true,
): Promise<PrayerAttendance[] | null> {
  const unique = latestRows(rows);
  if (unique.length === 0) return navigator.onLine ? [] : null;
  const write = waitingWrite(unique, replaced === 'tidak');
  const send = () => writePrayers(unique, replaced);
  // Scans have their own place on the device.
  const taken = await (replaced === 'lama' && navigator.onLine ? send() : sendWrite(write, send));
  if (!taken) return null;
  void queryClient.invalidateQueries({ queryKey: ['binaibadah_statistik'] });
  void notifyParents(
    'ibadah',
    taken.filter(isNews).map(row => noticeOf(row, row.sesi, row.status)),
  );
  return taken;
}

/**
 * Stores the roll of a class. Resolves to whether the school has it.
 * - `chosen` by the teacher: replaces an older record
 * - `assumed` to be there: stored only where there is no record, since a colleague may have excused somebody meanwhile
 */
export async function saveRoll(chosen: PrayerAttendance[], assumed: PrayerAttendance[]): Promise<boolean> {
  // Whose child is at home knows it.
  const isNews = ({ status }: PrayerAttendance) => status === 'Hadir';
  const saved = await Promise.all([savePrayers(chosen), savePrayers(assumed, 'tidak', isNews)]);
  return saved.every(taken => taken !== null);
}

/** The same for a recitation. Resolves to whether it waits on this device. */
export async function saveMemorisation(row: MemorisationEntry): Promise<boolean> {
  if (await sendRows('ibadah', 'setoran_hafalan', [row])) return true;
  const notice = noticeOf(row, 'Setoran Hafalan', memorisationNotice(row));
  void notifyParents('setoran_hafalan', [{ ...notice, id: row.id }]);
  void logActivity('CREATE', 'Setoran Hafalan', `Menerima setoran ${row.nama_siswa} - ${row.surah}`);
  return false;
}

/**
 * Takes a record out of the book, as long as it says what was `shown`. The school admits it from those who keep the book, not
 * from students.
 */
export async function removeRecord(
  table: 'log_sholat' | 'setoran_hafalan',
  record: object,
  shown: object = {},
): Promise<void> {
  const gone = 'Catatan ini sudah tidak ada, atau tidak dapat dihapus oleh akun Anda.';
  await deleteRow(table, record, shown, gone);
  for (const name of ['binaibadah_riwayat', 'binaibadah_lanjutan', 'binaibadah_statistik'])
    void queryClient.invalidateQueries({ queryKey: [name] });
}

export const useUpload = create<{ isUploading: boolean }>()(() => ({ isUploading: false }));

const toast = (title: string, icon: 'info' | 'success' | 'error', timer: number) =>
  void dialogService.fire({ toast: true, position: 'top', title, icon, timer });

/** Sends what was scanned. Scanning goes on meanwhile. */
export async function uploadScanBuffer(user: SessionUser): Promise<void> {
  const rows = waitingScans(user.id_sekolah);
  if (rows.length === 0 || useUpload.getState().isUploading) return;
  useUpload.setState({ isUploading: true });
  try {
    // A scan may have waited for hours, and undoes nothing that was recorded after it.
    const taken = await savePrayers(rows, 'lama');
    removeScans(rows);
    if (taken) {
      const others = latestRows(rows).length - taken.length;
      if (others === 0) toast(`✅ ${taken.length} Kehadiran Berhasil Diunggah`, 'success', 2500);
      else
        toast(
          `${taken.length} Kehadiran Diunggah, ${others} sudah dicatat orang lain sesudahnya`,
          'info',
          4000,
        );
      const details = `${recorderName(user)} mengunggah ${rows.length} presensi (${rows[0]!.sesi})`;
      void logActivity('CREATE', 'Presensi Ibadah Massal', details);
    } else toast(`${rows.length} Kehadiran Disimpan Offline`, 'info', 2000);
  } catch (error) {
    console.error('Gagal upload buffer scan:', error);
    toast('Gagal mengunggah, data tetap aman di lokal', 'error', 2500);
  } finally {
    useUpload.setState({ isUploading: false });
  }
}

const FULL_BUFFER = 15;
const PAUSE_MS = 30_000;
let timer: ReturnType<typeof setTimeout> | undefined;

export const cancelUpload = () => clearTimeout(timer);

export function uploadFullBuffer(user: SessionUser): void {
  if (waitingScans(user.id_sekolah).length >= FULL_BUFFER) void uploadScanBuffer(user);
}

/** A queue of students costs one request for every few of them, and the last ones don't wait long. */
export function uploadSoon(user: SessionUser): void {
  cancelUpload();
  timer = setTimeout(() => void uploadScanBuffer(user), PAUSE_MS);
  uploadFullBuffer(user);
}
