/*
 * Checks where a printed journal gets its attendance figures, its cells and its file name from.
 * Marks of the lesson win over the counts in the entry's text, and hyphens stand where neither
 * says anything. That order is tried first on single entries, then on whole rows with a lookup
 * that answers and one that fails.
 */
import { expect, test } from 'vitest';
import { parseMateriKegiatan } from '../shared/journalBody';
import { reportFileName, reportRows, resolveJurnalKehadiran } from './journalReport';
import type { TeachingJournalEntry } from './queries';

/**
 * Makes one mark per student, so { Hadir: 2 } gives "Hadir 1" and "Hadir 2"; the numbered names
 * let a case check who is listed.
 */
const marks = (counts: Record<string, number>) =>
  Object.entries(counts).flatMap(([status, count]) =>
    Array.from({ length: count }, (_, index) => ({ nama: `${status} ${index + 1}`, status })),
  );

// In the first case the total is the sum 28 + 1 + 0 + 1 = 30, without the 2 late. In the second it
// is the number of marks, 29 + 1 + 1 = 31, so there the late student is in it.
test.each([
  [
    'the counts that the entry keeps, without the late students',
    '[KEHADIRAN] Hadir: 28, Sakit: 1, Izin: 0, Alpha: 1, Terlambat: 2\n[ABSENSI_DETAIL] Sakit: Ani. Alpha: Budi. Terlambat: Citra, Dedi.',
    {},
    ['30', '28', '1', '0', '1', 'Sakit: Ani. Alpha: Budi. Terlambat: Citra, Dedi.'],
  ],
  [
    "the lesson's marks, whatever the entry says",
    '[KEHADIRAN] Hadir: 29, Alpha: 3\n[ABSENSI_DETAIL] Alpha: Sakit 1.',
    { Hadir: 29, Sakit: 1, Terlambat: 1 },
    ['31', '29', '1', '0', '0', 'Sakit: Sakit 1. Terlambat: Terlambat 1.'],
  ],
  ['nobody missing', '', { Hadir: 3 }, ['3', '3', '0', '0', '0', 'Nihil']],
  ['what nobody knows', '', {}, ['-', '-', '-', '-', '-', '-']],
  ['counts in other words', '[KEHADIRAN] lengkap', {}, ['lengkap', '-', '-', '-', '-', '-']],
])('attendance: %s', (_, text, counts, expected) => {
  const { total, h, s, i, a, absensiDetail } = resolveJurnalKehadiran(
    parseMateriKegiatan(text),
    marks(counts),
  );
  expect([total, h, s, i, a, absensiDetail]).toEqual(expected);
});

test('an entry’s own counts stand in for marks that cannot be read', async () => {
  const entry = (id_jurnal: string, materi_kegiatan: string) =>
    ({
      id_jurnal,
      tanggal: '2024-05-06',
      kelas: 'X-1',
      mata_pelajaran: 'Biologi',
      materi_kegiatan,
    }) as TeachingJournalEntry;
  const entries = [entry('a', '[TOPIK] Sel'), entry('b', '[KEHADIRAN] Hadir: 3')];
  // Cells 4 to 7 hold topic, description, total and present, as the row number is cell 0.
  const figures = async (readMarks: Parameters<typeof reportRows>[1]) =>
    (await reportRows(entries, readMarks)).map(row => row.slice(4, 8));
  const lookUp = async (asked: readonly TeachingJournalEntry[]) =>
    new Map(asked.map(({ id_jurnal }) => [id_jurnal, marks({ Hadir: 2 })]));
  expect(await figures(lookUp)).toEqual([
    ['Sel', '-', '2', '2'],
    ['-', '-', '2', '2'],
  ]);
  // A rejected lookup must not fail the report: the first entry keeps no counts and shows hyphens,
  // the second falls back on its own 3.
  expect(await figures(() => Promise.reject(new Error('Failed to fetch')))).toEqual([
    ['Sel', '-', '-', '-'],
    ['-', '-', '3', '3'],
  ]);
});

test('the file is named after class, teacher and month', () => {
  const choice = { kelas: 'XI IPA/1', bulan: 'Mei 2024', mapel: 'Semua' };
  // A run of spaces in the teacher's name becomes one underscore and its punctuation stays, while
  // the class name is replaced character by character. The month keeps its space.
  expect(reportFileName(choice, 'Siti  Aminah, S.Pd.')).toBe('Jurnal_XI_IPA_1_Siti_Aminah,_S.Pd._Mei 2024');
});
