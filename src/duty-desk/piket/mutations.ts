/*
 * Holds the desk's writes: permits and their steps, conduct rows, lesson entries, student calls
 * and the gate's PIN. Some go through `alone`, which shares the flag in `useDeskWork` with the
 * screens and reports failure in a dialog; the others reject and leave the report to their caller.
 * Permit steps meet in `changePermit`, which checks the old status and then mends the cached list.
 * Permits, conduct rows and lesson conditions are sent through the offline module.
 */
import { create } from 'zustand';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import {
  askBeforeReplacing,
  ChangedMeanwhile,
  changeSettings,
  type NewEntry,
  storeRows,
  updateRow,
} from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { localDate } from '@/core/lib/dates';
import { messageOf } from '@/core/lib/text';
import { sendWrite } from '@/core/offline/queue';
import { sendRows } from '@/core/offline/sendRows';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { teacherOf } from '../shared/dutyDay';
import type { PermitStatus } from '../shared/permits';
import { storedTime } from './permitForm';
import { type Permit, permitsOfDay } from './queries';

type Tables = Database['public']['Tables'];
/** A permit as the desk writes it. */
export type PermitRow = Omit<Permit, 'created_at' | 'updated_at' | 'waktu_pulang'>;
export type ConductRow = Tables['pelanggaran']['Insert'] & { id: string };
type EntryRow = Tables['jurnal_piket']['Insert'];

export const useDeskWork = create<{ isBusy: boolean }>()(() => ({ isBusy: false }));

/** One of these writes at a time: the second tap of an impatient thumb does nothing. */
async function alone(failure: string, work: () => Promise<void>): Promise<void> {
  // Check and set happen without an `await` between them, so two taps can't both pass. `finally`
  // clears the flag after a failure too; otherwise the desk would stay locked.
  if (useDeskWork.getState().isBusy) return;
  useDeskWork.setState({ isBusy: true });
  try {
    await work();
  } catch (error) {
    void dialogService.fire({ title: failure, text: messageOf(error), icon: 'error' });
  } finally {
    useDeskWork.setState({ isBusy: false });
  }
}

const toast = (title: string, text: string, timer = 1500) =>
  void dialogService.fire({ toast: true, icon: 'success', title, text, timer });

type PermitChange = { status: PermitStatus } & Pick<Partial<Permit>, 'waktu_keluar' | 'waktu_kembali'>;

/** The gate may have been quicker: a student who is back isn't sent out again by a list of a minute ago. */
async function changePermit(permit: Permit, change: PermitChange, gone: string): Promise<Permit> {
  const { id, id_sekolah, tanggal, status } = permit;
  try {
    // The update holds only while the row still has the status that the caller saw: with 'Belum
    // Kembali' in hand and 'Sudah Kembali' stored, it is turned down as `ChangedMeanwhile` and
    // gets a message of its own. Other errors go on unchanged.
    await updateRow('izin_siswa', { id, id_sekolah }, change, { onlyIf: { status }, gone });
  } catch (error) {
    if (!(error instanceof ChangedMeanwhile)) throw error;
    throw new Error('Izin siswa ini baru saja diproses petugas lain. Periksa daftarnya lagi.');
  }
  const changed = { ...permit, ...change };
  // The cached list of the permit's day is mended in place, without a new fetch; a day that isn't
  // cached is left alone.
  queryClient.setQueryData(permitsOfDay(id_sekolah, tanggal).queryKey, permits =>
    permits?.map(each => (each.id === id ? changed : each)),
  );
  return changed;
}

/**
 * Rejects on failure and takes no lock: the scanner turns the error into its answer, while
 * `validatePermitExit` adds lock and toast.
 */
export const recordScanExit = (permit: Permit): Promise<Permit> =>
  changePermit(
    permit,
    { status: 'Belum Kembali', waktu_keluar: storedTime() },
    'Gagal memvalidasi keluar gerbang',
  );

export const recordScanReturn = (permit: Permit): Promise<Permit> =>
  changePermit(
    permit,
    { status: 'Sudah Kembali', waktu_kembali: storedTime() },
    'Gagal memperbarui status izin siswa',
  );

export const validatePermitExit = (permit: Permit): Promise<void> =>
  alone('Error', async () => {
    await recordScanExit(permit);
    toast('Siswa Keluar Gerbang', 'Siswa telah divalidasi keluar dari area sekolah.');
  });

export const confirmPermitReturn = (permit: Permit): Promise<void> =>
  alone('Error', async () => {
    await recordScanReturn(permit);
    toast('Berhasil!', 'Siswa telah dikonfirmasi kembali ke sekolah.');
  });

/**
 * This ends in 'Selesai', unlike the return at the gate, which ends in 'Sudah Kembali'.
 */
export const markPermitBackInClass = (permit: Permit): Promise<void> =>
  alone('Error', async () => {
    await changePermit(permit, { status: 'Selesai', waktu_kembali: storedTime() }, 'Gagal check-in siswa');
    dialogService.toast('Siswa ditandai kembali ke kelas');
  });

/**
 * Resolves to whether they wait on this device. What they mean for the conduct book waits with them, and otherwise is its
 * caller's to save: a page that is closed in between has lost neither.
 */
export async function savePermits(permits: PermitRow[], conduct: ConductRow[] = []): Promise<boolean> {
  const receipt = { table: 'pelanggaran', payload: conduct };
  const isWaiting = await sendRows('piket', 'izin_siswa', permits, { receipt });
  // Needs at least one permit, and all of one school and day: the first row picks the list that is
  // refreshed.
  const { id_sekolah, tanggal } = permits[0]!;
  void queryClient.invalidateQueries({ queryKey: permitsOfDay(id_sekolah, tanggal).queryKey });
  return isWaiting;
}

export async function saveConduct(rows: ConductRow[]): Promise<void> {
  if (rows.length > 0) await sendRows('tatib', 'pelanggaran', rows);
}

export type Condition = Pick<EntryRow, 'status_guru' | 'guru_inval' | 'tugas_pengganti'>;

/**
 * Empty strings, so that marking a teacher present also wipes substitute and task.
 */
const PRESENT = { status_guru: 'Hadir', guru_inval: '', tugas_pengganti: '' };

const entryRow = (user: SessionUser, slot: DaySlot, condition: Condition): EntryRow => ({
  id_sekolah: user.id_sekolah,
  tanggal: localDate(),
  kelas: slot.kelas,
  jam_ke: slot.jam_ke,
  mata_pelajaran: slot.mapel,
  guru_pengampu: teacherOf(slot) || '-',
  ...condition,
  petugas_piket: user.nama,
});

/**
 * One entry per school, date, class and period: a second save updates that row and doesn't add
 * one.
 */
const ONE_ENTRY = { onConflict: 'id_sekolah,tanggal,kelas,jam_ke' };

const refreshEntries = () => queryClient.invalidateQueries({ queryKey: ['piket', 'jurnal_piket'] });

/**
 * Records the same of all periods of a lesson, or of none. Of what a colleague has noted since the form was filled from
 * `shown` only the changed fields are replaced. Resolves to whether the school has it already.
 */
export async function simpanKondisiKelas(
  user: SessionUser,
  slots: readonly DaySlot[],
  shown: Condition,
  condition: Condition,
): Promise<boolean> {
  // `send` reads what is stored, lets the user decide about replacing it, and only then writes;
  // `payload` below is the plain form without this merge.
  const send = async () => {
    // Nobody stands in for a teacher who is there.
    const change = condition.status_guru === PRESENT.status_guru ? PRESENT : changedFields(shown, condition);
    const reply = await supabase
      .from('jurnal_piket')
      .select('jam_ke,status_guru,guru_inval,tugas_pengganti')
      .match({ id_sekolah: user.id_sekolah, tanggal: localDate(), kelas: slots[0]!.kelas })
      .in(
        'jam_ke',
        slots.map(({ jam_ke }) => jam_ke),
      );
    const noted = new Map(rowsOf(reply).map(({ jam_ke, ...now }) => [jam_ke, now]));
    const [first] = noted.values();
    if (first) await askBeforeReplacing(first, shown, change);
    // Later spreads win: form, then stored row, then changed fields. If the form adds substitute A
    // to an empty entry and a colleague has stored task B meanwhile, the row ends with both A and
    // B. A period without a stored row gets the form as it is.
    const rows = slots.map(slot =>
      entryRow(user, slot, { ...condition, ...noted.get(slot.jam_ke), ...change }),
    );
    const saved = await supabase.from('jurnal_piket').upsert(rows, ONE_ENTRY).select('id');
    return changedRows(saved, 'Terjadi kesalahan saat menyimpan');
  };
  const payload = slots.map(slot => entryRow(user, slot, condition));
  const write = { module: 'piket', table: 'jurnal_piket', action: 'insert', payload } as const;
  // While the write hasn't reached the school, there is nothing new to fetch or to log.
  if (!(await sendWrite(write, send))) return false;
  await refreshEntries();
  const { kelas, jam_ke } = slots[0]!;
  void logActivity('UPDATE', 'Piket Guru', `Update status piket kelas ${kelas} jam ke-${jam_ke}`);
  return true;
}

/** Notes many lessons as held. What a colleague has noted meanwhile stays. */
export const saveHadirOtomatis = (
  user: SessionUser,
  slots: readonly DaySlot[],
  chosen: number,
  label: string,
): Promise<void> =>
  alone('Gagal Menyimpan', async () => {
    // The mass entry carries a general name for the officer when the user's own is empty.
    const officer = { ...user, nama: user.nama || 'Petugas Piket' };
    const rows = slots.map(slot => entryRow(officer, slot, PRESENT));
    // Lessons that have an entry by now are skipped by the database and not overwritten, so the
    // reply can hold fewer rows than were sent.
    const once = { ...ONE_ENTRY, ignoreDuplicates: true };
    rowsOf(await supabase.from('jurnal_piket').upsert(rows, once).select('id'));
    await refreshEntries();
    toast('Berhasil Disimpan!', `Sebanyak ${chosen} kelas di ${label} berhasil ditandai Hadir.`, 1800);
  });

export async function callStudent(
  user: SessionUser,
  { id, at }: NewEntry,
  student: { nama: string; kelas: string | null },
  alasan_panggilan: string,
): Promise<void> {
  // One instant `at` gives both date and time, so a call near midnight can't have the two from
  // different days.
  const call = {
    id: Number(id),
    id_sekolah: user.id_sekolah,
    tanggal: localDate(at),
    waktu: storedTime(at),
    nama_siswa: student.nama,
    kelas: student.kelas,
    alasan_panggilan,
    status: 'Menunggu',
  };
  await storeRows('panggilan_siswa', [call]);
}

/** The PIN that lets a guard without an account record who passes. */
export async function saveGatePin(id_sekolah: string, pin_gerbang: string): Promise<void> {
  await changeSettings(id_sekolah, 'pengaturan_piket', { pin_gerbang, updated_at: new Date().toISOString() });
}
