/*
 * Pins down the sums, filters and texts behind the finance analytics, without rendering anything.
 * Two builders, group and line, make a complete record that each test changes only where it
 * matters. Where a result depends on the current day, a fixed moment is passed in, so the tests
 * give the same answer on any date.
 */
import { expect, test } from 'vitest';
import type { CashBookLine } from '../cashbook/ledger';
import { analyse, type FlowGroup, healthBand } from '../shared/analytics';
import {
  categorySummary,
  dayGroups,
  isDayOpen,
  monthsOf,
  periodRows,
  totalsOf,
  visibleRows,
} from './explorer';
import { proofMessage } from './proof';

const group = (
  jenis_transaksi: 'MASUK' | 'KELUAR',
  nominal: number,
  change: Partial<FlowGroup> = {},
): FlowGroup => ({
  bulan: '2027-03',
  kategori: 'SPP',
  sumber_dana: 'Tunai',
  status_approval: 'CAIR',
  jumlah: 1,
  jenis_transaksi,
  nominal,
  ...change,
});

test('waiting expenses count, refused ones never', () => {
  const figures = analyse([
    group('MASUK', 2_000_000, { jumlah: 4 }),
    group('KELUAR', 1_000_000, { status_approval: 'PENDING' }),
    group('KELUAR', 234_000),
    group('KELUAR', 999_000, { status_approval: 'REJECTED' }),
  ]);
  expect(figures).toMatchObject({
    saldoAktif: 766_000,
    persentaseBurnRate: 62,
    jumlahMasuk: 4,
    jumlahKeluar: 2,
  });
  expect(figures.monthlyData[2]).toEqual({ month: 'Mar', masuk: 2_000_000, keluar: 1_234_000 });
});

// Cash stands at -500,000 and is shown as 0, yet the active balance still bears the shortage:
// 3,000,000 - 1,500,000. The two parts therefore need not add up to it.
test('cash that is overdrawn takes nothing from the bank', () => {
  const figures = analyse([
    group('MASUK', 1_000_000),
    group('KELUAR', 1_500_000),
    group('MASUK', 1_500_000, { sumber_dana: 'Dana BOS' }),
    group('MASUK', 500_000, { sumber_dana: 'Transfer QRIS' }),
  ]);
  expect(figures).toMatchObject({ saldoTunai: 0, saldoBank: 2_000_000, saldoAktif: 1_500_000 });
});

test('the ninth category is left out, its money is not', () => {
  const nine = Array.from({ length: 9 }, (_, index) => group('MASUK', index + 1, { kategori: `K${index}` }));
  const { kategoriMasukData, totalKasMasuk } = analyse(nine);
  // The values run from 1 to 9, and the smallest is the one dropped. The total of 45 still
  // includes it.
  expect(kategoriMasukData.map(({ value }) => value)).toEqual([9, 8, 7, 6, 5, 4, 3, 2]);
  expect(totalKasMasuk).toBe(45);
  // Spending without income gives a rate of 0 instead of a division by zero.
  expect(analyse([group('KELUAR', 5)]).persentaseBurnRate).toBe(0);
});

test('the bands of cash health end at 30, 60 and 85', () => {
  const tones = [0, 30, 31, 60, 61, 85, 86, 100].map(rate => healthBand(rate).tone);
  expect(tones).toEqual(['good', 'good', 'accent', 'accent', 'attention', 'attention', 'trouble', 'trouble']);
});

/**
 * The moment doubles as the id, so lines in one test need different times to stay distinct.
 */
const line = (waktu: string, change: Partial<CashBookLine> = {}): CashBookLine => ({
  id_trx: waktu,
  waktu,
  kategori: 'SPP',
  sub_kategori: '-',
  sumber_dana: 'Tunai',
  unit_kerja: null,
  jenis_transaksi: 'MASUK',
  masuk: 100,
  keluar: 0,
  nominal: 100,
  status_approval: 'CAIR',
  keterangan: 'Bulan: Juli',
  nama_pihak: 'Budi',
  petugas: 'Dewi',
  foto_nota: '-',
  nis: '1',
  nama_siswa: 'Budi',
  kelas: 'X-1',
  ...change,
});
const spending = { jenis_transaksi: 'KELUAR', masuk: 0, keluar: 40, nominal: 40, nama_siswa: null } as const;
const NOW = new Date('2027-01-03T02:00:00Z');

// The school's clock is seven hours ahead of UTC: 18:30 on the 2nd is already 01:30 on the 3rd,
// while 16:00 is 23:00 on the 2nd. The refused line raises that day's count to 2 but leaves keluar
// at 40.
test('days are those of the school’s clock, the newest first', () => {
  const days = dayGroups(
    [
      line('2027-01-02T18:30:00+00:00'),
      line('2027-01-02T16:00:00+00:00', spending),
      line('2027-01-02T15:00:00+00:00', { ...spending, status_approval: 'REJECTED' }),
    ],
    NOW,
  );
  expect(days.map(({ name, mark, masuk, keluar, count }) => [name, mark, masuk, keluar, count])).toEqual([
    ['Minggu, 3 Januari 2027', 'Hari Ini', 100, 0, 1],
    ['Sabtu, 2 Januari 2027', 'Kemarin', 0, 40, 2],
  ]);
});

test('periods, kinds, categories and searches narrow the list', () => {
  const lines = [
    line('2027-01-02T00:00:00Z'),
    line('2027-01-01T00:00:00Z', { ...spending, kategori: ' ATK ' }),
    line('2026-12-20T00:00:00Z', { kategori: '' }),
  ];
  // Seven days before 3 January lies in December 2026, which is left out because it belongs to
  // another year.
  expect(monthsOf('7_DAYS', 2027, NOW)).toEqual(['2027-01']);
  expect(monthsOf('ALL', 2027)).toHaveLength(12);
  expect(periodRows(lines, '7_DAYS', 'SEMUA', NOW)).toHaveLength(2);
  // Given a month, periodRows narrows by kind alone; the dates were already settled by which
  // months were fetched.
  expect(periodRows(lines, '01', 'KELUAR')).toEqual([lines[1]]);
  // Spaces around a name are trimmed and an empty one gets the common name. The two sums of 100
  // keep their original order because the sort is stable.
  expect(categorySummary(lines).map(({ name, total }) => [name, total])).toEqual([
    ['SPP', 100],
    ['Kas / Lainnya', 100],
    ['ATK', 40],
  ]);
  expect(visibleRows(lines, 'ATK', '')).toEqual([lines[1]]);
  expect(visibleRows(lines, null, 'BUDI')).toHaveLength(3);
  expect(totalsOf(lines)).toEqual({ masuk: 200, keluar: 40, count: 3 });
});

test('a search opens every day but those that were closed by hand', () => {
  const left = { a: false, b: true };
  expect(['a', 'b', 'c'].map(day => isDayOpen(left, day, day === 'c', ''))).toEqual([false, true, true]);
  // The unknown day "d" opens although it isn't first, while "a" stays shut because it was closed
  // by hand.
  expect(['a', 'b', 'd'].map(day => isDayOpen(left, day, false, 'x'))).toEqual([false, true, true]);
});

test('a message names the student, or else the other party', () => {
  const ofStudent = proofMessage(line('2027-01-02T00:00:00Z'), 'SMA A');
  // The description follows the NIS directly, so the party's name is left out when there is a
  // student.
  expect(ofStudent).toContain('👤 *Nama Siswa*    : *Budi* (Kelas X-1)\n🔢 *NIS*           : 1\n📝');
  const ofShop = proofMessage(line('2027-01-02T00:00:00Z', { ...spending, sub_kategori: 'ATK' }), 'SMA A');
  expect(ofShop).toContain('*Kategori*      : SPP (ATK)');
  expect(ofShop).toContain('💰 *Nominal*       : *Rp 40*\n👤 *Pihak Terkait* : Budi\n');
});
