import { compareKelasOrder } from '@/core/lib/classNames';
import { type Coverage, coverageOf } from '@/core/lib/coverage';
import type { DayRecord } from '@/core/lib/dayRoll';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import { readNumber, showDecimals } from '@/ui/numbers';

/** The scores of one subject that are missing or below the pass mark; 0 is a missing one. */
export interface FlaggedSubject {
  mapel: string;
  skor: number[];
}

/** A student with marks that are missing or below the pass mark. */
export interface RadarSiswa {
  nis: string;
  siswa: string;
  kelas: string;
  totalKasus: number;
  rincian: FlaggedSubject[];
}

export interface ClassStanding {
  kelas: string;
  rata: string;
  bermasalah: number;
  /** Whether each of its students has a mark. */
  graded: Coverage;
}

/** How the school stands in a period. */
export interface AcademicStanding {
  rataSekolah: string;
  peringkatKelas: ClassStanding[];
  /** The same for all classes that have marks at all. */
  graded: Coverage;
  /** Students with marks that are missing or below the pass mark. */
  totalAnomali: number;
}

/** What the database answers. */
export interface AcademicStats {
  rata_sekolah: number | null;
  kelas_stats: {
    kelas: string;
    total_skor: number;
    total_count: number;
    under_kkm: number;
    dinilai: number;
    /** Null for a class that no student of the period belongs to. */
    siswa: number | null;
  }[];
  jumlah_anomali: number;
  radar_anomali: {
    nis: string;
    nama: string | null;
    kelas: string;
    total_kasus: number;
    rincian: { mapel: string; skor: number }[];
  }[];
}

const gradedAmong = (classes: AcademicStats['kelas_stats']) => {
  const total = (count: (entry: AcademicStats['kelas_stats'][number]) => number) =>
    classes.reduce((sum, entry) => sum + count(entry), 0);
  const [recorded, expected] = [total(({ dinilai }) => dinilai), total(({ siswa }) => siswa ?? 0)];
  return coverageOf({ recorded, expected, gap: () => `${recorded} dari ${expected} siswa sudah dinilai` });
};

export const academicStanding = ({
  rata_sekolah,
  kelas_stats,
  jumlah_anomali,
}: Omit<AcademicStats, 'radar_anomali'>): AcademicStanding => ({
  rataSekolah: rata_sekolah === null ? '-' : showDecimals(Number(rata_sekolah)),
  peringkatKelas: kelas_stats
    .map(entry => ({
      kelas: entry.kelas,
      rata: entry.total_count > 0 ? showDecimals(entry.total_skor / entry.total_count) : '-',
      bermasalah: entry.under_kkm,
      graded: gradedAmong([entry]),
    }))
    .sort((a, b) => (readNumber(b.rata) ?? 0) - (readNumber(a.rata) ?? 0)),
  graded: gradedAmong(kelas_stats),
  totalAnomali: jumlah_anomali,
});

/** The students behind the count, each with the marks in question. */
export const radarStudents = ({ radar_anomali }: Pick<AcademicStats, 'radar_anomali'>): RadarSiswa[] =>
  radar_anomali
    .map(({ nis, nama, kelas, total_kasus, rincian }) => ({
      nis,
      siswa: nama || 'Siswa Tanpa Nama',
      kelas,
      totalKasus: total_kasus,
      rincian: Array.from(
        groupBy(rincian, ({ mapel }) => mapel),
        ([mapel, scores]) => ({ mapel, skor: scores.map(({ skor }) => skor) }),
      ),
    }))
    .sort((a, b) => b.totalKasus - a.totalKasus);

/** Missing without leave today, and weak marks besides: one that a teacher still has to enter says nothing of a child. */
export function studentsAtRisk(absent: readonly DayRecord[], radar: readonly RadarSiswa[]): DayRecord[] {
  const weak = new Set(radar.filter(student => isInCategory(student, 'remedial')).map(({ nis }) => nis));
  return absent.filter(({ nis }) => weak.has(nis));
}

export interface AtRiskClassGroup {
  kelas: string;
  siswaList: DayRecord[];
}

export const groupByClass = (students: readonly DayRecord[]): AtRiskClassGroup[] =>
  Array.from(
    groupBy(students, ({ kelas }) => kelas || 'Tanpa Kelas'),
    ([kelas, siswaList]) => ({ kelas, siswaList: siswaList.sort((a, b) => compareNatural(a.nama, b.nama)) }),
  ).sort((a, b) => compareKelasOrder(a.kelas, b.kelas));

/** Tells marks that nobody has entered from those that need a remedial; a subject can have both. */
export function splitRadarScores(rincian: readonly FlaggedSubject[]) {
  return {
    mapelKosong: rincian
      .map(({ mapel, skor }) => ({ mapel, count: skor.filter(score => score <= 0).length }))
      .filter(({ count }) => count > 0),
    mapelRemedial: rincian
      .map(({ mapel, skor }) => ({ mapel, skorList: skor.filter(score => score > 0) }))
      .filter(({ skorList }) => skorList.length > 0),
  };
}

export type RadarCategory = 'all' | 'kosong' | 'remedial';

export const isInCategory = ({ rincian }: RadarSiswa, category: RadarCategory): boolean =>
  category === 'all' ||
  rincian.some(({ skor }) => skor.some(score => (category === 'kosong' ? score <= 0 : score > 0)));

export interface RadarFilter {
  text: string;
  /** "all" or a class. */
  kelas: string;
  category: RadarCategory;
}

export const filterRadar = (
  radar: readonly RadarSiswa[],
  { text, kelas, category }: RadarFilter,
): RadarSiswa[] => {
  const wanted = text.trim().toLowerCase();
  return radar.filter(
    student =>
      (kelas === 'all' || student.kelas === kelas) &&
      (!wanted || student.siswa.toLowerCase().includes(wanted) || student.nis.includes(wanted)) &&
      isInCategory(student, category),
  );
};
