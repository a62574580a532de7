import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern, quoted } from '@/core/backend/filters';
import { countOf, lastPage, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { addDays } from '@/core/lib/dates';
import { readBillCategories } from '../bills/billCategories';
import { dayBounds } from '../cashier/moments';
import { getActiveKodeTahunAjaran, type KodeTahunAjaran } from '../shared/keuanganUtils';
import { type CashBookCategory, categoryList } from './categories';
import { type CashBookLine, CORRECTION, SAVINGS_ENTRIES, withBalance } from './ledger';
import type { LedgerView } from './ledgerPlace';

/** All that is read of the cash book; a payment at the counter makes it outdated too. */
export const CASH_BOOK = 'v_bku';

export const PAGE_SIZE = 15;

export const LINE =
  'id_trx,waktu,kategori,sub_kategori,sumber_dana,unit_kerja,jenis_transaksi,masuk,keluar,nominal,status_approval,keterangan,nama_pihak,petugas,foto_nota,nis,nama_siswa,kelas';

/** Types of a view know of no column that is always filled. */
export const linesOf = (reply: Parameters<typeof rowsOf>[0]): CashBookLine[] =>
  rowsOf(reply) as CashBookLine[];

export const ALL = 'SEMUA';

export interface LedgerFilter {
  dompet: string;
  /** As categories are named: "Operasional - ATK". */
  kategori: string;
  /** YYYY-MM-DD, or empty. */
  dari: string;
  sampai: string;
}

export const NO_FILTER: LedgerFilter = { dompet: ALL, kategori: ALL, dari: '', sampai: '' };

function matching(idSekolah: string, filter: LedgerFilter, counted = false) {
  let query = supabase
    .from('v_bku')
    .select(LINE, counted ? { count: 'exact' } : {})
    .eq('id_sekolah', idSekolah)
    .not('kategori', 'in', `(${SAVINGS_ENTRIES.map(quoted)})`);
  if (filter.dompet !== ALL) query = query.eq('sumber_dana', filter.dompet);
  // "Operasional" means all its parts, "Operasional - ATK" one; a bill's own name may look like that, too.
  if (filter.kategori !== ALL)
    query = query.or(
      anyOf([
        ['kategori', 'eq', filter.kategori],
        ['nama_kategori', 'eq', filter.kategori],
      ]),
    );
  if (filter.dari) query = query.gte('waktu', dayBounds(filter.dari)[0]);
  if (filter.sampai) query = query.lte('waktu', dayBounds(filter.sampai)[1]);
  return query;
}

async function readTotals(idSekolah: string, tahun: KodeTahunAjaran, filter: LedgerFilter, skipped: number) {
  const chosen = (value: string) => (value === ALL ? undefined : value);
  const { data, error } = await supabase.rpc(
    'ringkas_bku',
    {
      p_id_sekolah: idSekolah,
      p_tahun_ajaran: tahun,
      p_sumber_dana: chosen(filter.dompet),
      p_kategori: chosen(filter.kategori),
      p_dari: filter.dari ? dayBounds(filter.dari)[0] : undefined,
      p_sampai: filter.sampai ? dayBounds(filter.sampai)[1] : undefined,
      p_lewati: skipped,
    },
    READING,
  );
  if (error) throw error;
  return data;
}

export interface LedgerPage {
  /** Lines under the filter, on all pages. */
  count: number;
  masuk: number;
  keluar: number;
  lines: (CashBookLine & { saldo: number })[];
}

/** What was asked for in June can still be decided on and paid out in July. */
const requestsIn = (tahun: KodeTahunAjaran) =>
  `status_approval.in.(PENDING,APPROVED),and(status_approval.eq.REJECTED,tahun_ajaran.eq.${quoted(tahun)})`;

/** One page of the year's book, newest first, with the sums of everything under the filter. */
export const loadBkuPage = (idSekolah: string, view: LedgerView, filter: LedgerFilter, page: number) => {
  const tahun = getActiveKodeTahunAjaran();
  const isPosted = view === 'BKU';
  const read = async (at: number): Promise<LedgerPage> => {
    const from = (at - 1) * PAGE_SIZE;
    const lines = matching(idSekolah, filter, !isPosted);
    const [totals, reply] = await Promise.all([
      readTotals(idSekolah, tahun, filter, isPosted ? from : 0),
      (isPosted ? lines.match({ tahun_ajaran: tahun, status_approval: 'CAIR' }) : lines.or(requestsIn(tahun)))
        .order('waktu', { ascending: false })
        .order('id_trx', { ascending: false })
        .range(from, from + PAGE_SIZE - 1),
    ]);
    const { masuk, keluar, saldo_awal } = totals;
    const rows = linesOf(reply);
    const count = isPosted ? totals.jumlah : countOf(reply);
    const last = lastPage(count, PAGE_SIZE);
    if (at > last) return read(last);
    return {
      count,
      masuk,
      keluar,
      // A request has moved no money yet: beside each stands what is there now.
      lines: isPosted ? withBalance(rows, saldo_awal) : rows.map(line => ({ ...line, saldo: saldo_awal })),
    };
  };
  return queryOptions({
    queryKey: [CASH_BOOK, 'halaman', idSekolah, tahun, view, filter, page],
    queryFn: () => read(page),
    placeholderData: keepPreviousData,
    staleTime: 0,
  });
};

/** Every posted line under the filter, oldest first: what a printed book holds. */
export async function loadBkuExportRows(idSekolah: string, filter: LedgerFilter): Promise<CashBookLine[]> {
  const all = matching(idSekolah, filter)
    .match({ tahun_ajaran: getActiveKodeTahunAjaran(), status_approval: 'CAIR' })
    .order('waktu')
    .order('id_trx');
  return linesOf(await supabaseFetchAll(all));
}

/** One line, whatever has become of it. */
export const readBookLine = async (idSekolah: string, id_trx: string): Promise<CashBookLine | undefined> =>
  linesOf(await supabase.from('v_bku').select(LINE).match({ id_sekolah: idSekolah, id_trx }))[0];

/** Whether a line has been put right already, on whatever page its correction lies. */
export const isCorrected = (idSekolah: string, idTrx: string) =>
  queryOptions({
    queryKey: [CASH_BOOK, 'koreksi', idSekolah, idTrx],
    queryFn: async () => {
      const corrections = supabase
        .from('v_bku')
        .select('id_trx', { count: 'exact', head: true })
        .match({ id_sekolah: idSekolah, kategori: CORRECTION })
        .ilike('keterangan', `%TRX: ${escapePattern(idTrx)}%`);
      return countOf(await corrections) > 0;
    },
    staleTime: 0,
  });

/** The first day of the month after "2027-01". */
const afterMonth = (month: string): string => `${addDays(`${month}-28`, 4).slice(0, 7)}-01`;

/**
 * Every line of a calendar month, newest first, in every state. Its name keeps it off the device: a school writes
 * thousands of lines a month.
 */
export const fetchBkuBulanan = (idSekolah: string, month: string) =>
  queryOptions({
    queryKey: [`${CASH_BOOK}_audit`, idSekolah, month],
    queryFn: async () => {
      const all = supabase
        .from('v_bku')
        .select(LINE)
        .eq('id_sekolah', idSekolah)
        .gte('waktu', dayBounds(`${month}-01`)[0])
        .lt('waktu', dayBounds(afterMonth(month))[0])
        .order('waktu', { ascending: false })
        .order('id_trx', { ascending: false });
      return linesOf(await supabaseFetchAll(all));
    },
    staleTime: 0,
  });

/** The names under which money comes and goes: for the filter and the entry forms. */
export const loadKategoriList = (idSekolah: string) => {
  const tahun = getActiveKodeTahunAjaran();
  return queryOptions({
    queryKey: [CASH_BOOK, 'kategori', idSekolah, tahun],
    queryFn: async (): Promise<CashBookCategory[]> => {
      const budget = supabase
        .from('rapbs')
        .select('id,kategori_utama,sub_kategori,unit_kerja')
        .match({ id_sekolah: idSekolah, tahun_ajaran: tahun })
        .order('id');
      // What can't be read leaves its names out; any other can still be typed.
      const [bills, lines] = await Promise.allSettled([
        readBillCategories(idSekolah),
        supabaseFetchAll(budget).then(rowsOf),
      ]);
      return categoryList(
        idSekolah,
        bills.status === 'fulfilled' ? bills.value : [],
        lines.status === 'fulfilled' ? lines.value : [],
      );
    },
    staleTime: 0,
  });
};
