/*
 * Checks how a class name yields its level, how levels are sorted and which bills reach a level.
 */
import { expect, test } from 'vitest';
import { appliesToTingkat, compareTingkat, getTingkatTagihan } from './billLevels';

test.each([
  ['TK A 2', 'TK A'],
  ['TK-Melati', 'TK'],
  ['XI-IPA-1', 'XI'],
  ['xii ipa 2', 'XII'],
  ['7.2', '7'],
  [null, ''],
])('class %s has the level "%s"', (kelas, level) => {
  expect(getTingkatTagihan(kelas)).toBe(level);
});

test('levels go from kindergarten upwards, however they are written', () => {
  const levels = ['XII IPA 1', 'X-2', 'XI.3', 'TK B', '7A', '0'].map(getTingkatTagihan);
  // "0" yields no usable rank and goes last.
  expect(levels.sort(compareTingkat)).toEqual(['TK B', '7A', 'X', 'XI', 'XII', '0']);
  // "I" and "1" share rank 1, so the comparison of the texts decides.
  expect(['I', '1'].sort(compareTingkat)).toEqual(['1', 'I']);
});

// "VII" without brackets is no JSON, so it stands for all levels and reaches VIII.
test.each([
  ['["VII"]', false],
  ['["VIII","IX"]', true],
  ['["SEMUA"]', true],
  ['[]', true],
  [null, true],
  ['VII', true],
])('a bill for %s is owed in VIII: %s', (target_kelas, applies) => {
  expect(appliesToTingkat({ target_kelas }, 'VIII')).toBe(applies);
});
