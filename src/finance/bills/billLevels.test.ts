/*
 * Runs stored class lists through readTargetKelas and reaches, the pair that decides whether a
 * bill is owed in class VIIIB.
 */
import { expect, test, vi } from 'vitest';
import { settingNames } from '@/core/lib/classNames';
import { reaches, readTargetKelas } from './billLevels';

test.each([
  ['["VII"]', false],
  ['["VIII","IX"]', true],
  ['["SEMUA"]', true],
  ['[]', true],
  [null, true],
  // Lists from before a school changed its spelling, and of single classes.
  ['["8"]', true],
  ['["VIIIB"]', true],
  ['["VIIIA"]', false],
])('a bill for %s is owed in VIIIB: %s', (target_kelas, applies) => {
  expect(reaches(readTargetKelas(target_kelas), settingNames('VIIIB'))).toBe(applies);
});

test('a bill whose classes cannot be read is owed by all, and the console tells it', () => {
  // Silences the console and counts its calls: VII without quotes is no JSON, so the parse fails
  // and the list falls back to everyone.
  const told = vi.spyOn(console, 'error').mockReturnValue();
  expect(reaches(readTargetKelas('VII'), settingNames('VIIIB'))).toBe(true);
  expect(told).toHaveBeenCalledOnce();
});
