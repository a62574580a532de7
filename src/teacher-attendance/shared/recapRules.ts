import { dayKey, parseDay, WEEKDAYS, type Weekday, weekdayName } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { personKeys, recordKey, sharedNames } from '@/core/lib/ownRows';
import { plain } from '@/core/lib/text';
import { storedRoleWords } from '@/core/session/roles';
import type { AttendanceSettings } from './attendanceSettings';

export type RecapMode = AttendanceSettings['tipe_kehadiran'];

interface CalendarRow {
  tanggal: string;
  tanggal_akhir: string | null;
  nama: string;
  jenis: string;
}

interface TimetableRow {
  hari: string;
  username_guru: string | null;
  nama_guru: string | null;
}

export interface AttendanceRow {
  username: string;
  nama_guru: string | null;
  tanggal: string;
  status: string | null;
  jam_masuk: string | null;
  jam_pulang: string | null;
  created_at: string;
}

export interface TeacherAccount {
  /** The key of the staff record where there is no login. */
  username: string;
  nama: string | null;
  role: string | null;
  /** The first day on which he can be missed. */
  mulai?: string | null;
  /** Of whoever has no login now: the usernames of former ones. */
  formerLogins?: readonly string[];
}

/** What the school has of one month. */
export interface MonthRecords {
  accounts: readonly TeacherAccount[];
  timetable: readonly TimetableRow[];
  /** The newest one, while the month has none: it tells whether Saturdays are free. */
  formerTimetable?: readonly TimetableRow[];
  calendar: readonly CalendarRow[];
  attendance: readonly AttendanceRow[];
  /** The first record of any teacher since the school began; null without one. Nobody was missing before. */
  since: string | null;
}

/** A day of one teacher: what was recorded, or what its absence means. */
export type DayEntry = Pick<AttendanceRow, 'tanggal' | 'status' | 'jam_masuk' | 'jam_pulang'>;

export interface TeacherRecap {
  username: string;
  hasLogin: boolean;
  nama: string;
  hadirTepat: number;
  telat: number;
  sakit: number;
  izin: number;
  alpha: number;
  totalHadir: number;
  totalTidakHadir: number;
  /** Days on which the teacher had to be there. */
  targetHari: number;
  /** The weekdays with lessons; only in the mode "dinamis". */
  hariMengajar: Weekday[];
  dailyData: DayEntry[];
}

export interface MonthRecap {
  /** YYYY-MM */
  month: string;
  mode: RecapMode;
  teachers: TeacherRecap[];
  /** Working days so far. */
  hariEfektif: number;
  hariKerja: 5 | 6;
  /** The month's holidays and what they are called. */
  liburLabelMap: ReadonlyMap<string, string>;
  /** Names of several teachers under which records stand that carry no login. */
  senama: readonly string[];
}

const WORKDAYS = WEEKDAYS.slice(1);

/** Five working days a week only for a timetable that fills Monday to Friday and leaves Saturday free. */
export function detectHariKerja(days: Iterable<string>): 5 | 6 {
  const taught = new Set(Array.from(days, plain));
  const isFull = WORKDAYS.slice(0, 5).every(day => taught.has(plain(day)));
  return isFull && !taught.has('sabtu') ? 5 : 6;
}

const isSaturday = (day: string) => plain(day) === 'sabtu';

/** How many teach on one of these days; on an average one, since nobody has lessons on each. */
function teachersADay(timetable: readonly TimetableRow[]): number {
  const days = [...groupBy(timetable, ({ hari }) => plain(hari)).values()];
  const teachers = days.map(rows => new Set(rows.map(row => recordKey(signedBy(row)))).size);
  return teachers.reduce((sum, count) => sum + count, 0) / days.length;
}

/** Where at most half as many teach on Saturdays, these are no working days of the school: they bind nobody else. */
function workingWeek(timetable: readonly TimetableRow[]): 5 | 6 {
  const saturdays = timetable.filter(({ hari }) => isSaturday(hari));
  const others = timetable.filter(({ hari }) => !isSaturday(hari));
  const isShared = teachersADay(saturdays) * 2 > teachersADay(others);
  return detectHariKerja((isShared ? timetable : others).map(({ hari }) => hari));
}

export const isDayOff = (weekday: number, hariKerja: 5 | 6): boolean =>
  weekday === 0 || (weekday === 6 && hariKerja === 5);

/** Whether a calendar item is a day off. Its kind says so: a name may also tell of the first day after the holidays. */
export const isHariLiburEvent = ({ jenis }: Pick<CalendarRow, 'jenis'>): boolean =>
  /libur|cuti|hari besar/i.test(jenis);

/** All days of a month as YYYY-MM-DD. */
export function daysOf(month: string): string[] {
  const [year = 0, number = 1] = month.split('-').map(Number);
  const count = new Date(year, number, 0).getDate();
  return Array.from({ length: count }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`);
}

/** The month's days off by the calendar, each with the first name that it got. */
export function buildLiburSet(events: readonly CalendarRow[], month: string): Map<string, string> {
  const libur = new Map<string, string>();
  for (const event of events.filter(isHariLiburEvent)) {
    const start = dayKey(event.tanggal);
    if (!start) continue;
    const end = dayKey(event.tanggal_akhir) ?? start;
    const label = event.nama.trim() || event.jenis.trim() || 'Hari Libur';
    for (const day of daysOf(month)) {
      const isWithin = day === start || (day >= start && day <= end);
      if (isWithin && !libur.has(day)) libur.set(day, label);
    }
  }
  return libur;
}

type Counter = 'hadirTepat' | 'telat' | 'sakit' | 'izin' | 'alpha';

/** Whether a status says that somebody was there, and in time. */
function presence(status: string | null): 'hadirTepat' | 'telat' | null {
  const text = plain(status);
  const isLate = /telat|terlambat/.test(text);
  if (text.includes('tepat') || (text.includes('hadir') && !text.includes('telat'))) return 'hadirTepat';
  return isLate ? 'telat' : null;
}

/** What a day counts as on which one had to be there. A request counts as granted until it is decided. */
export function countedAs(status: string | null): Counter {
  const text = plain(status);
  const present = presence(status);
  if (present) return present;
  if (text.includes('sakit')) return 'sakit';
  if (text.includes('izin') || text.includes('pending')) return 'izin';
  // Official duty outside the school is work.
  return text.includes('alpha') ? 'alpha' : 'hadirTepat';
}

/** Which of several rows of one day holds: the higher one. */
export function statusRank(status: string | null): number {
  const text = plain(status);
  const present = presence(status);
  if (present) return present === 'hadirTepat' ? 6 : 5;
  if (text.includes('pending')) return 2;
  if (text.includes('izin')) return 4;
  if (text.includes('sakit')) return 3;
  return text.includes('alpha') ? 1 : 0;
}

/** What a day counts as on which nobody had to come. */
function countedOnFreeDay(status: string | null, isWorkingDay: boolean): Counter | null {
  const present = presence(status);
  if (present || isWorkingDay) return present;
  const text = plain(status);
  if (text.includes('sakit')) return 'sakit';
  return text.includes('izin') ? 'izin' : null;
}

function count(recap: TeacherRecap, counter: Counter): void {
  const isPresent = counter === 'hadirTepat' || counter === 'telat';
  recap[counter]++;
  recap[isPresent ? 'totalHadir' : 'totalTidakHadir']++;
}

function teachingDays(rows: readonly TimetableRow[]) {
  const days = new Set(rows.map(({ hari }) => plain(hari)));
  return WORKDAYS.filter(day => days.has(plain(day)));
}

function rowsByDay(rows: readonly AttendanceRow[]) {
  const byDay = new Map<string, AttendanceRow>();
  for (const row of rows) {
    const day = row.tanggal.slice(0, 10);
    const held = byDay.get(day);
    if (!held || statusRank(row.status) > statusRank(held.status)) byDay.set(day, row);
  }
  return byDay;
}

/** An older row without a time was written at the moment of checking in; one that asks for leave was not. */
const entryOf = (row: AttendanceRow): DayEntry => ({
  tanggal: row.tanggal.slice(0, 10),
  status: row.status,
  jam_masuk: row.jam_masuk ?? (presence(row.status) && row.created_at),
  jam_pulang: row.jam_pulang,
});

const emptyDay = (tanggal: string, status: string): DayEntry => ({
  tanggal,
  status,
  jam_masuk: null,
  jam_pulang: null,
});

interface Calendar {
  mode: RecapMode;
  /** The working days so far. */
  days: readonly string[];
  /** Today while the school is open: whoever hasn't come yet may still come. */
  openDay?: string;
}

function recapOf(
  account: MonthRecords['accounts'][number],
  { timetable, attendance }: Pick<MonthRecords, 'timetable' | 'attendance'>,
  { mode, days, openDay }: Calendar,
): TeacherRecap {
  const hariMengajar = mode === 'dinamis' ? teachingDays(timetable) : [];
  const recap: TeacherRecap = {
    username: account.username,
    hasLogin: !account.formerLogins,
    nama: account.nama || account.username,
    hadirTepat: 0,
    telat: 0,
    sakit: 0,
    izin: 0,
    alpha: 0,
    totalHadir: 0,
    totalTidakHadir: 0,
    targetHari: 0,
    hariMengajar,
    dailyData: [],
  };
  const rows = rowsByDay(attendance);
  const working = new Set(days);
  for (const day of days) {
    if (!rows.has(day) && (day === openDay || (account.mulai && day < account.mulai))) continue;
    const isRequired = mode === 'tetap' || hariMengajar.includes(weekdayName(parseDay(day)));
    if (!isRequired) {
      if (!rows.has(day)) recap.dailyData.push(emptyDay(day, 'Tidak Ada Jadwal'));
      continue;
    }
    const row = rows.get(day);
    recap.targetHari++;
    count(recap, row ? countedAs(row.status) : 'alpha');
    recap.dailyData.push(row ? entryOf(row) : emptyDay(day, 'Alpha'));
    rows.delete(day);
  }
  for (const [day, row] of rows) {
    const counter = countedOnFreeDay(row.status, working.has(day));
    if (counter) count(recap, counter);
    if (presence(row.status)) recap.targetHari++;
    recap.dailyData.push(entryOf(row));
  }
  recap.dailyData.sort((a, b) => (a.tanggal < b.tanggal ? -1 : 1));
  return recap;
}

const signedBy = ({ username_guru, nama_guru }: TimetableRow) => ({
  username: username_guru,
  nama: nama_guru,
});

/** Who was there in a month, judged by the days so far. */
export function buildRecap(
  records: MonthRecords,
  month: string,
  mode: RecapMode,
  today: string,
  openDay?: string,
): MonthRecap {
  const hariKerja = workingWeek(records.formerTimetable ?? records.timetable);
  const liburLabelMap = buildLiburSet(records.calendar, month);
  const workingDays = (week: 5 | 6) =>
    daysOf(month).filter(
      day =>
        records.since !== null &&
        day >= records.since &&
        day <= today &&
        !liburLabelMap.has(day) &&
        !isDayOff(parseDay(day).getDay(), week),
    );
  const days = workingDays(hariKerja);
  const withSaturdays = workingDays(6);
  const timetable = groupBy(records.timetable, row => recordKey(signedBy(row)));
  const attendance = groupBy(records.attendance, row => recordKey({ ...row, nama: row.nama_guru }));
  const teachers = records.accounts
    .map(account => {
      const formerly = account.formerLogins?.flatMap(username => personKeys({ username })) ?? [];
      const keys = [...personKeys(account), ...formerly];
      const own = {
        timetable: keys.flatMap(key => timetable.get(key) ?? []),
        attendance: keys.flatMap(key => attendance.get(key) ?? []),
      };
      const hasLeft = storedRoleWords(account.role).includes('nonaktif');
      // Since when, nobody notes: after his last record he is missed no more.
      const bound = own.timetable.some(({ hari }) => isSaturday(hari)) ? withSaturdays : days;
      const owed = hasLeft
        ? bound.filter(day => own.attendance.some(({ tanggal }) => tanggal >= day))
        : bound;
      return { recap: recapOf(account, own, { mode, days: owed, openDay }), hasLeft };
    })
    // Whoever has left stays in the books of the months before.
    .filter(({ recap, hasLeft }) => recap.totalHadir > 0 || !hasLeft)
    .map(({ recap }) => recap)
    .sort((a, b) => a.nama.localeCompare(b.nama, 'id'));
  const senama = sharedNames(records.accounts, [
    ...(mode === 'dinamis' ? records.timetable.map(signedBy) : []),
    ...records.attendance.map(row => ({ ...row, nama: row.nama_guru })),
  ]);
  return { month, mode, teachers, hariEfektif: days.length, hariKerja, liburLabelMap, senama };
}

export const attendancePercent = ({ totalHadir, targetHari }: TeacherRecap): number =>
  targetHari === 0 ? 0 : Math.round((totalHadir / targetHari) * 100);

/** Hours and minutes of a stored moment, "07:05"; older rows hold a time of day or milliseconds. */
export function formatJamRekap(value: string | number | null | undefined): string {
  if (!value) return '-';
  const text = String(value);
  const isNumber = !Number.isNaN(Number(text));
  if (!isNumber && !text.includes('T')) return text.slice(0, 5).replaceAll('.', ':');
  const moment = new Date(isNumber ? Number(text) : /Z|\+/.test(text) ? text : `${text}Z`);
  return [moment.getHours(), moment.getMinutes()].map(part => String(part).padStart(2, '0')).join(':');
}

/** "Maret 2026" */
export const monthText = (month: string): string =>
  parseDay(`${month}-01`).toLocaleDateString('id-ID', { month: 'long', year: 'numeric' });

export type StatusClass = Counter | 'none';

/** The colour group of a status, as lists and slips show it. */
export function statusClass(status: string | null): StatusClass {
  const text = plain(status);
  if (presence(status)) return presence(status)!;
  return (['sakit', 'izin', 'alpha'] as const).find(word => text.includes(word)) ?? 'none';
}
