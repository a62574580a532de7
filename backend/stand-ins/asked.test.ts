/*
 * Typed Indonesian goes through inFull and then spanOf, with a fixed day as today, and the first
 * and last day that come out are compared.
 */
import { expect, it } from 'vitest';
import { inFull, spanOf } from './asked.ts';

// A Wednesday.
const TODAY = '2027-01-13';

// The week began on Monday the 11th, so "rabu" is today and "rabu lalu" the 6th; this week's
// Friday is still to come, so "jum'at kmrn" is the 8th. A null span shows up as two undefined.
it.each([
  ['yg alpa siapa hr ini', '2027-01-13', '2027-01-13'],
  ['siapa yg ga masuk', '2027-01-13', '2027-01-13'],
  ['yg bolos kmrn', '2027-01-12', '2027-01-12'],
  ['kemarin lusa', '2027-01-11', '2027-01-11'],
  ['3 hari yg lalu', '2027-01-10', '2027-01-10'],
  ['hari senin', '2027-01-11', '2027-01-11'],
  ["jum'at kmrn", '2027-01-08', '2027-01-08'],
  ['rabu', '2027-01-13', '2027-01-13'],
  ['rabu lalu', '2027-01-06', '2027-01-06'],
  ['senin mgg lalu', '2027-01-04', '2027-01-04'],
  ['hari minggu', '2027-01-10', '2027-01-10'],
  ['mgg ini', '2027-01-11', '2027-01-13'],
  ['minggu kemarin', '2027-01-04', '2027-01-10'],
  ['bln ini', '2027-01-01', '2027-01-13'],
  ['bulan lalu', '2026-12-01', '2026-12-31'],
  // Of these no record tells.
  ['bsk', undefined, undefined],
  ['lusa', undefined, undefined],
  ['senin depan', undefined, undefined],
  ['jumat minggu ini', undefined, undefined],
  ['tgl 5', undefined, undefined],
  ['12 Mei', undefined, undefined],
  ['semester lalu', undefined, undefined],
])('reads the days of "%s"', (written, from, until) => {
  const span = spanOf(inFull(written), TODAY);
  expect([span?.from, span?.until]).toEqual([from, until]);
});

// "IPA2" fits the pattern of inFull too, but isn't in its list and comes back untouched.
it('leaves names and classes as they are written', () => {
  expect(inFull('Nilai rata2 kls X IPA2 utk Alfa, brp?')).toBe(
    'Nilai rata-rata kelas X IPA2 untuk Alfa, berapa?',
  );
});
