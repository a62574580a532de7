/*
 * Checks which student a card's text leads to, by number, former number, name or the whole printed
 * line.
 */
import { expect, test } from 'vitest';
import { queryClient } from '../backend/queryClient';
import { studentOfCard } from './studentCard';

/**
 * One name holds the " - " that also parts number from name, and two differ only in case, so that
 * name alone must find nobody.
 */
const ROLL = [
  { nis: '2627001', nama: 'Siti Nurhaliza', kelas: 'X-1' },
  { nis: '2627002', nama: 'Rizky - Pratama', kelas: 'X-2' },
  { nis: '2627003', nama: 'Adi Saputra', kelas: 'X-1' },
  { nis: '2627004', nama: 'ADI SAPUTRA', kelas: 'X-2' },
];

test.each([
  [' 2627001 ', '2627001'],
  ['2627001 - Siti Nurhaliza (X-1)', '2627001'],
  ['siti nurhaliza', '2627001'],
  ['2627002 - Rizky - Pratama (X-2)', '2627002'],
  ['Adi Saputra', undefined],
  ['2627004', '2627004'],
  ['999 - Siti Nurhaliza (X-1)', undefined],
  ['26270', undefined],
  // The card was printed before the number changed.
  ['0815 - Siti Nurhaliza (X-1)', '2627001'],
  ['<img src=x onerror=alert(1)>', undefined],
])('the card "%s" is that of %s', (text, nis) => {
  // The former number is put straight into the query cache, under the same school id that the call
  // below passes.
  queryClient.setQueryData(['nis_berganti', 'A'], [{ lama: '0815', baru: '2627001' }]);
  expect(studentOfCard('A', text, ROLL)?.nis).toBe(nis);
});
