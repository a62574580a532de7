import { subjectKey } from '@/core/lib/subjects';
import { compareNatural } from '@/core/lib/text';
import { levelOfClass, majorOfClass, type Tingkat } from './classNames';
import { mean, round2 } from './periods';
import type { SnbpSemester } from './studentHistory';

/** The mean of all subjects, where one subject could be chosen. */
export const ALL_SUBJECTS_OPTION = 'Semua (Rata-rata Total)';

export const ACCREDITATION_QUOTA = { A: 40, B: 25, C: 5 } as const;
export type Akreditasi = keyof typeof ACCREDITATION_QUOTA;
export type GroupMode = 'tingkat' | 'jurusan' | 'semua';
export type SemLimit = 'sem1_5' | 'all';

/** The rules of a ranking, as a school sets them on a device. */
export interface SnbpConfig {
  akreditasi: Akreditasi;
  /** Schools that report by e-Rapor get 5 % more. */
  bonusErapor: boolean;
  groupMode: GroupMode;
  /** The admission counts the first five semesters. */
  semLimit: SemLimit;
  /** At most two subjects of the study programme; they make up half of the score. */
  mapelPendukung: readonly string[];
}

/** The share of a group, in percent, that may apply. */
export const snbpQuotaPercent = (akreditasi: Akreditasi, bonus: boolean): number =>
  ACCREDITATION_QUOTA[akreditasi] + (bonus ? 5 : 0);

export const snbpQuotaCount = (size: number, akreditasi: Akreditasi, bonus: boolean): number =>
  size > 0 ? Math.min(size, Math.ceil((size * snbpQuotaPercent(akreditasi, bonus)) / 100)) : 0;

export interface SnbpTrend {
  slope: number;
  isEligible: boolean;
  trendStatus: 'Belum Cukup Data' | 'Tren Naik Signifikan' | 'Tren Stabil' | 'Tren Menurun / Waspada';
}

/** Where marks are going; those that are missing are left out. */
export function computeSnbpTrend(values: readonly number[]): SnbpTrend {
  const marks = values.filter(value => Number.isFinite(value) && value > 0);
  if (marks.length < 2) return { slope: 0, isEligible: false, trendStatus: 'Belum Cukup Data' };
  const slope = round2(marks.at(-1)! - marks[0]!);
  const isEligible = slope >= 0 && marks.at(-1)! >= 75;
  if (!isEligible) return { slope, isEligible, trendStatus: 'Tren Menurun / Waspada' };
  return { slope, isEligible, trendStatus: slope > 2 ? 'Tren Naik Signifikan' : 'Tren Stabil' };
}

/** A semester's mark in a subject, or its mean; 0 when there is none. */
export const markOf = ({ rataRata, detailMapel }: SnbpSemester, mapel: string): number =>
  mapel === ALL_SUBJECTS_OPTION ? rataRata : (detailMapel.get(subjectKey(mapel))?.nilai ?? 0);

export const trendForMapel = (semesters: readonly SnbpSemester[], mapel: string): SnbpTrend =>
  computeSnbpTrend(semesters.map(semester => markOf(semester, mapel)));

export interface SnbpStudent {
  nis: string;
  nama: string;
  kelas: string | null;
}

export interface SnbpRankedStudent {
  nis: string;
  nama: string;
  /** The class that decides the group: without one, the last that is known. */
  kelasEfektif: string;
  tingkat: Tingkat;
  jurusan: string;
  groupKey: string;
  semesters: readonly SnbpSemester[];
  arsipCount: number;
  liveCount: number;
  usedSemCount: number;
  avgSemuaMapel: number;
  /** Null without a mark in a supporting subject. */
  avgPendukung: number | null;
  skorKomposit: number;
  slopeSemua: number;
  /** Of the mean of all subjects. */
  isEligible: boolean;
  trendStatus: SnbpTrend['trendStatus'];
  /** From 1, within the group. */
  rankParalel: number;
  totalKelompok: number;
  kuotaKelompok: number;
  isKuotaEligible: boolean;
}

export function effectiveClass(student: SnbpStudent, semesters: readonly SnbpSemester[]): string {
  const kelas = student.kelas?.trim();
  return kelas || semesters.at(-1)?.kelas || '-';
}

export function rankingGroupKey(tingkat: Tingkat, jurusan: string, mode: GroupMode): string {
  if (mode === 'semua') return 'Semua Siswa';
  return mode === 'jurusan' ? `${tingkat} - ${jurusan}` : tingkat;
}

function scoresOf(
  semesters: readonly SnbpSemester[],
  { semLimit, mapelPendukung }: Pick<SnbpConfig, 'semLimit' | 'mapelPendukung'>,
) {
  const used = semLimit === 'sem1_5' ? semesters.slice(0, 5) : semesters;
  const meanOf = (mapel: string) =>
    mean(used.map(semester => markOf(semester, mapel)).filter(mark => mark > 0));
  const avgSemuaMapel = round2(meanOf(ALL_SUBJECTS_OPTION));
  const supporting = mapelPendukung
    .filter(Boolean)
    .slice(0, 2)
    .map(meanOf)
    .filter(value => value > 0);
  const avgPendukung = supporting.length > 0 ? round2(mean(supporting)) : null;
  return {
    usedSemCount: used.length,
    avgSemuaMapel,
    avgPendukung,
    skorKomposit: avgPendukung === null ? avgSemuaMapel : round2((avgSemuaMapel + avgPendukung) / 2),
  };
}

const byScore = (a: SnbpRankedStudent, b: SnbpRankedStudent) =>
  b.skorKomposit - a.skorKomposit ||
  (b.avgPendukung ?? -1) - (a.avgPendukung ?? -1) ||
  b.slopeSemua - a.slopeSemua ||
  compareNatural(a.nama, b.nama);

/**
 * Ranks students within their groups, in the order in which they were given. Whoever has no marks yet gets no rank, but
 * counts in the size of the group, and so in its quota.
 */
export function rankSnbpStudents(
  students: readonly SnbpStudent[],
  histories: ReadonlyMap<string, readonly SnbpSemester[]>,
  config: SnbpConfig,
): SnbpRankedStudent[] {
  const groups = new Map<string, { size: number; ranked: SnbpRankedStudent[] }>();
  const all: SnbpRankedStudent[] = [];
  for (const student of students) {
    const semesters = histories.get(student.nis) ?? [];
    const kelasEfektif = effectiveClass(student, semesters);
    const [tingkat, jurusan] = [levelOfClass(kelasEfektif), majorOfClass(kelasEfektif)];
    const groupKey = rankingGroupKey(tingkat, jurusan, config.groupMode);
    const group = groups.get(groupKey) ?? { size: 0, ranked: [] };
    groups.set(groupKey, group);
    group.size += 1;
    if (semesters.length === 0) continue;
    const trend = trendForMapel(semesters, ALL_SUBJECTS_OPTION);
    const arsipCount = semesters.filter(({ sumber }) => sumber === 'Arsip').length;
    const scores = scoresOf(semesters, config);
    // One plain record: put together from several, thousands of them would keep a phone busy.
    const ranked: SnbpRankedStudent = {
      nis: student.nis,
      nama: student.nama,
      kelasEfektif,
      tingkat,
      jurusan,
      groupKey,
      semesters,
      arsipCount,
      liveCount: semesters.length - arsipCount,
      usedSemCount: scores.usedSemCount,
      avgSemuaMapel: scores.avgSemuaMapel,
      avgPendukung: scores.avgPendukung,
      skorKomposit: scores.skorKomposit,
      slopeSemua: trend.slope,
      isEligible: trend.isEligible,
      trendStatus: trend.trendStatus,
      rankParalel: 0,
      totalKelompok: 0,
      kuotaKelompok: 0,
      isKuotaEligible: false,
    };
    group.ranked.push(ranked);
    all.push(ranked);
  }
  for (const { size, ranked } of groups.values()) {
    const quota = snbpQuotaCount(size, config.akreditasi, config.bonusErapor);
    for (const [at, student] of ranked.sort(byScore).entries()) {
      student.rankParalel = at + 1;
      student.totalKelompok = size;
      student.kuotaKelompok = quota;
      student.isKuotaEligible = student.skorKomposit > 0 && at < quota;
    }
  }
  return all;
}
