/*
 * Pins down how a cart becomes a posting, what its sums are called in words, and what keeps it
 * from being posted. Small builders make cart lines, and `post` runs them through `buildPosting`
 * with one fixed student, set of cards and entry, then trims the result to short tuples. The sums
 * and refusals are tested on the lines directly, without `post`.
 */
import { expect, test } from 'vitest';
import type { BillCard } from './billCard';
import { buildPosting, type CartLine, type PaymentMode, refusalOf, spokenSums, sumsOf } from './posting';

const month = (key: string, nominal: number, year = '2627'): CartLine => ({
  id: `${year} ${key}`,
  name: key,
  nominal,
  max: nominal,
  bill: { kind: 'spp', key, year },
});
const bill = (key: string, nominal: number, year = '2627'): CartLine => ({
  id: `${year} ${key}`,
  name: key,
  nominal,
  max: nominal,
  bill: { kind: 'other', key, year },
});
const savings = (way: 'SETOR' | 'TARIK', nominal: number): CartLine => ({
  id: way,
  name: way,
  nominal,
  max: nominal,
  savings: way,
});

/**
 * One card stores its other bills as JSON text and the other writes its year in the long form, so
 * both spellings go through the reading that `buildPosting` does before it adds anything.
 */
const cards = [
  { tahun_ajaran: '2627', ags: 100_000, tagihan_lain: '{"LKS":10000}' },
  { tahun_ajaran: '2025/2026' },
] as BillCard[];

function post(lines: CartLine[], mode: PaymentMode = 'Tunai') {
  const posting = buildPosting({
    lines,
    mode,
    siswa: { nis: '1', nama: 'Budi', kelas: 'X-1' },
    idSekolah: 'S',
    namaPetugas: 'Dewi',
    activeYear: '2627',
    cards,
    entry: { id: '0000002a-0000-4000-8000-000000000000', at: new Date('2027-01-04T01:00:00.123Z') },
  });
  return {
    income: posting.transaksiList.map(row => {
      const { kategori, nominal_masuk, bulan_keterangan } = row as Record<string, unknown>;
      // The month note joins the tuple only where the row has one, so fee rows have three parts
      // and other bills two.
      return [kategori, nominal_masuk, ...(bulan_keterangan ? [bulan_keterangan] : [])];
    }),
    cards: posting.tagihanUpdates,
    savings: posting.tabunganList!.map(row => {
      const { jenis, nominal, keterangan } = row as Record<string, string>;
      // The suffix is the entry's time in milliseconds, then its id's first eight hex digits
      // modulo 1000: 0000002a is 42. Any other reference would stay in the text and fail the
      // comparison.
      return [jenis, nominal, keterangan!.replace(/ \(Ref: TRX-1799024400123-42\)$/, '')];
    }),
  };
}

// Cards rise from what they already hold: `ags` from 100,000 by 50,000 to 150,000, `LKS` from
// 10,000 by 5,000 to 15,000. The two months of 2627 share one income row of 200,000, while 2526
// gets its own row and card.
test('bills first, then the fees of each year, months in the order of the cart', () => {
  expect(
    post([month('ags', 50_000), month('jul', 150_000), bill('LKS', 5_000), month('jul', 120_000, '2526')]),
  ).toEqual({
    income: [
      ['LKS', 5_000],
      ['SPP (TA 2526)', 120_000, 'Bulan: Juli'],
      ['SPP', 200_000, 'Bulan: Agustus, Juli'],
    ],
    cards: [
      { nis: '1', tahun_ajaran: '2526', jul: 120_000 },
      { nis: '1', tahun_ajaran: '2627', ags: 150_000, jul: 150_000, tagihan_lain: { LKS: 15_000 } },
    ],
    savings: [],
  });
});

// A deposit counts as paid, so only TARIK lines reach the second half of the sentence.
test.each([
  [
    [month('jul', 150_000), savings('TARIK', 20_000)],
    'Pembayaran senilai Rp 150.000 dan penarikan tabungan senilai Rp 20.000',
  ],
  [[savings('SETOR', 50_000)], 'Pembayaran senilai Rp 50.000'],
  [[savings('TARIK', 20_000)], 'Penarikan tabungan senilai Rp 20.000'],
])('what is paid and what is handed out stay apart', (lines, words) => {
  expect(spokenSums(sumsOf(lines))).toBe(words);
});

test('a bill is what its tile says, whatever its name looks like', () => {
  const {
    income,
    cards: changed,
    savings: moved,
  } = post([bill('Seragam [Putri]', 7), bill('Setor Tabungan', 5, '2526')]);
  expect(income).toEqual([
    ['Seragam [Putri]', 7],
    ['Setor Tabungan (TA 2526)', 5],
  ]);
  // `LKS` isn't in this cart but must survive, because the update carries the whole map of other
  // bills.
  expect(changed).toMatchObject([
    { tahun_ajaran: '2526' },
    { tagihan_lain: { LKS: 10_000, 'Seragam [Putri]': 7 } },
  ]);
  expect(moved).toEqual([]);
});

// The zero withdrawal is dropped before any list is built.
test('savings lines are no income; bills paid from savings are withdrawn', () => {
  expect(post([savings('SETOR', 50_000), savings('TARIK', 0)])).toEqual({
    income: [],
    cards: [],
    savings: [['SETOR', 50_000, 'Setor Tunai']],
  });
  // The withdrawal covers the bill's 150,000 alone; the deposit in the same cart doesn't add to
  // it.
  expect(post([month('jul', 150_000), savings('SETOR', 50_000)], 'Tabungan').savings).toEqual([
    ['SETOR', 50_000, 'Setor Tunai'],
    ['TARIK', 150_000, 'Pembayaran Tagihan'],
  ]);
});

// An empty cart also sums to zero, so its own message has to be checked first. The last two carts
// are the same: 150,000 exceeds the balance of 100,000, which matters only when savings pay.
test.each<[CartLine[], PaymentMode, string | null]>([
  [[], 'Tunai', 'Pilih minimal satu tagihan untuk dibayar!'],
  [[savings('SETOR', 0)], 'Tunai', 'Total nominal harus lebih dari 0!'],
  [[month('jul', 150_000)], 'Tabungan', 'Saldo tabungan tidak cukup!'],
  [[month('jul', 150_000)], 'Tunai', null],
])('what stops a cart', (lines, mode, refusal) => {
  expect(refusalOf(lines, mode, 100_000)).toBe(refusal);
});
