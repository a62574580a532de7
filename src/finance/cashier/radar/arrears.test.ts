/*
 * Runs the arrears scan, the class summary and the severity levels against one small set of bill
 * categories. Each case passes its own date in place of the default of today, so the totals don't
 * shift with the calendar. Most amounts go through owedBy, which scans a single student and boils
 * the result down to a total and the lines that parents read.
 */
import { expect, test } from 'vitest';
import type { BillCategory } from '../../bills/billCategories';
import type { BillCard } from '../billCard';
import { arrearsByClass, type Student, scanTunggakan, severityOf } from './arrears';

const student = (nis: string, kelas: string): Student => ({
  nis,
  nama: `Siswa ${nis}`,
  kelas,
  status: 'Aktif',
  masa: ['0000-01/9999-12'],
  spp_sejak: '2020-07',
  wa_ortu: null,
  no_telp: null,
  no_hp: null,
});
const category = (nama_tagihan: string, nominal_default: number, levels: string[], more = {}) =>
  ({
    nama_tagihan,
    nominal_default,
    target_kelas: JSON.stringify(levels),
    sifat: 'Wajib',
    created_at: '2024-01-01T00:00:00Z',
    ...more,
  }) as BillCategory;

/**
 * The two SPP fees differ by level, LKS and Studi Tur concern all levels, and Seragam only X.
 * Infaq is voluntary and must stay out of every expected total.
 */
const categories = [
  category('SPP XII', 200_000, ['XII']),
  category('SPP', 150_000, ['X']),
  category('LKS', 50_000, ['SEMUA']),
  category('Seragam', 90_000, ['X']),
  category('Studi Tur', 70_000, ['SEMUA'], { created_at: '2026-08-01T00:00:00Z' }),
  category('Infaq', 9_000, ['SEMUA'], { sifat: 'Sukarela' }),
];
/**
 * Covers the three compulsory bills in full, so that SPP alone is left to count. SERAGAM is in
 * capitals while the category is Seragam: the totals below hold only if the two are matched
 * regardless of case.
 */
const nothing = '{"LKS":50000,"SERAGAM":90000,"Studi Tur":70000}';

function owedBy(kelas: string, cards: Partial<BillCard>[], today: Date) {
  const school = {
    students: [student('1', kelas)],
    cards: cards.map(card => ({ nis: '1', lunas: [] as string[], ...card }) as BillCard),
    categories,
  };
  // One student makes one class, so the first summary is the whole result. Its siswa is empty when
  // nothing is owed, hence the fallback to no lines. Non-breaking spaces become plain ones so that
  // the expected texts can be typed normally.
  const [summary] = arrearsByClass(scanTunggakan(school, '2627', today), 'semua');
  return [
    summary!.total,
    summary!.siswa[0]?.rincianTunggakan.map(text => text.replaceAll('\u00a0', ' ')) ?? [],
  ];
}

// Months in new Date count from 0, so 6 is July. By January seven months are due: 7 × 150,000 =
// 1,050,000. 17:20 UTC on 31 August is 00:20 on 1 September in Jakarta, which makes three months,
// 450,000.
test.each<[string, string, Partial<BillCard>[], Date, number]>([
  [
    'July alone in July',
    'X-1',
    [{ tahun_ajaran: '2627', tagihan_lain: nothing }],
    new Date(2026, 6, 9),
    150_000,
  ],
  [
    'seven months in January',
    'X-1',
    [{ tahun_ajaran: '2627', tagihan_lain: nothing }],
    new Date(2027, 0, 9),
    1_050_000,
  ],
  [
    'September as soon as it has begun in Jakarta',
    'X-1',
    [{ tahun_ajaran: '2627', tagihan_lain: nothing }],
    new Date('2026-08-31T17:20:00Z'),
    450_000,
  ],
  [
    'the fee of the own level',
    'XII-1',
    [{ tahun_ajaran: '2627', tagihan_lain: nothing }],
    new Date(2026, 6, 9),
    200_000,
  ],
  [
    'what the counter asks where the level has no fee',
    'XI-1',
    [{ tahun_ajaran: '2627', tagihan_lain: nothing }],
    new Date(2026, 6, 9),
    150_000,
  ],
  ['everything without a card', 'X-1', [], new Date(2026, 6, 9), 150_000 + 50_000 + 90_000 + 70_000],
])('owes %s', (_, kelas, cards, today, total) => {
  expect(owedBy(kelas, cards, today)[0]).toBe(total);
});

test('an earlier year is owed at its own rate, without bills of one level and those that came later', () => {
  // Eleven months are paid and jun is left out, so 100,000 of SPP remains at that card's own
  // nominal, not at today's 150,000. LKS adds 50,000; Seragam and Studi Tur must not appear for
  // 2025/2026.
  const paid = Object.fromEntries(
    ['jul', 'ags', 'sep', 'okt', 'nov', 'des', 'jan', 'feb', 'mar', 'apr', 'mei'].map(key => [key, 100_000]),
  );
  const cards = [
    { tahun_ajaran: '2526', nominal: 100_000, ...paid },
    { tahun_ajaran: '2627', jul: 150_000, tagihan_lain: nothing },
  ];
  expect(owedBy('X-1', cards, new Date(2026, 6, 9))).toEqual([
    150_000,
    ['SPP Juni 2025/2026: Rp 100.000', 'LKS 2025/2026: Rp 50.000'],
  ]);
});

test('classes by name, debtors by name, and only the kind of bill that is asked for', () => {
  const students = [student('2', 'X-10'), student('1', 'X-2'), student('3', 'X-2')];
  // Student 3 has paid July but no other bill, and the other two have no card. X-2 therefore has
  // one SPP debtor of two students, but two debtors for the other bills.
  const cards = [
    { nis: '3', tahun_ajaran: '2627', jul: 150_000, tagihan_lain: '{}', lunas: [] as string[] } as BillCard,
  ];
  const scanned = scanTunggakan({ students, cards, categories }, '2627', new Date(2026, 6, 9));
  const of = (filter: 'spp' | 'lainnya') =>
    arrearsByClass(scanned, filter).map(({ kelas, count, totalSiswa }) => [kelas, count, totalSiswa]);
  // X-2 comes before X-10, which a plain comparison of the strings would turn round.
  expect(of('spp')).toEqual([
    ['X-2', 1, 2],
    ['X-10', 1, 1],
  ]);
  expect(of('lainnya')).toEqual([
    ['X-2', 2, 2],
    ['X-10', 1, 1],
  ]);
});

// The limits themselves belong to the milder level: exactly 2,000,000 is still a warning, and
// exactly 500,000 still normal.
test.each([
  [2_000_001, 5, 'critical'],
  [2_000_000, 5, 'warning'],
  [500_000, 5, 'normal'],
  [0, 0, 'clear'],
])('a class that owes %d is %s', (total, count, severity) => {
  expect(severityOf({ total, count })).toBe(severity);
});
