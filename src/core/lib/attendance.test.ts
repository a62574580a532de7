/*
 * Checks how stored words become statuses and how the lessons of a day fold into one.
 */
import { expect, it } from 'vitest';
import { foldAttendanceDay, readAttendance } from './attendance';

// "constructor" must give null: the words are looked up among the table's own keys, not the
// inherited ones.
it.each([
  ['Hadir', 'Hadir'],
  [' ALPA ', 'Alpha'],
  ['t', 'Terlambat'],
  ['constructor', null],
  ['', null],
  [null, null],
])('reads the stored status %j', (stored, status) => {
  expect(readAttendance(stored)).toBe(status);
});

// A day without a readable mark is Alpha.
it.each([
  [['Hadir', 'Terlambat'], 'Terlambat'],
  [['Alpha', 'Hadir'], 'Hadir'],
  [['Sakit', 'Sakit'], 'Sakit'],
  [['Alpha', 'Izin', 'Sakit'], 'Sakit'],
  [['Alpha', 'Terlambat'], 'Terlambat'],
  [['Izin', null], 'Izin'],
  [[null], 'Alpha'],
] as const)('makes %j a day of %s', (lessons, day) => {
  expect(foldAttendanceDay(lessons)).toBe(day);
});
