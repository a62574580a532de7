/*
 * Checks which periods count as running or due, which lessons lack a journal entry and which
 * classes lack a teacher. The clock is fixed to one school day, and `slot`, `entry` and `day`
 * build rows whose defaults fit together, so a case states just what differs.
 */
import { expect, it } from 'vitest';
import { type DutyJournalEntry, dutyLessons } from '@/duty-desk/shared/dutyDay';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { nearestPeriod } from '@/timetable/shared/lessonClock';
import { emptyLessons, type JournalRow, periodsDue, runningPeriod, teachersMissing } from './lessonsOfDay';

/**
 * Without a zone suffix the text is read as local time, so the hours hold in whatever zone the
 * tests run.
 */
const at = (time: string) => new Date(`2026-03-02T${time}:00`);

// In a break no period runs while the nearest is the coming one: 09:20 gives 0 and 4. After school
// both stay at 10.
it.each([
  ['06:59', 0, 1],
  ['07:00', 1, 1],
  ['09:14', 3, 3],
  ['09:20', 0, 4],
  ['09:30', 4, 4],
  ['12:00', 0, 7],
  ['14:30', 10, 10],
  ['23:59', 10, 10],
])('at %s period %i runs, and %i is the nearest', (time, running, nearest) => {
  expect([runningPeriod(at(time)), nearestPeriod(at(time))]).toEqual([running, nearest]);
});

// Seen at 10:00 on the middle day: the day before is due in full, the same day up to its running
// period 4, the next not at all.
it.each([
  ['2026-03-01', 10],
  ['2026-03-02', 4],
  ['2026-03-03', 0],
])('of %s the first %i periods are due', (day, periods) => {
  expect(periodsDue(day, at('10:00'))).toBe(periods);
});

const slot = (jam_ke: number, more: Partial<DaySlot> = {}): DaySlot => ({
  id: jam_ke,
  jam_ke,
  jam_mulai: null,
  kelas: 'X-1',
  mapel: 'Matematika',
  username_guru: 'ani',
  nama_guru: 'Ani',
  ...more,
});
/**
 * The class differs from the slot's in case and by a trailing space, yet the entry must still
 * count for it.
 */
const entry = (more: Partial<JournalRow> = {}): JournalRow => ({
  id_jurnal: '1',
  kelas: 'x-1 ',
  mata_pelajaran: 'Matematika Wajib',
  materi_kegiatan: '',
  username_guru: 'ani',
  nama_guru: 'Ani, S.Pd.',
  created_at: '',
  ...more,
});
const day = (username: string, status: string, jam_masuk: string | null = null) =>
  ({ username, status, jam_masuk, nama_guru: null }) as TeacherAttendance;

it.each<[string, JournalRow[], TeacherAttendance[], number]>([
  ['nobody has written anything', [], [], 1],
  ['an entry covers the subject by a longer name', [entry()], [], 0],
  ['the entry names no subject', [entry({ mata_pelajaran: null })], [], 0],
  ['the entry is about another class', [entry({ kelas: 'X-10' })], [], 1],
  ['the entry is a colleague’s', [entry({ username_guru: 'budi', nama_guru: 'Budi' })], [], 1],
  ['the teacher is ill', [], [day('ani', 'Sakit')], 0],
  ['the teacher has asked for leave', [], [day('ani', 'Pending - Izin')], 0],
  ['the teacher is out on duty', [], [day('ani', 'Dinas Luar')], 1],
])('%s', (_, journal, staff, missed) => {
  // Period 5 lies beyond `until: 4`, so at most one of the two lessons can be reported.
  const slots = [slot(1), slot(5)];
  expect(emptyLessons({ slots, journal, staff, until: 4 })).toHaveLength(missed);
});

it('tells of each class that the duty desk calls empty why it has no teacher', () => {
  const lesson = (id: number, kelas: string, username_guru: string, jam_ke = 1) =>
    slot(jam_ke, { id, kelas, username_guru, nama_guru: null, jam_mulai: '07:00' });
  const slots = [
    lesson(1, 'X-10', 'ani'),
    lesson(2, 'X-2', 'budi'),
    lesson(3, 'X-3', 'citra'),
    lesson(4, 'X-4', 'ani', 2),
    lesson(5, 'X-5', 'dewi'),
    lesson(6, 'X-6', 'eka'),
  ];
  const staff = [
    day('budi', 'Pending - Dinas Luar'),
    day('citra', 'Telat', '2026-03-02T00:20:00Z'),
    day('dewi', 'Sakit'),
  ];
  const substitute = {
    kelas: 'X-5',
    jam_ke: 1,
    status_guru: 'Sakit',
    guru_inval: 'Fajar',
  } as DutyJournalEntry;
  const lessons = dutyLessons({
    midnight: at('00:00'),
    slots,
    staff,
    entries: [substitute],
    journal: [],
    // Whoever takes the attendance is there, checked in or not.
    attendance: [{ kelas: 'X-6', mapel: 'Matematika' }],
    tolerance: 15,
    holiday: null,
  });
  const waiting = (time: string) =>
    teachersMissing({ lessons, staff }, at(time)).classes.map(({ kelas, reason }) => `${kelas} ${reason}`);
  expect(waiting('07:10')).toEqual([]);
  // Ten minutes in, the tolerance of 15 still holds; at twenty it is over. X-5 has a substitute,
  // X-6 has its attendance taken and the lesson in X-4 belongs to period 2, so three classes
  // remain.
  expect(waiting('07:20')).toEqual(['X-2 Dinas Luar', 'X-3 Belum Dicek', 'X-10 Belum Absen']);
});
