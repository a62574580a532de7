import { LATE_POINTS } from '../shared/points';
import { recordDay } from '../shared/recordDates';
import type { ConductRecord, LatenessEntry } from '../shared/records';

export interface DisciplineHistoryItem {
  id: string;
  isLate: boolean;
  tanggal: string;
  detail: string;
  poin: number;
  petugas: string | null;
}

/** Late arrivals and conduct records together, newest first; of one day late arrivals come first. */
export function historyOf(
  late: readonly LatenessEntry[],
  conduct: readonly ConductRecord[],
  lateWord = 'Terlambat',
): DisciplineHistoryItem[] {
  const items: DisciplineHistoryItem[] = [
    ...late.map(({ id, tanggal, jam_kedatangan, petugas_piket }) => ({
      id,
      tanggal,
      isLate: true,
      poin: LATE_POINTS,
      petugas: petugas_piket,
      detail: jam_kedatangan ? `${lateWord} (${jam_kedatangan})` : lateWord,
    })),
    ...conduct.map(({ id, tanggal, bentuk_pelanggaran, poin, pelapor }) => ({
      id,
      tanggal,
      isLate: false,
      poin,
      petugas: pelapor,
      detail: bentuk_pelanggaran || '-',
    })),
  ];
  const time = ({ tanggal }: DisciplineHistoryItem) => recordDay(tanggal)?.getTime() ?? 0;
  return items.sort((a, b) => time(b) - time(a));
}
