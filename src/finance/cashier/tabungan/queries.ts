/*
 * Defines the React Query options for reading savings from Supabase: school totals, day sums, the
 * paged list of savers and one student's history. Balances come from a view and single movements
 * from the ledger table, while totals and day sums come from one database function. Nullable view
 * columns pass through balanceOf, so the components get plain strings and numbers. With a stale
 * time of 0, data counts as stale at once and is read again when a component mounts, though cached
 * values can show meanwhile.
 */
import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { READING, readPage, rowsOf } from '@/core/backend/paged';
import { dayBounds } from '../moments';

export type SavingsLedgerEntry = Database['public']['Tables']['log_tabungan']['Row'];

/** A student's savings. */
export interface SavingsBalance {
  nis: string;
  nama: string;
  kelas: string;
  saldo: number;
}

/** The same with all that ever came and went. */
export interface SavingsTotals extends SavingsBalance {
  setor: number;
  tarik: number;
}

type BalanceRow = Database['public']['Views']['v_saldo_tabungan']['Row'];

// Students who were deleted since then have a balance all the same.
const balanceOf = ({ nis, nama, kelas, saldo }: Pick<BalanceRow, keyof SavingsBalance>): SavingsBalance => ({
  nis: nis ?? '',
  nama: nama ?? 'Siswa',
  kelas: kelas ?? '-',
  saldo: saldo ?? 0,
});

/**
 * All keys here begin with this, so invalidating the prefix reaches every savings query at once.
 */
const KEY = ['keuangan', 'saldo_tabungan'];

/** What moved on one day. */
interface SavingsDay {
  tanggal: string;
  setor: number;
  tarik: number;
  jumlah_setor: number;
  jumlah_tarik: number;
}

/**
 * The first day gives its lower bound and the last day its upper one, so choosing the same day
 * twice spans that day. An absent or empty day becomes undefined, not a bound.
 */
async function readSummary(idSekolah: string, from?: string, to?: string) {
  const { data, error } = await supabase.rpc(
    'ringkas_tabungan',
    {
      p_id_sekolah: idSekolah,
      p_dari: from ? dayBounds(from)[0] : undefined,
      p_sampai: to ? dayBounds(to)[1] : undefined,
    },
    READING,
  );
  // Supabase returns errors instead of throwing them; without this React Query would take a failed
  // read for a success.
  if (error) throw error;
  // The cast only tells the compiler what a day looks like; nothing checks it at run time, so
  // SavingsDay must be kept in step with the database function.
  return { ...data, harian: data.harian as unknown as SavingsDay[] };
}

/** All savings of the school together, and its three largest balances. */
export const loadTabunganStats = (idSekolah: string) =>
  queryOptions({
    queryKey: [...KEY, 'ringkasan', idSekolah],
    queryFn: async () => {
      // No dates are passed, so the sums cover all time. Among equal balances the nis decides,
      // which keeps the top three from changing places between reads.
      const [{ harian, ...sums }, top] = await Promise.all([
        readSummary(idSekolah),
        supabase
          .from('v_saldo_tabungan')
          .select('nis,nama,kelas,saldo')
          .eq('id_sekolah', idSekolah)
          .order('saldo', { ascending: false })
          .order('nis')
          .limit(3),
      ]);
      // The days are used up here and don't go into the result: days with 2 + 1 and 0 + 3 entries
      // give 6 transactions.
      return {
        ...sums,
        transaksi: harian.reduce((sum, day) => sum + day.jumlah_setor + day.jumlah_tarik, 0),
        top: rowsOf(top).map(balanceOf),
      };
    },
    staleTime: 0,
  });

/** What moved day by day, newest first; empty bounds leave the span open. */
export const loadRincianHarian = (idSekolah: string, from: string, to: string) =>
  queryOptions({
    queryKey: [...KEY, 'harian', idSekolah, from, to],
    queryFn: async () => (await readSummary(idSekolah, from, to)).harian,
    staleTime: 0,
  });

export const PAGE_SIZE = 7;

/** One page of the savers by name. */
export const loadSaldoList = (idSekolah: string, search: string, page: number) =>
  queryOptions({
    queryKey: [...KEY, 'daftar', idSekolah, search, page],
    queryFn: async () => {
      let query = supabase
        .from('v_saldo_tabungan')
        .select('nis,nama,kelas,saldo', { count: 'exact' })
        .eq('id_sekolah', idSekolah);
      // Commas, brackets, quotes and backslashes have a meaning in the or filter, and an asterisk
      // is a wildcard there, so they're dropped: "Budi, (A)" becomes "Budi A". If nothing remains,
      // the whole list is read.
      const term = search.replace(/[,()*"\\]/g, '').trim();
      if (term) {
        const pattern = `%${escapePattern(term)}%`;
        query = query.or(
          anyOf([
            ['nama', 'ilike', pattern],
            ['nis', 'ilike', pattern],
          ]),
        );
      }
      // Students with the same name are ordered by nis; without that they could appear on two
      // pages or on none.
      const found = await readPage(query.order('nama').order('nis'), page, PAGE_SIZE);
      return { ...found, rows: found.rows.map(balanceOf) };
    },
    placeholderData: keepPreviousData,
    staleTime: 0,
  });

/**
 * Older movements still count in the balance and the sums, and the passbook covers them with its
 * opening line.
 */
const MOST_ENTRIES = 100;

/** A student's newest movements, and the sums of all that there ever were. */
export const mutasiTabungan = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: [...KEY, 'mutasi', idSekolah, nis],
    queryFn: async () => {
      const own = { id_sekolah: idSekolah, nis };
      const [balance, entries] = await Promise.all([
        supabase.from('v_saldo_tabungan').select('nis,nama,kelas,saldo,setor,tarik').match(own),
        supabase
          .from('log_tabungan')
          .select('*')
          .match(own)
          .order('created_at', { ascending: false })
          .order('id')
          .limit(MOST_ENTRIES),
      ]);
      const [saver] = rowsOf(balance);
      // Without a balance row, saldo stays 0 and the name and class are absent rather than
      // undefined, so SavingsHistory keeps its own when it spreads this result.
      return {
        saldo: 0,
        ...(saver && balanceOf(saver)),
        setor: saver?.setor ?? 0,
        tarik: saver?.tarik ?? 0,
        entries: rowsOf(entries),
      };
    },
    staleTime: 0,
  });
