import type { PGlite } from '@electric-sql/pglite';
import { addDays, dateVariants, type Weekday } from '../../src/core/lib/dates.ts';
import { LEAVING_STATUSES } from '../../src/core/lib/students.ts';
import { type Period, weekdayOf } from './clock.ts';
import type { Student } from './people.ts';
import {
  isAway,
  type StaffPresence,
  type StudentPresence,
  staffPresence,
  studentPresence,
} from './presence.ts';
import { random } from './random.ts';

/** Consecutive periods of one class, subject and teacher. */
export interface Lesson {
  kelas: string;
  mapel: string;
  username_guru: string;
  nama_guru: string;
  jam_ke: number;
  jam_ke_akhir: number;
  jam_mulai: string;
  jam_selesai: string;
}

export interface StaffMember {
  username: string;
  nama: string;
  role: string;
  auth_id: string | null;
  wali_kelas: string | null;
}

/** One school on one day, as the database holds it: pupils may have moved and lessons may have changed. */
export interface SchoolDay {
  id_sekolah: string;
  period: Period;
  titik: { lat: number; lng: number } | null;
  day: string;
  hari: Weekday;
  today: string;
  isToday: boolean;
  /** A time of this day that has passed and isn't filled yet. */
  has(time: string): boolean;
  lessons: Lesson[];
  classes: Map<string, Student[]>;
  /** By student number. */
  studentPresence: Map<string, StudentPresence>;
  staff: StaffMember[];
  /** By username. */
  staffPresence: Map<string, StaffPresence>;
  /** Lessons whose attendance somebody has saved already, as `kelas|mapel`. */
  recorded: Set<string>;
}

/** A stretch of time to fill; both ends are `YYYY-MM-DD HH:MM`, the first is left out. */
export interface Span {
  after: string;
  until: string;
}

interface Slot extends Omit<Lesson, 'jam_ke_akhir'> {
  hari: string;
}

function joinPeriods(slots: Slot[]): Lesson[] {
  const lessons: Lesson[] = [];
  for (const { hari: _, ...slot } of slots) {
    const last = lessons.at(-1);
    const goesOn =
      last?.kelas === slot.kelas && last.mapel === slot.mapel && last.jam_ke_akhir + 1 === slot.jam_ke;
    if (goesOn) Object.assign(last, { jam_ke_akhir: slot.jam_ke, jam_selesai: slot.jam_selesai });
    else lessons.push({ ...slot, jam_ke_akhir: slot.jam_ke });
  }
  return lessons;
}

/** Today somebody always asks for leave, so that there is a request to decide. */
function presenceOn(day: string, staff: StaffMember[], isToday: boolean): Map<string, StaffPresence> {
  const presence = new Map(staff.map(({ username }) => [username, staffPresence(username, day)]));
  if (isToday && ![...presence.values()].some(isAway)) {
    const teachers = staff.filter(({ username, role }) => /^\d+$/.test(username) && role.includes('guru'));
    if (teachers.length > 0)
      presence.set(random('izin hari ini', day).pick(teachers).username, { status: 'Izin', masuk: '06:12' });
  }
  return presence;
}

function dayOff(events: { tanggal: string; tanggal_akhir: string | null }[], day: string): boolean {
  return events.some(event => event.tanggal <= day && day <= (event.tanggal_akhir ?? event.tanggal));
}

export async function schoolDays(pg: PGlite, id_sekolah: string, span: Span): Promise<SchoolDay[]> {
  const read = async <T>(sql: string, ...more: unknown[]) =>
    (await pg.query<T>(sql, [id_sekolah, ...more])).rows;
  const [config] = await read<Period & { titik: SchoolDay['titik'] }>(
    `select tahun_ajaran, semester, pengaturan_akademik->'absensi' as titik from config where id_sekolah = $1`,
  );
  if (!config) return [];
  const { titik, ...period } = config;
  const slots = await read<Slot>(
    `select hari, kelas, mapel, username_guru, nama_guru, jam_ke, jam_mulai, jam_selesai from jadwal_master
     where id_sekolah = $1 and tahun_ajaran = $2 and semester = $3 and jam_mulai is not null
     order by hari, kelas, jam_ke`,
    period.tahun_ajaran,
    period.semester,
  );
  const students = await read<Student>(
    `select nis, nama, jk, kelas from siswa where id_sekolah = $1 and status <> all ($2) order by kelas, nama, nis`,
    [...LEAVING_STATUSES],
  );
  const classes = new Map<string, Student[]>();
  for (const student of students)
    classes.set(student.kelas, [...(classes.get(student.kelas) ?? []), student]);
  const staff = await read<StaffMember>(
    `select username, nama, role, auth_id, wali_kelas from akun where id_sekolah = $1
     and role !~ 'siswa|nonaktif|system_owner|super_admin' order by username`,
  );
  const events = await read<{ tanggal: string; tanggal_akhir: string | null }>(
    `select tanggal, tanggal_akhir from kalender where id_sekolah = $1 and jenis ~* 'libur|cuti'`,
  );

  const days: SchoolDay[] = [];
  const today = span.until.slice(0, 10);
  for (let day = span.after.slice(0, 10); day <= today; day = addDays(day, 1)) {
    const hari = weekdayOf(day);
    const lessons = joinPeriods(slots.filter(slot => slot.hari === hari));
    if (lessons.length === 0 || dayOff(events, day)) continue;
    const has = (time: string) => `${day} ${time}` > span.after && `${day} ${time}` <= span.until;
    days.push({
      id_sekolah,
      period,
      titik,
      day,
      hari,
      today,
      isToday: day === today,
      has,
      lessons,
      classes,
      studentPresence: new Map(students.map(({ nis, kelas }) => [nis, studentPresence(nis, kelas, day)])),
      staff,
      staffPresence: presenceOn(day, staff, day === today),
      recorded: new Set(),
    });
  }
  const byForm = new Map(days.flatMap(day => dateVariants(day.day).map(form => [form, day] as const)));
  const saved = await read<{ tanggal: string; lesson: string }>(
    `select distinct tanggal, kelas || '|' || mapel as lesson from absensi
     where id_sekolah = $1 and tanggal = any ($2) and mapel is not null`,
    [...byForm.keys()],
  );
  for (const { tanggal, lesson } of saved) byForm.get(tanggal)?.recorded.add(lesson);
  return days;
}
