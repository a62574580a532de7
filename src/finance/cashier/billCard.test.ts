/*
 * Checks which columns healKartuTagihan raises on a card, given the payments that came in. Each
 * row holds a title, the card, the lines and the expected columns, with null where nothing is to
 * be raised.
 */
import { expect, test } from 'vitest';
import { type BillCard, healKartuTagihan, type PaymentTransaction } from './billCard';

const card = (paid: Partial<BillCard>) => ({ tahun_ajaran: '2627', ...paid }) as BillCard;
const line = (
  rincian: Record<string, number>,
  more: Partial<PaymentTransaction> = {},
): PaymentTransaction => ({ kategori: 'SPP', rincian, tahun_ajaran: '2627', ...more });

// With guessed shares, 200 came in and 200 is held, so nothing is missing and August stays at 50
// although its line says 100. The two spellings of the uniform add up to 500 under the first one;
// the expected JSON has it last because withBill puts a replaced bill at the end.
test.each<[string, Partial<BillCard>, PaymentTransaction[], Partial<BillCard> | null]>([
  ['an empty card', {}, [line({ jul: 150_000, ags: 50_000 })], { jul: 150_000, ags: 50_000 }],
  ['one that tells all', { jul: 150_000, ags: 50_000 }, [line({ jul: 150_000, ags: 50_000 })], null],
  ['one of two payments missing', { jul: 50 }, [line({ jul: 50 }), line({ jul: 100 })], { jul: 150 }],
  ['a month that holds more', { jul: 200_000 }, [line({ jul: 100_000 })], null],
  ['shares that were guessed', { jul: 150, ags: 50 }, [line({ jul: 100, ags: 100 })], null],
  ['the same year written out', { tahun_ajaran: '2026/2027' }, [line({ mei: 150_000 })], { mei: 150_000 }],
  ['the fee of an earlier year', {}, [line({ mei: 150_000 }, { kategori: 'SPP (TA 2526)' })], null],
  [
    'a later payment for this year',
    {},
    [line({ mei: 150_000 }, { kategori: 'SPP (TA 2627)', tahun_ajaran: '2728' })],
    { mei: 150_000 },
  ],
  [
    'a line without a year',
    {},
    [line({ mei: 150_000 }, { tahun_ajaran: '', waktu: '2027-05-03T02:00:00Z' })],
    { mei: 150_000 },
  ],
  [
    'another bill, which has one name however it is written',
    { tagihan_lain: '{"LKS":10,"SERAGAM":100}' },
    [line({ SERAGAM: 100 }, { kategori: 'SERAGAM' }), line({ Seragam: 400 }, { kategori: 'Seragam' })],
    { tagihan_lain: '{"LKS":10,"SERAGAM":500}' },
  ],
])('healing %s', (_, paid, lines, raised) => {
  expect(healKartuTagihan(card(paid), lines)).toEqual(raised);
});
