/*
 * Checks what the promotion pages derive from class names alone: which classes graduate, what the
 * steps are called, which example is offered and when a note is due. Class lists are given from
 * the lowest up, as finalClasses takes the last one with a grade for the top of the school.
 */
import { expect, test } from 'vitest';
import {
  choosesMajor,
  exampleAfter,
  finalClasses,
  promotionTitles,
  renamedNote,
  unclosedNote,
} from './promotion';

test.each([
  [['X-1', 'XI-IPA-1', 'XII-IPA-1', 'XII-IPS-1'], 'XII-IPA-1 XII-IPS-1', 'Kelas XII', '(XI ke XII)'],
  [['10 AKL 1', '11 AKL 1', '12 AKL 1'], '12 AKL 1', 'Kelas 12', '(11 ke 12)'],
  [['VIIA', 'VIIIA', 'IXA', 'IXB'], 'IXA IXB', 'Kelas IX', '(VIII ke IX)'],
  [['10 AKL 1', '12 AKL 1'], '12 AKL 1', 'Kelas 12', 'Linier'],
  // Its youngest go on to grade 1.
  [['TK A', 'TK B', '1A', '5A', '6A', '6B'], '6A 6B', 'Kelas 6', '(5 ke 6)'],
  [['TK A', 'TK B1', 'TK B2'], 'TK B1 TK B2', 'TK B', '(TK A ke TK B)'],
  [['X-1', 'XI-1'], '', 'Kelas Akhir', '(X ke XI)'],
  [['Melati', 'Mawar'], '', 'Kelas Akhir', 'Kenaikan Linier'],
])('of %j graduate "%s"', (classes, graduates, finalYear, step) => {
  expect(finalClasses(classes).join(' ')).toBe(graduates);
  // A step is named only between neighbouring years: from 10 to 12 the title stays without one.
  expect(promotionTitles(classes)).toMatchObject({ finalYear, linear: expect.stringContaining(step) });
});

test('only the first year of upper secondary chooses majors', () => {
  expect(['X-1', '10 TKJ', 'XI-1', 'IX-1', '1A'].map(choosesMajor)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(promotionTitles(['X-1', 'XI-1', 'XII-1']).penjurusan).toBe('Penjurusan Minat (X ke XI)');
  expect(promotionTitles(['VII-1', 'VIII-1']).penjurusan).toBe('Pembagian Kelas Baru');
});

test('the example is written as the school writes its classes', () => {
  const classes = ['TK B', '1A', '2A'];
  // Without a class to start from, the school's last one serves. 2A has no grade 3 above it in the
  // list, so its own name is raised to 3A.
  expect([null, 'TK B', '1A', '2A', 'X AKL 1'].map(from => exampleAfter(classes, from))).toEqual([
    '2A',
    '1A',
    '2A',
    '3A',
    'XI AKL 1',
  ]);
});

test.each([
  ['Genap', null, 1],
  ['Genap', '2027-06-20T03:00:00Z', 0],
  ['Ganjil', null, 0],
])('a semester %s closed at %s is worth %i notes to graduates', (semester, ditutup_pada, notes) => {
  const periods = [{ tahun_ajaran: '2026/2027', semester, ditutup_pada }];
  // The count of 186 only goes into the text; an open Ganjil semester gives no note.
  expect(unclosedNote(periods, 186)).toHaveLength(notes);
});

// A note is due only if the whole class changes its name within one year. TK A1 and TK B1 share a
// grade but are different years, so that move counts as a promotion.
test.each([
  ['X-1', 'X-A', 0, 1],
  ['X-1', 'X-A', 3, 0],
  ['X-1', 'XI-1', 0, 0],
  ['TK A1', 'TK B1', 0, 0],
])('%s becomes %s beside %i others: %i notes about the timetable', (from, to, others, notes) => {
  expect(renamedNote(from, to, others)).toHaveLength(notes);
});
