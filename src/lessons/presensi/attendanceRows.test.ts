/*
 * Checks that buildAttendanceRows skips students without a mark and copies the lesson into the
 * rows.
 */
import { expect, it } from 'vitest';
import { buildAttendanceRows } from './attendanceRows';

const lesson = {
  id_sekolah: 'S1',
  kelas: 'X-1',
  mapel: 'Fisika',
  tanggal: '05/08/2026',
  tahun_ajaran: '2026/2027',
  semester: 'Ganjil',
};
const roll = ['A', 'B', 'C'].map(nis => ({ nis, nama: `Siswa ${nis}` }));

it('writes a row for marked students only, named after their place in the whole roll', () => {
  const marks = { A: 'Hadir', C: 'Sakit' } as const;
  // Months count from 0, so 7 is August.
  const rows = buildAttendanceRows(roll, marks, lesson, new Date(2026, 7, 5, 7, 4));
  expect(rows).toMatchObject([
    { ...lesson, nis: 'A', nama: 'Siswa A', jam: '07.04', status: 'Hadir' },
    { nis: 'C', status: 'Sakit' },
  ]);
  // C is the second row but third on the roll: B's gap still counts, hence place 2 from 0.
  expect(rows[1]!.id).toMatch(/^ABS_C_\d{13}_2_\d{1,4}$/);
});
