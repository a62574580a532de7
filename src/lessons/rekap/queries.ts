import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { withFormerScores } from '../shared/formerScores';
import { readPeriodRoll } from '../shared/periodRoll';
import {
  ALL,
  type AttendanceEntry,
  type GradeRow,
  type LessonRow,
  lessonEntries,
  type NotedDays,
  type RecapStudent,
  recapRows,
} from './recapRows';

/** What a recap is about; everything that its figures depend on. */
export interface RecapScope {
  id_sekolah: string;
  kelas: string;
  tahun_ajaran: string;
  /** "Semua" for the whole year. */
  semester: string;
  /** "Semua", or one subject. */
  mapel: string;
  /** The subjects that the user may read under "Semua"; null for every one, late arrivals at the gate included. */
  allowed: string[] | null;
  /** Only rows written since then. */
  since: string | null;
}

/** The rows of a table that a recap counts: the class's own, or those of these students, whichever class they were in. */
function rowsIn<Query extends { eq: unknown }>(
  query: Query,
  scope: RecapScope,
  students?: readonly string[],
): Query {
  const { id_sekolah, kelas, tahun_ajaran, semester, mapel, allowed, since } = scope;
  const subjects = mapel === ALL ? allowed : [mapel];
  // The client's own type differs for each list of columns, the filters don't.
  let rows = query as unknown as Filters;
  rows = rows.eq('id_sekolah', id_sekolah).eq('tahun_ajaran', tahun_ajaran);
  rows = students ? rows.in('nis', students) : rows.eq('kelas', kelas);
  if (semester !== ALL) rows = rows.eq('semester', semester);
  if (since) rows = rows.gte('created_at', since);
  if (subjects) rows = rows.in('kunci_mapel', subjects.map(subjectKey));
  return rows as unknown as Query;
}

interface Filters {
  eq(column: string, value: string): Filters;
  in(column: string, values: readonly string[]): Filters;
  gte(column: string, value: string): Filters;
}

const LESSON = 'id,nis,mapel,status,tanggal,created_at';

type Roll = Promise<RecapStudent[]>;

const numbersIn = async (roll: Roll) => (await roll).map(({ nis }) => nis);

/**
 * Days follow a student into another class, as marks do. In the order of the lessons: what was marked without a connection
 * arrives hours later.
 */
const lessonsOf = (scope: RecapScope, students: readonly string[]) =>
  rowsIn(supabase.from('absensi').select(LESSON), scope, students)
    .order('jam')
    .order('created_at')
    .order('id');

async function readLessons(scope: RecapScope, roll: Roll): Promise<Map<string, LessonRow[]>> {
  const rows = rowsOf(await supabaseFetchAll(lessonsOf(scope, await numbersIn(roll))));
  return groupBy(rows, ({ nis }) => nis ?? '');
}

async function readDays(scope: RecapScope, roll: Roll): Promise<Map<string, NotedDays>> {
  const { id_sekolah, tahun_ajaran, semester, allowed, since } = scope;
  const days = await supabase.rpc(
    'presensi_harian',
    {
      p_id_sekolah: id_sekolah,
      p_tahun_ajaran: tahun_ajaran,
      p_nis: await numbersIn(roll),
      ...(semester !== ALL && { p_semester: semester }),
      ...(allowed && { p_mapel: allowed }),
      ...(since && { p_sejak: since }),
    },
    READING,
  );
  return new Map(rowsOf(days).map(({ nis, hari }) => [nis, hari as NotedDays]));
}

async function readScores(scope: RecapScope, elsewhere?: readonly string[]) {
  const all = supabase.from('nilai').select('id,nis,kelas,mapel,jenis,skor,tanggal,created_at');
  const scores = rowsIn(elsewhere ? all.neq('kelas', scope.kelas) : all, scope, elsewhere);
  const newest = scores.order('created_at', { ascending: false }).order('id');
  return rowsOf(await supabaseFetchAll(newest));
}

async function readGrades(scope: RecapScope, roll: Roll): Promise<GradeRow[]> {
  const [own, students] = await Promise.all([readScores(scope), roll]);
  if (students.length === 0) return own;
  const nis = students.map(student => student.nis);
  return withFormerScores(own, await readScores(scope, nis), nis.length);
}

const RECAP = 'rekap_kelas';

/** Corrections of one matrix change what the other screens of the class show. */
export const recapsOf = (idSekolah: string) => [RECAP, idSekolah];

/** A class's attendance and grades, student by student. */
export const classRecap = (scope: RecapScope) =>
  queryOptions({
    queryKey: [...recapsOf(scope.id_sekolah), 'siswa', scope],
    // Colleagues write all day long.
    staleTime: 0,
    queryFn: async () => {
      const roll = readPeriodRoll(scope.id_sekolah, scope, scope.kelas);
      const [students, attendance, grades] = await Promise.all([
        roll,
        scope.mapel === ALL ? readDays(scope, roll) : readLessons(scope, roll),
        readGrades(scope, roll),
      ]);
      return recapRows({ students, attendance, grades });
    },
  });

/** The lessons of one month, whatever period the recap counts; `bulan` is YYYY-MM. */
export const loadMatrixAttendance = (scope: RecapScope, bulan: string) =>
  queryOptions({
    queryKey: [...recapsOf(scope.id_sekolah), 'bulan', { ...scope, since: null }, bulan],
    staleTime: 0,
    queryFn: async () => {
      const students = await numbersIn(readPeriodRoll(scope.id_sekolah, scope, scope.kelas));
      const lessons = lessonsOf({ ...scope, since: null }, students).like('hari', `${bulan}-%`);
      return rowsOf(await supabaseFetchAll(lessons));
    },
  });

/** The first lesson of each of these days, which names the subject that a whole day's record is shown with. */
export const firstLessons = (scope: RecapScope, nis: string, days: readonly string[]) =>
  queryOptions({
    queryKey: [...recapsOf(scope.id_sekolah), 'pelajaran', scope, nis, days],
    queryFn: async (): Promise<AttendanceEntry[]> => {
      const lessons = lessonsOf(scope, [nis]).in('hari', days);
      return lessonEntries(rowsOf(await supabaseFetchAll(lessons)));
    },
  });
