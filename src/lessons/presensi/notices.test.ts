/*
 * Checks which rows are passed on to parents and how the summary of a class is worded.
 */
import { expect, it } from 'vitest';
import { classSummary } from '../shared/classSummary';
import type { AttendanceRow } from './attendanceRows';
import type { Marks } from './marks';
import { rowsForParents } from './notices';

const lesson = { id_sekolah: 'S1', kelas: 'X-1', tanggal: '05/08/2026' };
/**
 * The cast covers the columns that are left out here, such as the subject and the time.
 */
const rowsOf = (marks: Marks) =>
  Object.entries(marks).map(
    ([nis, status]) => ({ ...lesson, nis, nama: `Siswa ${nis}`, status }) as AttendanceRow,
  );

it('tells parents of whoever is late, excused or sick, and of the first lesson of the day', () => {
  const rows = rowsOf({ A: 'Hadir', B: 'Hadir', C: 'Terlambat', D: 'Alpha', E: 'Izin' });
  // B and C were both there before: that silences "Hadir" for B, but not "Terlambat" for C. D
  // drops out as "Alpha".
  expect(rowsForParents(rows, new Set(['B', 'C'])).map(({ nis }) => nis)).toEqual(['A', 'C', 'E']);
});

it.each([
  [{ A: 'Hadir', B: 'Hadir' }, 0, 'Semua Hadir', 'seluruh siswa Kelas X-1 (2 siswa)'],
  [
    { A: 'Hadir', B: 'Terlambat', C: 'Alpha', D: 'Izin' },
    0,
    'Tidak Masuk',
    '1 siswa tidak masuk hari ini (Siswa C (Alpha)). 1 siswa sudah tidak di kelas (Siswa D (Izin)). 1 siswa datang terlambat (Siswa B).',
  ],
  [{ A: 'Hadir' }, 2, 'Tidak Masuk', 'Presensi Kelas X-1: 2 siswa belum diisi presensinya.'],
] as const)('sums up the class of %j and %i without a mark', (marks, unmarked, status, text) => {
  // D was seen earlier that day, so "Izin" reads as having left the class, while C, not seen
  // before, counts as absent.
  const summary = classSummary(rowsOf(marks), unmarked, new Set(['D']));
  expect(summary).toMatchObject({ id: 'rekap:S1:X-1:05/08/2026', status });
  expect(summary.body).toContain(text);
});
