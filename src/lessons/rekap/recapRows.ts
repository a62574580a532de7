import {
  ATTENDANCE_STATUSES,
  type AttendanceStatus,
  foldAttendanceDay,
  readAttendance,
} from '@/core/lib/attendance';
import { dayKey } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { showDecimals } from '@/ui/numbers';

/** Stands for all subjects, or both semesters, in the choices of the recap. */
export const ALL = 'Semua';

export interface RecapStudent {
  nis: string;
  nama: string | null;
  kelas: string | null;
}

export interface LessonRow {
  id: string;
  nis: string | null;
  mapel: string | null;
  status: string | null;
  tanggal: string;
  created_at: string;
}

export interface GradeRow {
  id: string;
  nis: string | null;
  mapel: string | null;
  jenis: string | null;
  skor: number | null;
  tanggal: string | null;
  created_at: string;
}

/** The letters that were noted for a student on each day, from all lessons together. */
export type NotedDays = Readonly<Record<string, string>>;

/** One record of a student's attendance: a whole day over all subjects, or one lesson. */
export interface AttendanceEntry {
  /** YYYY-MM-DD, in whatever form it is stored. */
  tanggal: string;
  status: string;
  mapel?: string | null;
}

export type Counts = Record<AttendanceStatus, number>;

export interface ClassRecapRow extends RecapStudent {
  /** Days over all subjects, lessons in one of them. */
  counts: Counts;
  /** Newest first. */
  dailyAbsen: AttendanceEntry[];
  /** Newest first. */
  sNilai: GradeRow[];
  /** Mean of the scores above 0; 0 without any. */
  rataNilai: number;
}

export interface ClassRecapStats {
  avgHadir: number | null;
  avgNilai: number;
  kritisCount: number;
  totalKasus: number;
}

/** A score as the recap reads it: without decimals. Null where nothing was scored. */
export const wholeScore = ({ skor }: Pick<GradeRow, 'skor'>): number | null =>
  skor === null ? null : Math.trunc(skor);

const dayOf = (row: { tanggal: string | null; created_at: string }) =>
  dayKey(row.tanggal) ?? dayKey(row.created_at) ?? '';

const newestFirst = <Row>(rows: readonly Row[], day: (row: Row) => string): Row[] =>
  rows.toSorted((a, b) => day(b).localeCompare(day(a)));

export function countEntries(entries: readonly AttendanceEntry[]): Counts {
  const counts: Counts = { Hadir: 0, Terlambat: 0, Izin: 0, Sakit: 0, Alpha: 0 };
  for (const { status } of entries) {
    const read = readAttendance(status);
    if (read) counts[read]++;
  }
  return counts;
}

const foldDays = (noted: NotedDays): AttendanceEntry[] =>
  Object.entries(noted).map(([tanggal, letters]) => ({
    tanggal,
    status: foldAttendanceDay([...letters].map(readAttendance)).toLowerCase(),
  }));

export const lessonEntries = (rows: readonly LessonRow[]): AttendanceEntry[] =>
  rows.map(row => ({ tanggal: dayOf(row), status: row.status ?? '', mapel: row.mapel }));

export interface RecapSources {
  students: readonly RecapStudent[];
  /** By student: days when all subjects are counted, else the lessons of the one. */
  attendance: ReadonlyMap<string, NotedDays | readonly LessonRow[]>;
  grades: readonly GradeRow[];
}

export function recapRows({ students, attendance, grades }: RecapSources): ClassRecapRow[] {
  const gradesOf = groupBy(grades, ({ nis }) => nis);
  return students.map(student => {
    const noted = attendance.get(student.nis) ?? [];
    const entries = Array.isArray(noted) ? lessonEntries(noted) : foldDays(noted as NotedDays);
    const own = gradesOf.get(student.nis) ?? [];
    const scores = own.map(row => wholeScore(row) ?? 0).filter(score => score > 0);
    return {
      ...student,
      counts: countEntries(entries),
      dailyAbsen: newestFirst(entries, ({ tanggal }) => tanggal),
      sNilai: newestFirst(own, dayOf),
      rataNilai: scores.length > 0 ? scores.reduce((sum, score) => sum + score, 0) / scores.length : 0,
    };
  });
}

const total = (counts: Counts) => ATTENDANCE_STATUSES.reduce((sum, status) => sum + counts[status], 0);

/** Whole percent of the counted days or lessons at which somebody was there, late or not; null where none was counted. */
export function presence(counts: Counts): number | null {
  const counted = total(counts);
  return counted > 0 ? Math.round(((counts.Hadir + counts.Terlambat) / counted) * 100) : null;
}

export const presenceText = (percent: number | null): string => (percent === null ? '-' : `${percent}%`);

export const needsRemedial = ({ rataNilai }: ClassRecapRow, kkm: number): boolean =>
  rataNilai > 0 && rataNilai < kkm;

export const oneDecimal = (value: number): number => Math.round((value + Number.EPSILON) * 10) / 10;

const isGraded = ({ sNilai }: ClassRecapRow) => sNilai.some(({ skor }) => skor !== null);

/** A student's mean as people read it; whoever has not been graded is no zero. */
export const shownMean = (row: ClassRecapRow): number | '-' =>
  isGraded(row) ? oneDecimal(row.rataNilai) : '-';

export const meanText = (row: ClassRecapRow): string => (isGraded(row) ? showDecimals(row.rataNilai) : '-');

export function meanGrade(rows: readonly ClassRecapRow[]): number {
  const graded = rows.filter(isGraded);
  return oneDecimal(graded.reduce((sum, { rataNilai }) => sum + rataNilai, 0) / (graded.length || 1));
}

const CRITICAL_ABSENCES = 3;

export function recapStats(rows: readonly ClassRecapRow[], kkm: number): ClassRecapStats {
  const sums = sumCounts(rows);
  return {
    avgHadir: presence(sums),
    avgNilai: meanGrade(rows),
    kritisCount: rows.filter(row => row.counts.Alpha >= CRITICAL_ABSENCES || needsRemedial(row, kkm)).length,
    totalKasus: sums.Alpha + sums.Terlambat,
  };
}

export function sumCounts(rows: readonly ClassRecapRow[]): Counts {
  const sums: Counts = { Hadir: 0, Terlambat: 0, Izin: 0, Sakit: 0, Alpha: 0 };
  for (const { counts } of rows) for (const status of ATTENDANCE_STATUSES) sums[status] += counts[status];
  return sums;
}

/** The moment from which on rows are counted: by when they were written, not by their own day. */
export function periodStart(periode: RecapPeriod, today: Date): Date | null {
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()];
  if (periode === 'bulan_ini') return new Date(year, month, 1);
  if (periode === 'minggu_ini') return new Date(year, month, day - ((today.getDay() + 6) % 7));
  return null;
}

export type RecapPeriod = 'semua' | 'bulan_ini' | 'minggu_ini';
