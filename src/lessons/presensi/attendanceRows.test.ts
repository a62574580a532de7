import { expect, it } from 'vitest';
import { buildAttendanceRows } from './attendanceRows';
import type { Marks } from './marks';
import { classSummary, rowsForParents } from './notices';

const lesson = {
  id_sekolah: 'S1',
  kelas: 'X-1',
  mapel: 'Fisika',
  tanggal: '05/08/2026',
  tahun_ajaran: '2026/2027',
  semester: 'Ganjil',
};
const roll = ['A', 'B', 'C', 'D', 'E'].map(nis => ({ nis, nama: `Siswa ${nis}` }));
const rowsOf = (marks: Marks) => buildAttendanceRows(roll, marks, lesson, new Date(2026, 7, 5, 7, 4));

it('writes a row for marked students only, named after their place in the whole roll', () => {
  const rows = rowsOf({ A: 'Hadir', C: 'Sakit' });
  expect(rows).toMatchObject([
    { ...lesson, nis: 'A', nama: 'Siswa A', jam: '07.04', status: 'Hadir' },
    { nis: 'C', status: 'Sakit' },
  ]);
  expect(rows[1]!.id).toMatch(/^ABS_C_\d{13}_2_\d{1,4}$/);
});

it('tells parents of whoever is late, excused or sick, and of the first lesson of the day', () => {
  const rows = rowsOf({ A: 'Hadir', B: 'Hadir', C: 'Terlambat', D: 'Alpha', E: 'Izin' });
  expect(rowsForParents(rows, new Set(['B', 'C'])).map(({ nis }) => nis)).toEqual(['A', 'C', 'E']);
});

it.each([
  [{ A: 'Hadir', B: 'Hadir' }, 'Semua Hadir', 'seluruh siswa Kelas X-1 (2 siswa)'],
  [
    { A: 'Hadir', B: 'Terlambat', C: 'Alpha' },
    'Tidak Masuk',
    '2 siswa tidak masuk hari ini (Siswa B (Terlambat), Siswa C (Alpha)).',
  ],
] as const)('sums up the class of %j', (marks, status, text) => {
  const summary = classSummary(rowsOf(marks));
  expect(summary).toMatchObject({ id: 'rekap:S1:X-1:05/08/2026', status });
  expect(summary.body).toContain(text);
});
