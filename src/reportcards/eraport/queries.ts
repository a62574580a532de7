import { queryOptions } from '@tanstack/react-query';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { classesOfPeriod, classMembers, type PeriodColumns } from '@/core/lib/schoolPeriods';
import type { KkmMap, SessionUser } from '@/core/session/sessionRecord';
import { homeroomClass } from '@/core/session/sessionRecord';
import { FROM_MARKS } from '@/grades/shared/marksChanged';
import { readSchoolGrades } from '@/grades/shared/schoolGrades';
import { readJoined, readRecaps, readScores, type SchoolPeriod } from '../periodReads';
import type { Kurikulum } from '../reportSettings';
import { canManageSettings } from '../rules/access';
import { computeEraportStats, type ListedStudent } from '../rules/classStats';
import type { PtsConfig } from '../rules/ptsConfig';
import { computeReadinessAudit, type Scope } from '../rules/readiness';

/** For whom and how the figures of the dashboard are made. */
export interface ReportScope extends SchoolPeriod {
  /** Empty for the whole school. */
  kelas: string;
  kurikulum: Kurikulum;
  bobotConfig: unknown;
  kkmMap: KkmMap;
}

/** Homeroom teachers see their own classes, everybody else all that the school had in the semester. */
export function loadEraportClasses(user: SessionUser, period: PeriodColumns) {
  const own = canManageSettings(user.role) ? null : homeroomClass(user);
  if (!own) return classesOfPeriod(user.id_sekolah, period);
  const classes = own
    .split(',')
    .map(kelas => kelas.trim())
    .filter(Boolean);
  return queryOptions({ queryKey: ['eraport_kelas', own], queryFn: () => classes, initialData: classes });
}

/** The students of a class, or of all, as they were in the semester: its cards are theirs, wherever they are now. */
export const loadClassStudents = ({
  idSekolah,
  tahunAjaran,
  semester,
  kelas,
}: SchoolPeriod & { kelas: string }) =>
  queryOptions({
    queryKey: ['eraport_students', idSekolah, tahunAjaran, semester, kelas],
    queryFn: async () => {
      const members = classMembers(idSekolah, { tahun_ajaran: tahunAjaran, semester }, kelas);
      return rowsOf(
        await supabaseFetchAll(members.select('nis,nisn,nama,kelas,jk').order('nama').order('nis')),
      );
    },
  });

const nisOf = (students: readonly ListedStudent[]) => students.map(({ nis }) => nis).filter(Boolean);

export const eraportStats = (scope: ReportScope) =>
  queryOptions({
    ...FROM_MARKS,
    queryKey: ['eraport_stats', scope],
    queryFn: async () => {
      const students = await queryClient.fetchQuery(loadClassStudents(scope));
      if (scope.kelas) return computeEraportStats(students, await readScores(scope, nisOf(students)), scope);
      const grades = await readSchoolGrades({ ...scope, period: scope });
      // A final grade comes out of the weights as it went in.
      const scores = new Map(
        grades.map(({ nis, banyak, mapel }) => {
          const subjects = Object.entries(mapel);
          const share = banyak / subjects.length;
          return [nis, subjects.map(([name, skor]) => ({ mapel: name, jenis: '', skor, banyak: share }))];
        }),
      );
      return computeEraportStats(students, scores, scope);
    },
  });

/** What everybody reads of a class's readiness begins with this key. */
const READINESS = 'eraport_readiness';

export const refreshReadiness = () => queryClient.invalidateQueries({ queryKey: [READINESS] });

export const readiness = (
  scope: ReportScope,
  students: readonly ListedStudent[],
  report: Scope,
  sumberNilai: PtsConfig['sumberNilai'],
) => {
  const nis = nisOf(students);
  return queryOptions({
    ...FROM_MARKS,
    queryKey: [READINESS, scope, report, sumberNilai, nis],
    staleTime: 60_000,
    queryFn: async () => {
      const [scores, recaps, joined] = await Promise.all([
        readScores(scope, nis),
        readRecaps(scope, nis),
        readJoined(scope, scope.kelas),
      ]);
      const rules = { ...scope, joined, scope: report, sumberNilai };
      return computeReadinessAudit(scores, [...recaps.keys()], rules);
    },
  });
};
