import { type AttendanceStatus, foldAttendanceDay, readAttendance } from '@/core/lib/attendance';
import { type Coverage, coverageOf } from '@/core/lib/coverage';
import { groupBy } from '@/core/lib/groupBy';
import { canonicalMapelName, subjectNamer } from '@/core/lib/subjects';
import { compareNatural, comparePlain, plain } from '@/core/lib/text';
import type { KkmMap } from '@/core/session/sessionRecord';
import { burdenOf, isAward, isBookedLate, isOffence, weighing } from '@/discipline/shared/points';
import type { ConductRecord, LatenessEntry } from '@/discipline/shared/records';
import { kkmForClass } from '@/grades/shared/kkm';
import { isOfMost } from '@/lessons/shared/formerScores';
import { dueSubjects } from '@/reportcards/shared/dueSubjects';
import { dayOf } from './roomDates';

/** From here on the points of a student ask for the school's care. */
export const CARE_POINTS = 20;
const ALPHA_POINTS = 5;
/** What a note of a bad kind counts when it names no points. */
const USUAL_POINTS = 5;
const MANY_ALPHA = 3;
const MANY_ABSENCES = 5;

export interface HomeroomStudent {
  nis: string;
  nama: string;
  kelas: string | null;
  /** The day on which he joined his class, when that was there before him. */
  masukKelas?: string;
}

export interface Score {
  nis: string;
  mapel: string;
  jenis: string | null;
  skor: number;
  /** YYYY-MM-DD. */
  hari?: string | null;
}

/** A score as it is stored: null until the evaluation has been graded. */
export type StoredScore = Omit<Score, 'skor'> & { skor: number | null };

export interface LessonAttendance {
  nis: string;
  tanggal: string | null;
  status: string | null;
  mapel: string | null;
  jam: string | null;
}

export interface StudentNote {
  nis: string;
  jenis: string | null;
  catatan: string | null;
  poin: number | null;
  pelapor: string | null;
  tanggal: string | null;
  created_at: string;
}

export type Counts = Record<AttendanceStatus, number>;

export interface LateDay {
  /** YYYY-MM-DD. */
  tanggal: string;
  jam_kedatangan: string;
  /** Noted at the gate, or only in a lesson. */
  sumber: 'piket' | 'presensi';
}

/** One line of a student's conduct history. */
export interface ConductItem {
  tanggal: string | null;
  bentuk_pelanggaran: string | null;
  /** Below zero for restitution. */
  poin: number;
  pelapor?: string | null;
}

/** A subject's scores with their mean, and the pass mark that they are measured by. */
export interface SubjectRecord {
  mapel: string;
  items: Score[];
  mean: number;
  kkm: number;
}

export type HomeroomStudentAggregate<Student = HomeroomStudent> = Student & {
  rataNilai: number;
  /** The pass mark of the student's class. */
  kkm: number;
  /** By name. */
  subjects: SubjectRecord[];
  /** Subjects that have slipped below the pass mark: "Fisika (71.3)". */
  anjlokMapels: string[];
  /** Days, not lessons. */
  counts: Counts;
  rawNilai: Score[];
  rawAbsen: LessonAttendance[];
  dailyAbsen: LessonAttendance[];
  /** With the awards of the discipline book. */
  rawCatatan: StudentNote[];
  rawTelat: LateDay[];
  rawLanggar: ConductItem[];
  kasusCount: number;
  penghargaanCount: number;
  poinPelanggaran: number;
};

export interface HomeroomWarning {
  nis: string;
  nama: string;
  warnings: string[];
}

export interface HomeroomClassStats {
  totalSiswa: number;
  rataKelas: number;
  totalHadir: number;
  totalTerlambat: number;
  totalSakit: number;
  totalIzin: number;
  totalAlpha: number;
  warnings: HomeroomWarning[];
}

/** Whether each student has a mark or a day of attendance in the semester: else a clean record says nothing yet. */
export const recordsOf = (students: readonly HomeroomStudentAggregate[]): Coverage =>
  coverageOf({
    recorded: students.filter(
      ({ rawNilai, counts }) => rawNilai.length > 0 || Object.values(counts).some(days => days > 0),
    ).length,
    expected: students.length,
    gap: missing => `${missing} siswa belum ada catatannya`,
  });

export interface HomeroomClassData<Student = HomeroomStudent> {
  /** By name. */
  aggregated: HomeroomStudentAggregate<Student>[];
  statsObject: HomeroomClassStats;
}

export interface ClassRows<Student = HomeroomStudent> {
  students: readonly Student[];
  grades: readonly StoredScore[];
  attendance: readonly LessonAttendance[];
  notes: readonly StudentNote[];
  late: readonly LatenessEntry[];
  conduct: readonly ConductRecord[];
}

const holds = (text: string, words: readonly string[]) => words.some(word => text.includes(word));

const PRAISE = ['prestasi', 'penghargaan', 'baik', 'positif'];
const REPROACH = ['pelanggaran', 'kasus', 'tatib', 'teguran', 'negatif', 'terlambat', 'membolos'];
const COUNTS_POINTS = [...REPROACH, 'alpa'];
const IN_HISTORY = ['pelanggaran', 'kasus', 'tatib', 'teguran', 'catatan', 'negatif'];

export const isPraise = ({ jenis }: Pick<StudentNote, 'jenis'>): boolean =>
  holds((jenis ?? '').toLowerCase(), PRAISE);

export const isReproach = ({ jenis }: Pick<StudentNote, 'jenis'>): boolean =>
  holds((jenis ?? '').toLowerCase(), REPROACH);

const isGraded = (score: StoredScore): score is Score => score.skor !== null;
const mean = (scores: readonly Score[]) =>
  scores.reduce((sum, { skor }) => sum + Math.trunc(skor), 0) / (scores.length || 1);

/** A student's scores by subject, each measured as the school does. */
export const subjectsOf = (scores: readonly Score[], kelas: string | null, kkmMap: KkmMap): SubjectRecord[] =>
  [...groupBy(scores, ({ mapel }) => mapel || 'Umum')]
    .map(([mapel, items]) => ({ mapel, items, mean: mean(items), kkm: kkmForClass(kelas, kkmMap, mapel) }))
    .sort((a, b) => compareNatural(a.mapel, b.mapel));

/** The students of one class by the mean of all grades; equals stand in the class's own order. */
export const rankingOf = <Student extends Pick<HomeroomStudentAggregate, 'kelas' | 'rataNilai'>>(
  students: readonly Student[],
  kelas: string | null,
): Student[] => students.filter(student => student.kelas === kelas).sort((a, b) => b.rataNilai - a.rataNilai);

const NO_DAYS: Counts = { Hadir: 0, Terlambat: 0, Izin: 0, Sakit: 0, Alpha: 0 };

/** One record a day, with the day's status; that of a late day is the gate's, which knows when the student came. */
function foldDays(lessons: readonly LessonAttendance[]): LessonAttendance[] {
  const days = groupBy(lessons, ({ tanggal }) => dayOf(tanggal));
  return [...days].flatMap(([tanggal, rows]) => {
    if (!tanggal) return [];
    const statuses = rows.map(({ status }) => readAttendance(status));
    const status = foldAttendanceDay(statuses);
    const late = rows.filter((_, at) => statuses[at] === 'Terlambat');
    const shown = late.find(({ mapel }) => !mapel) ?? late[0] ?? rows[0]!;
    return { ...shown, tanggal, status: status.toLowerCase() };
  });
}

/** Whoever was late at the gate and in the first lesson was late once. */
function lateDays(late: readonly LatenessEntry[], days: readonly LessonAttendance[]): LateDay[] {
  const found = new Map<string, LateDay>();
  for (const { tanggal: stored, created_at, jam_kedatangan } of late) {
    const tanggal = dayOf(stored) ?? dayOf(created_at) ?? stored;
    found.set(tanggal, { tanggal, jam_kedatangan: jam_kedatangan || 'Terlambat', sumber: 'piket' });
  }
  for (const { tanggal, status, jam } of days)
    if (tanggal && status === 'terlambat' && !found.has(tanggal))
      found.set(tanggal, { tanggal, jam_kedatangan: jam || 'Via Absensi', sumber: 'presensi' });
  return [...found.values()];
}

export interface DateRange {
  /** YYYY-MM-DD, or empty. */
  start: string;
  end: string;
}

export const ALL_DAYS: DateRange = { start: '', end: '' };

/** A student's school days by status; late arrivals that the gate alone has noted are among them. */
export function countDays(
  { dailyAbsen, rawTelat }: Pick<HomeroomStudentAggregate, 'dailyAbsen' | 'rawTelat'>,
  { start, end }: DateRange = ALL_DAYS,
): Counts {
  const isWithin = ({ tanggal }: { tanggal: string | null }) =>
    tanggal !== null && (!start || tanggal >= start) && (!end || tanggal <= end);
  const counts = { ...NO_DAYS, Terlambat: rawTelat.filter(isWithin).length };
  for (const { status } of dailyAbsen.filter(isWithin)) {
    const read = readAttendance(status);
    if (read && read !== 'Terlambat') counts[read]++;
  }
  return counts;
}

function notePoints(note: StudentNote): number {
  const points = Math.max(0, note.poin ?? 0);
  return points || (holds((note.jenis ?? '').toLowerCase(), COUNTS_POINTS) ? USUAL_POINTS : 0);
}

const noteItem = (note: StudentNote): ConductItem => ({
  tanggal: note.tanggal || note.created_at,
  bentuk_pelanggaran: note.catatan || note.jenis || 'Pelanggaran',
  poin: Math.max(0, note.poin ?? 0) || USUAL_POINTS,
  pelapor: note.pelapor,
});

const awardNote = ({ nis, bentuk_pelanggaran, poin, ...record }: ConductRecord): StudentNote => ({
  ...record,
  nis: nis!,
  jenis: 'Penghargaan',
  catatan: `${bentuk_pelanggaran || '-'} (+${poin} Poin Karakter)`,
  poin,
});

const conductItem = ({ tanggal, tipe, bentuk_pelanggaran, poin, pelapor }: ConductRecord): ConductItem => ({
  tanggal,
  bentuk_pelanggaran: isOffence({ tipe }) ? bentuk_pelanggaran : `Restitusi: ${bentuk_pelanggaran || '-'}`,
  poin,
  pelapor,
});

const isInHistory = ({ jenis, poin }: StudentNote) =>
  (poin ?? 0) > 0 || holds((jenis ?? '').toLowerCase(), IN_HISTORY);

const evaluationKey = ({ mapel, jenis }: Score) => JSON.stringify([mapel, plain(jenis)]);

/** Whoever came from another class was graded there in other evaluations. */
const isAfterJoining = ({ hari }: Score, { masukKelas }: HomeroomStudent) =>
  !hari || !masukKelas || hari >= masukKelas;

/**
 * What a class has been graded in, each evaluation by its first score; and which subjects a student needs. What only some of
 * those have who need the subject, they were given on their own.
 */
function evaluationsOf(members: readonly HomeroomStudentAggregate[]) {
  const joined = new Set(members.flatMap(({ nis, masukKelas }) => (masukKelas ? [nis] : [])));
  const due = dueSubjects(new Map(members.map(({ nis, rawNilai }) => [nis, rawNilai])), joined);
  const takers = groupBy(
    members.flatMap(({ nis }) => due.of(nis)),
    mapel => mapel,
  );
  const named = members
    .flatMap(student => student.rawNilai.filter(score => isAfterJoining(score, student)))
    .filter(({ mapel, jenis }) => mapel && jenis)
    .sort((a, b) => comparePlain(b.hari ?? '', a.hari ?? ''));
  const common = [...groupBy(named, evaluationKey)].filter(([, scores]) =>
    isOfMost(scores, takers.get(scores[0]!.mapel)?.length ?? 0),
  );
  return { held: new Map(common.map(([key, scores]) => [key, scores.at(-1)!])), due };
}

function warningsOf(
  student: HomeroomStudentAggregate,
  { held, due }: ReturnType<typeof evaluationsOf>,
): string[] {
  const own = new Set(student.rawNilai.map(evaluationKey));
  const taken = new Set(due.of(student.nis));
  const missing = [...held].flatMap(([key, score]) =>
    taken.has(score.mapel) && !own.has(key) && isAfterJoining(score, student) ? score.mapel : [],
  );
  const { Alpha, Sakit, Izin } = student.counts;
  return [
    ...[...new Set(missing)].map(mapel => `Peringatan: Nilai Kosong di Mapel ${mapel}`),
    ...student.anjlokMapels.map(subject => `Rata-rata Anjlok di ${subject}`),
    ...(Alpha >= MANY_ALPHA ? [`Alpha ${Alpha}x`] : []),
    ...(Sakit + Izin >= MANY_ABSENCES ? ['Izin/Sakit Sering'] : []),
  ];
}

/** Everything that the homeroom room shows of a class, from the rows of one semester. */
export function aggregateHomeroomClass<Student extends HomeroomStudent>(
  rows: ClassRows<Student>,
  kkmMap: KkmMap,
): HomeroomClassData<Student> {
  const ofStudent = <Row extends { nis: string | null }>(list: readonly Row[]) => {
    const groups = groupBy(list, ({ nis }) => nis);
    return (nis: string) => groups.get(nis) ?? [];
  };
  // What has not been graded is missing, not a zero that would pull the mean down.
  // Colleagues write one subject in several ways: here it is one, as on the report card.
  const named = subjectNamer();
  const grades = rows.grades
    .filter(isGraded)
    .map(score => ({ ...score, mapel: named(canonicalMapelName(score.mapel)) }));
  const gradesOf = ofStudent(grades);
  const attendanceOf = ofStudent(rows.attendance);
  const notesOf = ofStudent(rows.notes);
  const lateOf = ofStudent(rows.late);
  const conductOf = ofStudent(rows.conduct);

  const aggregated = rows.students.map((student): HomeroomStudentAggregate<Student> => {
    const { nis } = student;
    const rawNilai = gradesOf(nis);
    const rawAbsen = attendanceOf(nis);
    const dailyAbsen = foldDays(rawAbsen);
    const rawTelat = lateDays(lateOf(nis), dailyAbsen);
    const isLateDay = new Set(rawTelat.map(({ tanggal }) => tanggal));
    // Whom the desk sent to class late, and the first teacher marked so, was late once.
    const conduct = conductOf(nis).filter(
      record => !(isBookedLate(record) && isLateDay.has(dayOf(record.tanggal) ?? '')),
    );
    const rawCatatan = [...notesOf(nis), ...conduct.filter(isAward).map(awardNote)].sort((a, b) =>
      comparePlain(a.created_at, b.created_at),
    );
    const reproaches = rawCatatan.filter(note => !isPraise(note));
    const absent = dailyAbsen.filter(({ status }) => status === 'alpha');
    const subjects = subjectsOf(rawNilai, student.kelas, kkmMap);

    return {
      ...student,
      rataNilai: mean(rawNilai),
      kkm: kkmForClass(student.kelas, kkmMap),
      subjects,
      anjlokMapels: subjects
        .filter(subject => subject.mean > 0 && subject.mean < subject.kkm)
        .map(subject => `${subject.mapel} (${subject.mean.toFixed(1)})`),
      counts: countDays({ dailyAbsen, rawTelat }),
      rawNilai,
      rawAbsen,
      dailyAbsen,
      rawCatatan,
      rawTelat,
      rawLanggar: [
        ...weighing(conduct).map(conductItem),
        ...reproaches.filter(isInHistory).map(noteItem),
        ...absent.map(({ tanggal }) => ({
          tanggal,
          bentuk_pelanggaran: 'Alpha Harian (Otomatis dari Presensi)',
          poin: ALPHA_POINTS,
        })),
      ],
      kasusCount: reproaches.length + conduct.filter(isOffence).length,
      penghargaanCount: rawCatatan.length - reproaches.length,
      poinPelanggaran:
        burdenOf(rawTelat, conduct) +
        reproaches.reduce((sum, note) => sum + notePoints(note), 0) +
        absent.length * ALPHA_POINTS,
    };
  });

  const evaluations = new Map(
    [...groupBy(aggregated, ({ kelas }) => kelas)].map(([kelas, members]) => [kelas, evaluationsOf(members)]),
  );
  const warnings = aggregated.flatMap(student => {
    const texts = warningsOf(student, evaluations.get(student.kelas)!);
    return texts.length > 0 ? { nis: student.nis, nama: student.nama, warnings: texts } : [];
  });
  return classOf(aggregated, warnings);
}

/** The students by name, with what they add up to. */
export function classOf<Student extends HomeroomStudent>(
  students: readonly HomeroomStudentAggregate<Student>[],
  warnings: HomeroomWarning[],
): HomeroomClassData<Student> {
  const graded = students.filter(({ rawNilai }) => rawNilai.length > 0);
  const total = (status: AttendanceStatus) => students.reduce((sum, { counts }) => sum + counts[status], 0);
  return {
    aggregated: students.toSorted((a, b) => compareNatural(a.nama, b.nama)),
    statsObject: {
      totalSiswa: students.length,
      rataKelas: graded.reduce((sum, { rataNilai }) => sum + rataNilai, 0) / (graded.length || 1),
      totalHadir: total('Hadir'),
      totalTerlambat: total('Terlambat'),
      totalSakit: total('Sakit'),
      totalIzin: total('Izin'),
      totalAlpha: total('Alpha'),
      warnings,
    },
  };
}
