/*
 * Checks how a free-form class name, a school's name and its id lead to a grade, a phase and a
 * school level, and how semesters are reduced to two keys. The cases are mostly about precedence
 * and fallbacks: which source wins when they disagree, and what comes out when none tells
 * anything.
 */
import { expect, test } from 'vitest';
import {
  detectJenjang,
  faseOfTingkat,
  getFase,
  getFaseKelas,
  getFaseListJenjang,
  getTingkatKelas,
  normalizeSemesterKey,
  TINGKAT_LABELS,
} from './jenjangRaporUtils';

// The level matters only when the name tells no grade: "Kelas7" is 7 even at "SMA", but "13" lies
// beyond the school years and gets 7 from "SMP", as "123" gets 4 from "SD".
test.each([
  ['Kelas VII-B', 'SMP', 7, 'D'],
  ['Kelas7', 'SMA', 7, 'D'],
  ['kls 10', 'SMP', 10, 'E'],
  ['XI IPA 2', 'SMA', 11, 'F'],
  ['X1', 'SMP', 10, 'E'],
  ['VII_A', 'SMA', 7, 'D'],
  ['07', 'SMA', 7, 'D'],
  ['XIIA', 'SMA', 12, 'F'],
  ['VIB', 'SD', 6, 'C'],
  ['13', 'SMP', 7, 'D'],
  ['123', 'SD', 4, 'B'],
  ['TK A', 'SD', 0, 'Fondasi'],
  ['B1', 'TK', 0, 'Fondasi'],
  [null, '', 7, 'D'],
])('class %j of level %j is grade %i, phase %s', (kelas, jenjang, tingkat, fase) => {
  expect([getTingkatKelas(kelas, jenjang), getFaseKelas(kelas, jenjang)]).toEqual([tingkat, fase]);
});

test('grades beyond the school years, and labels', () => {
  expect([0, 10, 11, 13].map(faseOfTingkat)).toEqual(['Fondasi', 'E', 'F', 'F']);
  expect(TINGKAT_LABELS[12]).toBe('Kelas 12 (Fase F)');
  // An unknown level is treated like "SMP", whose grades 7 to 9 fall together into the single
  // phase D.
  expect(['SD', 'SMA', 'else'].map(getFaseListJenjang)).toEqual([['A', 'B', 'C'], ['E', 'F'], ['D']]);
});

// A blank class prints the phases of the whole level, and a dash when the level is unknown too.
test.each([
  ['X-1', 'SMA', 'Fase E (Kelas 10)'],
  [' ', 'SMA', 'Fase E / F'],
  ['', '', '-'],
])('a report card of class %j, level %j says %s', (kelas, jenjang, printed) => {
  expect(getFase(kelas, jenjang)).toBe(printed);
});

// A kindergarten class beats everything, then come the installation's setting, the id, the class
// and the name. " DEMO_99 " has no mark of a level and its class says "SMP", so "SMA" can come
// only from JENJANG_BY_SEKOLAH: the test settings must hold that id. In "SMP RA Kartini" the "RA"
// is part of a name, not a kindergarten.
test.each([
  ['7A', 'SD Negeri 1', null, 'SMP'],
  ['10 IPA', null, 'sd-melati', 'SD'],
  ['7A', 'SMP Negeri 1', ' DEMO_99 ', 'SMA'],
  ['Kelas VIII', 'SMA 1', 'X99', 'SMP'],
  ['X-2', null, null, 'SMA'],
  ['x1', 'Yayasan Pendidikan Harapan', null, 'SMA'],
  ['VIB', 'Yayasan Pendidikan Harapan', null, 'SD'],
  ['TK A', 'SD Melati', 'sd-melati', 'TK'],
  [null, 'RA Al-Hikmah', null, 'TK'],
  [null, 'SMP RA Kartini', null, 'SMP'],
  [null, 'SDIT Harapan', null, 'SD'],
  [null, 'SMPIT Al Falah', null, 'SMP'],
  [null, 'SMP-Plus Cendekia', null, 'SMP'],
  [null, 'MTsN 2', null, 'SMP'],
  [null, 'Madrasah Aliyah Negeri 1', null, 'SMA'],
  [null, 'SMK Bina Karya', null, 'SMA'],
])('class %j in %j with the id %j is of level %4$s', (kelas, nama, id, jenjang) => {
  expect(detectJenjang(kelas, nama, id)).toBe(jenjang);
});

// Whatever holds neither "genap" nor a 2 is odd, null included.
test.each([
  ['Genap', 'genap'],
  ['Semester 2', 'genap'],
  ['1', 'ganjil'],
  [null, 'ganjil'],
])('semester %j is %s', (semester, key) => {
  expect(normalizeSemesterKey(semester)).toBe(key);
});
