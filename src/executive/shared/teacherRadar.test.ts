/*
 * Checks how attendance rows are matched to teachers, sorted into groups, decided upon and counted
 * for a day. The small builders `row`, `at` and `teacher` supply complete records, so that each
 * case spells out only the fields it depends on. Rows and teachers are separate lists on purpose:
 * what matters is often a teacher without a row, or a row that belongs to no teacher.
 */
import { expect, it } from 'vitest';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import { classifyTeacherAttendance, decidedStatus, disciplineOn } from './teacherRadar';

/**
 * `created_at` is filled in while `jam_masuk` stays null, so a row counted as present takes its
 * arrival time from `created_at` unless a test passes its own.
 */
const row = (username: string, status: string, more: Partial<TeacherAttendance> = {}): TeacherAttendance => ({
  id: username,
  username,
  status,
  nama_guru: null,
  keterangan: null,
  jam_masuk: null,
  jam_pulang: null,
  foto_bukti: null,
  data_inval: null,
  created_at: '2026-03-02T00:00:00+00:00',
  ...more,
});
/**
 * Month 2 is March. The local time becomes a UTC string, and the tests expect the same local clock
 * time back.
 */
const at = (hours: number, minutes: number) => new Date(2026, 2, 2, hours, minutes).toISOString();
const teacher = (username: string, nama = username) => ({ username, nama });

it.each([
  ['Tepat', 'hadir'],
  ['Dinas Luar', 'hadir'],
  ['Telat', 'terlambat'],
  ['Terlambat', 'terlambat'],
  ['Sakit', 'sakit'],
  ['Izin', 'sakit'],
  ['Alpha', 'sakit'],
  ['Cuti', 'sakit'],
  ['Pending - Dinas Luar', 'sakit'],
] as const)('counts "%s" among %s', (status, group) => {
  const groups = classifyTeacherAttendance([row('ani', status)], [teacher('ani'), teacher('budi')]);
  expect(groups[group]).toHaveLength(1);
  expect(groups.belumAbsen).toMatchObject([{ username: 'budi', jam: '-', jamPulang: '-' }]);
});

it('lists the first to come and the last to go on top', () => {
  // Ani stands first in both lists though Budi came earlier (650 before 705) and left later (1430
  // before 1410), so only sorting can give the expected order.
  const rows = [
    row('ani', 'Tepat', { jam_masuk: at(7, 5), jam_pulang: at(14, 10) }),
    row('budi', 'Tepat', { jam_masuk: at(6, 50), jam_pulang: at(14, 30) }),
    row('citra', 'Sakit'),
  ];
  const groups = classifyTeacherAttendance(rows, [teacher('ani'), teacher('budi'), teacher('citra')]);
  expect(groups.hadir.map(({ jam }) => jam)).toEqual(['06:50', '07:05']);
  expect(groups.pulang.map(({ jamPulang }) => jamPulang)).toEqual(['14:30', '14:10']);
  // Asking for leave at seven is no check-in at seven.
  expect(groups.sakit[0]!.jam).toBe('-');
});

it('knows an imported row by its name, but never takes that of a colleague', () => {
  // "Ani" is contained in "Rani Astuti", yet must stay without a row. The login `lama` belongs to
  // no teacher, so that row is found by name despite the degree after it, and is listed under the
  // login `budi`.
  const rows = [
    row('rani', 'Tepat', { nama_guru: 'Rani Astuti' }),
    row('lama', 'Telat', { nama_guru: 'Budi Santoso' }),
  ];
  const teachers = [
    teacher('ani', 'Ani'),
    teacher('rani', 'Rani Astuti'),
    teacher('budi', 'Budi Santoso, S.Pd.'),
  ];
  const groups = classifyTeacherAttendance(rows, teachers);
  expect(groups.hadir.map(({ username }) => username)).toEqual(['rani']);
  expect(groups.terlambat.map(({ username }) => username)).toEqual(['budi']);
  expect(groups.belumAbsen.map(({ username }) => username)).toEqual(['ani']);
});

it.each<[string, ...names: string[]]>([
  ['two teachers of one name', 'Siti Aminah', 'Siti Aminah, S.Pd.'],
  ['a longer name of somebody who isn’t a teacher', 'Siti'],
])('%s: the row says nothing of any', (_, ...names) => {
  // The logins become `guru0` and `guru1`, so `tu` matches none of them and only the name could
  // link the row. An ambiguous or merely partial name must leave everybody in `belumAbsen`.
  const teachers = names.map((nama, index) => teacher(`guru${index}`, nama));
  const groups = classifyTeacherAttendance([row('tu', 'Sakit', { nama_guru: 'SITI AMINAH' })], teachers);
  expect(groups.belumAbsen).toHaveLength(names.length);
});

it.each([
  ['Pending - Dinas Luar', 'Setujui', 'Dinas Luar'],
  ['Pending - Sakit', 'Setujui', 'Sakit'],
  ['Pending - Sakit', 'Tolak', 'Alpha'],
] as const)('%s, %s: %s', (status, decision, next) => {
  expect(decidedStatus(status, decision)).toBe(next);
});

it('counts only teachers in the trend', () => {
  // `tu` is not among the teachers and is skipped, which keeps `hadir` at 1. A request still
  // pending counts as `alpha`. The day is a Monday, hence "Sen".
  const rows = [row('ani', 'Tepat'), row('tu', 'Tepat'), row('budi', 'Pending - Izin')];
  expect(disciplineOn(new Date(2026, 2, 2), rows, [teacher('ani'), teacher('budi')])).toEqual({
    name: 'Sen',
    hadir: 1,
    terlambat: 0,
    alpha: 1,
  });
});
