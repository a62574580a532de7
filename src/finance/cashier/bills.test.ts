import { expect, test } from 'vitest';
import type { BillCategory } from '../bills/billCategories';
import { BILL_MONTHS } from '../bills/billMonths';
import type { BillCard } from './billCard';
import { priceList, restOf, studentBills, sumOfRests } from './bills';

const category = (nama_tagihan: string, nominal_default: number, more: Partial<BillCategory> = {}) =>
  ({
    nama_tagihan,
    nominal_default,
    sifat: 'Wajib',
    created_at: '2024-01-01T00:00:00Z',
    ...more,
  }) as BillCategory;
const card = (tahun_ajaran: string, more: Partial<BillCard> = {}) => ({ tahun_ajaran, ...more }) as BillCard;
const january = new Date(2027, 0, 4);

test.each([
  [[], 150_000],
  [[category('Syahriyah Bulanan', 0)], 150_000],
  [[category('Seragam', 9), category('SPP', 350_000), category('SPP lama', 1)], 350_000],
])('the monthly rate', (categories, rate) => {
  expect(studentBills(priceList(categories), [], 'X-1', '2627').rate).toBe(rate);
});

test('this year: what is paid in part is owed in part, and later months can be paid too', () => {
  const categories = [
    category('SPP', 150_000),
    category('Seragam [Putri]', 500_000),
    category('Infaq', 1_000, { sifat: 'Sukarela' }),
  ];
  const current = card('20262027', {
    jul: 150_000,
    ags: 100_000,
    tagihan_lain: '{"Seragam [Putri]":200000}',
  });
  const { months, others, arrears } = studentBills(priceList(categories), [current], 'X-1', '2627', january);
  expect(months.map(restOf).slice(0, 3)).toEqual([0, 50_000, 150_000]);
  expect(months.filter(({ isLater }) => isLater).map(({ key }) => key)).toEqual([
    'feb',
    'mar',
    'apr',
    'mei',
    'jun',
  ]);
  expect(others.map(bill => [bill.key, restOf(bill)])).toEqual([['Seragam [Putri]', 300_000]]);
  expect(arrears).toEqual([]);
});

test('earlier years: at their own rate, and without bills that came later', () => {
  const full = { jul: 1, ags: 1, sep: 1, okt: 1, nov: 1, des: 1, jan: 1, feb: 1, mar: 1, apr: 1, mei: 1 };
  const paid = Object.fromEntries(Object.keys(full).map(month => [month, 120_000]));
  const categories = [
    category('SPP', 150_000),
    category('LKS', 50_000),
    category('Studi Tur', 900_000, { created_at: '2026-07-01T00:00:00Z' }),
  ];
  const { arrears } = studentBills(
    priceList(categories),
    [card('2025/2026', { ...paid, jun: 20_000, nominal: 120_000 })],
    'X-1',
    '2627',
  );
  expect(arrears.map(bill => [bill.name, bill.year, restOf(bill)])).toEqual([
    ['SPP Bulan Juni [2025/2026]', '2526', 100_000],
    ['LKS [2025/2026]', '2526', 50_000],
  ]);
  expect(sumOfRests(arrears)).toBe(150_000);
});

test.each<[string, BillCard[], string, number]>([
  ['no card yet pays for the next one', [], '2728', 0],
  ['paid a uniform for the next one goes on with it', [card('2728')], '2728', 0],
  ['a card pays for this one', [card('2627')], '2627', 12],
])('in June a student with %s', (_, cards, year, begun) => {
  const prices = priceList([category('SPP', 100_000), category('Seragam', 400_000)]);
  const bills = studentBills(prices, cards, 'X-1', '2627', new Date(2027, 5, 20));
  expect(bills.arrears).toEqual([]);
  expect(new Set([...bills.months, ...bills.others].map(bill => bill.year))).toEqual(new Set([year]));
  expect(bills.months.filter(({ isLater }) => !isLater)).toHaveLength(begun);
  expect(bills.others.map(({ isLater }) => isLater)).toEqual([year !== '2627']);
});

const levels = (...names: string[]) => ({ target_kelas: JSON.stringify(names) });

test.each<[string, Date, string, string[]]>([
  ['in May still follows class and fee', new Date(2027, 4, 31), '2627', ['SPP 200000', 'Wisuda 900000']],
  ['in June is priced by its card', new Date(2027, 5, 30), '2627', ['SPP 100000', 'Seragam 400000']],
  [
    'stays so when it is over',
    new Date(2027, 6, 2),
    '2728',
    ['SPP 200000', 'Wisuda 900000', 'Seragam 400000 [2627]'],
  ],
])('a year %s', (_, today, activeYear, expected) => {
  const categories = [
    category('SPP', 100_000, levels('XI')),
    category('SPP Akhir', 200_000, levels('XII')),
    category('Seragam', 400_000, levels('XI')),
    category('Wisuda', 900_000, levels('XII')),
  ];
  const paid = Object.fromEntries(BILL_MONTHS.map(({ key }) => [key, 100_000]));
  const spent = card('2627', { ...paid, kelas: 'XI-1', nominal: 100_000 });
  // Promoted already, though the school year isn't over.
  const { rate, others, arrears } = studentBills(priceList(categories), [spent], 'XII-1', activeYear, today);
  expect([
    `SPP ${rate}`,
    ...others.map(bill => `${bill.key} ${restOf(bill)}`),
    ...arrears.map(bill => `${bill.key} ${restOf(bill)} [${bill.year}]`),
  ]).toEqual(expected);
});
