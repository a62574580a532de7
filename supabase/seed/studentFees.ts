/*
 * Makes a school's bills and the payments at its counter, one day at a time. `counterRows` goes
 * through the students: `habitOf` tells whether and when a family pays this month, `owedItems`
 * what is due, and `pay` books it. Since `pay` and `save` change the cards and balances they are
 * given, the days have to run in order, each on what the last one left. A family's draws for the
 * month come from one `next`, so adding or moving a draw shifts those after it.
 */
import { moment, weekdayOf, weekNumber } from './clock.ts';
import type { FinanceDay, Payer } from './finance.ts';
import { type Random, random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';

/**
 * In the order of the school year: an index here is also the month's place in `NAMES`, in
 * `Card.bulan` and in the `month` that `counterRows` works out.
 */
export const MONTHS = [
  'jul',
  'ags',
  'sep',
  'okt',
  'nov',
  'des',
  'jan',
  'feb',
  'mar',
  'apr',
  'mei',
  'jun',
] as const;
const NAMES = [
  ...['Juli', 'Agustus', 'September', 'Oktober', 'November', 'Desember'],
  ...['Januari', 'Februari', 'Maret', 'April', 'Mei', 'Juni'],
];

/**
 * `tingkat` lists grades or class names, or just `SEMUA` for everybody; a bill without `sifat` is
 * stored as `Wajib`.
 */
type Bill = [nama: string, nominal: number, tingkat: string[], sifat?: 'Sukarela'];

/**
 * XII has a monthly fee of its own, so the plain `SPP` lists only X and XI.
 */
const SMA: Bill[] = [
  ['SPP', 350_000, ['X', 'XI']],
  ['SPP Kelas XII', 375_000, ['XII']],
  ['Seragam', 850_000, ['X']],
  ['Buku LKS', 180_000, ['SEMUA']],
  ['Uang Ujian', 250_000, ['XII']],
  ['Infaq Pembangunan', 500_000, ['SEMUA'], 'Sukarela'],
];
const SD: Bill[] = [
  ['SPP TK', 175_000, ['TK A', 'TK B']],
  ['SPP SD', 225_000, ['SEMUA']],
  ['Seragam', 550_000, ['TK A', '1']],
  ['Buku Tematik', 160_000, ['SEMUA']],
  ['Infaq Pembangunan', 300_000, ['SEMUA'], 'Sukarela'],
];

const MTS: Bill[] = [
  ['SPP', 200_000, ['SEMUA']],
  ['Seragam', 600_000, ['VII']],
];
const BILLS = { SD, MTS, SMA };

/** Bills for all classes have been there since the books began on `first`, the others since this year's `summer`. */
export const billRows = (
  id_sekolah: string,
  kind: keyof typeof BILLS,
  first: string,
  summer: string,
): Rows => ({
  kategori_keuangan: BILLS[kind].map(([nama_tagihan, nominal_default, tingkat, sifat = 'Wajib']) => ({
    id: uuid(id_sekolah, 'tagihan', nama_tagihan),
    id_sekolah,
    nama_tagihan,
    nominal_default,
    target_kelas: JSON.stringify(tingkat),
    sifat,
    created_at: moment(tingkat[0] === 'SEMUA' ? first : summer, '08:00'),
  })),
});

/** What one student has paid in one finance year. */
export interface Card {
  id: string;
  kelas: string;
  /** The monthly fee of that year. */
  spp: number;
  /** What its other bills cost. */
  harga: Record<string, number>;
  /**
   * Paid so far for each month, July at 0; `spp` less this is still owed.
   */
  bulan: number[];
  /**
   * Paid so far by bill name; a missing name counts as 0.
   */
  lain: Record<string, number>;
}

/** Most families pay early in the month; some let a few months come together, a few are always behind. */
function habitOf(nis: string, month: string) {
  // Keyed by the student alone, so that a family keeps its habit from month to month.
  const habit = random('kebiasaan bayar', nis).draw();
  // Keyed by the month and not the day: each day of the month has to find the same date and time
  // for this family.
  const next = random('bayar', nis, month);
  // Before the summer nearly everybody clears the year.
  const seldom = month.endsWith('-06') ? 0 : 0.4;
  // Above 0.94 a family misses three months in four, June included; from there down to 0.75 two in
  // five, but never June; the others one in fifty.
  const misses = next.chance(habit > 0.94 ? 0.75 : habit > 0.75 ? seldom : 0.02);
  // The power pulls dates forward: a draw of 0.5 gives 0.31 × 28, so the 9th and not the 14th.
  // Nothing falls after the 28th, a date that February has too.
  const tanggal = Math.ceil(next.draw() ** 1.7 * 28);
  const waktu = `${String(next.int(7, 12)).padStart(2, '0')}:${String(next.int(16, 59))}`;
  return { misses, tanggal, waktu, isShort: next.chance(0.04), next };
}

interface Item {
  /** A month's column or a bill's name. */
  key: string;
  name: string;
  amount: number;
  isMonth: boolean;
}

/** The oldest months up to this one, and in the first months of a year one of its other bills. */
function owedItems({ bulan, lain, spp, harga }: Card, month: number, next: Random): Item[] {
  // In September `month` is 2, so July to September are looked at. Months paid in full drop out,
  // and at most the four oldest of the rest are paid at once.
  const items = bulan
    .slice(0, month + 1)
    .map(
      (paid, at): Item => ({
        key: MONTHS[at]!,
        name: `SPP Bulan ${NAMES[at]}`,
        amount: spp - paid,
        isMonth: true,
      }),
    )
    .filter(({ amount }) => amount > 0)
    .slice(0, 4);
  // The first bill, in the order of `harga`, that isn't paid in full.
  const bill = Object.entries(harga).find(([name, amount]) => (lain[name] ?? 0) < amount);
  // A bill only comes along with a month, because `pay` always writes an `SPP` line. July to
  // September have the higher chance.
  if (bill && items.length > 0 && next.chance(month < 3 ? 0.8 : 0.25)) {
    const [name, amount] = bill;
    const rest = amount - (lain[name] ?? 0);
    // Bills above 500,000 are paid in halves: of 850,000 first 425,000, and the remaining 425,000
    // another time.
    items.push({
      key: name,
      name,
      amount: amount > 500_000 ? Math.min(rest, amount / 2) : rest,
      isMonth: false,
    });
  }
  return items;
}

interface Counter
  extends Required<
    Pick<Rows, 'log_transaksi' | 'log_tabungan' | 'qris_mandiri_invoices' | 'log_pemasukan_luar'>
  > {}

const payerOf = ({ nis, nama }: Payer, kelas: string) => ({ nis, nama_siswa: nama, kelas });

/**
 * `status` is left to the caller, since paid and announced invoices differ in it. The code is
 * added to the total, so 350,000 with code 217 comes to 350,217. The id is made of student and
 * day, which leaves room for one invoice a day.
 */
function invoice(
  { id_sekolah, day, kode }: FinanceDay,
  student: ReturnType<typeof payerOf>,
  items: Item[],
  time: string,
  kode_unik: number,
): Row<'qris_mandiri_invoices'> {
  const amount_pokok = items.reduce((sum, { amount }) => sum + amount, 0);
  return {
    id: uuid(id_sekolah, 'qris', student.nis, day),
    id_sekolah,
    reference: `QRIS-${day.replaceAll('-', '')}-${student.nis}`,
    ...student,
    amount_pokok,
    kode_unik,
    total_bayar: amount_pokok + kode_unik,
    allocations: items.map(({ key, name, amount }) => ({ key, name, amount, year: kode })),
    submitted_at: moment(day, time, 40),
    created_at: moment(day, time),
  };
}

/** One family's payment, on the card and in the books. */
function pay(
  today: FinanceDay,
  payer: Payer,
  card: Card,
  items: Item[],
  time: string,
  next: Random,
  rows: Counter,
) {
  const { id_sekolah, day, kode, kasir, bendahara } = today;
  const student = payerOf(payer, card.kelas);
  const sum = items.reduce((all, { amount }) => all + amount, 0);
  // Savings pay the whole sum or nothing, so this withdrawal can't take the balance below zero.
  const fromSavings = payer.tabungan >= sum && next.chance(0.25);
  const asal = fromSavings
    ? 'Tabungan'
    : next.weighed([
        ['Tunai', 70],
        ['Transfer', 20],
        ['Transfer QRIS', 10],
      ] as const);
  const waktu = moment(day, time, next.int(0, 59));
  // Books one category as one row. `kategori` is part of the id, which keeps the rows of one visit
  // apart.
  const line = (kategori: string, bulan_keterangan: string | null, paid: readonly Item[]) => {
    const id = uuid(id_sekolah, 'trx', payer.nis, day, kategori);
    const petugas_tu = asal === 'Transfer QRIS' ? bendahara : kasir;
    const nominal_masuk = paid.reduce((all, { amount }) => all + amount, 0);
    const rincian = Object.fromEntries(paid.map(({ key, amount }) => [key, amount]));
    const what = { kategori, nominal_masuk, bulan_keterangan, rincian, petugas_tu, asal };
    rows.log_transaksi.push({
      id,
      id_transaksi: id,
      id_sekolah,
      tahun_ajaran: kode,
      waktu,
      ...student,
      ...what,
    });
  };
  // Another bill gets its own row straight away; months are only added to the card here and share
  // one row after the loop.
  for (const item of items) {
    const { key, amount, isMonth } = item;
    if (isMonth) card.bulan[MONTHS.indexOf(key as (typeof MONTHS)[number])]! += amount;
    else {
      card.lain[key] = (card.lain[key] ?? 0) + amount;
      line(key, null, [item]);
    }
  }
  const months = items.filter(({ isMonth }) => isMonth);
  const named = months.map(({ key }) => NAMES[MONTHS.indexOf(key as (typeof MONTHS)[number])]).join(', ');
  line('SPP', `Bulan: ${named}`, months);
  if (fromSavings) save(today, payer, 'TARIK', sum, 'Pembayaran Tagihan', waktu, rows);
  // The transaction rows add up to `amount_pokok` alone. The code, say 217, was paid on top, so it
  // is booked separately as other income.
  if (asal === 'Transfer QRIS') {
    const paid = invoice(today, student, items, time, next.int(101, 999));
    rows.qris_mandiri_invoices.push({ ...paid, status: 'paid', verified_by: bendahara, paid_at: waktu });
    rows.log_pemasukan_luar.push({
      id: uuid(paid.id!, 'kode unik'),
      id_sekolah,
      tahun_ajaran: kode,
      waktu,
      kategori: 'Kode Unik / Infaq Administrasi',
      sumber_dana: asal,
      nominal: paid.kode_unik!,
      nama_pihak: payer.nama,
      keterangan: `Kode unik pembayaran QRIS ${paid.reference}`,
      petugas: bendahara,
    });
  }
}

function save(
  { id_sekolah, day, kasir }: FinanceDay,
  payer: Payer,
  jenis: 'SETOR' | 'TARIK',
  nominal: number,
  what: string,
  created_at: string,
  rows: Counter,
) {
  // Changes the payer itself, so that the next withdrawal is checked against the new balance.
  payer.tabungan += jenis === 'SETOR' ? nominal : -nominal;
  rows.log_tabungan.push({
    id: uuid(id_sekolah, 'tabungan', payer.nis, day, what),
    id_sekolah,
    ...payerOf(payer, payer.kelas),
    jenis,
    nominal,
    keterangan: `${what} (Ref: TRX-${Date.parse(created_at)}-${Number(payer.nis.slice(-3))})`,
    petugas: kasir,
    created_at,
  });
}

/** A quarter of the students bring something for their savings now and then, and take it out for a trip. */
function saveSomething(today: FinanceDay, payer: Payer, rows: Counter) {
  // Keyed by the student alone: the same quarter of them saves, each on a fixed weekday.
  const saver = random('penabung', payer.nis);
  if (!saver.chance(0.25) || saver.pick(['Senin', 'Rabu', 'Jumat']) !== weekdayOf(today.day)) return;
  const next = random('menabung', payer.nis, weekNumber(today.day));
  const time = `09:${String(next.int(10, 35))}`;
  if (!next.chance(0.35) || !today.has(time)) return;
  // Taking 150,000 only from more than 400,000 leaves over 250,000 behind.
  if (payer.tabungan > 400_000 && next.chance(0.1))
    save(today, payer, 'TARIK', 150_000, 'Tarik Tunai', moment(today.day, time), rows);
  else {
    // 20 is listed twice, so two deposits in five are of 20,000.
    const nominal = next.pick([10, 20, 20, 50, 100]) * 1000;
    save(today, payer, 'SETOR', nominal, 'Setor Tunai', moment(today.day, time), rows);
  }
}

/** The counter's day. Cards and balances are those of `payers`, and change with every payment. */
export function counterRows(today: FinanceDay, cardOf: (payer: Payer) => Card | null): Rows {
  const rows: Counter = {
    log_transaksi: [],
    log_tabungan: [],
    qris_mandiri_invoices: [],
    log_pemasukan_luar: [],
  };
  // July gives (7 + 5) % 12 = 0, January 6 and June 11, as in `MONTHS`.
  const month = (Number(today.day.slice(5, 7)) + 5) % 12;
  // Up to five announced payments, on the last day only and once 07:05 has passed.
  let waiting = today.isLast && today.has('07:05') ? 5 : 0;
  for (const payer of today.students) {
    // Comes before the checks below, so students who pay no bill today can still save.
    saveSomething(today, payer, rows);
    // With an announced payment still open, paying at the counter too would cover the same month
    // twice.
    if (payer.menunggu) continue;
    const { misses, tanggal, waktu, isShort, next } = habitOf(payer.nis, today.day.slice(0, 7));
    const isTheirDay = !misses && today.isDue(tanggal) && today.has(waktu);
    if (!isTheirDay && waiting === 0) continue;
    const card = cardOf(payer);
    if (!card) continue;
    const items = owedItems(card, month, next);
    if (items.length === 0) continue;
    if (isTheirDay) {
      // Only half of the oldest month is paid: 175,000 of 350,000. The card then shows the gap,
      // and `owedItems` asks for the rest next time.
      if (isShort) items[0]!.amount = Math.ceil(items[0]!.amount / 2);
      pay(today, payer, card, items, waktu, next, rows);
    } else if (random('qris', payer.nis, today.day).chance(0.2)) {
      // Announced by the parents this morning; somebody has to find the money in the bank's list.
      waiting -= 1;
      payer.menunggu = true;
      // Asks for the oldest month only and leaves the card alone, as the money hasn't been
      // confirmed.
      const asked = invoice(
        today,
        payerOf(payer, card.kelas),
        items.slice(0, 1),
        '07:05',
        next.int(101, 999),
      );
      // `waiting` has gone down already, so five invoices see 4, 3, 2, 1 and 0: those at 3 and 1
      // carry a note, and the one at 0 is `pending`.
      rows.qris_mandiri_invoices.push({
        ...asked,
        status: waiting === 0 ? 'pending' : 'waiting_verification',
        catatan_ortu: waiting % 2 ? 'Sudah saya transfer, mohon dicek. Terima kasih.' : null,
      });
    }
  }
  return rows;
}
