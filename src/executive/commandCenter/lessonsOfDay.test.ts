import { expect, it } from 'vitest';
import type { StaffDayRow } from '@/teacher-attendance/shared/staffRows';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { nearestPeriod } from '@/timetable/shared/lessonClock';
import {
  emptyLessons,
  type JournalRow,
  lessonsWithoutTeacher,
  periodsDue,
  runningPeriod,
} from './lessonsOfDay';

const at = (time: string) => new Date(`2026-03-02T${time}:00`);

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
  ({ username, status, jam_masuk, nama_guru: null }) as StaffDayRow;

it.each<[string, JournalRow[], StaffDayRow[], number]>([
  ['nobody has written anything', [], [], 1],
  ['an entry covers the subject by a longer name', [entry()], [], 0],
  ['the entry names no subject', [entry({ mata_pelajaran: null })], [], 0],
  ['the entry is about another class', [entry({ kelas: 'X-10' })], [], 1],
  ['the entry is a colleague’s', [entry({ username_guru: 'budi', nama_guru: 'Budi' })], [], 1],
  ['the teacher is ill', [], [day('ani', 'Sakit')], 0],
  ['the teacher has asked for leave', [], [day('ani', 'Pending - Izin')], 0],
  ['the teacher is out on duty', [], [day('ani', 'Dinas Luar')], 1],
])('%s', (_, journal, staff, missed) => {
  const slots = [slot(1), slot(5)];
  expect(emptyLessons({ slots, journal, staff, until: 4 })).toHaveLength(missed);
});

it('names the classes that wait for a teacher now', () => {
  const slots = [
    slot(1, { id: 1, kelas: 'X-10' }),
    slot(1, { id: 2, kelas: 'X-2', username_guru: 'budi' }),
    slot(1, { id: 3, kelas: 'X-3', username_guru: 'citra' }),
    slot(2, { id: 4, kelas: 'X-4' }),
  ];
  const staff = [day('budi', 'Pending - Dinas Luar'), day('citra', 'Telat', '2026-03-02T00:20:00Z')];
  expect(lessonsWithoutTeacher(slots, staff, 1).map(({ kelas, reason }) => [kelas, reason])).toEqual([
    ['X-2', 'Dinas Luar'],
    ['X-10', 'Belum Absen'],
  ]);
});
