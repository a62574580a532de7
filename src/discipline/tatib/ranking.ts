import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { type Coverage, coverageOf, NO_RECORDS } from '@/core/lib/coverage';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { LATE_POINTS } from '../shared/points';
import type { Paradigm } from './paradigm';

/** How one student stands. The database counts; this adds what late arrivals weigh. */
export interface ConductRankingEntry {
  nis: string;
  nama: string;
  kelas: string;
  totalTelat: number;
  poinPenghargaan: number;
  /** What violations weigh after restitution, with the late arrivals. */
  totalPoin: number;
  pelanggaran: number;
  penghargaan: number;
  restitusi: number;
  poinTelat: number;
  /** The same without the late arrivals. */
  poinMurniPelanggaran: number;
}

/** Everybody with a record, in the order that decides between equals. */
export const fetchPeringkatTatib = (idSekolah: string) =>
  queryOptions({
    queryKey: ['tatatertib_peringkat', idSekolah],
    queryFn: async (): Promise<ConductRankingEntry[]> => {
      const standing = supabase.rpc('peringkat_tatib', { p_id_sekolah: idSekolah }, READING);
      return rowsOf(await supabaseFetchAll(standing)).map(row => {
        const poinTelat = row.total_telat * LATE_POINTS;
        return {
          nis: row.nis,
          nama: row.nama,
          kelas: row.kelas,
          totalTelat: row.total_telat,
          poinPenghargaan: row.poin_penghargaan,
          totalPoin: row.poin_pelanggaran + poinTelat,
          pelanggaran: row.pelanggaran,
          penghargaan: row.penghargaan,
          restitusi: row.restitusi,
          poinTelat,
          poinMurniPelanggaran: row.poin_pelanggaran,
        };
      });
    },
  });

export type RankingView = 'teladan' | 'pembinaan';
/** Which of the three lists is shown. */
export type RankingList = RankingView | 'sanksi';

export const listOf = (paradigm: Paradigm, view: RankingView): RankingList =>
  paradigm === 'sra' ? view : 'sanksi';

const LISTS: Record<
  RankingList,
  { has: (entry: ConductRankingEntry) => boolean; by: 'poinPenghargaan' | 'totalPoin' }
> = {
  teladan: { has: ({ poinPenghargaan }) => poinPenghargaan > 0, by: 'poinPenghargaan' },
  pembinaan: {
    has: ({ totalPoin, totalTelat, pelanggaran }) => totalPoin > 0 || totalTelat > 0 || pelanggaran > 0,
    by: 'totalPoin',
  },
  sanksi: { has: ({ totalPoin }) => totalPoin > 0, by: 'totalPoin' },
};

export const ALL_CLASSES = 'all';

/** Filtered first, so that places count within what is shown. */
export function rankedEntries(
  entries: readonly ConductRankingEntry[],
  list: RankingList,
  search: string,
  kelas: string,
): ConductRankingEntry[] {
  const { has, by } = LISTS[list];
  const name = search.toLowerCase();
  return entries
    .filter(
      entry =>
        has(entry) &&
        (kelas === ALL_CLASSES || entry.kelas === kelas) &&
        (entry.nama.toLowerCase().includes(name) || entry.nis.includes(search)),
    )
    .sort((a, b) => b[by] - a[by]);
}

/** Whether the book is kept at all: while it is empty, nobody knows how the students do. */
export const recordsIn = (entries: readonly ConductRankingEntry[]): Coverage =>
  coverageOf({ recorded: entries.length, expected: 1, gap: () => NO_RECORDS });

export const rankedClasses = (entries: readonly ConductRankingEntry[]): string[] =>
  uniqueSorted(
    entries.map(({ kelas }) => kelas),
    comparePlain,
  );
