import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { changedRows, READING, rowsOf } from '@/core/backend/paged';
import { readBillCategories } from '../bills/billCategories';
import { announcedBills } from '../payments/waitingInvoices';
import { type KodeTahunAjaran, normalizeKodeTahunAjaran } from '../shared/keuanganUtils';
import { unansweredCart } from '../useKeuanganQueries';
import { type BillCard, billAmounts, healKartuTagihan, type PaymentTransaction, paidFor } from './billCard';
import { billedYear, type Payer } from './bills';
import type { Customer } from './posting';

/** Raises a card to what the student has paid; the database lets it rise no further than money came in. */
export async function raiseCard(
  idSekolah: string,
  { nis, tahun_ajaran }: Pick<BillCard, 'nis' | 'tahun_ajaran'>,
  raised: Partial<BillCard>,
): Promise<void> {
  const own = { id_sekolah: idSekolah, nis, tahun_ajaran };
  const update = supabase.from('kartu_tagihan').update(raised).match(own);
  changedRows(await update.select('id'), 'Kartu tagihan tidak ditemukan.');
}

/** For each month of the year when it was paid, as far as a payment tells it. */
function paidDates(
  lines: readonly PaymentTransaction[],
  year: KodeTahunAjaran,
): Partial<Record<string, string>> {
  const dates: Partial<Record<string, string>> = {};
  for (const line of lines)
    if (paidFor(line).year === year)
      for (const name of Object.keys(billAmounts(line.rincian))) dates[name] = line.waktu;
  return dates;
}

/** Gives everybody a card of the running year: whoever has paid nothing by its end still owes it. */
export async function completeCards(idSekolah: string): Promise<void> {
  const { error } = await supabase.rpc('lengkapi_kartu_tagihan', { p_id_sekolah: idSekolah });
  // A missing card is taken for an empty one, and the next reader tries again.
  if (error) console.error('Bill cards could not be completed', error);
}

async function loadTagihanSiswa(idSekolah: string, listed: Customer, activeYear: KodeTahunAjaran) {
  const { nis } = listed;
  const own = { id_sekolah: idSekolah, nis };
  const readCards = async () =>
    rowsOf(await supabase.from('kartu_tagihan').select('*').match(own).order('tahun_ajaran').order('id'));
  const [students, savings, categories, stored, income, unanswered, transfers] = await Promise.all([
    supabase.rpc('pembayar', { p_id_sekolah: idSekolah }, READING).eq('nis', nis),
    supabase.from('v_saldo_tabungan').select('saldo').match(own),
    readBillCategories(idSekolah),
    readCards(),
    supabase
      .from('log_transaksi')
      .select('kategori,rincian,tahun_ajaran,waktu')
      .match(own)
      .is('dikembalikan', null)
      .order('waktu')
      .order('id'),
    unansweredCart(idSekolah, nis),
    announcedBills(idSekolah, nis),
  ]);
  const lines = rowsOf(income);
  // Nothing can be booked for whoever is gone from the master book.
  const payer: Payer & Customer = rowsOf(students)[0] ?? { ...listed, status: '', masa: [], spp_sejak: '' };
  let cards = stored;
  if (billedYear(cards, payer, activeYear) !== activeYear) {
    // Unless nobody's card has been made yet.
    await completeCards(idSekolah);
    cards = await readCards();
  }
  const healed = cards.map((card): BillCard => {
    const raised = healKartuTagihan(card, lines);
    if (!raised) return card;
    // The cashier needn't wait: what is shown is right already, and a failure is made good the next time.
    raiseCard(idSekolah, card, raised).catch(error => console.error('Auto-heal tDb failed:', error));
    return { ...card, ...raised };
  });
  return {
    balance: rowsOf(savings)[0]?.saldo ?? 0,
    categories,
    payer,
    cards: healed,
    paidDates: paidDates(lines, billedYear(cards, payer, activeYear)),
    unanswered,
    transfers,
  };
}

/** What a student has paid, owes and has saved, read afresh each time the cart opens: money is asked for by it. */
export const tagihanSiswa = (idSekolah: string, siswa: Customer, activeYear: KodeTahunAjaran) =>
  queryOptions({
    queryKey: ['keuangan', 'kasir', idSekolah, siswa.nis, siswa.kelas, activeYear],
    queryFn: () => loadTagihanSiswa(idSekolah, siswa, normalizeKodeTahunAjaran(activeYear)),
    staleTime: 0,
    gcTime: 0,
    refetchOnReconnect: false,
  });

/** All that a student has ever paid, newest first. */
export const riwayatPembayaran = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['keuangan', 'transaksi', 'siswa', idSekolah, nis],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('log_transaksi')
          .select('id,waktu,kategori,bulan_keterangan,nominal_masuk,petugas_tu,dikembalikan')
          .match({ id_sekolah: idSekolah, nis })
          .order('waktu', { ascending: false })
          .order('id'),
      ),
    staleTime: 0,
  });
