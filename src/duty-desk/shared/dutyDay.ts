import type { Database } from '@/core/backend/database.types';
import { compareKelasOrder } from '@/core/lib/classNames';
import { coverageOf } from '@/core/lib/coverage';
import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import { rowFinder, type TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import { readSubstituteTasks } from '@/teacher-attendance/shared/substituteTasks';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { type AttendedLesson, heldLessons, type JournalledLesson } from '@/timetable/shared/heldLessons';
import { nearestPeriod } from '@/timetable/shared/lessonClock';

export type DutyJournalEntry = Database['public']['Tables']['jurnal_piket']['Row'];

/** One period of one class today, with all that the desk knows of it. */
export interface Lesson {
  slot: DaySlot;
  /** The duty journal's entry of exactly this period. */
  own?: DutyJournalEntry;
  /** The same, else that of a linked period: a lesson of two periods is looked at once. */
  covering?: DutyJournalEntry;
  /** The row that says why its teacher is away today, once the principal has agreed. */
  leave?: TeacherAttendance;
  /** The teacher has written about it or taken the attendance. */
  isHeld: boolean;
  /** From this moment on a lesson of which nothing is known counts as empty; null when it has no time. */
  deadline: number | null;
}

/** Neither empty nor the dash that older entries have for "none". */
export const isFilled = (text: string | null | undefined): text is string =>
  !['', '-'].includes(text?.trim() ?? '');

export const isLate = (status: string | null | undefined): boolean =>
  status?.startsWith('Terlambat') ?? false;

/** The first number in a text such as "Terlambat (12 mnt)". */
export function lateMinutes(text: string | null | undefined): number | null {
  const digits = /\d+/.exec(text ?? '')?.[0];
  return digits ? Number(digits) : null;
}

export const hasSubstitute = (entry: Pick<DutyJournalEntry, 'guru_inval' | 'tugas_pengganti'>): boolean =>
  isFilled(entry.guru_inval) || isFilled(entry.tugas_pengganti);

export const teacherOf = ({
  nama_guru,
  username_guru,
}: Pick<DaySlot, 'nama_guru' | 'username_guru'>): string => nama_guru || username_guru || '';

/** Whose row of the day belongs to a lesson. */
export const personOf = ({ nama_guru, username_guru }: DaySlot) => ({
  username: username_guru,
  nama: nama_guru,
});

/** Same class, subject and teacher: periods of which one may run over into the other. */
export const isSameLesson = (a: DaySlot, b: DaySlot): boolean =>
  a.kelas === b.kelas && subjectKey(a.mapel) === subjectKey(b.mapel) && teacherOf(a) === teacherOf(b);

/** The other periods of a slot's lesson, up to `reach` periods away. */
export const getJamSambungan = (slots: readonly DaySlot[], slot: DaySlot, reach = 2): DaySlot[] =>
  slots.filter(
    other =>
      other.jam_ke !== slot.jam_ke &&
      Math.abs(other.jam_ke - slot.jam_ke) <= reach &&
      isSameLesson(other, slot),
  );

const CONDITION = ['status_guru', 'guru_inval', 'tugas_pengganti'] as const;

/**
 * The periods that are noted together with a slot: those of its lesson, except where somebody has noted something else.
 */
export function notedTogether(lessons: readonly Lesson[], slot: DaySlot): DaySlot[] {
  const entryOf = ({ id }: DaySlot) => lessons.find(lesson => lesson.slot.id === id)?.own;
  const own = entryOf(slot);
  const linked = getJamSambungan(
    lessons.map(lesson => lesson.slot),
    slot,
  );
  return [
    slot,
    ...linked.filter(other => {
      const noted = entryOf(other);
      return !noted || (own && CONDITION.every(column => (own[column] || '') === (noted[column] || '')));
    }),
  ];
}

const LEAVE = ['Sakit', 'Izin', 'Alpha', 'Dinas Luar'];

/** A request that still waits for the principal is no leave. */
export const isTeacherOnLeave = ({ status }: Pick<TeacherAttendance, 'status'>): boolean =>
  LEAVE.includes(status ?? '');

const DEFAULT_TOLERANCE = 15;

export const toleransiMenit = (settings: { toleransi_menit?: unknown } | null): number =>
  typeof settings?.toleransi_menit === 'number' ? settings.toleransi_menit : DEFAULT_TOLERANCE;

function deadlineOf(jam_mulai: string | null, midnight: Date, tolerance: number): number | null {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})/.exec(jam_mulai ?? '') ?? [];
  return hours ? new Date(midnight).setHours(Number(hours), Number(minutes) + tolerance) : null;
}

export interface DutyFacts {
  /** Today at midnight. */
  midnight: Date;
  slots: readonly DaySlot[];
  entries: readonly DutyJournalEntry[];
  staff: readonly TeacherAttendance[];
  journal: readonly JournalledLesson[];
  attendance: readonly AttendedLesson[];
  tolerance: number;
  /** The name of a day without school: nobody is missing on it. */
  holiday: string | null;
}

/**
 * The slots whose lesson was held. Whoever gives most of a class's lessons, as class teachers of the first grades do, takes
 * one roll for all of them.
 */
function slotsHeld({ slots, journal, attendance }: DutyFacts): ReadonlySet<DaySlot> {
  const shown = slots.filter(heldLessons(journal, attendance, slots));
  const ofClass = groupBy(slots, ({ kelas }) => kelas);
  const implied = shown.flatMap(held => {
    const day = ofClass.get(held.kelas)!;
    const own = day.filter(slot => teacherOf(slot) !== '' && teacherOf(slot) === teacherOf(held));
    return own.length * 2 > day.length ? own : [];
  });
  return new Set([...shown, ...implied]);
}

/** The day's lessons, class by class. */
export function dutyLessons(facts: DutyFacts): Lesson[] {
  const { midnight, slots, entries, staff, tolerance, holiday } = facts;
  const byClass = groupBy(slots, ({ kelas }) => kelas);
  const entryAt = new Map(entries.map(entry => [`${entry.jam_ke} ${entry.kelas}`, entry]));
  const entryOf = ({ jam_ke, kelas }: DaySlot) => entryAt.get(`${jam_ke} ${kelas}`);
  const findStaff = rowFinder(staff, slots.map(personOf));
  const held = slotsHeld(facts);
  return slots.map(slot => {
    const own = entryOf(slot);
    const linked = () => getJamSambungan(byClass.get(slot.kelas)!, slot).map(entryOf);
    const row = findStaff(personOf(slot));
    return {
      slot,
      own,
      covering: own ?? linked().find(Boolean),
      leave: row && !holiday && isTeacherOnLeave(row) ? row : undefined,
      isHeld: held.has(slot),
      deadline: holiday ? null : deadlineOf(slot.jam_mulai, midnight, tolerance),
    };
  });
}

const isOverdue = ({ deadline }: Lesson, now: Date) => deadline !== null && now.getTime() > deadline;

/** A class that has neither teacher nor substitute nor task, as far as anybody has told. */
export function isKelasKosong(lesson: Lesson, now: Date): boolean {
  const { covering, leave, isHeld } = lesson;
  if (covering)
    return !(covering.status_guru === 'Hadir' || isLate(covering.status_guru) || hasSubstitute(covering));
  if (leave) return true;
  return !isHeld && isOverdue(lesson, now);
}

/** Nobody knows yet whether the lesson is held. */
export const isBelumDicek = ({ own, isHeld, leave }: Lesson): boolean => !own && !isHeld && !leave;

/** What the alarm tells of: lessons that should have begun, of which nothing at all is known. */
export const isAlarming = (lesson: Lesson, now: Date): boolean =>
  isBelumDicek(lesson) && isOverdue(lesson, now);

export const kelasKosongList = (lessons: readonly Lesson[], now: Date): Lesson[] =>
  lessons
    .filter(lesson => isKelasKosong(lesson, now))
    .sort((a, b) => a.slot.jam_ke - b.slot.jam_ke || compareKelasOrder(a.slot.kelas, b.slot.kelas));

/** Where a substitute is already expected in the same period; empty when nowhere. */
export function cekBentrokInval(
  lessons: readonly Lesson[],
  { jam_ke, kelas }: DaySlot,
  name: string,
): string {
  const person = name.trim();
  if (!person) return '';
  const elsewhere = lessons.filter(({ slot }) => slot.jam_ke === jam_ke && slot.kelas !== kelas);
  const teaches = elsewhere.find(({ slot }) => [slot.nama_guru, slot.username_guru].includes(person));
  const standsIn = elsewhere.find(({ own }) => own?.guru_inval?.trim() === person);
  const places = [
    teaches && `Jadwal di ${teaches.slot.kelas}`,
    standsIn && `Inval di ${standsIn.slot.kelas}`,
  ].filter(Boolean);
  return places.length > 0 ? `Bentrok: ${places.join(' & ')}` : '';
}

export type LessonState = 'empty' | 'substitute' | 'late' | 'present' | 'waiting';

export function lessonState(lesson: Lesson, now: Date): LessonState {
  const { covering, isHeld } = lesson;
  if (isKelasKosong(lesson, now)) return 'empty';
  if (covering && hasSubstitute(covering)) return 'substitute';
  if (isLate(covering?.status_guru)) return 'late';
  return covering || isHeld ? 'present' : 'waiting';
}

/**
 * The lesson that runs now, in a break the next: whoever asks which class has no teacher gets this one count.
 * - `kosong`: without a teacher
 * - `belumDicek`: nobody can know yet
 * - `sebelumnya`: went by without a teacher
 * - `isKnown`: of one class at least it is known how it stands; else a zero would be praise for nothing
 */
export function runningLesson(lessons: readonly Lesson[], now: Date) {
  const jam = nearestPeriod(now);
  const empty = kelasKosongList(lessons, now);
  const shown = lessons.filter(({ slot }) => slot.jam_ke === jam);
  const belumDicek = shown.filter(lesson => lessonState(lesson, now) === 'waiting').length;
  return {
    jam,
    kosong: empty.filter(({ slot }) => slot.jam_ke === jam),
    belumDicek,
    sebelumnya: empty.filter(({ slot }) => slot.jam_ke < jam).length,
    isKnown: belumDicek === 0 || belumDicek < shown.length,
  };
}

export type RunningLesson = ReturnType<typeof runningLesson>;

/** What to say where no class waits for a teacher; null when every lesson until now is known to be held. */
export function openLessons({ belumDicek, sebelumnya }: RunningLesson): string | null {
  if (belumDicek > 0) return `${belumDicek} belum dicek`;
  return sebelumnya > 0 ? `${sebelumnya} jam terlewat` : null;
}

export function ringkasanJam(lessons: readonly Lesson[], jam: number) {
  const shown = lessons.filter(({ slot }) => slot.jam_ke === jam);
  return {
    total: shown.length,
    hadir: shown.filter(({ own, leave, isHeld }) => (own ? own.status_guru === 'Hadir' : !leave && isHeld))
      .length,
    belumDicek: shown.filter(isBelumDicek).length,
  };
}

/** Whether it is known of the teacher of every lesson when he came. */
export function arrivalsOf(slots: readonly DaySlot[], staff: readonly TeacherAttendance[]) {
  const findStaff = rowFinder(staff, slots.map(personOf));
  const unknown = slots.filter(slot => !findStaff(personOf(slot))).length;
  return coverageOf({
    recorded: staff.length,
    expected: staff.length + unknown,
    gap: () => 'belum semua tercatat',
  });
}

/**
 * How many teachers are late today. The duty journal names them as the timetable does, the teachers' own attendance by
 * their logins: the timetable tells that both mean one person.
 */
export function guruTerlambatCount(
  slots: readonly DaySlot[],
  entries: readonly DutyJournalEntry[],
  staff: readonly TeacherAttendance[],
): number {
  const logins = new Map(slots.map(slot => [plain(slot.nama_guru), plain(slot.username_guru)]));
  const person = (name: string | null) => logins.get(plain(name)) || plain(name);
  const late = new Set([
    ...entries.filter(({ status_guru }) => isLate(status_guru)).map(entry => person(entry.guru_pengampu)),
    ...staff
      .filter(({ status }) => /terlambat|telat/i.test(status ?? ''))
      .map(row => plain(row.username) || person(row.nama_guru)),
  ]);
  late.delete('');
  return late.size;
}

const UPPER_CASE_TITLES = ['sh', 'se', 'mm', 'skm', 'st', 'mh', 'si', 'ti'];

/** Repairs names that were entered in capitals: "NAMA GURU, S.PD" becomes "Nama Guru, S.Pd". */
export function formatNamaGuru(name: string | null | undefined): string {
  if (!name) return 'Guru belum diatur';
  if (/[a-z]/.test(name)) return name;
  return name
    .toLowerCase()
    .split(' ')
    .map(word =>
      UPPER_CASE_TITLES.includes(word.replace(/[^a-z]/g, ''))
        ? word.toUpperCase()
        : word.replace(
            /(^|[.,()/-])([a-z])/g,
            (_, before: string, letter: string) => before + letter.toUpperCase(),
          ),
    )
    .join(' ');
}

/** Teachers on leave who have left tasks for their classes. */
export const leaveWithTasks = (staff: readonly TeacherAttendance[], slots: readonly DaySlot[]) =>
  staff.filter(isTeacherOnLeave).flatMap(row => {
    const tasks = readSubstituteTasks(row.data_inval);
    const slot = slots.find(({ username_guru }) => plain(username_guru) === plain(row.username));
    const name = row.nama_guru || slot?.nama_guru || row.username;
    return tasks.length > 0 ? [{ id: row.id, name, status: row.status ?? '', tasks }] : [];
  });
