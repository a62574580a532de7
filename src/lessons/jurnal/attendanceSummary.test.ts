/*
 * Checks that both ways to summarise attendance, from marks and from the entry's text, lead to the
 * same groups of names, and that unknown words survive.
 */
import { expect, test } from 'vitest';
import { journalAttendance } from '../shared/journalBody';
import { summaryOfBody, summaryOfMarks } from './attendanceSummary';

/**
 * "R. AYU KINANTI" holds a full stop that must not end a group, and the lower-case "hadir" equals
 * no known status, so one student counts as present, not two.
 */
const MARKS = [
  { nama: 'ANI LESTARI', status: 'Hadir' },
  { nama: 'R. AYU KINANTI', status: 'Sakit' },
  { nama: 'BUDI', status: 'Sakit' },
  { nama: 'CITRA', status: 'Alpha' },
  { nama: 'DEDI', status: 'hadir' },
];
const MISSING = [
  { title: 'Sakit', status: 'Sakit', names: ['R. Ayu Kinanti', 'Budi'] },
  { title: 'Alpha', status: 'Alpha', names: ['Citra'] },
];

test('the marks of a lesson and what its entry keeps of them name the same students', () => {
  expect(summaryOfMarks(MARKS)).toEqual({
    counts: [
      { text: 'Hadir: 1', status: 'Hadir' },
      { text: 'Sakit: 2', status: 'Sakit' },
      { text: 'Alpha: 1', status: 'Alpha' },
    ],
    missing: MISSING,
  });
  const body = { topik: '', uraian: '', tindakLanjut: '', ...journalAttendance(MARKS) };
  expect(summaryOfBody(body).missing).toEqual(MISSING);
});

test('words that nobody knows are shown as they stand', () => {
  const body = {
    topik: '',
    uraian: '',
    tindakLanjut: '',
    kehadiran: 'lengkap',
    absensiDetail: 'Dispensasi: Eka.',
  };
  // "lengkap" contains no known heading with a colon, hence the null status. The closing full stop
  // is cut off before the names are read, which gives "Eka".
  expect(summaryOfBody(body)).toEqual({
    counts: [{ text: 'lengkap', status: null }],
    missing: [{ title: 'Dispensasi', status: null, names: ['Eka'] }],
  });
});
