import type { Database, Json } from '@/core/backend/database.types';
import { type AttendanceStatus, foldAttendanceDay, readAttendance } from '@/core/lib/attendance';
import { dayKey } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { normalizeNamaPegawai, plain } from '@/core/lib/text';
import { normalizeRoles } from '@/core/session/roles';
import type { Tone } from '@/ui/Badge';

type Rows = Database['public']['Tables'];
export type Grade = Pick<Rows['nilai']['Row'], 'id' | 'mapel' | 'jenis' | 'skor' | 'tanggal' | 'nama_guru'>;
export type Attendance = Pick<Rows['absensi']['Row'], 'id' | 'mapel' | 'status' | 'tanggal' | 'jam'>;
export type StudentNote = Pick<
  Rows['catatan_siswa']['Row'],
  'id' | 'jenis' | 'catatan' | 'tanggal' | 'pelapor'
>;

export interface StudentDetailData {
  /** Where the student was in that term. */
  kelas: string | null;
  nilai: Grade[];
  absensi: Attendance[];
  catatan: StudentNote[];
}

/** The newest day first: days are stored in several forms, whose texts don't sort. */
export const newestFirst = <Row extends { tanggal: string | null }>(rows: readonly Row[]): Row[] =>
  rows.toSorted((a, b) => (dayKey(b.tanggal) ?? '').localeCompare(dayKey(a.tanggal) ?? ''));

const DETAIL_FULL_VIEW_ROLES = ['super_admin', 'admin_akademik', 'admin_tu', 'staf_tu', 'kepala_sekolah'];

/** They see every class and every teacher's rows; others see what they teach. */
export const hasFullView = (role: string): boolean =>
  normalizeRoles(role).some(word => DETAIL_FULL_VIEW_ROLES.includes(word));

interface Viewer {
  nama: string;
  role: string;
  subjects: readonly string[];
}

const folded = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** A mark keeps its teacher's name of that day: degrees are added later. */
const isSameTeacher = (one: string, other: string) =>
  [folded, normalizeNamaPegawai].some(read => read(one) === read(other));

/** What of a student's marks and attendance is a viewer's business. Notes are everybody's. */
export function visibleTo({ nama, role, subjects }: Viewer, detail: StudentDetailData): StudentDetailData {
  if (hasFullView(role)) return detail;
  const taught = new Set(subjects.map(subjectKey));
  const matchesTeacherSubject = (subject: string | null) => {
    const name = subjectKey(subject);
    return taught.has(subjectKey('semua')) || (name !== '' && name !== 'umum' && taught.has(name));
  };
  return {
    ...detail,
    nilai: detail.nilai.filter(({ nama_guru, mapel }) =>
      nama_guru ? isSameTeacher(nama_guru, nama) : matchesTeacherSubject(mapel),
    ),
    absensi: detail.absensi.filter(({ mapel }) => {
      const name = plain(mapel);
      return (
        !name ||
        name === '-' ||
        name.includes('piket') ||
        name.includes('harian') ||
        matchesTeacherSubject(mapel)
      );
    }),
  };
}

/** What keeps a number from being a mark; null for one that is. */
export const scoreProblem = (skor: number): string | null =>
  skor >= 0 && skor <= 100 ? null : 'Isi nilai antara 0 dan 100.';

export const isGraded = <Row extends Pick<Grade, 'skor'>>(row: Row): row is Row & { skor: number } =>
  row.skor !== null;

/** What has not been graded yet is no zero. */
export function averageOf(grades: readonly Pick<Grade, 'skor'>[]): number | null {
  const graded = grades.filter(isGraded);
  return graded.length > 0
    ? graded.reduce((sum, { skor }) => sum + Math.trunc(skor), 0) / graded.length
    : null;
}

/** Days, as the class recap and the homeroom room count them: a day has several lessons. */
export const countDays = (
  rows: readonly Pick<Attendance, 'status' | 'tanggal'>[],
  wanted: AttendanceStatus,
): number =>
  [...groupBy(rows, ({ tanggal }) => dayKey(tanggal))].filter(
    ([day, lessons]) =>
      day && foldAttendanceDay(lessons.map(({ status }) => readAttendance(status))) === wanted,
  ).length;

/** Whoever came late was there. */
export const presentDays = (rows: Parameters<typeof countDays>[0]): number =>
  countDays(rows, 'Hadir') + countDays(rows, 'Terlambat');

const TREND_POINTS = 6;
const TREND_NAME = 10;

/** The newest marks, in the order in which they were given. `grades` begin with the newest. */
export const trendOf = (grades: readonly Grade[]) =>
  grades
    .filter(isGraded)
    .slice(0, TREND_POINTS)
    .toReversed()
    .map(({ jenis, mapel, skor }) => ({
      name: (jenis || mapel || '-').slice(0, TREND_NAME),
      skor: Math.trunc(skor),
    }));

/** The kinds of notes, in the groups in which they are offered. */
export const STUDENT_NOTE_KINDS: Record<string, { value: string; label?: string }[]> = {
  'Bimbingan & Konseling': [
    { value: 'Bimbingan Akademik' },
    { value: 'Bimbingan Konseling', label: 'Bimbingan Konseling (Personal/Sosial)' },
    { value: 'Bimbingan Karir', label: 'Bimbingan Karir / Lanjutan' },
  ],
  Kedisiplinan: [
    { value: 'Pelanggaran Ringan' },
    { value: 'Pelanggaran Sedang' },
    { value: 'Pelanggaran Berat' },
    { value: 'Terlambat Berulang' },
    { value: 'Membolos / Alpa' },
  ],
  'Apresiasi & Prestasi': [
    { value: 'Penghargaan Akademik' },
    { value: 'Penghargaan Non-Akademik' },
    { value: 'Perkembangan Positif', label: 'Perkembangan Karakter Positif' },
  ],
  Lainnya: [{ value: 'Catatan Kesehatan (UKS)' }, { value: 'Catatan Umum' }],
};

export function noteTone({ jenis }: Pick<StudentNote, 'jenis'>): Tone {
  const kind = jenis ?? '';
  if (/Pelanggaran|Membolos|Terlambat/.test(kind)) return 'trouble';
  if (/Penghargaan|Positif/.test(kind)) return 'good';
  return kind.includes('Bimbingan') ? 'attention' : 'neutral';
}

const DEFAULT_EVALUATIONS = [
  'Tugas Harian',
  'Ulangan Harian 1',
  'Ulangan Harian 2',
  'Tugas Praktik',
  'Tugas Proyek',
  'PTS (Ujian Tengah Semester)',
  'PAS (Ujian Akhir Semester)',
  'Remedial',
];
const MOST_PROPOSALS = 15;

/** The school's evaluations as stored: JSON text of a list; comma text occurs. */
function schoolEvaluations(stored: string | null): string[] {
  if (!stored) return [];
  try {
    const names: unknown = JSON.parse(stored);
    return Array.isArray(names) ? names.map(String) : [];
  } catch {
    return stored.split(',').map(name => name.trim());
  }
}

/** The names to propose for a new mark: the school's, then the teacher's own; common ones only where the school has none. */
export function evaluationNames(
  stored: string | null,
  own: readonly string[],
  hidden: readonly string[],
): string[] {
  const school = schoolEvaluations(stored).filter(Boolean);
  const names = new Set([...school, ...own, ...(school.length > 0 ? [] : DEFAULT_EVALUATIONS)]);
  return [...names].filter(name => !hidden.includes(name)).slice(0, MOST_PROPOSALS);
}

type Part = Record<string, Json | undefined>;
const partOf = (value: Json | undefined): Part =>
  value && typeof value === 'object' && !Array.isArray(value) ? value : {};

export interface ArchivedPeriodSummary {
  key: string;
  /** "2023/2024 - Genap" */
  name: string;
  /** A dash where the part was never recorded. */
  figure: (part: string, name: string) => number | '–';
}

/** The closed periods of a student's archive, the newest first. */
export function archivedPeriods(archive: Json): ArchivedPeriodSummary[] {
  return Object.entries(partOf(archive))
    .filter(([key]) => !key.startsWith('__'))
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .map(([key, entry]) => ({
      key,
      name: key.replaceAll('-', '/').replace('_', ' - '),
      figure: (part, name) => (part in partOf(entry) ? Number(partOf(partOf(entry)[part])[name] ?? 0) : '–'),
    }));
}
