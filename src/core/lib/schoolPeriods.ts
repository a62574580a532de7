import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { READING, rowsOf, supabaseFetchAll } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { compareKelasOrder, sortedClasses } from './classNames';
import { type AcademicPeriod, periodOfDay } from './period';

/** A period under the names of the columns that nearly every table has. */
export interface PeriodColumns {
  tahun_ajaran: string;
  semester: string;
}

/** What the school has on record of each period that it has worked in, the newest first. */
export const schoolPeriods = (idSekolah: string) =>
  queryOptions({
    queryKey: ['periode_sekolah', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('periode_sekolah')
          .select('tahun_ajaran,semester,aktif_sejak,ditutup_pada,dibersihkan_pada')
          .eq('id_sekolah', idSekolah)
          // Others were only looked into.
          .or('aktif_sejak.not.is.null,ditutup_pada.not.is.null')
          .order('tahun_ajaran', { ascending: false })
          .order('semester', { ascending: false }),
      ),
    staleTime: 60_000,
  });

/** The period of a thing of that day. Without a connection the device's copy of the record tells. */
export async function readPeriodOfDay(idSekolah: string, day: string): Promise<AcademicPeriod> {
  const periods = schoolPeriods(idSekolah);
  const record = await queryClient
    .fetchQuery({ ...periods, networkMode: 'always' })
    .catch(() => queryClient.getQueryData(periods.queryKey) ?? []);
  return periodOfDay(day, record);
}

/** The period in which a school spent a month (YYYY-MM), or most of it. */
export const readPeriodOfMonth = (idSekolah: string, month: string): Promise<AcademicPeriod> =>
  readPeriodOfDay(idSekolah, `${month}-15`);

/** The daily rows of the semester were deleted when it was closed: there is nothing left to print or to sum up. */
export class PeriodPurged extends Error {
  override message =
    'Semester ini sudah ditutup dan data hariannya sudah dibersihkan. Nilainya tersimpan di Arsip Rapor siswa.';
}

/**
 * Whether a period's daily rows went into the archive: nothing that a screen counts in them is true any more, neither
 * praise nor warning. Of a whole year ("Semua") one semester is enough. Undefined until that is known.
 */
export function useIsPurged(
  idSekolah: string | undefined,
  { tahun_ajaran, semester }: PeriodColumns,
): boolean | undefined {
  const { data } = useQuery({ ...schoolPeriods(idSekolah ?? ''), enabled: !!idSekolah });
  return data?.some(
    period =>
      period.tahun_ajaran === tahun_ajaran &&
      (period.semester === semester || semester === 'Semua') &&
      period.dibersihkan_pada !== null,
  );
}

/**
 * The students of a class as it was in a period, or of all classes; `kelas` is the class of that time. To be read on
 * with `select`, `order` and filters, like the table of students. Whoever has left since is among them; his status
 * tells.
 */
export const classMembers = (
  idSekolah: string,
  { tahun_ajaran, semester }: PeriodColumns,
  kelas?: string | null,
) =>
  supabase.rpc(
    'anggota_kelas',
    {
      p_id_sekolah: idSekolah,
      p_tahun_ajaran: tahun_ajaran,
      p_semester: semester,
      ...(kelas && { p_kelas: kelas }),
    },
    READING,
  );

/** The classes that a school had in a period: in July some of them have no students any more, or not yet again. */
export const classesOfPeriod = (idSekolah: string, period: PeriodColumns) =>
  queryOptions({
    queryKey: ['kelas_periode', idSekolah, period.tahun_ajaran, period.semester],
    queryFn: async () => {
      const members = classMembers(idSekolah, period).select('kelas').order('nis');
      return sortedClasses(rowsOf(await supabaseFetchAll(members)).map(({ kelas }) => kelas));
    },
  });

/**
 * Classes of a period whose final report cards were not all printed, in words: once the period's marks are in the archive
 * alone, they can't be.
 */
export const unprintedClasses = (idSekolah: string, { tahun_ajaran, semester }: PeriodColumns) =>
  queryOptions({
    queryKey: ['rapor_belum_cetak', idSekolah, tahun_ajaran, semester],
    queryFn: async () => {
      const period = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahun_ajaran, p_semester: semester };
      const classes = rowsOf(await supabase.rpc('rapor_belum_cetak', period));
      return classes
        .sort((a, b) => compareKelasOrder(a.kelas, b.kelas))
        .map(({ kelas, siswa }) => `${kelas} (${siswa} siswa)`);
    },
    staleTime: 0,
  });
