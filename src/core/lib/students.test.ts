/*
 * Checks the 30-day limit against a fixed moment, and that the former school counts only without a
 * date of entry: the unreadable "Agustus" gives false.
 */
import { expect, it } from 'vitest';
import { isNewTransfer } from './students';

const NOW = Date.parse('2026-08-31T12:00:00+07:00');

it.each([
  [{ tgl_masuk: '2026-08-21', sekolah_asal: null }, true],
  [{ tgl_masuk: '2026-07-22', sekolah_asal: 'SMAN 1 Bogor' }, false],
  [{ tgl_masuk: null, sekolah_asal: 'SMAN 1 Bogor' }, true],
  [{ tgl_masuk: 'Agustus', sekolah_asal: 'SMAN 1 Bogor' }, false],
  [{}, false],
])('%j is a newcomer: %s', (student, expected) => {
  expect(isNewTransfer(student, NOW)).toBe(expected);
});
