/*
 * Checks how class names are read: their grade, their level, the names under which settings may
 * hold them, their order and the form in which a typed name is stored. One table of names serves
 * both the functions here and the database's own reading, so that the two can't drift apart
 * unnoticed.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestBackend, type TestBackend } from '../../../tests/harness';
import {
  classAsWritten,
  compareKelasOrder,
  getKelasLevel,
  gradeOfClass,
  KINDERGARTEN,
  settingNames,
} from './classNames';

let school: TestBackend;
beforeAll(async () => {
  school = await startTestBackend();
});
afterAll(() => school.close());

const NAMES: [kelas: string | null, grade: number | null, level: string][] = [
  ['IA', 1, 'I'],
  ['I-B', 1, 'I'],
  ['IIIC', 3, 'III'],
  ['IVA', 4, 'IV'],
  ['VB', 5, 'V'],
  ['VIB', 6, 'VI'],
  ['1A', 1, '1'],
  ['Kelas VII-A', 7, 'VII'],
  ['Kelas7', 7, '7'],
  ['7B', 7, '7'],
  ['07', 7, '7'],
  ['7.2', 7, '7'],
  ['VIIIB', 8, 'VIII'],
  ['kls viii b', 8, 'VIII'],
  ['IXA', 9, 'IX'],
  ['X1', 10, 'X'],
  ['X TKJ 1', 10, 'X'],
  ['XTKJ1', 10, 'X'],
  ['XIPA1', 10, 'X'],
  ['10IPA1', 10, '10'],
  ['XI_IPS', 11, 'XI'],
  ['XIIPA 2', 11, 'XI'],
  ['XIIA', 12, 'XII'],
  ['XIIIPS1', 12, 'XII'],
  ['12 AKL 1', 12, '12'],
  ['TK B', KINDERGARTEN, 'TK B'],
  ['TK-A 2', KINDERGARTEN, 'TK A'],
  ['TK Melati', KINDERGARTEN, 'TK'],
  ['Kelompok B1', KINDERGARTEN, 'KELOMPOK B'],
  ['PAUD', KINDERGARTEN, 'PAUD'],
  ['KB', KINDERGARTEN, 'KB'],
  ['RA-B 1', KINDERGARTEN, 'RA B'],
  // Majors and names are no grades.
  ['TKJ-1', null, 'TKJ'],
  ['IPA 2', null, 'IPA'],
  ['Xaverius', null, 'XAVERIUS'],
  ['13', null, '13'],
  ['123', null, '123'],
  [' ', null, ''],
  [null, null, ''],
];

test.each(NAMES)('class %j is of grade %j, its level is "%s"', (kelas, grade, level) => {
  expect([gradeOfClass(kelas), getKelasLevel(kelas)]).toEqual([grade, level]);
});

// Names that coincide are listed once: "12 AKL 1" has no prefix to lose, so its plain name adds
// nothing.
test('settings find a class by its name and by its level in both spellings', () => {
  expect(settingNames('Kelas VII-A')).toEqual(['Kelas VII-A', 'VII-A', 'VII', '7']);
  expect(settingNames('12 AKL 1')).toEqual(['12 AKL 1', '12', 'XII']);
  expect(settingNames('TK A')).toEqual(['TK A', 'TK']);
});

// The ordinality keeps the rows in the order of the names sent, without which the two lists
// couldn't be compared by place. Null and blank names must give an empty list on both sides.
test('the database reads every name as the screens do', async () => {
  const classes = NAMES.map(([kelas]) => kelas);
  const { rows } = await school.db.pg.query<{ sebutan: string[] }>(
    'select layanan.sebutan_kelas(kelas) as sebutan from unnest($1::text[]) with ordinality as nama (kelas, urut) order by urut',
    [classes],
  );
  expect(rows.map(({ sebutan }) => sebutan)).toEqual(classes.map(settingNames));
});

test('classes go from kindergarten upwards, those without a grade last', () => {
  const classes = ['IPS 2', 'XII IPA 1', 'X-10', 'IX A', 'X-2', '6B', '7B', 'VIII', 'TK B', 'TK A'];
  expect(classes.sort(compareKelasOrder).join(', ')).toBe(
    'TK A, TK B, 6B, 7B, VIII, IX A, X-2, X-10, XII IPA 1, IPS 2',
  );
});

// A known class wins over the typed form: "x akl 1" finds "10 AKL 1" because both read as grade
// 10, AKL, 1. A name that matches none loses its "Kelas" and goes into capitals; "X-21" must not
// be taken for "X-2".
test.each([
  ['xii-ipa-1', 'XII-IPA-1'],
  [' x-2 ', 'X-2'],
  ['kelompok a', 'Kelompok A'],
  ['X-1a', 'X-1A'],
  ['vii-a', 'Kelas VII-A'],
  ['Kelas X-2', 'X-2'],
  ['Kelas IX-B', 'IX-B'],
  ['VIIA', 'Kelas VII-A'],
  ['7 a', 'Kelas VII-A'],
  ['x akl 1', '10 AKL 1'],
  ['7 b', '7 B'],
  ['x 2', 'X-2'],
  ['X-21', 'X-21'],
  ['XI-2', 'XI-2'],
])('the class typed as "%s" is stored as "%s"', (typed, stored) => {
  expect(classAsWritten(typed, ['X-2', 'Kelompok A', 'Kelas VII-A', '10 AKL 1'])).toBe(stored);
});
