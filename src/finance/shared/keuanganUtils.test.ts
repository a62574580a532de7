// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import {
  formatRupiah,
  getActiveKodeTahunAjaran,
  kodeTahunAjaranOfDate,
  normalizeKodeTahunAjaran,
} from './keuanganUtils';

// The active year is read from localStorage first, so a value left by one test would decide the
// next.
beforeEach(() => localStorage.clear());

// Eight digits are cut to four and four are kept. "2024/25" has six, so it stays as written.
test.each([
  [undefined, ''],
  [0, ''],
  ['2024/2025', '2425'],
  ['TA 2024-2025', '2425'],
  [' 2425 ', '2425'],
  [2425, '2425'],
  ['24/25', '2425'],
  ['2024/25', '2024/25'],
  ['Ganjil', 'Ganjil'],
])('the year %s folds to "%s"', (value, code) => {
  expect(normalizeKodeTahunAjaran(value)).toBe(code);
});

test('a finance year begins on 1 July, unless the device is set to another', () => {
  // Month 6 is July. The fixed clock decides what an unreadable day falls back to: "2627".
  vi.setSystemTime(new Date(2026, 6, 1));
  expect(kodeTahunAjaranOfDate(new Date(2025, 5, 30))).toBe('2425');
  // The second half is 2100, which is padded to "00".
  expect(kodeTahunAjaranOfDate(new Date(2099, 6, 1))).toBe('9900');
  // Past midnight in Jakarta, whatever the device's clock says.
  expect(kodeTahunAjaranOfDate('2025-06-30T17:20:00Z')).toBe('2526');
  expect(kodeTahunAjaranOfDate('no day')).toBe('2627');
  expect(getActiveKodeTahunAjaran({ config: { tahun_ajaran: '2022/2023' } })).toBe('2223');
  localStorage.setItem('TaviNelo_tahun_aktif', '2023/2024');
  // The year set on the device wins over the one in the record.
  expect(getActiveKodeTahunAjaran({ tahun_ajaran_aktif: '2024/2025' })).toBe('2324');
  vi.useRealTimers();
});

// Cents are rounded, not cut: 702,186.634 becomes 702.187.
test.each([
  [1_250_000, 'Rp 1.250.000'],
  ['150000', 'Rp 150.000'],
  [702_186.634, 'Rp 702.187'],
  [undefined, 'Rp 0'],
  ['abc', 'Rp 0'],
  [-50_000, '-Rp 50.000'],
])('%s is written %s', (value, text) => {
  expect(formatRupiah(value)).toBe(text);
});
