import type { PeriodColumns } from '@/core/lib/schoolPeriods';
import type { KkmMap } from '@/core/session/sessionRecord';
import { parseJsonOr } from '@/grades/shared/eraportUtils';
import {
  aggregateHomeroomClass,
  classOf,
  type HomeroomClassData,
  type HomeroomStudent,
  subjectsOf,
} from './classData';

/** What a student's record keeps of a closed semester; a part without rows was left out. */
export interface ArchivedPeriod {
  kelas?: string;
  wali_kelas?: string;
  ringkasan_nilai?: { rata_rata?: number; detail_mapel?: Record<string, number>; belum_kkm?: unknown };
  absensi?: { hadir?: number; sakit?: number; izin?: number; alpha?: number };
  kedisiplinan?: { total_poin?: number; jumlah_kasus?: number };
  estafet_wali?: { catatan_serah_terima?: string; wali_pengirim?: string; perhatian_khusus?: unknown };
}

export interface WithArchive {
  arsip_akademik: unknown;
}

/** By the archive's own names of periods, "2024-2025_Genap"; whatever begins with "__" is none. */
export const archiveOf = ({ arsip_akademik }: WithArchive): Record<string, ArchivedPeriod | null> =>
  parseJsonOr(arsip_akademik, {});

const numberOf = (value: unknown) => Number(value) || 0;

/**
 * A class of a semester whose daily rows are gone, as far as its students' archives tell. Nobody is warned of, and each
 * subject has its mean alone.
 */
export function archivedClass<Student extends HomeroomStudent & WithArchive>(
  students: readonly Student[],
  { tahun_ajaran, semester }: PeriodColumns,
  kkmMap: KkmMap,
): HomeroomClassData<Student> {
  const key = `${tahun_ajaran.replaceAll('/', '-')}_${semester}`;
  const none = { grades: [], attendance: [], notes: [], late: [], conduct: [] };
  const archived = aggregateHomeroomClass({ ...none, students }, kkmMap).aggregated.map(student => {
    const { ringkasan_nilai, absensi, kedisiplinan } = archiveOf(student)[key] ?? {};
    const rawNilai = Object.entries(ringkasan_nilai?.detail_mapel ?? {}).map(([mapel, mean]) => ({
      nis: student.nis,
      mapel,
      jenis: null,
      skor: Math.round(numberOf(mean)),
    }));
    return {
      ...student,
      rataNilai: numberOf(ringkasan_nilai?.rata_rata),
      rawNilai,
      subjects: subjectsOf(rawNilai, student.kelas, kkmMap),
      counts: {
        Hadir: numberOf(absensi?.hadir),
        // Whoever came late is among those present.
        Terlambat: 0,
        Izin: numberOf(absensi?.izin),
        Sakit: numberOf(absensi?.sakit),
        Alpha: numberOf(absensi?.alpha),
      },
      kasusCount: numberOf(kedisiplinan?.jumlah_kasus),
      poinPelanggaran: numberOf(kedisiplinan?.total_poin),
    };
  });
  return classOf(archived, []);
}
