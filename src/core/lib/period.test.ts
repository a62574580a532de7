// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { dateVariants, dayKey, formatMoment, todayWib } from './dates';
import { getActiveSemester, getActiveTahunAjaran, periodOfDay, periodOfMonth } from './period';

// Only Date is faked; timers go on running as usual.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }));
// A year left in storage would win over the calendar in the next test.
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

// The two days lie on either side of the change in July: month 7 starts "Ganjil" of 2025/2026,
// month 6 still ends "Genap" of 2024/2025.
it.each([
  ['2025-07-15T12:00:00', '2025/2026', 'Ganjil'],
  ['2025-06-30T12:00:00', '2024/2025', 'Genap'],
])('derives the period of %s from the calendar', (now, year, semester) => {
  vi.setSystemTime(new Date(now));
  expect([getActiveTahunAjaran(), getActiveSemester()]).toEqual([year, semester]);
});

it.each([
  ['2026-06', '2025/2026', 'Genap'],
  ['2026-07-01', '2026/2027', 'Ganjil'],
  ['2026-12-31', '2026/2027', 'Ganjil'],
  ['2027-01', '2026/2027', 'Genap'],
])('%s lies in %s %s, whatever runs now', (month, tahun_ajaran, semester) => {
  // A session with another period, to show that periodOfMonth goes by its argument alone.
  localStorage.setItem('TaviNeloUser', JSON.stringify({ tahun_ajaran: '2021/2022', semester: 'Genap' }));
  expect(periodOfMonth(month)).toEqual({ tahun_ajaran, semester });
});

it.each([
  ['2026-05-30', '2025/2026', 'Genap', 'before all records: by the calendar'],
  ['2026-12-18', '2026/2027', 'Ganjil', 'the last day of the old semester'],
  ['2026-12-19', '2026/2027', 'Genap', 'the day of the change, early in the morning in Jakarta'],
  ['2027-07-02', '2026/2027', 'Genap', 'the school has not moved on yet'],
])('%s belongs to %s %s: %s', (day, tahun_ajaran, semester) => {
  // The times are in UTC, while days are compared as in Jakarta, seven hours ahead: 23:30 on 18
  // December is 06:30 on the 19th there, so the 18th still belongs to "Ganjil". The entry with
  // null has never begun and is passed over, which is why 2 July 2027 stays in "Genap".
  const record = [
    { tahun_ajaran: '2027/2028', semester: 'Ganjil', aktif_sejak: null },
    { tahun_ajaran: '2026/2027', semester: 'Genap', aktif_sejak: '2026-12-18T23:30:00+00:00' },
    { tahun_ajaran: '2026/2027', semester: 'Ganjil', aktif_sejak: '2026-06-30T17:00:00+00:00' },
  ];
  expect(periodOfDay(day, record)).toEqual({ tahun_ajaran, semester });
});

it('takes the record before the device, the device before the session', () => {
  localStorage.setItem('TaviNeloUser', JSON.stringify({ tahun_ajaran: '2021/2022', semester: 'Genap' }));
  expect(getActiveTahunAjaran()).toBe('2021/2022');
  // The short form is spread out to both years: "2425" is read as 20 + 24 and 20 + 25.
  localStorage.setItem('TaviNelo_tahun_aktif', '2425');
  expect(getActiveTahunAjaran()).toBe('2024/2025');
  expect(getActiveTahunAjaran({ tahun_ajaran: ' 2023/2024 ' })).toBe('2023/2024');
  // The word must match exactly; "ganjil" in lower case is ignored, and the session's "Genap"
  // decides.
  expect(getActiveSemester({ semester: 'ganjil' })).toBe('Genap');
});

it('knows the day in Jakarta', () => {
  // 18:30 UTC on New Year's Eve is already 01:30 on 1 January in Jakarta.
  expect(todayWib(new Date('2026-12-31T18:30:00Z'))).toBe('2027-01-01');
});

it('reads every stored form of a day and writes them all', () => {
  for (const form of dateVariants('2026-08-05')) expect(dayKey(form)).toBe('2026-08-05');
  expect(dateVariants('2026-08-05')).toEqual(['2026-08-05', '05/08/2026', '5/8/2026']);
  expect(dayKey('kemarin')).toBeNull();
  // The right shape is not enough: a thirteenth month gives null as well.
  expect(dayKey('2026-13-01')).toBeNull();
});

it('writes moments as people do', () => {
  // Months count from 0 in this constructor, so 7 is August.
  expect(formatMoment(new Date(2026, 7, 5, 7, 5))).toBe('5 Agu 2026, 07.05');
});
