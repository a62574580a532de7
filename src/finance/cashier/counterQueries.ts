import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { currentNis, learnNumbers } from '@/core/lib/studentNumbers';
import { cardKey } from '@/core/scanner/studentCard';
import { wholeRupiah } from '../shared/keuanganUtils';
import { isDeposit, mergePage, type PageStart, paymentRow, savingsRow } from './history';
import { dayBounds } from './moments';
import type { Customer } from './posting';

export const ALL = 'SEMUA';
export const SAVINGS = 'Tabungan';

export interface HistoryFilter {
  kategori: string;
  kelas: string;
  /** YYYY-MM-DD, or nothing for any day. */
  tanggal: string;
}

/** Savings entries that only take back what a corrected payment had taken out. */
const isRefund = ({ keterangan }: { keterangan: string | null }) => keterangan?.startsWith('Pengembalian ');

/** What has come in today and is still there, whoever took it, and on how many lines. */
export const todaysIncome = (idSekolah: string, today: string) =>
  queryOptions({
    queryKey: ['keuangan', 'transaksi', 'hari ini', idSekolah, today],
    queryFn: async () => {
      const [from, to] = dayBounds(today);
      const [payments, savings] = await Promise.all([
        supabaseFetchAll(
          supabase
            .from('log_transaksi')
            .select('nominal_masuk')
            .eq('id_sekolah', idSekolah)
            .is('dikembalikan', null)
            .gte('waktu', from)
            .lte('waktu', to)
            .order('id'),
        ),
        supabaseFetchAll(
          supabase
            .from('log_tabungan')
            .select('nominal,jenis,keterangan')
            .eq('id_sekolah', idSekolah)
            .gte('created_at', from)
            .lte('created_at', to)
            .order('id'),
        ),
      ]);
      const amounts = [
        ...rowsOf(payments).map(row => row.nominal_masuk),
        ...rowsOf(savings).flatMap(row => (isRefund(row) ? [] : isDeposit(row) ? row.nominal : 0)),
      ];
      return {
        income: amounts.reduce((sum, amount) => sum + wholeRupiah(amount), 0),
        receipts: amounts.length,
      };
    },
    staleTime: 0,
  });

export const PAGE_SIZE = 7;

async function readHistory(idSekolah: string, { kategori, kelas, tanggal }: HistoryFilter, start: PageStart) {
  const [from, to] = dayBounds(tanggal);

  async function payments() {
    if (kategori === SAVINGS) return { rows: [], count: 0 };
    let query = supabase.from('log_transaksi').select('*', { count: 'exact' }).eq('id_sekolah', idSekolah);
    if (kategori !== ALL) query = query.eq('kategori', kategori);
    if (kelas !== ALL) query = query.eq('kelas', kelas);
    if (tanggal) query = query.gte('waktu', from).lte('waktu', to);
    const reply = await query
      .order('waktu', { ascending: false })
      .order('id')
      .range(start.trx, start.trx + PAGE_SIZE - 1);
    return { rows: rowsOf(reply).map(paymentRow), count: countOf(reply) };
  }

  async function savings() {
    if (kategori !== ALL && kategori !== SAVINGS) return { rows: [], count: 0 };
    let query = supabase.from('log_tabungan').select('*', { count: 'exact' }).eq('id_sekolah', idSekolah);
    if (kelas !== ALL) {
      const inClass = await supabase.from('siswa').select('nis').match({ id_sekolah: idSekolah, kelas });
      query = query.in(
        'nis',
        rowsOf(inClass).map(({ nis }) => nis),
      );
    }
    if (tanggal) query = query.gte('created_at', from).lte('created_at', to);
    const reply = await query
      .order('created_at', { ascending: false })
      .order('id')
      .range(start.tab, start.tab + PAGE_SIZE - 1);
    const rows = rowsOf(reply);
    if (rows.length === 0) return { rows: [], count: countOf(reply) };
    const students = rowsOf(
      await supabase
        .from('siswa')
        .select('nis,nama,kelas')
        .eq('id_sekolah', idSekolah)
        .in('nis', [...new Set(rows.map(({ nis }) => nis))]),
    );
    return {
      rows: rows.map(row =>
        savingsRow(
          row,
          students.find(({ nis }) => nis === row.nis),
        ),
      ),
      count: countOf(reply),
    };
  }

  const [paid, saved] = await Promise.all([payments(), savings()]);
  return { ...mergePage(paid.rows, saved.rows, start, PAGE_SIZE), total: paid.count + saved.count };
}

/** One page of payments and savings together, newest first. */
export const counterHistory = (idSekolah: string, filter: HistoryFilter, start: PageStart) =>
  queryOptions({
    queryKey: ['keuangan', 'transaksi', 'loket', idSekolah, filter, start],
    queryFn: () => readHistory(idSekolah, filter, start),
    placeholderData: keepPreviousData,
    staleTime: 0,
  });

/** What a scanned card says of its student: the number, also where a name follows it. */
export const scannedKey = (text: string): string =>
  cardKey(text)
    .replace(/[,()*"\\]/g, '')
    .trim();

/**
 * The one student whom a number or a part of a name fits; null when nobody or several do. Gates and prayer lists know a
 * card by its whole number or name (`studentOfCard`); here the cashier sees whose cart opens, and may also type.
 */
export async function onlyStudentMatching(idSekolah: string, key: string): Promise<Customer | null> {
  await learnNumbers(idSekolah);
  const found = rowsOf(
    await supabase
      .from('siswa')
      .select('nis,nama,kelas')
      .eq('id_sekolah', idSekolah)
      .or(
        anyOf([
          ['nis', 'eq', currentNis(idSekolah, key)],
          ['nama', 'ilike', `%${escapePattern(key)}%`],
        ]),
      )
      .limit(2),
  );
  return found.length === 1 ? found[0]! : null;
}

/** A movement of savings, and nothing once it was taken back. */
export const savingsLine = (idSekolah: string, id: string) =>
  queryOptions({
    queryKey: ['keuangan', 'transaksi', 'kwitansi', idSekolah, id],
    queryFn: async () =>
      rowsOf(await supabase.from('log_tabungan').select().match({ id_sekolah: idSekolah, id })).map(row => {
        const { kategori, nominal_masuk, nominal_keluar, bulan_keterangan } = savingsRow(row);
        return { id, kategori, nominal_masuk: nominal_keluar || nominal_masuk, bulan_keterangan };
      }),
    gcTime: 0,
  });

/** The lines of one payment, which all carry its moment; without those that were given back. */
export const paymentLines = (idSekolah: string, nis: string, waktu: string) =>
  queryOptions({
    queryKey: ['keuangan', 'transaksi', 'kwitansi', idSekolah, nis, waktu],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('log_transaksi')
          .select('id,kategori,nominal_masuk,bulan_keterangan')
          .match({ id_sekolah: idSekolah, nis, waktu })
          .is('dikembalikan', null)
          .order('kategori')
          .order('id'),
      ),
    // What is printed is read anew.
    gcTime: 0,
  });
