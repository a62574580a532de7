/*
 * Checks that praise appears once everything expected is recorded, and that otherwise the first
 * gap speaks.
 */
import { expect, it } from 'vitest';
import { coverageOf, ifRecorded, together } from './coverage';

/**
 * The gap tells what is missing: 2 of 3 leaves 1, "1 kelas lagi", while 4 of 3 leaves no gap.
 */
const classes = (recorded: number, expected: number) =>
  coverageOf({ recorded, expected, gap: missing => `${missing} kelas lagi` });

it.each([
  ['every class', classes(3, 3), 'Bagus!'],
  ['more than are expected', classes(4, 3), 'Bagus!'],
  ['all but one', classes(2, 3), '1 kelas lagi'],
  ['none', classes(0, 3), 'Belum ada catatan'],
  ['nothing, where nothing was expected', classes(0, 0), 'Belum ada catatan'],
  ['two things, one with a gap', together(classes(3, 3), classes(1, 3)), '2 kelas lagi'],
])('praises once everything is recorded: %s', (_, coverage, said) => {
  expect(ifRecorded(coverage, 'Bagus!')).toBe(said);
});
