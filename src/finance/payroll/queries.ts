/*
 * Reads what the payroll screens show: staff joined with their tariffs, the slips of a month, the
 * component names and the records that decide about pay. Each query key starts with PAYROLL and
 * names the school, so one invalidation of that prefix after a write reaches them all. Rows are
 * turned into the payroll's own types here by casts, which check nothing at run time. readPresence
 * is a plain function without a cache entry; its rows are meant for presenceOf.
 */
import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { READING, readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { readPeriodOfMonth } from '@/core/lib/schoolPeriods';
import { comparePlain } from '@/core/lib/text';
import type { Employee, Payslip, PayslipDetail, SalaryTariff } from './payslip';
import { monthBounds, type PresenceRows } from './presence';

export const PAGE_SIZE = 10;

/** Answers that a tariff or a payslip makes outdated begin with this. */
export const PAYROLL = 'penggajian';

/**
 * Both staff queries select these columns, and they have to cover the fields of Person below.
 */
const STAFF = 'id,nip_nik,nama,jabatan_struktural,tanggal_masuk';

type Person = Omit<Employee, 'tarif'>;

/**
 * Joins in memory by staff number, keeping the order of the staff. Whoever has no matching tariff
 * gets null, which the pay calculation treats as no pay; if two tariffs bore one number, the later
 * in the list would win.
 */
const withTariffs = (staff: readonly Person[], tariffs: readonly SalaryTariff[]): Employee[] => {
  const byNumber = new Map(tariffs.map(tarif => [tarif.nip_nik, tarif]));
  return staff.map(person => ({ ...person, tarif: byNumber.get(person.nip_nik ?? '') ?? null }));
};

/**
 * Returns the unsent query so that callers can still narrow or order it. Making this function
 * async would send it at once, since awaiting a query builder runs it.
 */
const tariffsOf = (idSekolah: string) => supabase.from('tarif_gaji').select('*').eq('id_sekolah', idSekolah);

/** A page of the active staff, each with their tariff. */
export const staffPage = (idSekolah: string, search: string, page: number) =>
  queryOptions({
    queryKey: [PAYROLL, 'pegawai', idSekolah, search, page],
    // Tariffs are read after the page of staff, because only then are the numbers to ask for
    // known.
    queryFn: async () => {
      let query = supabase
        .from('pegawai')
        .select(STAFF, { count: 'exact' })
        .match({ id_sekolah: idSekolah, status_aktif: true });
      // The search text is escaped before the wildcards are added, so a typed % or _ is looked for
      // literally.
      const pattern = `%${escapePattern(search.trim())}%`;
      if (search.trim())
        query = query.or(
          anyOf([
            ['nama', 'ilike', pattern],
            ['nip_nik', 'ilike', pattern],
          ]),
        );
      // Pages are counted from 0 by the caller and from 1 by readPage. The id settles the order of
      // equal names; without it a person could appear on two pages or on none.
      const found = await readPage(query.order('nama').order('id'), page + 1, PAGE_SIZE);
      const staff = found.rows;
      // Null numbers vanish here, as flatMap flattens the empty array; if none is left, the tariff
      // request is skipped.
      const numbers = staff.flatMap(({ nip_nik }) => nip_nik ?? []);
      const tariffs = numbers.length > 0 ? rowsOf(await tariffsOf(idSekolah).in('nip_nik', numbers)) : [];
      return { rows: withTariffs(staff, tariffs as SalaryTariff[]), total: found.total };
    },
    placeholderData: keepPreviousData,
    staleTime: 0,
  });

/** Everybody who can be paid, for the monthly run. */
export const allStaff = (idSekolah: string) =>
  queryOptions({
    queryKey: [PAYROLL, 'semua', idSekolah],
    // The two reads don't depend on each other and run side by side; ordering by id keeps the
    // pages of each from overlapping.
    queryFn: async () => {
      const [staff, tariffs] = await Promise.all([
        supabaseFetchAll(
          supabase
            .from('pegawai')
            .select(STAFF)
            .match({ id_sekolah: idSekolah, status_aktif: true })
            .order('nama')
            .order('id'),
        ),
        supabaseFetchAll(tariffsOf(idSekolah).order('id')),
      ]);
      return withTariffs(rowsOf(staff), rowsOf(tariffs) as SalaryTariff[]);
    },
    // What was typed into a run belongs to one reading of the tariffs.
    staleTime: 0,
    gcTime: 0,
  });

/** The payslips of a month, newest first. */
export const monthlySlips = (idSekolah: string, periode: string) =>
  queryOptions({
    queryKey: [PAYROLL, 'slip', idSekolah, periode],
    queryFn: async () => {
      const all = supabase
        .from('log_gaji')
        .select('id,periode,waktu_cetak,detail_json')
        .match({ id_sekolah: idSekolah, periode })
        .order('waktu_cetak', { ascending: false })
        .order('id');
      // Sorted again after loading, since the name lies inside the detail: newest moment first,
      // then by name in Indonesian order.
      return rowsOf(await supabaseFetchAll(all))
        .map(({ detail_json, ...slip }): Payslip => {
          // The column may hold the detail as an object or as JSON text, and both end up as an
          // object.
          const detail = typeof detail_json === 'string' ? JSON.parse(detail_json) : detail_json;
          return { ...slip, detail: detail as PayslipDetail };
        })
        .sort(
          // The slips of one run carry one moment.
          (a, b) =>
            comparePlain(b.waktu_cetak, a.waktu_cetak) ||
            a.detail.nama_guru.localeCompare(b.detail.nama_guru, 'id'),
        );
    },
    enabled: periode !== '',
    staleTime: 0,
  });

/** The names of components that every tariff is offered. */
export const componentNames = (idSekolah: string) =>
  queryOptions({
    queryKey: [PAYROLL, 'komponen', idSekolah],
    queryFn: async () => {
      const stored = await supabase
        .from('pengaturan_gaji')
        .select('master_pendapatan,master_potongan')
        .eq('id_sekolah', idSekolah);
      // A school without stored settings has no row, and then both lists come out empty, as they
      // do for a value that isn't an array.
      const [row] = rowsOf(stored);
      const names = (list: unknown) => (Array.isArray(list) ? list.map(String) : []);
      return { pendapatan: names(row?.master_pendapatan), potongan: names(row?.master_potongan) };
    },
    staleTime: 0,
  });

/** The records of a month that decide about pay. One failed read fails all: a missing page would pay out absences. */
export async function readPresence(idSekolah: string, periode: string): Promise<PresenceRows> {
  // Both bounds are included in the filters below: "2027-02" reads from 2027-02-01 to 2027-02-28.
  const [first, last] = monthBounds(periode);
  // The order of the names must match the order of the reads. The school period is awaited while
  // the list is being built, so the reads from the timetable on start after it is known.
  const [absensi, jadwal, jurnal, akun] = await Promise.all([
    supabaseFetchAll(
      supabase
        .from('absensi_guru')
        .select('username,nama_guru,tanggal,status')
        .eq('id_sekolah', idSekolah)
        .gte('tanggal', first)
        .lte('tanggal', last)
        .order('id'),
    ),
    supabaseFetchAll(
      supabase
        .from('jadwal_master')
        .select('username_guru,nama_guru')
        // A month is paid by the timetable of its own time, also when the next year has begun.
        .match({ id_sekolah: idSekolah, ...(await readPeriodOfMonth(idSekolah, periode)) })
        .order('id'),
    ),
    supabaseFetchAll(
      supabase
        .from('jurnal_piket')
        .select('guru_inval')
        .eq('id_sekolah', idSekolah)
        .gte('tanggal', first)
        .lte('tanggal', last)
        .order('id'),
    ),
    supabaseFetchAll(
      supabase.rpc('login_pegawai', { p_id_sekolah: idSekolah }, READING).select('id,username'),
    ),
  ]);
  return { absensi: rowsOf(absensi), jadwal: rowsOf(jadwal), jurnal: rowsOf(jurnal), akun: rowsOf(akun) };
}
