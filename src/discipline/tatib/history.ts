/*
 * Merges late arrivals and the conduct records that weigh into one list of a common shape, then
 * sorts it by day.
 */
import { isOffence, LATE_POINTS, weighing } from '../shared/points';
import { recordDay } from '../shared/recordDates';
import type { ConductRecord, LatenessEntry } from '../shared/records';

export interface DisciplineHistoryItem {
  id: string;
  tipe: 'Keterlambatan' | 'Pelanggaran' | 'Restitusi';
  tanggal: string;
  detail: string;
  /** Below zero for restitution. */
  poin: number;
  petugas: string | null;
}

/** What weighs on a student, newest first; of one day late arrivals come first. Awards are no part of it. */
export function historyOf(
  late: readonly LatenessEntry[],
  conduct: readonly ConductRecord[],
  lateWord = 'Terlambat',
): DisciplineHistoryItem[] {
  // Late arrivals are put in first, and the stable sort keeps them ahead of conduct records of the
  // same day.
  const items: DisciplineHistoryItem[] = [
    ...late.map(({ id, tanggal, jam_kedatangan, petugas_piket }) => ({
      id,
      tanggal,
      tipe: 'Keterlambatan' as const,
      poin: LATE_POINTS,
      petugas: petugas_piket,
      detail: jam_kedatangan ? `${lateWord} (${jam_kedatangan})` : lateWord,
    })),
    ...weighing(conduct).map(row => ({
      id: row.id,
      tanggal: row.tanggal,
      tipe: isOffence(row) ? ('Pelanggaran' as const) : ('Restitusi' as const),
      poin: row.poin,
      petugas: row.pelapor,
      detail: row.bentuk_pelanggaran || '-',
    })),
  ];
  // A date that recordDay can't read counts as 0, the start of 1970, and so sinks to the end
  // instead of upsetting the order with NaN.
  const time = ({ tanggal }: DisciplineHistoryItem) => recordDay(tanggal)?.getTime() ?? 0;
  return items.sort((a, b) => time(b) - time(a));
}
