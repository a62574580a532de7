/*
 * Checks the clock times computed for a period, and how stored settings are combined with the
 * built-in ones.
 */
import { expect, test } from 'vitest';
import { computePeriodTime, DEFAULT_JADWAL_SETTINGS, readPeriodSettings, slotTimes } from './periods';

const standard = DEFAULT_JADWAL_SETTINGS;
/**
 * Replaces single fields of the default profile in a copy, so the shared standard stays unchanged
 * between cases.
 */
const withDay = (change: object) => ({ ...standard, default: { ...standard.default, ...change } });

// From 07:15, three periods of 45 minutes put the fourth at 09:30; the fifth begins 30 minutes
// after that one ends. A first period cut to 30 minutes pulls the second forward to 07:45, and
// times past midnight wrap round.
test.each([
  ['Senin', 1, standard, '07:15 - 08:00'],
  ['Senin', 4, standard, '09:30 - 10:15'],
  ['Senin', 5, standard, '10:45 - 11:30'],
  ['Kamis', 9, standard, '14:00 - 14:45'],
  ['Jumat', 4, standard, '09:15 - 09:50'],
  ['Sabtu', 5, standard, '10:45 - 11:30'],
  ['Minggu', 10, standard, '14:45 - 15:30'],
  ['Senin', 1, withDay({ durasiKhusus: { 1: 30 } }), '07:15 - 07:45'],
  ['Senin', 2, withDay({ durasiKhusus: { 1: 30 } }), '07:45 - 08:30'],
  ['Senin', 1, withDay({ jamMulai: '23:30' }), '23:30 - 00:15'],
  ['Senin', 1, withDay({ jamMulai: '' }), ''],
])('%s, period %i', (hari, jamKe, settings, time) => {
  expect(computePeriodTime(jamKe, hari, settings)).toBe(time);
});

test('a slot of a day without times has none', () => {
  expect(slotTimes(3, 'Senin', withDay({ jamMulai: '' }))).toEqual({ jam_mulai: null, jam_selesai: null });
});

test('stored settings replace whole profiles and leave the others as they are built in', () => {
  const read = readPeriodSettings({
    hariAktif: ['Senin'],
    default: { maxJam: 2, jamMulai: '08:00', durasiJam: 40 },
  });
  expect(read.sabtu).toEqual(standard.sabtu);
  expect(read.hariAktif).toEqual(['Senin']);
  expect(computePeriodTime(2, 'Senin', read)).toBe('08:40 - 09:20');
});

test('settings of the oldest form hold for the days from Monday to Thursday', () => {
  // Here `jamMulai` stands at the top level, without a profile; the length that it lacks comes out
  // as 45 minutes.
  const read = readPeriodSettings({ jamMulai: '06:45' });
  expect(computePeriodTime(1, 'Senin', read)).toBe('06:45 - 07:30');
  expect(read.jumat).toEqual(standard.jumat);
});
