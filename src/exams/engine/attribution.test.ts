/*
 * Checks which student gets a scanned sheet and how a code text is read. The first table parses
 * each code with parseSheetQr and hands the reading to matchScannedStudent, against one shared
 * class list, one saved result and a chosen student. The second table gives raw texts to
 * parseSheetQr alone.
 */
import { expect, it } from 'vitest';
import { type IdentifyMode, matchScannedStudent } from './attribution';
import { parseSheetQr, writeSheetQr } from './payload';

const student = (nis: string) => ({ nis, nama: `Siswa ${nis}`, kelas: 'X-1' });
/**
 * Two numbers end in 023 and one in 001, so a shortened number can be either ambiguous or unique.
 */
const students = ['1001', '1023', '2023'].map(student);
/**
 * This number is missing from the class list, so only the saved results can supply it.
 */
const saved = [{ nis: '900', nama_siswa: 'Pindah Kelas', kelas: 'X-9' }];

it.each<[string, IdentifyMode, string | null, string | null, string | null, string | null]>([
  // the sheet's code, the marked number; whose sheet it is, or which number nobody has
  ['the student in the code', 'qr_auto', writeSheetQr('u1', '1023'), null, '1023', null],
  ['a student card', 'qr_auto', '1023', null, '1023', null],
  ['a spare sheet goes to the chosen one', 'qr_auto', writeSheetQr('u1', 'BLANK'), null, '1001', null],
  ['who left the class keeps the result', 'qr_auto', writeSheetQr('u1', '900'), null, '900', null],
  ['an unknown student’s sheet is nobody else’s', 'qr_auto', writeSheetQr('u1', '777'), null, null, '777'],
  ['the marked number', 'nis_bubbles', null, '1023', '1023', null],
  ['the end of a number', 'nis_bubbles', null, '001', '1001', null],
  ['two numbers with that end', 'nis_bubbles', null, '023', '1001', null],
  ['a marked number that nobody has', 'nis_bubbles', null, '555', null, '555'],
  ['in the order of the list', 'auto_next', writeSheetQr('u1', '1023'), '1023', '1001', null],
])('%s', (_, mode, code, detectedNis, nis, unknownNis) => {
  const reading = { qrPayload: parseSheetQr(code), detectedNis };
  // The chosen student is 1001, so a spare sheet, an ambiguous ending and auto_next all expect
  // that number.
  const found = matchScannedStudent(reading, mode, students, saved, students[0]!);
  expect([found.student?.nis ?? null, found.unknownNis]).toEqual([nis, unknownNis]);
});

it.each([
  ['LJK|u1|1001', { ujianId: 'u1', nis: '1001' }],
  [' LJK| local-7 | 1001 |x', { ujianId: 'local-7', nis: '1001' }],
  ['LJK|u1|blank', { ujianId: 'u1', nis: null }],
  ['LJK||', { ujianId: null, nis: null }],
  ['Blank', { ujianId: null, nis: null }],
])('reads the code "%s"', (text, expected) => {
  expect(parseSheetQr(text)).toMatchObject(expected);
  // Blank text gives null, whereas LJK|| still gives an object whose fields are null.
  expect(parseSheetQr('  ')).toBeNull();
});
