import { computeMapelScores, type ScoredRow } from '@/grades/shared/bobotUtils';
import { kkmForClass } from '@/grades/shared/kkm';
import { dueSubjects } from '../shared/dueSubjects';
import type { Grading } from './classStats';
import type { PtsConfig } from './ptsConfig';
import { reportGrade } from './scores';

/** Which report card is meant: the one in mid-semester, or the one at its end. */
export type Scope = 'PTS' | 'SEMESTER';

export interface LowGrade {
  mapel: string;
  nilai: number;
  kkm: number;
}

/** How complete the grades of a class are. */
export interface ReadinessAudit {
  /** Subjects in which anybody in the class was graded. */
  totalMapelKelas: number;
  /** How many of them each student takes. */
  totalByNis: Record<string, number>;
  mapelCountByNis: Record<string, number>;
  /** Only students with at least one grade below its pass mark. */
  belowKkmByNis: Record<string, LowGrade[]>;
  /** Whose recap is stored. */
  rekapSavedNis: string[];
}

interface AuditRules extends Grading {
  kelas: string;
  /** Who came into the class after the others. */
  joined: ReadonlySet<string>;
  scope: Scope;
  sumberNilai: PtsConfig['sumberNilai'];
}

export function computeReadinessAudit(
  scores: ReadonlyMap<string, readonly ScoredRow[]>,
  rekapSavedNis: string[],
  { kelas, joined, scope, sumberNilai, kurikulum, bobotConfig, kkmMap }: AuditRules,
): ReadinessAudit {
  const due = dueSubjects(scores, joined);
  const audit: ReadinessAudit = {
    totalMapelKelas: due.subjects.length,
    totalByNis: {},
    mapelCountByNis: {},
    belowKkmByNis: {},
    rekapSavedNis,
  };
  for (const [nis, rows] of scores) {
    audit.totalByNis[nis] = due.of(nis).length;
    const grades = computeMapelScores(rows, kurikulum, bobotConfig).map((subject): LowGrade => {
      const nilai = reportGrade(subject, scope, sumberNilai);
      return { mapel: subject.mapel, nilai, kkm: kkmForClass(kelas, kkmMap, subject.mapel) };
    });
    if (grades.length > 0) audit.mapelCountByNis[nis] = grades.length;
    const below = grades.filter(({ nilai, kkm }) => nilai < kkm);
    if (below.length > 0) audit.belowKkmByNis[nis] = below;
  }
  return audit;
}

interface Named {
  nis: string;
  nama: string;
}

export interface BulkPrintLock {
  totalMapel: number;
  incompleteStudents: (Named & { count: number; total: number })[];
  belowKkmStudents: (Named & { lowList: LowGrade[] })[];
  isLocked: boolean;
}

/** In how many subjects a student is graded, and in how many he is to be. */
export const subjectCount = (
  { mapelCountByNis, totalByNis, totalMapelKelas }: ReadinessAudit,
  nis: string,
) => ({
  count: mapelCountByNis[nis] ?? 0,
  total: totalByNis[nis] ?? totalMapelKelas,
});

/** Whether the cards of these students may be printed together. Until the audit is there, they may not. */
export function bulkPrintLock(students: readonly Named[], audit: ReadinessAudit | undefined): BulkPrintLock {
  if (!audit || students.length === 0)
    return {
      totalMapel: audit?.totalMapelKelas ?? 0,
      incompleteStudents: [],
      belowKkmStudents: [],
      isLocked: students.length > 0,
    };
  const totalMapel = audit.totalMapelKelas;
  const incompleteStudents = students
    .map(({ nis, nama }) => ({ nis, nama, ...subjectCount(audit, nis) }))
    .filter(({ count, total }) => total === 0 || count < total);
  const belowKkmStudents = students.flatMap(({ nis, nama }) => {
    const lowList = audit.belowKkmByNis[nis];
    return lowList ? [{ nis, nama, lowList }] : [];
  });
  return { totalMapel, incompleteStudents, belowKkmStudents, isLocked: incompleteStudents.length > 0 };
}

/** The class in four figures. */
export function summarizeReadiness(students: readonly Named[], audit: ReadinessAudit) {
  const total = audit.totalMapelKelas;
  const below = students.filter(({ nis }) => audit.belowKkmByNis[nis]).length;
  const ready = students.filter(({ nis }) => {
    const own = subjectCount(audit, nis);
    return own.total > 0 && own.count >= own.total && !audit.belowKkmByNis[nis];
  }).length;
  return { total, ready, below, open: students.length - ready, saved: new Set(audit.rekapSavedNis).size };
}
