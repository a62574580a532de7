/*
 * Checks what studentBills makes of price categories, yearly cards and a payer: the months and
 * other bills of the billed year, and the arrears of earlier ones. Small builders fill in defaults
 * that each case overrides, and priceList turns the categories into prices by class. Most cases
 * pass a fixed day, because the billed year, the prices used and what is already owed can all
 * change with it.
 */
import { expect, test } from 'vitest';
import type { BillCategory } from '../bills/billCategories';
import { BILL_MONTHS } from '../bills/billMonths';
import type { BillCard } from './billCard';
import { type Bill, isOwed, type Payer, priceList, restOf, studentBills, sumOfRests } from './bills';

/**
 * Compulsory and created in 2024 unless a case says otherwise, so that by default a bill existed
 * in the years tested here.
 */
const category = (nama_tagihan: string, nominal_default: number, more: Partial<BillCategory> = {}) =>
  ({
    nama_tagihan,
    nominal_default,
    sifat: 'Wajib',
    created_at: '2024-01-01T00:00:00Z',
    ...more,
  }) as BillCategory;
/**
 * `lunas` must be a list, since studentBills calls its methods; other columns left out count as
 * nothing paid or no price kept.
 */
const card = (tahun_ajaran: string, more: Partial<BillCard> = {}) =>
  ({ tahun_ajaran, lunas: [] as string[], ...more }) as BillCard;
/** Somebody who has always been at a school that has always asked for its fee. */
const payerOf = (kelas: string, more: Partial<Payer> = {}): Payer => ({
  kelas,
  status: 'Aktif',
  masa: ['0000-01/9999-12'],
  spp_sejak: '2020-07',
  ...more,
});
/**
 * The seventh month of 2627 has begun: July to January are due, February to June are still to
 * come.
 */
const january = new Date(2027, 0, 4);

// Without a fee, or with one of 0, the usual 150000 applies. In the last row the uniform is passed
// over and "SPP" wins over "SPP lama" because it comes first in the list.
test.each([
  [[], 150_000],
  [[category('Syahriyah Bulanan', 0)], 150_000],
  [[category('Seragam', 9), category('SPP', 350_000), category('SPP lama', 1)], 350_000],
])('the monthly rate', (categories, rate) => {
  expect(studentBills(priceList(categories), [], payerOf('X-1'), '2627').rate).toBe(rate);
});

test('this year: what is paid in part is owed in part, and later months can be paid too', () => {
  const categories = [
    category('SPP', 150_000),
    category('Seragam [Putri]', 500_000),
    category('Infaq', 1_000, { sifat: 'Sukarela' }),
  ];
  // The year is written in yet another form, and must still be found as the card of 2627.
  const current = card('20262027', {
    jul: 150_000,
    ags: 100_000,
    tagihan_lain: '{"Seragam [Putri]":200000}',
  });
  const { months, others, arrears } = studentBills(
    priceList(categories),
    [current],
    payerOf('X-1'),
    '2627',
    january,
  );
  expect(months.map(restOf).slice(0, 3)).toEqual([0, 50_000, 150_000]);
  expect(months.filter(({ notOwed }) => notOwed === 'later').map(({ key }) => key)).toEqual([
    'feb',
    'mar',
    'apr',
    'mei',
    'jun',
  ]);
  // 500000 less the 200000 paid. "Infaq" is missing because it is voluntary.
  expect(others.map(bill => [bill.key, restOf(bill)])).toEqual([['Seragam [Putri]', 300_000]]);
  expect(arrears).toEqual([]);
});

test('earlier years: at their own rate, and without bills that came later', () => {
  const full = { jul: 1, ags: 1, sep: 1, okt: 1, nov: 1, des: 1, jan: 1, feb: 1, mar: 1, apr: 1, mei: 1 };
  const paid = Object.fromEntries(Object.keys(full).map(month => [month, 120_000]));
  // "Studi Tur" is dated 07:00 on 1 July 2026 in the +07:00 zone, after the midnight that ends
  // 2526, so that year doesn't owe it.
  const categories = [
    category('SPP', 150_000),
    category('LKS', 50_000),
    category('Studi Tur', 900_000, { created_at: '2026-07-01T00:00:00Z' }),
  ];
  const { arrears } = studentBills(
    priceList(categories),
    [card('2025/2026', { ...paid, jun: 20_000, nominal: 120_000 })],
    payerOf('X-1'),
    '2627',
  );
  // June is judged by the card's own rate: 120000 less 20000 leaves 100000, not the 130000 that
  // today's fee would give.
  expect(arrears.map(bill => [bill.name, bill.year, restOf(bill)])).toEqual([
    ['SPP Bulan Juni [2025/2026]', '2526', 100_000],
    ['LKS [2025/2026]', '2526', 50_000],
  ]);
  expect(sumOfRests(arrears)).toBe(150_000);
});

// Only a card of the running year keeps a student in it during June. A card of the next year alone
// doesn't, and bills of that next year aren't owed yet.
test.each<[string, BillCard[], string, number]>([
  ['no card yet pays for the next one', [], '2728', 0],
  ['paid a uniform for the next one goes on with it', [card('2728')], '2728', 0],
  ['a card pays for this one', [card('2627')], '2627', 12],
])('in June a student with %s', (_, cards, year, begun) => {
  const prices = priceList([category('SPP', 100_000), category('Seragam', 400_000)]);
  const bills = studentBills(prices, cards, payerOf('X-1'), '2627', new Date(2027, 5, 20));
  expect(bills.arrears).toEqual([]);
  expect(new Set([...bills.months, ...bills.others].map(bill => bill.year))).toEqual(new Set([year]));
  expect(bills.months.filter(isOwed)).toHaveLength(begun);
  expect(bills.others.map(isOwed)).toEqual([year === '2627']);
});

const levels = (...names: string[]) => ({ target_kelas: JSON.stringify(names) });

// The card says XI-1 and the student is in XII-1 already. In May the class of today decides, in
// June the card does, and in July the card's year has become an arrear beside the new year's
// bills.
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
  // All twelve months are paid at the card's rate, so in July only the uniform is left over from
  // 2627.
  const paid = Object.fromEntries(BILL_MONTHS.map(({ key }) => [key, 100_000]));
  const spent = card('2627', { ...paid, kelas: 'XI-1', nominal: 100_000 });
  // Promoted already, though the school year isn't over.
  const { rate, others, arrears } = studentBills(
    priceList(categories),
    [spent],
    payerOf('XII-1'),
    activeYear,
    today,
  );
  expect([
    `SPP ${rate}`,
    ...others.map(bill => `${bill.key} ${restOf(bill)}`),
    ...arrears.map(bill => `${bill.key} ${restOf(bill)} [${bill.year}]`),
  ]).toEqual(expected);
});

const spp = [category('SPP', 100_000), category('Uang Ujian', 50_000)];
/**
 * Lists whatever has a rest, owed or not: months that haven't begun appear as well. The order is
 * arrears, months, other bills.
 */
const owedBy = (cards: BillCard[], payer: Partial<Payer>, categories = spp, today = new Date(2027, 7, 5)) => {
  const bills = studentBills(priceList(categories), cards, payerOf('XI-1', payer), '2728', today);
  const all = [...bills.arrears, ...bills.months, ...bills.others];
  return all.filter(bill => restOf(bill) > 0).map(bill => `${bill.key} ${bill.year} ${restOf(bill)}`);
};
/**
 * The exam fee is paid under another spelling, so only months can be left open in 2627.
 */
const unpaid = card('2627', { kelas: 'XII-1', tagihan_lain: '{"UANG UJIAN":50000}' });
const paidUntil = (count: number) =>
  card('2627', {
    ...unpaid,
    ...Object.fromEntries(BILL_MONTHS.slice(0, count).map(({ key }) => [key, 100_000])),
  });

// Whoever was away from December to April isn't asked for those months: with July to September
// paid, October, November, May and June remain. The graduate gets no bills for 2728, as his time
// ended before it.
test.each<[string, BillCard[], Partial<Payer>, string[]]>([
  ['a graduate', [paidUntil(11)], { status: 'Lulus', masa: ['0000-01/2027-06'] }, ['jun 2627 100000']],
  [
    'who left in November, came back in May and left again',
    [paidUntil(3)],
    { status: 'Mutasi Keluar', masa: ['2026-07/2026-11', '2027-05/2027-06'] },
    ['okt 2627 100000', 'nov 2627 100000', 'mei 2627 100000', 'jun 2627 100000'],
  ],
  [
    'who came in May',
    [paidUntil(0)],
    { masa: ['2027-05/9999-12'] },
    [
      ...['mei 2627 100000', 'jun 2627 100000'],
      ...BILL_MONTHS.map(({ key }) => `${key} 2728 100000`),
      'Uang Ujian 2728 50000',
    ],
  ],
])('%s owes nothing for the time elsewhere', (_, cards, payer, expected) => {
  expect(owedBy(cards, payer)).toEqual(expected);
});

test('what was paid for the time after leaving stays in sight', () => {
  const payer = payerOf('XI-1', { status: 'Pindah', masa: ['0000-01/2027-07'] });
  const { months } = studentBills(priceList(spp), [card('2728', { jul: 9, ags: 7 })], payer, '2728');
  // July was spent here and keeps its full price. August came after leaving, so its amount shrinks
  // to the 7 paid and leaves no rest; later months, unpaid, drop out.
  expect(months.map(({ key, amount, paid }) => [key, amount, paid])).toEqual([
    ['jul', 100_000, 9],
    ['ags', 7, 7],
  ]);
});

test('an earlier year keeps the prices of its card, whatever bills cost or are called today', () => {
  const kept = card('2627', {
    ...paidUntil(12),
    nominal: 100_000,
    tagihan_lain: '{"LKS":180000}',
    harga_lain: '{"LKS":180000,"Studi":70}',
  });
  // None of these prices may reach the old year. LKS stays settled at 180000, Seragam isn't among
  // the card's prices, and a fee of 0 today doesn't cancel the card's 100000. Only "Studi" with
  // its 70 is unpaid.
  const dearer = [category('SPP', 0), category('LKS', 200_000), category('Seragam', 9)];
  expect(owedBy([kept], { status: 'Lulus', masa: ['0000-01/2027-06'] }, dearer)).toEqual(['Studi 2627 70']);
});

test('months before the fee began here can be paid, this year and later, and are no debt', () => {
  const payer = payerOf('X-1', { spp_sejak: '2027-01' });
  const cards = [card('2627', { jul: 100_000 })];
  // Two lists of keys: what is owed, and what can still be paid for months before the fee began.
  const split = (bills: readonly Bill[]) => [
    bills.filter(isOwed).map(({ key }) => key),
    bills.filter(bill => bill.notOwed === 'before' && restOf(bill) > 0).map(({ key }) => key),
  ];
  const [now, later] = [january, new Date(2027, 6, 5)].map((today, index) =>
    studentBills(priceList(spp), cards, payer, index === 0 ? '2627' : '2728', today),
  );
  // July is absent because it is paid; a month without a rest isn't offered.
  const before = ['ags', 'sep', 'okt', 'nov', 'des'];
  // The uniform of a school that is set up in December is paid from its first day on.
  const ahead = studentBills(priceList(spp), cards, payer, '2627', new Date(2026, 11, 30));
  // On 30 December the fee's first month, January, is still ahead, so neither months nor other
  // bills are owed.
  expect([ahead.months, ahead.others].map(bills => split(bills)[0])).toEqual([[], []]);
  expect(split(now!.others)).toEqual([['Uang Ujian'], []]);
  expect(split(now!.months)).toEqual([['jan'], before]);
  expect(split(later!.arrears)).toEqual([['jan', 'feb', 'mar', 'apr', 'mei', 'jun', 'Uang Ujian'], before]);
});

// The first student pays ahead because the school's first month, 2027-07, opens the next year; the
// last because it is June and no card exists for 2627.
test.each<[string, Date, Partial<Payer>, string]>([
  [
    'of a school that begins in July pays for that year',
    new Date(2027, 4, 20),
    { spp_sejak: '2027-07' },
    '2728',
  ],
  ['of another school pays for the running year', new Date(2027, 4, 20), {}, '2627'],
  ['who has no card in June pays for the next year', new Date(2027, 5, 21), {}, '2728'],
])('a student %s', (_, today, payer, year) => {
  const bills = studentBills(priceList(spp), [], payerOf('X-1', payer), '2627', today);
  expect([bills.year, bills.others[0]!.year]).toEqual([year, year]);
});

test('what was paid in full stays paid when it becomes dearer', () => {
  const paid = { jul: 80_000, ags: 80_000, tagihan_lain: '{"Uang  Ujian":40000}' };
  // Marked as settled, July counts as 80000 instead of 100000 and the exam as 40000 instead of
  // 50000. August has the same 80000 but no mark, so it owes the difference of 20000.
  const year = card('2728', { ...paid, lunas: ['jul', 'UANG UJIAN'] });
  expect(owedBy([year], {}).slice(0, 2)).toEqual(['ags 2728 20000', 'sep 2728 100000']);
  expect(owedBy([year], {})).not.toContainEqual(expect.stringContaining('Ujian'));
});
