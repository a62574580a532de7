import { expect, test } from 'vitest';
import { settingNames } from '@/core/lib/classNames';
import { reaches, readTargetKelas } from './billLevels';

test.each([
  ['["VII"]', false],
  ['["VIII","IX"]', true],
  ['["SEMUA"]', true],
  ['[]', true],
  [null, true],
  ['VII', true],
  // Lists from before a school changed its spelling, and of single classes.
  ['["8"]', true],
  ['["VIIIB"]', true],
  ['["VIIIA"]', false],
])('a bill for %s is owed in VIIIB: %s', (target_kelas, applies) => {
  expect(reaches(readTargetKelas(target_kelas), settingNames('VIIIB'))).toBe(applies);
});
