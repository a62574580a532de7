import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { callFunction } from '@/core/backend/functions';
import type { SchoolPeriod } from '../periodReads';

export interface Counts {
  activeStudents: number;
  nilaiRows: number;
  absensiRows: number;
  totalDailyRows: number;
}

const YEAR = /^\d{4}\/\d{4}$/;

/** What a semester holds, as it is about to be bundled. */
export const periodPreview = (period: SchoolPeriod) =>
  queryOptions({
    queryKey: ['semester-archiver-preview', period.idSekolah, period.tahunAjaran, period.semester],
    // While a year is being typed there is nothing to count.
    enabled: Boolean(period.idSekolah) && YEAR.test(period.tahunAjaran.trim()),
    // What is about to be deleted must be counted now.
    staleTime: 0,
    networkMode: 'always',
    retry: false,
    placeholderData: keepPreviousData,
    queryFn: async ({ signal }) => {
      const { data, error } = await callFunction<{ counts: Counts }>(
        'semester-archiver',
        { action: 'preview_bundle', ...period },
        { signal },
      );
      if (error || !data) throw new Error(error ?? 'Gagal memuat pratinjau semester');
      return data.counts;
    },
  });
