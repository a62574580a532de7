import type { Database } from '@/core/backend/database.types';
import { compareKelasOrder } from '@/core/lib/classNames';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import { readNumber, showDecimals } from '@/ui/numbers';

export type AbsentRow = Pick<
  Database['public']['Tables']['absensi']['Row'],
  'nis' | 'nama' | 'kelas' | 'mapel'
>;

/** A student who was missing without leave in at least one lesson of the day. */
export interface SiswaAlpha {
  /** Empty when nobody knows it. */
  nis: string;
  nama: string;
  kelas: string;
  mapelList: string[];
  totalJamAlpha: number;
}

const trimmed = (text: string | null | undefined) => text?.trim() ?? '';
const nameKey = (text: string | null | undefined) => trimmed(text).toLowerCase();

type Named = Pick<AbsentRow, 'nis' | 'nama' | 'kelas'>;

const nameInClass = ({ nama, kelas }: Named) => trimmed(nama) && `${nameKey(nama)}\n${nameKey(kelas)}`;

/** Finds a student's number where a row has only the name: of the same class, and if nobody else can be meant. */
function numberFinder(students: readonly Named[]) {
  const named = groupBy(
    students.filter(({ nis, nama }) => trimmed(nis) && trimmed(nama)),
    nameInClass,
  );
  return (row: Named): string => {
    const numbers = new Set(named.get(nameInClass(row))?.map(({ nis }) => trimmed(nis)));
    return trimmed(row.nis) || (numbers.size === 1 ? [...numbers][0]! : '');
  };
}

/** One entry a student. */
export function absentStudents(rows: readonly AbsentRow[]): SiswaAlpha[] {
  const numberOf = numberFinder(rows);
  const students = new Map<string, SiswaAlpha>();
  for (const row of rows) {
    const { nama, kelas, mapel } = row;
    const number = numberOf(row);
    const key = number || nameInClass(row);
    if (!key) continue;
    const known = students.get(key);
    const student = known ?? {
      nis: number,
      nama: trimmed(nama) || 'Siswa',
      kelas: trimmed(kelas),
      mapelList: [],
      totalJamAlpha: 0,
    };
    if (mapel && !student.mapelList.includes(mapel)) student.mapelList.push(mapel);
    student.totalJamAlpha++;
    if (!known) students.set(key, student);
  }
  return [...students.values()];
}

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
}

/** How the school stands in a period. */
export interface AcademicStanding {
  rataSekolah: string;
  peringkatKelas: ClassStanding[];
  /** Students with marks that are missing or below the pass mark. */
  totalAnomali: number;
}

/** What the database answers. */
export interface AcademicStats {
  rata_sekolah: number | null;
  kelas_stats: { kelas: string; total_skor: number; total_count: number; under_kkm: number }[];
  jumlah_anomali: number;
  radar_anomali: {
    nis: string;
    nama: string | null;
    kelas: string;
    total_kasus: number;
    rincian: { mapel: string; skor: number }[];
  }[];
}

export const academicStanding = ({
  rata_sekolah,
  kelas_stats,
  jumlah_anomali,
}: Omit<AcademicStats, 'radar_anomali'>): AcademicStanding => ({
  rataSekolah: rata_sekolah === null ? '-' : showDecimals(Number(rata_sekolah)),
  peringkatKelas: kelas_stats
    .map(({ kelas, total_skor, total_count, under_kkm }) => ({
      kelas,
      rata: total_count > 0 ? showDecimals(total_skor / total_count) : '-',
      bermasalah: under_kkm,
    }))
    .sort((a, b) => (readNumber(b.rata) ?? 0) - (readNumber(a.rata) ?? 0)),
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
export function studentsAtRisk(absent: readonly SiswaAlpha[], radar: readonly RadarSiswa[]): SiswaAlpha[] {
  const weak = radar.filter(student => isInCategory(student, 'remedial'));
  const numbers = new Set(weak.map(({ nis }) => trimmed(nis)));
  const numberOf = numberFinder(weak.map(({ siswa, ...student }) => ({ ...student, nama: siswa })));
  return absent.filter(student => numbers.has(numberOf(student)));
}

export interface AtRiskClassGroup {
  kelas: string;
  siswaList: SiswaAlpha[];
}

export const groupByClass = (students: readonly SiswaAlpha[]): AtRiskClassGroup[] =>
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
  const wanted = nameKey(text);
  return radar.filter(
    student =>
      (kelas === 'all' || student.kelas === kelas) &&
      (!wanted || student.siswa.toLowerCase().includes(wanted) || student.nis.includes(wanted)) &&
      isInCategory(student, category),
  );
};
