/*
 * Reads one calendar year's finances as React Query options: the yearly analysis, and a searchable
 * list of lines running one way. Both take their limits from yearBounds, so they cover the same
 * span. The list's key extends the analysis key, so invalidating by the shorter key reaches both.
 * While a changed search loads, the former list stays on show.
 */
import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { countOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { LINE, linesOf } from '../cashbook/queries';
import { dayBounds } from '../cashier/moments';
import { analyse } from '../shared/analytics';
import { reportFinanceError } from '../shared/keuanganUtils';

/**
 * For 2025 this pairs the first bound of 2025-01-01 with the second of 2025-12-31.
 */
const yearBounds = (year: number) => [dayBounds(`${year}-01-01`)[0], dayBounds(`${year}-12-31`)[1]] as const;

/** The figures of a calendar year. Payments at the counter and the cash book's own entries make them outdated. */
export const commandCenterAnalytics = (idSekolah: string, year: number) =>
  queryOptions({
    queryKey: ['keuangan', 'analytics', idSekolah, year],
    queryFn: async () => {
      const [p_dari, p_sampai] = yearBounds(year);
      const groups = supabase.rpc('rekap_bku', { p_id_sekolah: idSekolah, p_dari, p_sampai }, READING);
      try {
        return analyse(rowsOf(await supabaseFetchAll(groups)));
      } catch (error) {
        // Thrown again after the report, so that React Query still records the failure.
        reportFinanceError('useCommandCenterAnalytics', error);
        throw error;
      }
    },
    enabled: Boolean(idSekolah),
    staleTime: 3 * 60_000,
  });

export type Way = 'MASUK' | 'KELUAR';

/**
 * Cuts the lines only: with 120 matches, 50 come back and the count still says 120.
 */
const MOST_ROWS = 50;
const SEARCHED = ['keterangan', 'kategori', 'sumber_dana'];

/** The newest lines of the year that run one way and hold the text, and how many there are. */
export const newestLines = (idSekolah: string, year: number, way: Way, search: string) =>
  queryOptions({
    queryKey: ['keuangan', 'analytics', idSekolah, year, way, search],
    queryFn: async () => {
      const [from, to] = yearBounds(year);
      let query = supabase
        .from('v_bku')
        .select(LINE, { count: 'exact' })
        .match({ id_sekolah: idSekolah, jenis_transaksi: way })
        .neq('status_approval', 'REJECTED')
        .gte('waktu', from)
        .lte('waktu', to);
      if (search.trim()) {
        // nama_siswa is searched for MASUK only; a match in one column is enough.
        const columns = way === 'MASUK' ? [...SEARCHED, 'nama_siswa'] : SEARCHED;
        query = query.or(anyOf(columns.map(column => [column, 'ilike', `%${escapePattern(search)}%`])));
      }
      // id_trx settles ties in waktu, so the cut at the limit falls in the same place each time.
      const reply = await query
        .order('waktu', { ascending: false })
        .order('id_trx', { ascending: false })
        .limit(MOST_ROWS);
      return { lines: linesOf(reply), count: countOf(reply) };
    },
    placeholderData: keepPreviousData,
    staleTime: 3 * 60_000,
  });
