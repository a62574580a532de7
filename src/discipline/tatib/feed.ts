import { queryOptions } from '@tanstack/react-query';
import { clockWithPoint } from '@/core/lib/dates';
import { type ConductKind, givenReason, kindOf, LATE_POINTS } from '../shared/points';
import { type ConductRecord, type LatenessEntry, readConduct, readLate } from '../shared/records';

export type FeedKind = 'Keterlambatan' | ConductKind;

/** One thing that happened today, for the list, its counts and the daily report. */
export interface TodayFeedItem {
  id: string;
  tipe: FeedKind;
  kategori?: string;
  nis: string | null;
  nama: string;
  kelas: string | null;
  detail: string;
  poin: number;
  hasPhoto: boolean;
  /** The moment at which it happened, as an ISO text. */
  wkt: string;
}

/**
 * Two answers, so that a list with one of them missing never passes for the whole day. Several people book at once: what
 * opens reads them anew.
 */
export const lateToday = (id_sekolah: string, tanggal: string) =>
  queryOptions({
    queryKey: ['tatatertib_home', id_sekolah, tanggal, 'keterlambatan'],
    staleTime: 0,
    queryFn: () => readLate({ id_sekolah, tanggal }),
  });
export const conductToday = (id_sekolah: string, tanggal: string) =>
  queryOptions({
    queryKey: ['tatatertib_home', id_sekolah, tanggal, 'pelanggaran'],
    staleTime: 0,
    queryFn: () => readConduct({ id_sekolah, tanggal }),
  });

/** The gate sends late arrivals in batches, and hours later after a morning without signal. */
function arrivalOf({ tanggal, jam_kedatangan, created_at }: LatenessEntry): string {
  const arrival = new Date(`${tanggal}T${jam_kedatangan?.replace('.', ':')}`);
  return Number.isNaN(arrival.getTime()) ? created_at : arrival.toISOString();
}

const lateItem = (row: LatenessEntry, reason = givenReason(row.alasan)): TodayFeedItem => ({
  id: row.id,
  tipe: 'Keterlambatan',
  nis: row.nis,
  nama: row.nama_siswa ?? '-',
  kelas: row.kelas,
  detail: reason ? `Terlambat • Alasan: ${reason}` : 'Terlambat',
  poin: LATE_POINTS,
  hasPhoto: false,
  wkt: arrivalOf(row),
});

const conductItem = (row: ConductRecord): TodayFeedItem => ({
  id: row.id,
  tipe: kindOf(row.tipe),
  kategori: row.kategori || 'Umum',
  nis: row.nis,
  nama: row.nama_siswa ?? '-',
  kelas: row.kelas,
  detail: row.bentuk_pelanggaran ?? '',
  poin: row.poin,
  hasPhoto: row.hasPhoto,
  wkt: row.created_at,
});

/** Newest first; of one moment late arrivals come first. */
export const feedOf = (late: readonly LatenessEntry[], conduct: readonly ConductRecord[]): TodayFeedItem[] =>
  [...late.map(row => lateItem(row)), ...conduct.map(conductItem)].sort(
    (a, b) => Date.parse(b.wkt) - Date.parse(a.wkt),
  );

export const clockOf = (wkt: string): string => clockWithPoint(new Date(wkt));
