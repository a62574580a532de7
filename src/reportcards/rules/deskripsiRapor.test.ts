/*
 * Pins down the wording of report cards: the two sentences on a subject, where their objectives
 * come from, the texts and letters of the 2013 curriculum, the names of score levels, and the
 * homeroom teacher's note. The tables sit on the borders between bands, so a changed comparison or
 * a changed order of cases shows up here.
 */
import { expect, test } from 'vitest';
import {
  buildDeskripsiMerdeka,
  generateCatatanWaliKelas,
  getDeskripsiK13,
  getDeskripsiMerdeka,
  getPredikat,
  getPredikatLabel,
} from './deskripsiRapor';

/**
 * The key joins phase, subject and semester. The first objective ends in a dot and a blank, which
 * must be gone before the sentence sets its own dot.
 */
const CUSTOM = {
  D__matematika__ganjil: { tp1: 'Menghitung luas. ', tp2: 'Mengukur sudut' },
};
const request = { mapel: 'Matematika', kelas: 'VII-A', semester: 'Ganjil', customTpConfig: CUSTOM };

// With a pass mark of 85, 82 is still good, but 79 drops straight to the lowest band. The pass
// mark 95 lies outside the accepted range, so 70 applies and 72 is enough. A missing score reads
// like 0.
test.each([
  [95, 'SMP', 75, 'Menunjukkan penguasaan yang sangat baik dalam', 'Mampu mempertahankan ketelitian'],
  [95, 'SD', 75, 'Ananda menunjukkan penguasaan yang sangat baik dalam', 'Mampu mempertahankan ketelitian'],
  [82, 'SMP', 85, 'Menunjukkan penguasaan yang baik dalam', 'Perlu penguatan'],
  [79, 'SMP', 85, 'Mulai menunjukkan perkembangan dalam', 'Perlu pendampingan'],
  [75, 'SMP', 75, 'Menunjukkan pemahaman yang cukup baik dalam', 'Perlu bimbingan'],
  [74.9, 'SD', 75, 'Ananda mulai menunjukkan perkembangan dalam', 'Perlu pendampingan'],
  [72, 'SMP', 95, 'Menunjukkan pemahaman yang cukup baik dalam', 'Perlu bimbingan'],
  [null, 'SMP', null, 'Mulai menunjukkan perkembangan dalam', 'Perlu pendampingan'],
])('a score of %j at level %s with the pass mark %j', (nilai, jenjang, kkm, tinggi, rendah) => {
  const text = getDeskripsiMerdeka(nilai, 'Matematika', jenjang, 'Budi', { ...request, kkm });
  expect(text).toMatch(new RegExp(`^${tinggi} menghitung luas\\. ${rendah}.* dalam mengukur sudut\\.$`));
});

// An entry with one objective filled counts as the school's own and borrows the other from the
// bank; an entry of blanks doesn't count. An empty entry for the grade gives way to the one for
// the phase, and in phase mode an entry for the grade is not looked at.
test.each([
  ['its own objectives', 'fase', CUSTOM, 'custom', 'menghitung luas.'],
  [
    'one of its own',
    'fase',
    { D__matematika__ganjil: { tp2: 'x' } },
    'custom',
    'menerapkan operasi bilangan',
  ],
  ['only blanks', 'fase', { D__matematika__ganjil: { tp1: ' ', tp2: '' } }, 'bank', 'menerapkan operasi'],
  ['none of the grade', 'tingkat', { ...CUSTOM, K7__matematika__ganjil: {} }, 'custom', 'menghitung luas.'],
  ['some of the grade', 'fase', { K7__matematika__ganjil: { tp1: 'x' } }, 'bank', 'menerapkan operasi'],
  ['nothing', 'tingkat', null, 'bank', 'melakukan operasi hitung bilangan bulat'],
])('a school with %s', (_, tpMode, customTpConfig, source, objective) => {
  const built = buildDeskripsiMerdeka({ ...request, nilai: 80, tpMode, customTpConfig });
  expect(built).toMatchObject({ source, tingkat: 7, fase: 'D', mapelKey: 'matematika' });
  expect(built.tinggi).toContain(`dalam ${objective}`);
});

test('the 2013 curriculum', () => {
  expect(getDeskripsiK13(70, 'Fisika')).toBe(
    'Cukup memahami materi Fisika, perlu bimbingan mandiri berkelanjutan.',
  );
  // 69.5 is not rounded up to 70.
  expect(getDeskripsiK13(69.5, 'Fisika', true)).toBe('Perlu pendampingan intensif dalam praktik Fisika.');
  // A subject that ends in a dot gets no second one.
  expect(getDeskripsiK13(80, 'P.Kn.')).toBe('Memiliki penguasaan yang baik dalam memahami materi P.Kn.');
  expect([90, 89.9, 70, null].map(getPredikat)).toEqual(['A', 'B', 'C', 'D']);
});

// A blank is read as 0 and gets the lowest level, as does a score below every level; only text
// that is no number gives "-". An empty list of levels means the default ones.
test.each([
  [89.9, null, 'Baik'],
  ['70', [], 'Cukup'],
  [-5, null, 'Perlu Bimbingan'],
  ['', null, 'Perlu Bimbingan'],
  ['abc', null, '-'],
  [85, [60, 80], 'L80'],
  [10, [60, 80], 'L60'],
])('%j with the levels %j is called %s', (nilai, mins, label) => {
  expect(
    getPredikatLabel(
      nilai,
      mins?.map(min => ({ min, label: `L${min}` })),
    ),
  ).toBe(label);
});

// 95 and 70 average 82.5, but 70 misses the usual 75, so the praise from 80 on is withheld. 80 and
// 60 average 70, too low for the note on progress. Without one usable mark the general note comes
// back before absences are looked at, even with nine of them.
test.each([
  [[92, 95, 90], 0, 'SMA', 'rendah hati', false],
  [[92, 95, 90], 0, 'SD', 'kebiasaan baikmu', false],
  [[95, 70], 3, 'SMA', 'perkembangan belajar yang positif pada tengah semester ini', true],
  [[78, 76], 2, 'SMP', 'telah mengikuti pembelajaran', false],
  [[80, 60], 3, 'SMP', 'memiliki potensi yang baik', true],
  [[Number.NaN, null], 9, 'SMP', 'menunjukkan semangat belajar', false],
])('the note on scores %j with %i absences at level %s', (scores, alpha, jenjang, says, absences) => {
  const note = generateCatatanWaliKelas({
    nilaiList: scores.map(nilai_akhir => ({ nilai_akhir })),
    alpha,
    jenjang,
    tipeRapor: 'PTS',
  });
  expect(note).toMatch(/^Ananda [a-z]/);
  expect(note).toContain(says);
  expect(note.includes('kedisiplinan kehadiran')).toBe(absences);
});
