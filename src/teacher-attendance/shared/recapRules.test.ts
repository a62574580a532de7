/*
 * Pins down the rules that turn a month's records into counters for each teacher. The small
 * helpers come first: working week, days off, holiday dates and the reading of a status. The
 * middle part runs buildRecap on November 2026 with one active and one blocked account, varying
 * attendance, mode, today and the first day. In that month the 1st is a Sunday and Wednesday the
 * 4th a holiday, so up to Friday the 6th the working days are 2, 3, 5 and 6.
 */
import { describe, expect, it } from 'vitest';
import { WEEKDAYS } from '@/core/lib/dates';
import {
  type AttendanceRow,
  buildLiburSet,
  buildRecap,
  countedAs,
  detectHariKerja,
  formatJamRekap,
  isHariLiburEvent,
  type MonthRecords,
  type RecapMode,
} from './recapRules';

const WEEK = ['Senin', 'Selasa', 'Rabu', 'Kamis', 'Jumat'];

// Five days need all of Monday to Friday and no Saturday. Names are compared without regard to
// case or outer spaces, so ' sabtu ' makes six. A timetable with a gap, or none, falls back on
// six.
it.each([
  ['Saturday is free', WEEK, 5],
  ['Saturday is taught', [...WEEK, ' sabtu '], 6],
  ['half a timetable says nothing', WEEK.slice(1), 6],
  ['no timetable', [], 6],
])('%s', (_, days, count) => {
  expect(detectHariKerja(days)).toBe(count);
});

it.each([
  ['Libur Nasional', true],
  ['cuti bersama', true],
  ['Kegiatan', false],
])('an item of the kind "%s" is a day off: %s', (jenis, isFree) => {
  expect(isHariLiburEvent({ jenis })).toBe(isFree);
});

it('cuts holidays to the month and keeps the first name of a day', () => {
  const event = (tanggal: string, tanggal_akhir: string | null, nama: string) => ({
    tanggal,
    tanggal_akhir,
    nama,
    jenis: 'Libur',
  });
  // Jeda starts in October, so only 1 and 2 November remain of it. Lain comes second on the 2nd
  // and loses. Sehari ends before it starts and is taken as the single day of its start.
  const libur = buildLiburSet(
    [
      event('2026-10-30', '2026-11-02', 'Jeda'),
      event('2026-11-02', null, 'Lain'),
      event('2026-11-09', '2026-11-01', 'Sehari'),
    ],
    '2026-11',
  );
  expect([...libur]).toEqual([
    ['2026-11-01', 'Jeda'],
    ['2026-11-02', 'Jeda'],
    ['2026-11-09', 'Sehari'],
  ]);
});

// 'Dinas Luar' is presence once approved, but only leave while pending. 'Pending - Sakit' counts
// as sick at once.
it.each([
  ['Tepat', 'hadirTepat'],
  ['Hadir (Telat)', 'telat'],
  ['Pending - Sakit', 'sakit'],
  ['Pending - Dinas Luar', 'izin'],
  ['Dinas Luar', 'hadirTepat'],
  ['Alpha', 'alpha'],
])('%s counts as %s', (status, counter) => {
  expect(countedAs(status)).toBe(counter);
});

describe('the recap of November 2026', () => {
  // The capital in 'Siti' is on purpose: the account is 'siti', and the rows have to find it all
  // the same.
  const row = (day: number, status: string, more: Partial<AttendanceRow> = {}): AttendanceRow => ({
    username: 'Siti',
    nama_guru: null,
    tanggal: `2026-11-${String(day).padStart(2, '0')}`,
    status,
    jam_masuk: null,
    jam_pulang: null,
    created_at: '2026-11-01T00:00:00Z',
    ...more,
  });
  // The lessons of 'lain' only make the week one of five days. Siti's single lesson, on Tuesday,
  // names her in capitals and without a username, so it can be matched by name alone. 'lama' is
  // blocked by the 'nonaktif' in his role.
  const records = (attendance: AttendanceRow[]): MonthRecords => ({
    accounts: [
      { username: 'siti', nama: 'Siti', role: 'guru' },
      { username: 'lama', nama: 'Lama', role: 'guru, nonaktif' },
    ],
    timetable: [
      ...WEEK.map(hari => ({ hari, username_guru: 'lain', nama_guru: null })),
      { hari: 'Selasa', username_guru: null, nama_guru: 'SITI' },
    ],
    calendar: [{ tanggal: '2026-11-04', tanggal_akhir: null, nama: 'Hari Guru', jenis: 'Hari Besar' }],
    attendance,
    since: '2026-08-03',
  });
  // Siti is the first teacher here because 'lama' is left out of a month in which he has no
  // attendance.
  const siti = (attendance: AttendanceRow[], mode: RecapMode, today = '2026-11-06') =>
    buildRecap(records(attendance), '2026-11', mode, today).teachers[0]!;

  it('asks for every working day so far, and for none of a month to come', () => {
    // Monday 2 to Friday 6, without the holiday.
    const recap = siti(
      [row(2, 'Tepat'), row(3, 'Pending - Sakit'), row(3, 'Telat'), row(5, 'Dinas Luar')],
      'tetap',
    );
    // On the 3rd the late arrival outweighs the pending sick leave, so sakit stays 0. The 2nd and
    // the 5th are on time, the 6th has no record: 2 + 1 present and 1 absent make 4.
    expect(recap).toMatchObject({
      hadirTepat: 2,
      telat: 1,
      sakit: 0,
      alpha: 1,
      totalHadir: 3,
      totalTidakHadir: 1,
      targetHari: 4,
    });
    expect(recap.dailyData.map(({ status }) => status)).toEqual(['Tepat', 'Telat', 'Dinas Luar', 'Alpha']);
    // On 31 October no day of November has come yet, so nothing is asked for.
    expect(siti([], 'tetap', '2026-10-31')).toMatchObject({ targetHari: 0, alpha: 0 });
  });

  it('misses nobody today before the school closes, and counts who has come', () => {
    const on = (attendance: AttendanceRow[]) =>
      buildRecap(records(attendance), '2026-11', 'tetap', '2026-11-03', '2026-11-03').teachers[0]!;
    // The 3rd is still open and has no record, so it is neither an absence nor part of the target.
    // Only the 2nd is left.
    expect(on([row(2, 'Tepat')])).toMatchObject({ hadirTepat: 1, alpha: 0, targetHari: 1 });
    // Having come, she is counted on the open day too: late on the 3rd, absent on the 2nd, two
    // days asked for.
    expect(on([row(3, 'Telat')])).toMatchObject({ telat: 1, alpha: 1, targetHari: 2 });
  });

  it('asks only for the days of lessons in the other mode, and counts who came all the same', () => {
    const recap = siti([row(2, 'Telat'), row(5, 'Dinas Luar')], 'dinamis');
    // Monday has no lesson, but she came, so it joins Tuesday in the target of 2. 'Dinas Luar' on
    // Thursday, also without a lesson, is listed but adds nothing to totalHadir.
    expect(recap).toMatchObject({
      hariMengajar: ['Selasa'],
      telat: 1,
      alpha: 1,
      totalHadir: 1,
      targetHari: 2,
    });
    expect(recap.dailyData.map(({ status }) => status)).toEqual([
      'Telat',
      'Alpha',
      'Dinas Luar',
      'Tidak Ada Jadwal',
    ]);
  });

  it('counts work on a Sunday, and leave that is already asked for', () => {
    const recap = siti([row(1, 'Tepat'), row(9, 'Pending - Izin'), row(10, 'Dinas Luar')], 'tetap');
    // The absences are the 2nd, 3rd, 5th and 6th. Of the days still to come the pending leave of
    // the 9th counts, while the 'Dinas Luar' of the 10th doesn't: hadirTepat is 1 for the Sunday
    // alone.
    expect(recap).toMatchObject({ hadirTepat: 1, izin: 1, alpha: 4, targetHari: 5 });
  });

  it('gives no time of arrival to somebody who stayed away', () => {
    const [ill, old] = siti([row(2, 'Sakit'), row(3, 'Tepat')], 'tetap').dailyData;
    // Neither row has a jam_masuk. Who was present gets created_at in its place; who was ill keeps
    // null.
    expect([ill!.jam_masuk, old!.jam_masuk]).toEqual([null, '2026-11-01T00:00:00Z']);
  });

  it('asks nobody for the days of a namesake', () => {
    const { accounts, timetable, ...rest } = records([]);
    const namesake = { username: 'siti2', nama: 'Siti', role: 'guru' };
    const lesson = { hari: 'Jumat', username_guru: 'siti2', nama_guru: 'Siti' };
    const days = (own: typeof timetable) => {
      const month = { ...rest, accounts: [...accounts, namesake], timetable: own };
      const { teachers, senama } = buildRecap(month, '2026-11', 'dinamis', '2026-11-06');
      return [teachers.map(({ hariMengajar }) => hariMengajar), senama];
    };
    // A username on the lesson decides between the two. Without one the name fits both: each gets
    // the Friday, and the name is reported in senama.
    expect(days([lesson])).toEqual([[[], ['Jumat']], []]);
    expect(days([{ ...lesson, username_guru: null }])).toEqual([[['Jumat'], ['Jumat']], ['Siti']]);
  });

  it('misses nobody before the own first day at work, nor before the school’s first record', () => {
    const { accounts, ...month } = records([row(3, 'Tepat')]);
    // Gives hariEfektif, totalHadir, alpha and targetHari, in this order, for a teacher who came
    // on the 3rd only.
    const recapWith = (mulai: string | null, since: string | null) => {
      const known = { ...month, since, accounts: [{ ...accounts[0]!, mulai }] };
      const { teachers, hariEfektif } = buildRecap(known, '2026-11', 'tetap', '2026-11-06');
      const { totalHadir, alpha, targetHari } = teachers[0]!;
      return [hariEfektif, totalHadir, alpha, targetHari];
    };
    expect(recapWith(null, '2026-08-03')).toEqual([4, 1, 3, 4]);
    // Starting on the 5th takes away the absence of the 2nd but not the attendance of the 3rd,
    // which stays in the target. The school's own 4 days don't change.
    expect(recapWith('2026-11-05', '2026-08-03')).toEqual([4, 1, 2, 3]);
    // Here the school itself begins on the 3rd, so its working days drop to 3 as well.
    expect(recapWith(null, '2026-11-03')).toEqual([3, 1, 2, 3]);
    expect(
      buildRecap({ ...records([]), since: null }, '2026-11', 'tetap', '2026-11-06').teachers,
    ).toMatchObject([{ alpha: 0, targetHari: 0 }]);
  });

  it('leaves out blocked accounts but in months in which they still worked', () => {
    const names = (attendance: AttendanceRow[]) =>
      buildRecap(records(attendance), '2026-11', 'tetap', '2026-11-06').teachers.map(({ nama }) => nama);
    expect(names([])).toEqual(['Siti']);
    expect(names([row(2, 'Tepat', { username: 'lama' })])).toEqual(['Lama', 'Siti']);
    // He was there on Monday and Thursday, and has left since.
    const [left] = buildRecap(
      records([row(2, 'Tepat', { username: 'lama' }), row(5, 'Tepat', { username: 'lama' })]),
      '2026-11',
      'tetap',
      '2026-11-30',
    ).teachers;
    // His last attendance ends what is asked of him: the 2nd and 5th present, the 3rd absent, the
    // 4th a holiday, and nothing after that up to the 30th.
    expect(left).toMatchObject({ totalHadir: 2, alpha: 1, targetHari: 3 });
  });
});

// Each text is one teacher, each digit a place in WEEKDAYS, from 1 for Monday to 6 for Saturday.
// In the first case a single teacher's Saturday doesn't make a six-day week. In the second nobody
// has a full week, but together they teach on all six days.
it.each([
  ['one alone teaches on Saturdays', ['12345', '12345', '123456'], 5],
  ['nobody teaches every day', ['135', '246', '14', '256', '3'], 6],
])('knows the working week where %s', (_, teachers, hariKerja) => {
  const timetable = teachers.flatMap((days, at) =>
    Array.from(days, day => ({ hari: WEEKDAYS[Number(day)]!, username_guru: `${at}`, nama_guru: null })),
  );
  const month = { accounts: [], timetable, calendar: [], attendance: [], since: null };
  expect(buildRecap(month, '2026-11', 'tetap', '2026-11-30').hariKerja).toBe(hariKerja);
});

it('reads all stored forms of a time', () => {
  // Built from local parts, so 07:05 is expected in whatever time zone the test runs. The ISO text
  // without its Z still holds the UTC clock and has to be read as UTC, although Date alone would
  // take it for local time.
  const local = new Date(2026, 10, 2, 7, 5);
  const iso = local.toISOString();
  for (const value of [local.getTime(), String(local.getTime()), iso, iso.replace('Z', ''), '07.05.12'])
    expect(formatJamRekap(value)).toBe('07:05');
  expect(formatJamRekap(null)).toBe('-');
});
