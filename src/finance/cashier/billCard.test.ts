import { expect, test } from 'vitest';
import type { BillCategory } from '../bills/billCategories';
import { type BillCard, healKartuTagihan, type PaymentTransaction } from './billCard';

const card = (paid: Partial<BillCard>) => ({ tahun_ajaran: '2627', ...paid }) as BillCard;
const fee = (
  nominal_masuk: number,
  months: string,
  more: Partial<PaymentTransaction> = {},
): PaymentTransaction => ({
  kategori: 'SPP',
  nominal_masuk,
  bulan_keterangan: `Bulan: ${months}`,
  tahun_ajaran: '2627',
  ...more,
});
const seragam = { nama_tagihan: 'Seragam' } as BillCategory;

test.each<[string, Partial<BillCard>, PaymentTransaction[], Partial<BillCard> | null]>([
  ['an empty card', {}, [fee(300_000, 'Juli, Agustus')], { jul: 150_000, ags: 150_000 }],
  [
    'a part of a month beside a full one',
    { jul: 150_000, ags: 50_000 },
    [fee(200_000, 'Juli, Agustus')],
    null,
  ],
  [
    'one of two payments missing',
    { jul: 50_000 },
    [fee(50_000, 'Juli'), fee(100_000, 'Juli')],
    { jul: 150_000 },
  ],
  ['a month that holds more', { jul: 200_000 }, [fee(100_000, 'Juli')], null],
  ['a piece that names no month', {}, [fee(300_000, 'Juli, Agustus, dst')], { jul: 100_000, ags: 100_000 }],
  [
    'no rupiah invented by thirds',
    {},
    [fee(100_000, 'Juli, Agustus, September')],
    { jul: 33_334, ags: 33_334, sep: 33_332 },
  ],
  ['the same year written out', { tahun_ajaran: '2026/2027' }, [fee(150_000, 'Mei')], { mei: 150_000 }],
  ['the fee of an earlier year', {}, [fee(150_000, 'Mei', { kategori: 'SPP (TA 2526)' })], null],
  [
    'a later payment for this year',
    {},
    [fee(150_000, 'Mei', { kategori: 'SPP (TA 2627)', tahun_ajaran: '2728' })],
    { mei: 150_000 },
  ],
  [
    'a line without a year',
    {},
    [fee(150_000, 'Mei', { tahun_ajaran: '', waktu: '2027-05-03T02:00:00Z' })],
    { mei: 150_000 },
  ],
  [
    'another bill',
    { tagihan_lain: '{"LKS":10}' },
    [{ kategori: 'SERAGAM', nominal_masuk: 500, bulan_keterangan: null, tahun_ajaran: '2627' }],
    { tagihan_lain: '{"LKS":10,"Seragam":500}' },
  ],
])('healing %s', (_, paid, lines, raised) => {
  expect(healKartuTagihan(card(paid), lines, [seragam])).toEqual(raised);
});
