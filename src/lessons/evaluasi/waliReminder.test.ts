/*
 * Checks the reminder from scanned grades to finished text, and the search for the person it goes
 * to. The message tests build their students with the real `scannedBook` and `reminderEntries`, so
 * they also fail when grades are sorted wrongly into missing, zero and low. The contact tests do
 * the same with number reading and name matching, on small lists made to collide.
 */
import { expect, it } from 'vitest';
import { normalizeWaNumber } from '@/core/lib/whatsapp';
import { remedialRows, reminderEntries, type ScannedGrade, scannedBook } from './remedialRows';
import { buildWaliReminderText, pickWaliContact } from './waliReminder';

/**
 * The id joins student and exam, as in '1PTS', so it is unique as long as a student has one grade
 * for each exam.
 */
const grade = (nis: string, jenis: string, skor: number | null): ScannedGrade => ({
  id: nis + jenis,
  nis,
  jenis,
  skor,
});
const students = [
  { nis: '1', nama: 'Ayu' },
  { nis: '2', nama: 'Budi' },
  { nis: '3', nama: 'Citra' },
];
const entries = (grades: ScannedGrade[], kkm = 75) =>
  reminderEntries(students, ['PTS', 'UH'], scannedBook({ students, grades }), kkm);
/**
 * The spaces around the name and the 'Semua' are deliberate: the texts expected below have '—
 * Siti' without spaces and a period without a semester.
 */
const about = {
  kelas: 'Kelas X-1',
  mapel: 'Fisika',
  semester: 'Semua',
  tahunAjaran: '2026/2027',
  guruNama: ' Siti ',
  kkm: 75,
};
/**
 * Six passing marks in student order, PTS before UH. The tests cut it by position: `slice(4)`
 * leaves only Citra's two, and `slice(1)` takes away Ayu's PTS. Another student or exam would
 * shift these cuts.
 */
const PASSED = students.flatMap(({ nis }) => [grade(nis, 'PTS', 75), grade(nis, 'UH', 90)]);

// Ayu has a 0 and a 74.5, Budi has no PTS, and Citra passed both and so isn't listed. Two students
// give three counts of 1, since Ayu falls into two categories.
it('lists what each student lacks, and counts what occurs', () => {
  const text = buildWaliReminderText({
    ...about,
    waliNama: 'Bayu',
    semester: 'Genap',
    students: entries([
      grade('1', 'PTS', 0),
      grade('1', 'UH', 74.5),
      grade('2', 'UH', 80),
      ...PASSED.slice(4),
    ]),
  });
  expect(text).toBe(`Assalamu'alaikum Wr. Wb.
Yth. Bapak/Ibu Bayu (Wali Kelas X-1),

Mohon bantuan tindak lanjut nilai *Fisika* (Genap 2026/2027) yang masih kosong, bernilai 0 / di bawah KKM (75) di *Kelas X-1*:

1. Ayu — nilai 0: PTS; di bawah KKM: UH (74,5)
2. Budi — kosong: PTS

Total: 2 siswa perlu tindak lanjut (kosong: 1, nilai 0: 1, di bawah KKM: 1).
Terima kasih atas kerja samanya.
— Siti`);
});

// With one kind of finding the total has no counts in brackets. The empty sender also drops the
// signature, so the text must end with the thanks.
it.each([
  ['only empty scores', [...PASSED.slice(1)], 'Total: 1 siswa belum lengkap.', 'yang masih kosong di'],
  [
    'only low scores',
    [grade('1', 'PTS', 60), ...PASSED.slice(1)],
    'Total: 1 siswa perlu tindak lanjut.',
    '*Fisika* (2026/2027) yang di bawah KKM (75) di',
  ],
])('says it shorter with %s', (_, grades, total, findings) => {
  const text = buildWaliReminderText({ ...about, guruNama: '', students: entries(grades) });
  expect(text).toContain(findings);
  expect(text.endsWith(`\n${total}\nTerima kasih atas kerja samanya.`)).toBe(true);
});

it('a mark that equals the pass mark has passed', () => {
  expect(entries(PASSED)).toEqual([]);
  const table = remedialRows(students, ['PTS', 'UH'], scannedBook({ students, grades: PASSED }), 75);
  expect(table.map(({ remedialCount }) => remedialCount)).toEqual([0, 0, 0]);
});

// With a pass mark of 0 a score of 0 isn't below it, yet it must still be reported as a zero.
it('a stored 0 is told even when nothing has to be passed', () => {
  expect(entries([grade('1', 'PTS', 0), ...PASSED.slice(1)], 0)).toMatchObject([{ zeroExams: ['PTS'] }]);
});

// Five spellings of one number must give the same digits, starting with 62. Too few digits, too
// many, or null give an empty string.
it.each([
  ['0812-3456 789', '628123456789'],
  ['+62 812 3456 789', '628123456789'],
  ['+62 (0)812 3456 789', '628123456789'],
  ['812 3456 789', '628123456789'],
  ['0062 812 3456 789', '628123456789'],
  ['0812', ''],
  ['0812345678901234', ''],
  [null, ''],
])('reads the number %s', (phone, number) => {
  expect(normalizeWaNumber(phone)).toBe(number);
});

const staff = [
  { nama: 'Ibu Dewi', no_hp: '08111111111' },
  { nama: 'Drs.  Bayu   Prasetyo, M.Pd.', no_hp: '08122222222' },
];
// Anton comes first for X-1 but is 'nonaktif', so Bayu is found there, and X-4, which only Anton
// has, gives null. Bayu's number is found in spite of the titles and extra spaces in the register;
// Rina isn't in it and keeps an empty number.
it.each([
  ['kelas x-2', { nama: 'Bayu Prasetyo', noHp: '628122222222' }],
  ['X-1', { nama: 'Bayu Prasetyo', noHp: '628122222222' }],
  ['X-3', { nama: 'Rina', noHp: '' }],
  ['X-4', null],
])('finds who leads %s', (kelas, contact) => {
  const accounts = [
    { nama: 'Tanpa Kelas', wali_kelas: '-', role: 'guru' },
    { nama: 'Anton', wali_kelas: 'X-1, X-4', role: 'guru, nonaktif' },
    { nama: ' Bayu Prasetyo ', wali_kelas: 'X-1, Kelas X-2', role: 'guru' },
    { nama: 'Rina', wali_kelas: 'X-3', role: 'guru' },
  ];
  expect(pickWaliContact(kelas, accounts, staff)).toEqual(contact);
});
