import { clockWithColon, localDate } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import { randomUuid } from '@/core/lib/uuid';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { RollStudent } from '@/discipline/shared/roll';
import type { ConductRow, PermitRow } from './mutations';
import type { Category, ExitKind } from './permitList';

/** The device's time as permits and calls store it. */
export const storedTime = (now = new Date()): string => `${clockWithColon(now)}:00`;

/** How a permit of the desk begins. */
function firstStatus(category: Category, kind: ExitKind): string {
  if (category !== 'Meninggalkan Kelas') return 'Selesai';
  return kind === 'pulang' ? 'Pulang' : 'Disetujui Piket';
}

/** What two of the categories mean for the conduct book. */
const VIOLATIONS: Partial<Record<Category, string>> = {
  'Masuk Kelas': 'Terlambat Masuk Sekolah/Kelas',
  'Atribut Tidak Lengkap': 'Atribut Seragam Tidak Lengkap',
};

const VIOLATION_POINTS = 5;

export interface PermitForm {
  students: readonly RollStudent[];
  category: Category;
  kind: ExitKind;
  reason: string;
}

/**
 * The ids that a student's rows get. They are made once for a form: one that is sent again after a lost answer adds
 * nothing.
 */
export function rowIds() {
  const made = new Map<string, { permit: string; conduct: string }>();
  return (nis: string) => {
    const random = Math.floor(Math.random() * 9999);
    const ids = made.get(nis) ?? {
      permit: randomUuid(),
      conduct: `PLG_${Date.now()}_${made.size}_${random}`,
    };
    made.set(nis, ids);
    return ids;
  };
}

type RowIds = ReturnType<typeof rowIds>;

export function permitRows(user: SessionUser, form: PermitForm, idsOf: RowIds, now: Date): PermitRow[] {
  const status = firstStatus(form.category, form.kind);
  const time = storedTime(now);
  return form.students.map(({ nis, nama, kelas }) => ({
    id: idsOf(nis).permit,
    id_sekolah: user.id_sekolah,
    tanggal: localDate(now),
    waktu_keluar: time,
    waktu_kembali: status === 'Pulang' ? time : null,
    nis,
    nama_siswa: nama,
    kelas,
    alasan: form.reason,
    kategori_izin: form.category,
    status,
    petugas_piket: user.nama,
  }));
}

export function conductRows(user: SessionUser, form: PermitForm, idsOf: RowIds, now: Date): ConductRow[] {
  const violation = VIOLATIONS[form.category];
  if (!violation) return [];
  return form.students.map(({ nis, nama, kelas }) => ({
    id: idsOf(nis).conduct,
    id_sekolah: user.id_sekolah,
    ...activePeriod(user),
    tanggal: localDate(now),
    nis,
    nama_siswa: nama,
    kelas,
    bentuk_pelanggaran: violation,
    poin: VIOLATION_POINTS,
    kategori: 'Ringan',
    tindak_lanjut: 'Tercatat otomatis dari Meja Piket',
    pelapor: user.nama,
  }));
}
