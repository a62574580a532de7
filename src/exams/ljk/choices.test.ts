/*
 * Checks the rules behind the choices a teacher makes around an exam, as plain functions on plain
 * values: which classes and subjects are offered, how classes are toggled, which evaluation names
 * are listed and which students the roster shows.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '@/core/session/sessionRecord';
import { levelsOf, toggledClass, toggledLevel } from './classChoice';
import { evaluationList } from './evaluations';
import type { AnswerSheetResult } from './exam';
import { buildRoster, resultsByNis, visibleRows } from './roster';
import { scopeOf } from './scopeRules';

/**
 * The dash means no homeroom: it must not turn up among the classes.
 */
const session = { role: 'guru', kelas: 'X-9', mapel: 'Seni', waliKelas: '-' } as SessionUser;

// Classes of the account replace those of the session, which only step in when the account has
// none; timetable and homeroom add to them. The order goes by number, so X-2 comes before X-10.
test.each([
  ['the account', { account: { kelas: '{"IPA":["X-10","X-2"]}', mapel: 'IPA' } }, ['X-2', 'X-10'], ['IPA']],
  ['an empty account', { account: { kelas: '[]', mapel: '-' } }, ['X-9'], ['Seni']],
  ['the timetable', { timetable: [{ kelas: ' XI-1 ', mapel: 'IPS' }] }, ['X-9', 'XI-1'], ['IPS', 'Seni']],
  ['the homeroom', { session: { ...session, waliKelas: 'VII-A' } }, ['VII-A', 'X-9'], ['Seni']],
  ['nothing', { session: { ...session, kelas: '', mapel: '' } }, [], ['Umum']],
])('a teacher may choose what %s names', (_, sources, classes, mapels) => {
  expect(scopeOf({ session, ...sources })).toEqual({ classes, mapels, seesAll: false, leads: false });
});

test.each([
  [{ session: { ...session, kelas: 'Semua' } }, true],
  [{ session: { ...session, role: 'kepsek' } }, true],
  [{ session }, false],
])('whoever teaches all classes, or leads the school, chooses among all: %#', (sources, seesAll) => {
  // "Semua" in the session grants the choice of all classes, but it isn't a class itself and must
  // not be offered as one.
  expect(scopeOf(sources).seesAll).toBe(seesAll);
  const school = { schoolClasses: ['X-1'], schoolSubjects: ['IPA', null] };
  expect(scopeOf({ ...sources, ...school })).toMatchObject({ mapels: ['IPA', 'Seni'] });
  expect(scopeOf({ ...sources, ...school }).classes).not.toContain('Semua');
});

test('classes are chosen one by one or by level, and never none', () => {
  // XI-1 and VII-A are alone in their levels, so neither level is offered.
  expect(levelsOf(['X-1', 'X-2', 'XI-1', 'VII-A', '7A', '7B'])).toEqual([
    { level: 'X', members: ['X-1', 'X-2'] },
    { level: '7', members: ['7A', '7B'] },
  ]);
  expect(toggledClass(['X-1'], 'X-1')).toEqual(['X-1']);
  expect(toggledClass(['X-1', 'X-2'], 'X-1')).toEqual(['X-2']);
  expect(toggledLevel(['X-1'], ['X-1', 'X-2'])).toEqual(['X-1', 'X-2']);
  // Removing the whole level would leave no class, so its first member stays.
  expect(toggledLevel(['X-1', 'X-2'], ['X-1', 'X-2'])).toEqual(['X-1']);
});

test('of evaluation names that differ only in capitals the first stands', () => {
  // " UH 1 " is trimmed and comes first, so "uh 1" counts as a repetition; the null is skipped.
  expect(evaluationList(['PTS', ' UH 1 '], ['uh 1', null, 'Kuis'])).toEqual(['PTS', 'UH 1', 'Kuis']);
});

test('whoever has changed class is still listed, by the result', () => {
  const students = [
    { nis: '1', nama: 'Ani', kelas: 'X-1' },
    { nis: '2', nama: 'Budi', kelas: 'X-2' },
  ];
  // Cici is no longer among the students; only her result still knows her, with class X-1.
  const results = [
    { nis: '1', nama_siswa: 'Ani', kelas: 'X-1' },
    { nis: '9', nama_siswa: 'Cici', kelas: 'X-1' },
  ] as AnswerSheetResult[];
  const names = (kelas: string) => buildRoster(students, results, kelas).roster.map(({ nama }) => nama);
  expect(names('all')).toEqual(['Ani', 'Budi', 'Cici']);
  expect(names('X-2')).toEqual(['Budi']);
  const { roster } = buildRoster(students, results, 'all');
  expect(visibleRows(roster, resultsByNis(results), '', 'pending').map(({ nis }) => nis)).toEqual(['2']);
  // The search ignores the blank and the capitals.
  expect(visibleRows(roster, resultsByNis(results), ' CI', 'scanned').map(({ nis }) => nis)).toEqual(['9']);
});
