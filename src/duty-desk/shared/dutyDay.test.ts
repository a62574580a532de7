/*
 * Checks how the duty desk judges the lessons of one day. The small builders make a plain slot,
 * journal entry, staff row or set of facts, and a case overrides just the fields it is about.
 * Cases about the state of a lesson send the facts through dutyLessons and then ask about the
 * result at a given time. Linked periods, late teachers, arrivals and the spelling of names are
 * also asked of their helpers directly.
 */
import { expect, it } from 'vitest';
import { NO_RECORDS } from '@/core/lib/coverage';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import type { DaySlot } from '@/timetable/shared/daySlots';
import {
  arrivalsOf,
  type DutyFacts,
  type DutyJournalEntry,
  dutyLessons,
  formatNamaGuru,
  getJamSambungan,
  guruTerlambatCount,
  isAlarming,
  kelasKosongList,
  lessonState,
  notedTogether,
  openLessons,
  ringkasanJam,
  runningLesson,
} from './dutyDay';

/**
 * Without a zone the text is read as local time, and deadlines are set in local hours too, so the
 * cases hold on a machine in any zone.
 */
const at = (time: string) => new Date(`2027-01-04T${time}`);
/**
 * The id follows the period alone, so two classes in one period share it. notedTogether finds
 * entries by slot id, so its cases have to keep to a single class.
 */
const slot = (jam_ke: number, more: Partial<DaySlot> = {}): DaySlot => ({
  id: jam_ke,
  jam_ke,
  jam_mulai: '08:00',
  kelas: 'X-1',
  mapel: 'Matematika',
  username_guru: 'ani',
  nama_guru: 'Ani, S.Pd.',
  ...more,
});
/**
 * The cast hides the columns left out here; a case that reads another one, such as guru_pengampu,
 * must pass it itself.
 */
const entry = (jam_ke: number, status_guru: string, more: Partial<DutyJournalEntry> = {}) =>
  ({
    id: `e${jam_ke}`,
    kelas: 'X-1',
    jam_ke,
    status_guru,
    guru_inval: '',
    tugas_pengganti: '',
    ...more,
  }) as DutyJournalEntry;
const staff = (status: string, username = 'ani') =>
  ({ username, status, nama_guru: null }) as TeacherAttendance;
/**
 * One lesson at 08:00 with 10 minutes of tolerance has its deadline at 08:10:00. That very second
 * still waits; 08:10:01 is overdue.
 */
const facts = (more: Partial<DutyFacts> = {}): DutyFacts => ({
  midnight: at('00:00'),
  slots: [slot(1)],
  entries: [],
  staff: [],
  journal: [],
  attendance: [],
  tolerance: 10,
  holiday: null,
  ...more,
});
const written = {
  kelas: 'X - 1',
  mata_pelajaran: 'Matematika Wajib',
  nama_guru: 'Dr. ANI, M.Pd',
  username_guru: '',
};

// State and alarm can differ. Illness empties the class at 06:00, long before the deadline, yet
// raises no alarm because the reason is known. A dash as substitute counts as none, and an entry
// is asked before leave, so "Hadir" wins over "Izin".
it.each<[string, Partial<DutyFacts>, string, string, boolean]>([
  ['within the tolerance', {}, '08:10:00', 'waiting', false],
  ['after it', {}, '08:10:01', 'empty', true],
  ['a timetable without times', { slots: [slot(1, { jam_mulai: null })] }, '20:00', 'waiting', false],
  ['a holiday', { holiday: 'Tahun Baru', staff: [staff('Sakit')] }, '09:00', 'waiting', false],
  ['written about, in other words', { journal: [written] }, '09:00', 'present', false],
  ['attendance taken', { attendance: [{ kelas: 'X-1', mapel: 'Matematika' }] }, '09:00', 'present', false],
  [
    'attendance of another subject',
    { attendance: [{ kelas: 'X-1', mapel: 'Fisika' }] },
    '09:00',
    'empty',
    true,
  ],
  ['teacher ill, before the lesson', { staff: [staff('Sakit')] }, '06:00', 'empty', false],
  ['leave not decided yet', { staff: [staff('Pending - Sakit')] }, '09:00', 'empty', true],
  ['noted as empty', { entries: [entry(1, 'Kosong', { guru_inval: '-' })] }, '09:00', 'empty', false],
  [
    'a task given',
    { entries: [entry(1, 'Kosong', { tugas_pengganti: 'LKS' })] },
    '09:00',
    'substitute',
    false,
  ],
  ['late', { entries: [entry(1, 'Terlambat (12 mnt)')] }, '09:00', 'late', false],
  ['noted as present', { staff: [staff('Izin')], entries: [entry(1, 'Hadir')] }, '09:00', 'present', false],
])('%s', (_, known, time, state, alarms) => {
  const [lesson] = dutyLessons(facts(known));
  expect([lessonState(lesson!, at(time)), isAlarming(lesson!, at(time))]).toEqual([state, alarms]);
});

// The same roll for Matematika is set against three timetables: the similar subject stays open
// beside a colleague's exact match, but is held when one teacher gives both or when it is the only
// lesson.
it('takes a roll for the lesson that it names, where colleagues teach subjects of like names', () => {
  const budi = { username_guru: 'budi', nama_guru: 'Budi' };
  const held = (...slots: DaySlot[]) =>
    dutyLessons(facts({ slots, attendance: [{ kelas: 'X-1', mapel: 'Matematika' }] })).map(
      ({ isHeld }) => isHeld,
    );
  const advanced = 'Matematika Tingkat Lanjut';
  expect(held(slot(1), slot(2, { mapel: advanced, ...budi }))).toEqual([true, false]);
  expect(held(slot(1), slot(2, { mapel: advanced }))).toEqual([true, true]);
  expect(held(slot(2, { mapel: advanced, ...budi }))).toEqual([true]);
});

// Ani gives three of the four lessons, and 3 * 2 > 4 makes her roll count for all three. PJOK has
// another teacher and stays open.
it('takes the one roll of a class teacher for all her lessons, and for nobody else’s', () => {
  const slots = ['Tema 1', 'Matematika', 'Tema 2', 'PJOK'].map((mapel, at) =>
    slot(at + 1, { mapel, ...(mapel === 'PJOK' && { username_guru: 'budi', nama_guru: 'Budi' }) }),
  );
  const lessons = dutyLessons(facts({ slots, attendance: [{ kelas: 'X-1', mapel: 'Matematika' }] }));
  expect(lessons.map(({ isHeld }) => isHeld)).toEqual([true, true, true, false]);
});

// The entry of period 3 reaches two periods on, to 4 and 5, while 6 is too far and 7 is another
// subject. The summary of period 4 looks at own entries, so it still counts as unchecked.
it('an entry covers the linked periods on the board, but leaves them to be checked', () => {
  const slots = [slot(3), slot(4), slot(5), slot(6), slot(7, { mapel: 'Fisika' })];
  const lessons = dutyLessons(facts({ slots, entries: [entry(3, 'Hadir')] }));
  expect(kelasKosongList(lessons, at('12:00')).map(({ slot }) => slot.jam_ke)).toEqual([6, 7]);
  expect(ringkasanJam(lessons, 4)).toEqual({ total: 1, hadir: 0, belumDicek: 1 });
  expect(getJamSambungan(slots, slots[3]!).map(({ jam_ke }) => jam_ke)).toEqual([4, 5]);
});

// Asked from period 3: period 4 joins when it has no entry or one with the same condition. Period
// 5 is another subject and never joins.
it.each([
  ['nothing noted', [], [3, 4]],
  ['both noted together before', [entry(3, 'Kosong'), entry(4, 'Kosong')], [3, 4]],
  ['the other one noted on its own', [entry(4, 'Hadir')], [3]],
  ['each noted in its own way', [entry(3, 'Kosong'), entry(4, 'Hadir')], [3]],
])('a condition goes to the linked period too, but replaces no entry of its own: %s', (_, entries, noted) => {
  const slots = [slot(3), slot(4), slot(5, { mapel: 'Fisika' })];
  const lessons = dutyLessons(facts({ slots, entries }));
  expect(notedTogether(lessons, slots[0]!).map(({ jam_ke }) => jam_ke)).toEqual(noted);
});

// The period sorts first, so X-1 comes last; within period 1 the number decides, where plain text
// order would put X-10 before X-2.
it('lists empty classes by period and then as people count classes', () => {
  const slots = [slot(2, { kelas: 'X-1' }), slot(1, { kelas: 'X-10' }), slot(1, { kelas: 'X-2' })];
  const empty = kelasKosongList(dutyLessons(facts({ slots })), at('12:00'));
  expect(empty.map(lesson => lesson.slot.kelas)).toEqual(['X-2', 'X-10', 'X-1']);
});

// Deadlines fall at 07:10 and 07:55. At 07:50 period 2 is still unchecked, and that is told before
// the two lessons already missed in period 1. At 08:05 X-1 is held in both periods, leaving X-2
// with one empty and one missed.
it.each([
  // Before anybody has looked, a zero would be praise for nothing.
  ['06:50', [], 0, false, '2 belum dicek'],
  ['07:20', [], 2, true, null],
  ['07:50', [], 0, false, '2 belum dicek'],
  ['08:05', [{ kelas: 'X-1', mapel: 'Matematika' }], 1, true, '1 jam terlewat'],
  ['12:00', [], 0, true, '4 jam terlewat'],
  [
    '12:00',
    [
      { kelas: 'X-1', mapel: 'Matematika' },
      { kelas: 'X-2', mapel: 'Matematika' },
    ],
    0,
    true,
    null,
  ],
])('at %s with the rolls %j %i classes wait for a teacher', (time, attendance, waiting, isKnown, open) => {
  const slots = ['X-1', 'X-2'].flatMap(kelas => [
    slot(1, { kelas, jam_mulai: '07:00' }),
    slot(2, { kelas, jam_mulai: '07:45' }),
  ]);
  const running = runningLesson(dutyLessons(facts({ slots, attendance })), at(time));
  expect([running.kosong.length, running.isKnown, openLessons(running)]).toEqual([waiting, isKnown, open]);
});

// The slot ties the name "Ani, S.Pd." to the login "ani", so her entry and her row merge. Budi is
// not in the timetable and counts by his name.
it('a teacher who checked in late and came late to class is one', () => {
  const late = entry(1, 'Terlambat (5 mnt)', { guru_pengampu: 'Ani, S.Pd.' });
  const other = entry(2, 'Terlambat', { guru_pengampu: 'Budi' });
  expect(guruTerlambatCount([slot(1)], [late, other], [staff('Telat'), staff('Tepat', 'citra')])).toBe(2);
});

it('calls nobody punctual before all teachers of the day have come', () => {
  const slots = [slot(1), slot(2, { username_guru: 'budi', nama_guru: 'Budi' })];
  const gaps = [[], [staff('Tepat')], [staff('Tepat'), staff('Tepat', 'budi')]].map(
    rows => arrivalsOf(slots, rows).gap,
  );
  expect(gaps).toEqual([NO_RECORDS, 'belum semua tercatat', null]);
});

// A single small letter leaves the whole name as stored. "S.H.," is compared as "sh", a title kept
// in capitals, while "S.PD" gets a capital only at the start and after the dot.
it.each([
  ['NAMA GURU, S.PD', 'Nama Guru, S.Pd'],
  ['GURU, S.H., M.H', 'Guru, S.H., M.H'],
  ['NAMA-GURU (ALM)', 'Nama-Guru (Alm)'],
  ['nama GURU', 'nama GURU'],
  ['', 'Guru belum diatur'],
])('%s is written %s', (stored, shown) => {
  expect(formatNamaGuru(stored)).toBe(shown);
});
