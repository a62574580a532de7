/*
 * Checks how the database's figures on marks become class rankings, radar students and those at
 * risk, and how substitute tasks are read. `stats` is turned once into `peringkatKelas` and
 * `radarList`, which several tests share, so a change to its numbers reaches beyond one test.
 */
import { expect, it } from 'vitest';
import { readSubstituteTasks } from '@/teacher-attendance/shared/substituteTasks';
import {
  academicStanding,
  filterRadar,
  groupByClass,
  radarStudents,
  splitRadarScores,
  studentsAtRisk,
} from './students';

/**
 * Of these three numbers just 13 is on the radar too, there without a name and in another class,
 * which shows that the match goes by `nis`.
 */
const absent = ['12', '13', '14'].map(nis => ({
  nis,
  nama: `Siswa ${nis}`,
  kelas: `X-${nis}`,
  status: 'Alpha' as const,
  mapel: ['Fisika'],
}));

const stats = {
  rata_sekolah: null,
  jumlah_anomali: 2,
  kelas_stats: [
    { kelas: 'X-1', total_skor: 0, total_count: 0, under_kkm: 0, dinilai: 0, siswa: 2 },
    { kelas: 'X-2', total_skor: 161, total_count: 2, under_kkm: 1, dinilai: 2, siswa: 2 },
  ],
  radar_anomali: [
    { nis: '99', nama: 'Citra', kelas: 'X-1', total_kasus: 1, rincian: [{ mapel: 'Fisika', skor: 60 }] },
    {
      nis: '13',
      nama: null,
      kelas: 'X-2',
      total_kasus: 3,
      rincian: [0, 0, 60].map(skor => ({ mapel: 'Biologi', skor })),
    },
  ],
};
const { peringkatKelas, rataSekolah } = academicStanding(stats);
const radarList = radarStudents(stats);

it('ranks classes, and students by the number of their marks', () => {
  expect(rataSekolah).toBe('-');
  // X-2 has 161 points over 2 marks, so 80.5, shown with a comma. X-1 has no marks, gets a dash
  // and ranks as if it had 0.
  expect(peringkatKelas.map(({ kelas, rata }) => [kelas, rata])).toEqual([
    ['X-2', '80,5'],
    ['X-1', '-'],
  ]);
  expect(radarList.map(({ siswa }) => siswa)).toEqual(['Siswa Tanpa Nama', 'Citra']);
});

it('praises a class only once each of its students has a mark', () => {
  expect(peringkatKelas.map(({ graded }) => graded.gap)).toEqual([null, 'Belum ada catatan']);
  const [kelas] = academicStanding({
    ...stats,
    kelas_stats: [{ ...stats.kelas_stats[1]!, dinilai: 1 }],
  }).peringkatKelas;
  expect(kelas!.graded.gap).toBe('1 dari 2 siswa sudah dinilai');
});

it('tells missing marks from weak ones, and lists a subject with both twice', () => {
  // The scores 0, 0 and 60 split into two missing marks and one weak one.
  expect(splitRadarScores(radarList[0]!.rincian)).toEqual({
    mapelKosong: [{ mapel: 'Biologi', count: 2 }],
    mapelRemedial: [{ mapel: 'Biologi', skorList: [60] }],
  });
});

it('finds those at risk by their number', () => {
  expect(groupByClass(studentsAtRisk(absent, radarList))).toMatchObject([
    { kelas: 'X-13', siswaList: [{ nis: '13' }] },
  ]);
  expect(studentsAtRisk(absent, [])).toEqual([]);
});

// `kosong` fits just the student with zeros, `remedial` both, as each has a 60. Citra has no zero,
// so the last row finds nobody.
it.each([
  [{ text: '9' }, 1],
  [{ text: ' CIT' }, 1],
  [{ kelas: 'X-2' }, 1],
  [{ category: 'kosong' }, 1],
  [{ category: 'remedial' }, 2],
  [{ category: 'kosong', text: 'citra' }, 0],
] as const)('filters by %j', (filter, count) => {
  expect(filterRadar(radarList, { text: '', kelas: 'all', category: 'all', ...filter })).toHaveLength(count);
});

it('reads substitute tasks from a list or its text, and links nothing that could run', () => {
  const task = {
    kelas: 'X-1',
    jam_ke: '3 - 4',
    mapel: 'Fisika',
    tugas: 'Baca',
    file_url: 'javascript:alert(1)',
  };
  const read = [{ ...task, file_url: null }];
  expect(readSubstituteTasks([task])).toEqual(read);
  expect(readSubstituteTasks(JSON.stringify([task]))).toEqual(read);
  // Broken input gives an empty list and no exception, be it bad JSON, an object or a list holding
  // null.
  for (const broken of ['{', '{}', null, 5, [null]]) expect(readSubstituteTasks(broken)).toEqual([]);
});
