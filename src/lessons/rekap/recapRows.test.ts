/*
 * Pins down how attendance and scores become a student's line, how lines become class figures, and
 * where a period begins. The fixtures describe one student, and the helper fills in empty sources,
 * so each case states only what it is about.
 */
import { expect, it } from 'vitest';
import {
  type GradeRow,
  type LessonRow,
  periodStart,
  type RecapPeriod,
  type RecapSources,
  recapRows,
  recapStats,
} from './recapRows';

const student = { nis: '1', nama: 'Ayu', kelas: 'X-1' };
/**
 * The same for all records, so the order of entries can only come from their own days.
 */
const created_at = '2025-03-05T00:00:00+00:00';

const lesson = (tanggal: string, status: string): LessonRow => ({
  id: tanggal + status,
  nis: '1',
  mapel: 'Fisika',
  created_at,
  tanggal,
  status,
});
/**
 * The default day is written day first and means 5 March.
 */
const grade = (skor: number | null, tanggal = '5/3/2025'): GradeRow => ({
  id: `${skor}`,
  nis: '1',
  mapel: 'Fisika',
  jenis: 'UH',
  created_at,
  skor,
  tanggal,
});
const recap = (sources: Partial<RecapSources>) =>
  recapRows({ students: [student], attendance: new Map(), grades: [], ...sources });

// Each string holds the letters of one day's lessons. An unknown letter makes the whole day an
// Alpha here, whereas an unknown word in a single lesson is not counted at all.
it.each([
  ['whoever was late in one lesson was late that day', 'HT', 'Terlambat'],
  ['one lesson attended is a day at school', 'AH', 'Hadir'],
  ['ill in all lessons', 'S', 'Sakit'],
  ['ill in one lesson and on leave in the next', 'IS', 'Sakit'],
  ['a word that nobody knows', '-', 'Alpha'],
])('over all subjects, %s', (_, letters, status) => {
  const [row] = recap({ attendance: new Map([['1', { '2025-03-05': letters }]]) });
  // The computed key comes last and replaces one of the zeros, so the other statuses are checked
  // to be 0.
  expect(row!.counts).toEqual({ Hadir: 0, Terlambat: 0, Izin: 0, Sakit: 0, Alpha: 0, [status]: 1 });
  expect(row!.dailyAbsen).toEqual([{ tanggal: '2025-03-05', status: status.toLowerCase() }]);
});

it('in one subject every lesson counts, an unknown word is only listed, and the newest day comes first', () => {
  // Two spellings of one day and of one status: both lessons count, since days are not folded
  // within a subject.
  const lessons = [
    lesson('05/03/2025', 'Hadir'),
    lesson('2025-03-05', 'h'),
    lesson('6/3/2025', 'Dispensasi'),
  ];
  const [row] = recap({ attendance: new Map([['1', lessons]]) });
  expect(row!.counts).toMatchObject({ Hadir: 2, Alpha: 0 });
  expect(row!.dailyAbsen.map(({ tanggal }) => tanggal)).toEqual(['2025-03-06', '2025-03-05', '2025-03-05']);
});

it('scores of 0 and missing ones stay out of the mean', () => {
  // 71.9 is cut to 71 before averaging: (80 + 71) / 2 is 75.5. The list of scores keeps the 71.9.
  const [row] = recap({ grades: [grade(0), grade(null), grade(80), grade(71.9, '2025-03-09')] });
  expect(row!.rataNilai).toBe(75.5);
  expect(row!.sNilai[0]!.skor).toBe(71.9);
});

it('the class figures leave out students without scores, and three absences as critical', () => {
  const students = [student, { ...student, nis: '2' }, { ...student, nis: '3' }];
  // Gives each letter its own day from 1 March on; the padding suits up to nine letters.
  const days = (letters: string) =>
    Object.fromEntries([...letters].map((letter, at) => [`2025-03-0${at + 1}`, letter]));
  const rows = recap({
    students,
    attendance: new Map([
      ['1', days('AAAH')],
      ['2', days('HHHT')],
    ]),
    grades: [grade(80), { ...grade(70), nis: '2' }],
  });
  // Present are 1 of 4 and 4 of 4 days, so 5 of 8, or 62.5, rounds to 63. The third student has no
  // scores and leaves the mean at (80 + 70) / 2. Critical are the first for three absences and the
  // second for 70 below 75; the cases are 3 absences and 1 late day.
  expect(recapStats(rows, 75)).toEqual({ avgHadir: 63, avgNilai: 75, kritisCount: 2, totalKasus: 4 });
  // A mean equal to the kkm is enough, which leaves only the student with the absences.
  expect(recapStats(rows, 70).kritisCount).toBe(1);
  expect(recapStats([], 75)).toEqual({ avgHadir: null, avgNilai: 0, kritisCount: 0, totalKasus: 0 });
});

it.each<[RecapPeriod, string, Date | null]>([
  ['semua', '2025-03-09', null],
  ['bulan_ini', '2025-03-09', new Date(2025, 2, 1)],
  // A Sunday still belongs to the week that began six days before.
  ['minggu_ini', '2025-03-09', new Date(2025, 2, 3)],
  ['minggu_ini', '2025-03-03', new Date(2025, 2, 3)],
])('%s begins on time on %s', (periode, today, start) => {
  // A time without a zone is read as local, like the expected dates, so the cases hold in any time
  // zone.
  expect(periodStart(periode, new Date(`${today}T10:00:00`))).toEqual(start);
});
