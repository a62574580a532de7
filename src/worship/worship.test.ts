/*
 * Checks the rules for sessions, recaps, class attendance and memorisation by calling plain
 * functions, without a screen or a backend. The students at the top are shared between tests,
 * which spread them into new objects rather than change them. Expected figures are written out as
 * literals, so another way of rounding, breaking ties or counting days shows at once. One test
 * follows a recap further, on to the sheet and the printed page.
 */
import { expect, test } from 'vitest';
import { DEFAULT_MASTER_KOP } from '@/core/lib/letterhead';
import type { SessionUser } from '@/core/session/sessionRecord';
import { computeClassAttendance } from './classAttendance';
import { continued, EMPTY_FORM, formProblem, memorisationRow } from './memorisation';
import { ALL_CLASSES, buildPrayerRecap, recapRange, type StudentDays } from './prayerRecap';
import { findByText, latestRows, notedOf, type PrayerAttendance, presentIn, sessionAt } from './prayers';
import { prayerPaper } from './reportPapers';
import { prayerSheet } from './reportSheets';
import { SURAH_NAMES } from './shared/words';

const AISYAH = { nis: '101', nama: 'Aisyah', kelas: 'X-1' };
const BUDI = { nis: '102', nama: 'Budi Santoso', kelas: 'X-1' };
const CITRA = { nis: '201', nama: 'Citra', kelas: 'X-2' };
const STUDENTS = [AISYAH, BUDI, CITRA];

// The times lie on both sides of each change: 10:59 still belongs to the earlier session and 11:00
// to the next.
test.each([
  ['05:00', 'Dhuha'],
  ['10:59', 'Dhuha'],
  ['11:00', 'Dhuhur'],
  ['13:59', 'Dhuhur'],
  ['14:00', 'Ashar'],
])('whoever opens the book at %s has come for %s', (time, session) => {
  expect(sessionAt(new Date(`2027-01-04T${time}`))).toBe(session);
});

test('a search begins with three characters of a name or number', () => {
  // Null says that the search hasn't begun, which differs from a list without matches.
  expect(findByText('bu', STUDENTS)).toBeNull();
  expect(findByText('SANT', STUDENTS)).toEqual([BUDI]);
  expect(findByText('201', STUDENTS)).toEqual([CITRA]);
});

test('the last word on a prayer counts, and being excused is not being there', () => {
  const row = (nis: string, status: string, jam_scan = '07.05') =>
    ({ id_sekolah: 'A', tanggal: '2027-01-04', nis, sesi: 'Dhuha', status, jam_scan }) as PrayerAttendance;
  // Both rows of 101 have the same time, so their order decides and the later excuse replaces
  // 'Hadir'. 102 came late and still counts as present.
  const rows = latestRows([row('101', 'Hadir'), row('102', 'Terlambat'), row('101', "Udzur Syar'i")]);
  expect(presentIn(notedOf(rows).Dhuha)).toEqual(new Set(['102']));
  // The school's record is read first and may still be the newer one.
  const both = [row('102', 'Alpha', '07.20'), ...rows, row('101', 'Hadir', '07.10')];
  // Here the time beats the order: the 'Alpha' of 07.20 stands first in the list and still
  // outweighs the 'Terlambat' of 07.05. For 101 the scan of 07.10 replaces the excuse.
  expect(presentIn(notedOf(both).Dhuha)).toEqual(new Set(['101']));
});

test.each([
  ['Bulan Ini', '2025-03-15', '2025-03-01', ''],
  ['Semester Ganjil', '2025-03-15', '2024-07-01', '2024-12-31'],
  ['Semester Ganjil', '2025-07-01', '2025-07-01', '2025-12-31'],
  ['Semester Ganjil', '2025-06-30', '2024-07-01', '2024-12-31'],
  ['Semester Genap', '2024-09-15', '2025-01-01', '2025-06-30'],
  ['Semua Waktu', '2025-03-15', '', ''],
  ['Rentang Khusus', '2025-03-15', '2025-02-01', ''],
] as const)('%s on %s', (period, today, mulai, sampai) => {
  // The same custom dates go in with each period, yet just 'Rentang Khusus' may use them. The
  // first semester turns over on 1 July: on 30 June 2025 it is still that of 2024, a day later
  // that of 2025. An empty end leaves the range open.
  expect(recapRange(period, today, { mulai: '2025-02-01', sampai: '' })).toEqual({ mulai, sampai });
});

/**
 * Two of the three counted days were attended, since coming late counts: 2 / 3 gives 67. The dash
 * is a day without a record.
 */
const AISYAHS: StudentDays = {
  nis: '101',
  nama_siswa: 'Aisyah',
  kelas: 'X-1',
  harian: { '2026-01-05': 'H', '2027-01-04': 'T', '2027-01-05': '-' },
  dihitung: 3,
};
const GRADUATE: StudentDays = {
  nis: '900',
  nama_siswa: '<b>Lulus</b>',
  kelas: 'X-1',
  harian: { '2027-01-05': 'A' },
  dihitung: 3,
};

test('a recap holds the whole class, and a day without a record lowers the share', () => {
  // Belongs to the class but has no record at all, and must still get a row.
  const absent = { ...AISYAHS, harian: {} };
  const { dates, rows, totals, presentOn, avgPersen } = buildPrayerRecap([
    AISYAHS,
    GRADUATE,
    { ...absent, nis: '102', nama_siswa: 'Budi' },
    { ...AISYAHS, nis: '103', nama_siswa: 'Citra', harian: { '2027-01-05': 'H' }, dihitung: 2 },
    // Came after the last of these days.
    { ...absent, nis: '104', nama_siswa: 'Dewi', dihitung: 0 },
  ]);
  expect(dates).toEqual(['2026-01-05', '2027-01-04', '2027-01-05']);
  // The graduate goes in second and comes out first, so the numbers are given after sorting. Citra
  // has one of two days, which makes 50. Dewi has no day that counts, and null keeps her apart
  // from somebody who missed them all.
  expect(rows.map(({ no, nis, persen }) => [no, nis, persen])).toEqual([
    [1, '900', 0],
    [2, '101', 67],
    [3, '102', 0],
    [4, '103', 50],
    [5, '104', null],
  ]);
  expect(totals).toEqual({ H: 2, T: 1, S: 0, U: 0, A: 1 });
  expect(presentOn['2026-01-05']).toBe(1);
  // The mean of the shares that exist: 0, 67, 0 and 50 make about 29. Dewi's null is left out, as
  // a fifth share of zero would pull it down to 23.
  expect(avgPersen).toBe(29);
  // The same zero count gives 0 instead of null here, where the recap has no dates at all.
  expect(buildPrayerRecap([{ ...absent, dihitung: 0 }]).rows).toMatchObject([{ persen: 0 }]);
});

test('the same day of two years keeps two columns, and names stay text on paper', () => {
  const recap = buildPrayerRecap([{ ...GRADUATE, harian: { '2026-01-05': 'H', '2027-01-05': 'A' } }]);
  const { columns, rows } = prayerSheet(recap);
  const dated = columns.filter(({ header }) => header === '05/01');
  // Each column is read from top to bottom: first the student's mark, then the sum in the closing
  // row. An 'A' adds nothing to those present, hence 0.
  expect(dated.map(({ key }) => rows.map(row => row[key]))).toEqual([
    ['H', 1],
    ['A', 0],
  ]);
  const stationery = {
    kop: { ...DEFAULT_MASTER_KOP, kopUrl2: 'javascript:alert(1)' },
    signer: 'Siti',
    footer: '',
  };
  const html = prayerPaper(recap, { kelas: ALL_CLASSES, sesi: 'Dhuha' }, 'Semua Waktu', stationery);
  expect(html).toContain('&lt;b&gt;Lulus&lt;/b&gt;');
  // A sheet a month; the last one adds up.
  const sheets = html.split('break-after:page');
  // The page break stands between sheets and not after the last, so splitting there gives one
  // piece for each month.
  expect(sheets.map(sheet => /KEGIATAN (\w+ \d+)/.exec(sheet)?.[1])).toEqual([
    'JANUARI 2026',
    'JANUARI 2027',
  ]);
  expect(sheets.map(sheet => sheet.includes('REKAPITULASI</th>'))).toEqual([false, true]);
  expect(html).not.toContain('javascript:');
});

test('among equals the first class is the best, and the one that misses more the weakest', () => {
  // The numbers are built from class and index, so 'C2' is the third student of class C.
  const members = (kelas: string, count: number) =>
    Array.from({ length: count }, (_, index) => ({ nis: `${kelas}${index}`, nama: '', kelas }));
  const students = [
    ...members('A', 2),
    ...members('B', 2),
    ...members('C', 4),
    ...members('D', 1),
    ...members('E', 1),
  ];
  // 'kosong' has no students and drops out of the result, which lists five classes.
  const classes = ['A', 'B', 'C', 'D', 'E', 'kosong'];
  const present = ['A0', 'B0', 'C0', 'C1', 'D0'].map(nis => [nis, 'Hadir'] as const);
  // An excuse of the day or of this prayer makes nobody present, and nobody missing.
  const away = { C3: 'Sakit', A1: 'Alpha' } as const;
  const school = computeClassAttendance(
    classes,
    students,
    new Map([...present, ['C2', "Udzur Syar'i"]]),
    away,
  );
  // D is best with its one student present. A, B and C each reach half, but C misses nobody
  // because its other two are excused; A and B miss one each, and A comes first. E has no mark for
  // this prayer, so it can't be the weakest, though its student is among the 10 of whom 5 are
  // present.
  expect([school.best?.kelas, school.weakest?.kelas, school.persen]).toEqual(['D', 'A', 50]);
  expect(school.classes.map(({ missing }) => missing.length)).toEqual([1, 1, 0, 0, 0]);
  const alone = computeClassAttendance(classes, students, new Map([['D0', 'Hadir']]), away);
  // With a single class noted there is a best and no weakest. The day's marks for A1 and C3 don't
  // make their classes count as noted.
  expect([alone.best?.kelas, alone.weakest]).toEqual(['D', undefined]);
  // A prayer that nobody has noted yet has neither the best class nor anybody who misses it.
  const early = computeClassAttendance(classes, students, new Map(), away);
  expect([early.best, early.weakest, early.classes.flatMap(({ missing }) => missing)]).toEqual([
    undefined,
    undefined,
    [],
  ]);
});

test('a recitation goes on after the last verse; a prayer has a name and no verses', () => {
  const user = { id_sekolah: 'A', nama: '', username: 'guru' } as SessionUser;
  // Going on from a surah switches the kind to one with verses and keeps the grade. After verse 7
  // the next part starts and ends at 8.
  const next = continued(
    { ...EMPTY_FORM, kind: 'SSKU', grade: 'Kurang Lancar' },
    { surah: 'Yunus', ayat_akhir: 7 },
  );
  expect(memorisationRow(user, AISYAH, next, { id: 'x', at: new Date() })).toMatchObject({
    jenis_setoran: 'Hafalan Baru',
    surah: 'Yunus',
    ayat_mulai: 8,
    ayat_akhir: 8,
    nilai: 'Kurang Lancar',
    penguji: 'guru',
  });
  expect(
    memorisationRow(user, AISYAH, { ...next, toVerse: null }, { id: 'x', at: new Date() }).ayat_akhir,
  ).toBe(1);
  // A kind without verses stores 1, although the form still holds verse 8.
  expect(
    memorisationRow(user, AISYAH, { ...next, kind: 'SSKU' }, { id: 'x', at: new Date() }).ayat_akhir,
  ).toBe(1);
  // Spaces alone don't count as a name.
  expect(formProblem({ ...next, kind: "Do'a Pendek", surah: '  ' })).toBe("Nama Do'a / SSKU wajib diisi");
  expect(formProblem({ ...next, surah: '' })).toBe('Surah wajib dipilih');
  // The index starts at 0, so the 36th surah is at 35. The length would also show a lost or
  // doubled dot in the long string.
  expect([SURAH_NAMES.length, SURAH_NAMES[35], SURAH_NAMES[113]]).toEqual([114, 'Ya Sin', 'An-Nas']);
});
