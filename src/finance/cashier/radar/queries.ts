/*
 * Reads what the radar needs from the database and turns it into debts through scanTunggakan. The
 * full scan completes the cards, reads students, cards, payments and categories side by side,
 * raises cards that lag behind the payments, and stores those repairs in the background.
 * currentDebts is the short way for a few students: it takes the cards as stored and answers with
 * debtors only, by class and name.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { chunked, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { groupBy } from '@/core/lib/groupBy';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { readBillCategories } from '../../bills/billCategories';
import type { KodeTahunAjaran } from '../../shared/keuanganUtils';
import { type BillCard, healKartuTagihan, type PaymentTransaction } from '../billCard';
import { completeCards, raiseCard } from '../queries';
import {
  type ArrearsFilter,
  type ArrearsStudent,
  arrearsByClass,
  type ScannedStudent,
  type Student,
  scanTunggakan,
} from './arrears';

type StudentLine = PaymentTransaction & { nis: string };

/** The fee payments of the students whose cards tell less than they have paid. */
async function missingPayments(idSekolah: string): Promise<StudentLine[]> {
  const behind = supabase.rpc('kartu_tertinggal', { p_id_sekolah: idSekolah }, READING);
  const students = rowsOf(await supabaseFetchAll(behind)).map(({ nis }) => nis);
  // The students are split into chunks so that no single request carries the whole list of
  // numbers. Payments with dikembalikan set are left out, since they must not raise a card.
  const parts = await Promise.all(
    chunked(students).map(nis =>
      supabaseFetchAll(
        supabase
          .from('log_transaksi')
          .select('nis,kategori,rincian,tahun_ajaran,waktu')
          .eq('id_sekolah', idSekolah)
          .in('nis', nis)
          .is('dikembalikan', null)
          .order('id'),
      ),
    ),
  );
  return parts.flatMap(rowsOf);
}

const AT_ONCE = 5;

/**
 * Keeps the card as it was read beside the fields to raise, because raiseCard is given both.
 */
interface Repair {
  card: BillCard;
  raised: Partial<BillCard>;
}

async function storeRepairs(idSekolah: string, repairs: readonly Repair[]) {
  for (const batch of chunked(repairs, AT_ONCE)) {
    // allSettled lets the other repairs of a batch go through when one fails. The next batch of
    // five starts once all of this one have ended.
    await Promise.allSettled(batch.map(({ card, raised }) => raiseCard(idSekolah, card, raised)));
  }
}

const studentsOf = (idSekolah: string) =>
  supabase
    .rpc('pembayar', { p_id_sekolah: idSekolah }, READING)
    .not('status', 'in', ENROLLED_FILTER)
    .order('nis');

/**
 * A student has a card for each school year, so the order needs both columns to be definite;
 * otherwise rows could shift between pages.
 */
const cardsOf = (idSekolah: string) =>
  supabase
    .rpc('kartu_terdaftar', { p_id_sekolah: idSekolah }, READING)
    .select(
      'nis,tahun_ajaran,kelas,nominal,tagihan_lain,harga_lain,lunas,jul,ags,sep,okt,nov,des,jan,feb,mar,apr,mei,jun',
    )
    .order('nis')
    .order('tahun_ajaran');

async function scan(
  idSekolah: string,
  activeYear: KodeTahunAjaran,
  onProgress: (percent: number) => void,
): Promise<ScannedStudent[]> {
  let percent = 20;
  onProgress(percent);
  // Starts at 20 and adds 20 for each of the four reads, ending at 100. They may finish in any
  // order, as each adds to the shared count.
  const step = <T>(read: Promise<T>): Promise<T> =>
    read.then(answer => {
      percent += 20;
      onProgress(percent);
      return answer;
    });

  // Awaited before the reads, so that the cards are read in their completed state.
  await completeCards(idSekolah);
  const [students, cards, lines, categories] = await Promise.all([
    step(supabaseFetchAll(studentsOf(idSekolah)).then(rowsOf)),
    step(supabaseFetchAll(cardsOf(idSekolah)).then(rowsOf)),
    // Without them the cards are as good as they were; the next scan tries again.
    step(
      missingPayments(idSekolah).catch(error => {
        console.error('Payments for the repair of bill cards could not be read', error);
        return [];
      }),
    ),
    step(readBillCategories(idSekolah)),
  ]);

  const linesOf = groupBy(lines, ({ nis }) => nis);
  const repairs: Repair[] = [];
  // The lines cover all years of a student, not just the year of the card at hand. Where there is
  // nothing to raise the card passes through untouched; otherwise a copy is raised and the
  // original goes into the repairs.
  const healed = cards.map((card): BillCard => {
    const own = linesOf.get(card.nis);
    const raised = own && healKartuTagihan(card, own);
    if (!raised) return card;
    repairs.push({ card, raised });
    return { ...card, ...raised };
  });
  // Not awaited: the debts below are worked out from the raised copies, so the screen needn't wait
  // for the writes.
  void storeRepairs(idSekolah, repairs);
  return scanTunggakan({ students, cards: healed, categories }, activeYear);
}

/** What every student of the school owes, worked out anew each time somebody looks. */
export const tunggakanSekolah = (
  idSekolah: string,
  activeYear: KodeTahunAjaran,
  onProgress: (percent: number) => void,
) =>
  queryOptions({
    queryKey: ['keuangan', 'tagihan', 'radar', idSekolah, activeYear],
    queryFn: () => scan(idSekolah, activeYear, onProgress),
    staleTime: 0,
  });

/** What some students owe at this moment: a radar that stands open knows of no payment since. */
export async function currentDebts(
  idSekolah: string,
  activeYear: KodeTahunAjaran,
  filter: ArrearsFilter,
  students: readonly Student[],
): Promise<ArrearsStudent[]> {
  const nis = students.map(student => student.nis);
  const [found, cards, categories] = await Promise.all([
    studentsOf(idSekolah).in('nis', nis).then(rowsOf),
    supabaseFetchAll(cardsOf(idSekolah).in('nis', nis)).then(rowsOf),
    readBillCategories(idSekolah),
  ]);
  // Students who owe nothing of the wanted kind drop out here, so the answer can be shorter than
  // the list asked for, and its order may differ.
  const owed = scanTunggakan({ students: found, cards, categories }, activeYear);
  return arrearsByClass(owed, filter).flatMap(({ siswa }) => siswa);
}
