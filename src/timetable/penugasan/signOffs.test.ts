// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { HomeworkTask } from '../shared/homework';
import type { HomeworkSignOff } from './queries';
import { gradeRows, otherMarks, proposedName, shownSignOffs, tallySignOffs } from './signOffs';

/**
 * The id equals the nis, so expected results can be read as pupil numbers. A null name stands for
 * a pupil without a record: siswa is then null too.
 */
const signOff = (
  nis: string,
  status_guru: string,
  is_confirmed = false,
  nama: string | null = `Siswa ${nis}`,
) =>
  ({
    id: nis,
    siswa_nis: nis,
    status_guru,
    is_confirmed,
    siswa: nama && { nis, nama, kelas: 'X-1' },
  }) as HomeworkSignOff;

const all = [
  signOff('101', 'lengkap', true),
  signOff('102', 'revisi'),
  signOff('103', 'belum_diperiksa', true),
  signOff('104', 'tidak_mengerjakan', false, null),
];

// Pupil 104 has no record and so appears for an empty search, but not for a name. The search text
// isn't trimmed, which is why "102 " finds nobody.
test.each([
  ['semua', '', ['101', '102', '103', '104']],
  ['diparaf', '', ['101', '103']],
  ['lengkap', '', ['101']],
  ['belum', '', ['103']],
  ['semua', 'SISWA 10', ['101', '102', '103']],
  ['semua', '102 ', []],
] as const)('filter "%s" with "%s"', (filter, text, shown) => {
  expect(shownSignOffs(all, text, filter).map(({ id }) => id)).toEqual(shown);
});

test('the counts are those of the whole class', () => {
  // Pupils 101 and 103 have signed. Pupil 104 counts in the total and among the unsigned in spite
  // of the missing record.
  expect(tallySignOffs(all)).toEqual({ total: 4, signed: 2, unsigned: 2, complete: 1, toRevise: 1 });
});

test('every verdict becomes a mark, also of a pupil who is no longer there', () => {
  const task = { id_sekolah: 'S', kelas_id: 'X-1', mapel: 'Fisika', judul: 'a'.repeat(70), guru_nama: 'Ani' };
  const period = { tahun_ajaran: '2026/2027', semester: 'Ganjil' } as const;
  const rows = gradeRows(all, {
    task: task as HomeworkTask,
    jenis: 'PR 1',
    scores: { lengkap: 95, revisi: 70, tidak_mengerjakan: 10 },
    teacher: 'Budi',
    period,
  });
  // 103 is unchecked and gets no mark. 104 keeps the number from the sign-off under a general
  // name, and the item's own teacher goes before Budi.
  expect(rows.map(({ nis, nama, skor, nama_guru }) => [nis, nama, skor, nama_guru])).toEqual([
    ['101', 'Siswa 101', 95, 'Ani'],
    ['102', 'Siswa 102', 70, 'Ani'],
    ['104', 'Siswa', 10, 'Ani'],
  ]);
  expect(rows[0]).toMatchObject({ ...period, id_sekolah: 'S', kelas: 'X-1', mapel: 'Fisika', jenis: 'PR 1' });
  // The prefix of 7 characters and the title of 70 make 77, cut to 60.
  expect(proposedName(task)).toHaveLength(60);
});

// Pupil 101 has 75 stored and is to get 90. No question is asked only if this homework sent that
// same 75 under the same name, where case and outer spaces don't matter.
test.each([
  ['from this homework', 'Tugas: bab 1 ', 75, []],
  ['raised by hand since', 'Tugas: Bab 1', 70, [75]],
  ['from this homework in another evaluation', 'UH 1', 75, [75]],
  ['of somebody else', null, null, [75]],
])('a mark %s is replaced, or asked about', (_, jenis_nilai, skor_nilai, asked) => {
  const rows = gradeRows([signOff('101', 'lengkap'), signOff('102', 'lengkap')], {
    task: {} as HomeworkTask,
    jenis: 'Tugas: Bab 1',
    scores: { lengkap: 90, revisi: 75, tidak_mengerjakan: 0 },
    teacher: 'Budi',
    period: { tahun_ajaran: '2026/2027', semester: 'Ganjil' },
  });
  const sent = { ...signOff('101', 'lengkap'), jenis_nilai, skor_nilai };
  // Pupil 102 already has the 90 that would be sent, so that mark never comes up.
  expect(otherMarks(rows, { 101: 75, 102: 90 }, [sent]).map(({ mark }) => mark)).toEqual(asked);
});
