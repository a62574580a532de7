/*
 * Turns the desk's form into rows ready for storing: a permit for each chosen student and, for
 * some categories, a conduct entry for each as well. Both builders take id and moment from the
 * entryOf they are given and make neither themselves, which lets a caller build the same rows
 * again. Nothing is sent from here.
 */
import type { NewEntry } from '@/core/backend/writes';
import { clockWithColon, localDate } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { BOOKED_LATE } from '@/discipline/shared/points';
import type { RollStudent } from '@/discipline/shared/roll';
import type { PermitStatus } from '../shared/permits';
import type { ConductRow, PermitRow } from './mutations';
import type { Category, ExitKind } from './permitList';

/** The device's time as permits and calls store it. */
export const storedTime = (now = new Date()): string => `${clockWithColon(now)}:00`;

/** How a permit of the desk begins. */
function firstStatus(category: Category, kind: ExitKind): PermitStatus {
  // The kind matters only for leaving class: 'Masuk Kelas' with 'pulang' still begins as 'Selesai'
  // and gets no return time.
  if (category !== 'Meninggalkan Kelas') return 'Selesai';
  return kind === 'pulang' ? 'Pulang' : 'Disetujui Piket';
}

/** What two of the categories mean for the conduct book. */
const VIOLATIONS: Partial<Record<Category, string>> = {
  'Masuk Kelas': BOOKED_LATE.bentuk_pelanggaran,
  'Atribut Tidak Lengkap': 'Atribut Seragam Tidak Lengkap',
};

const VIOLATION_POINTS = 5;

export interface PermitForm {
  students: readonly RollStudent[];
  category: Category;
  kind: ExitKind;
  reason: string;
}

/** The entry of a student's row: sent again after a lost answer, it is still the same. */
type EntryOf = (nis: string) => NewEntry;

export function permitRows(user: SessionUser, form: PermitForm, entryOf: EntryOf): PermitRow[] {
  const status = firstStatus(form.category, form.kind);
  return form.students.map(({ nis, nama, kelas }) => {
    const { id, at } = entryOf(nis);
    // Date and time come from the same moment, so they agree even around midnight. Whoever goes
    // home gets this time as return time too, which closes the permit at once.
    const time = storedTime(at);
    return {
      id,
      id_sekolah: user.id_sekolah,
      tanggal: localDate(at),
      waktu_keluar: time,
      waktu_kembali: status === 'Pulang' ? time : null,
      nis,
      nama_siswa: nama,
      kelas,
      alasan: form.reason,
      kategori_izin: form.category,
      status,
      petugas_piket: user.nama,
    };
  });
}

export function conductRows(user: SessionUser, form: PermitForm, entryOf: EntryOf): ConductRow[] {
  const violation = VIOLATIONS[form.category];
  if (!violation) return [];
  return form.students.map(({ nis, nama, kelas }) => {
    // entryOf sees only the nis, not which kind of row asks. A caller who wants different ids for
    // permit and conduct entry must pass a different function here.
    const { id, at } = entryOf(nis);
    return {
      id,
      id_sekolah: user.id_sekolah,
      ...activePeriod(user),
      tanggal: localDate(at),
      nis,
      nama_siswa: nama,
      kelas,
      bentuk_pelanggaran: violation,
      poin: VIOLATION_POINTS,
      kategori: 'Ringan',
      tindak_lanjut: BOOKED_LATE.tindak_lanjut,
      pelapor: user.nama,
    };
  });
}
