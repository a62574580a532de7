/*
 * Turns the grades, stored recaps and counted absences of a class into one table with a row for
 * each student, plus figures for the whole class. The subjects due in the class come first,
 * because the columns, the pass marks and the gaps of each student are all measured against them.
 * Each row is then computed by itself with a provisional place of 0, and real places are given
 * once every average is known. The class figures are read from the finished rows.
 */
import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';
import { computeMapelScores, type ScoredRow } from '@/grades/shared/bobotUtils';
import type { KehadiranRapor } from '@/grades/shared/eraportUtils';
import { kkmForSubject } from '@/grades/shared/kkm';
import { dueSubjects } from '../shared/dueSubjects';
import { sortMapelRapor } from '../shared/mapelRapor';
import { meanOf } from './means';
import type { PtsConfig } from './ptsConfig';
import type { Scope } from './readiness';
import type { StoredRecap } from './recap';
import { reportGrade } from './scores';

export interface LegerRow {
  nis: string;
  nama: string;
  /** By subject; what is missing was not graded. */
  scores: Record<string, number>;
  jumlah: number;
  rataRata: number;
  peringkat: number;
  sakit: number;
  izin: number;
  alpha: number;
  missingMapels: string[];
  belowKkmMapels: string[];
}

/** The grades of a class in one table. */
export interface LegerData {
  mapelList: string[];
  rows: LegerRow[];
  kkmDefault: number;
  kkmByMapel: Record<string, number>;
  /** Of the students who have grades. */
  classAvg: number;
  incompleteCount: number;
  belowKkmStudentCount: number;
}

export interface LegerRules {
  kurikulum: string;
  bobotConfig: unknown;
  scope?: Scope;
  pts: PtsConfig;
  kkmMap: KkmMap;
  students: readonly { nis: string; nama: string }[];
  /** The pass mark of the class. */
  kkmDefault?: number;
}

interface LegerSources {
  scores: ReadonlyMap<string, readonly ScoredRow[]>;
  recaps: ReadonlyMap<string, StoredRecap>;
  absences: ReadonlyMap<string, KehadiranRapor>;
  /** Who came into the class after the others. */
  joined: ReadonlySet<string>;
}

const ABSENCES = ['sakit', 'izin', 'alpha'] as const;

/** What the homeroom teacher has settled on, else what the lessons say. */
function absencesOf(recap: StoredRecap | undefined, counted: KehadiranRapor | undefined) {
  const details = (recap?.detail_mapel ?? {}) as Record<string, unknown>;
  // One stored key is enough to make the recap the source of all three counts. With a recap of
  // sakit 2 alone and lessons that counted izin 1, the row gets 2, 0 and 0.
  const source = ABSENCES.some(key => key in details) ? details : counted;
  const [sakit, izin, alpha] = ABSENCES.map(key => Number(source?.[key]) || 0) as [number, number, number];
  return { sakit, izin, alpha };
}

/** Places from the best down. Whoever has the same average and the same sum shares a place, and the next ones are left out. */
function withRanks(rows: readonly LegerRow[]): LegerRow[] {
  // The average decides and the sum breaks ties. Sorting a copy leaves the given rows in the order
  // of the students, which the returned table keeps.
  const sorted = rows.toSorted((a, b) => b.rataRata - a.rataRata || b.jumlah - a.jumlah);
  const ranks = new Map<LegerRow, number>();
  for (const [index, row] of sorted.entries()) {
    const before = sorted[index - 1];
    const isTie = before && before.rataRata === row.rataRata && before.jumlah === row.jumlah;
    // The row before already has its place, as the loop runs in sorted order, so a longer tie
    // hands the same place on. Averages of 90, 85, 85 and 80, with equal sums for the middle two,
    // give 1, 2, 2 and 4.
    ranks.set(row, isTie ? ranks.get(before)! : index + 1);
  }
  return rows.map(row => ({ ...row, peringkat: ranks.get(row)! }));
}

export function buildLeger(rules: LegerRules, { scores, recaps, absences, joined }: LegerSources): LegerData {
  const {
    kurikulum,
    bobotConfig,
    scope = 'SEMESTER',
    pts,
    kkmMap,
    students,
    kkmDefault = DEFAULT_KKM,
  } = rules;
  const due = dueSubjects(scores, joined);
  const mapelList = sortMapelRapor(
    due.subjects.map(mapel => ({ mapel })),
    pts.urutanMapel,
  ).map(({ mapel }) => mapel);
  // Each column gets a pass mark here, so the comparison in the rows below can rely on finding
  // one.
  const kkmByMapel = Object.fromEntries(
    mapelList.map(mapel => [mapel, kkmForSubject(kkmMap, mapel) ?? kkmDefault]),
  );

  const rows = withRanks(
    students.map(({ nis, nama }) => {
      // A subject without a computed score has no key here. The gaps are found by that missing key
      // and not by the value, so a grade of 0 still counts as graded.
      const grades = Object.fromEntries(
        computeMapelScores(scores.get(nis), kurikulum, bobotConfig).map(subject => [
          subject.mapel,
          reportGrade(subject, scope, pts.sumberNilai),
        ]),
      );
      const values = Object.values(grades);
      return {
        nis,
        nama,
        scores: grades,
        jumlah: values.reduce((sum, value) => sum + value, 0),
        rataRata: meanOf(values, 2),
        peringkat: 0,
        ...absencesOf(recaps.get(nis), absences.get(nis)),
        missingMapels: due.of(nis).filter(mapel => !(mapel in grades)),
        belowKkmMapels: mapelList.filter(mapel => (grades[mapel] ?? Infinity) < kkmByMapel[mapel]!),
      };
    }),
  );
  // Averages of 0 stay out of the class average: 80, 70 and 0 give 75, not 50. While no subject is
  // due, every student counts as incomplete. An ungraded subject is compared as Infinity, so it is
  // missing but never below its pass mark.
  return {
    mapelList,
    rows,
    kkmDefault,
    kkmByMapel,
    classAvg: meanOf(
      rows.map(row => row.rataRata).filter(average => average > 0),
      2,
    ),
    incompleteCount: rows.filter(row => mapelList.length === 0 || row.missingMapels.length > 0).length,
    belowKkmStudentCount: rows.filter(row => row.belowKkmMapels.length > 0).length,
  };
}
