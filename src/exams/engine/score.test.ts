import { expect, it } from 'vitest';
import { scoreAnswers } from './score';
import type { AnswerMap } from './types';

const exam = { jumlah_soal: 4, opsi_jawaban: 4, kunci_jawaban: { 1: 'A', 2: 'B', 3: 'C' } };

it.each<[string, AnswerMap, object, object]>([
  [
    'all right but one without a key',
    { 1: 'A', 2: 'B', 3: 'C', 4: 'D' },
    {},
    { benar: 3, salah: 0, kosong: 1, skorAkhir: 75 },
  ],
  ['a double mark is wrong', { 1: 'DOUBLE', 2: 'B' }, {}, { benar: 1, salah: 1, kosong: 2, skorAkhir: 25 }],
  ['an E on a sheet of four', { 1: 'E' }, {}, { benar: 0, salah: 1, kosong: 3, skorAkhir: 0 }],
  ['penalties never lead below zero', { 1: 'B', 2: 'A' }, { bobot_salah: -1 }, { salah: 2, skorAkhir: 0 }],
  [
    'a quarter off for each wrong one',
    { 1: 'A', 2: 'B', 3: 'A' },
    { bobot_salah: '-0.25' },
    { skorAkhir: 44 },
  ],
  ['unset weights count as one', { 1: 'A' }, { bobot_benar: 0, skala_maksimal: 10 }, { skorAkhir: 3 }],
])('%s', (_, answers, weights, expected) => {
  expect(scoreAnswers(answers, { ...exam, ...weights })).toMatchObject(expected);
});
