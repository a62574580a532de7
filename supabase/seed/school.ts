import type { PGlite } from '@electric-sql/pglite';
import type { Weekday } from '../../src/core/lib/dates.ts';
import { SISWA_LEAVING_STATUSES } from '../../src/core/lib/students.ts';
import type { Period, Semester } from './clock.ts';
import type { Student } from './people.ts';
import type { SchoolPlan } from './schools.ts';

/** Consecutive periods of one class, subject and teacher. */
export interface Lesson {
  hari: Weekday;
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
  /** Stored role words, joined with commas. */
  role: string;
  auth_id: string | null;
  wali_kelas: string | null;
  nip: string | null;
  jabatan: string | null;
}

/** One semester of a school: who sat in which class then, and the lessons of its week. */
export interface Term extends Semester {
  /** The students of each class, by name. */
  classes: Map<string, Student[]>;
  lessons: Lesson[];
}

/**
 * A whole school, as the database holds it: pupils may have moved and lessons may have changed. Period, classes and
 * lessons are those of the present semester.
 */
export interface School extends Term {
  id_sekolah: string;
  plan: SchoolPlan;
  today: string;
  students: Student[];
  staff: StaffMember[];
  /** Oldest first; the last one is the present semester, the others are closed. */
  terms: Term[];
  titik: { lat: number; lng: number } | null;
  /** Days on which nobody comes. */
  isClosed(day: string): boolean;
}

type Slot = Omit<Lesson, 'jam_ke_akhir'>;

function joinPeriods(slots: Slot[]): Lesson[] {
  const lessons: Lesson[] = [];
  for (const slot of slots) {
    const last = lessons.at(-1);
    const goesOn =
      last?.hari === slot.hari &&
      last.kelas === slot.kelas &&
      last.mapel === slot.mapel &&
      last.jam_ke_akhir + 1 === slot.jam_ke;
    if (goesOn) Object.assign(last, { jam_ke_akhir: slot.jam_ke, jam_selesai: slot.jam_selesai });
    else lessons.push({ ...slot, jam_ke_akhir: slot.jam_ke });
  }
  return lessons;
}

/** Without semesters the school's present one is taken; null when the school has been deleted. */
export async function readSchool(
  pg: PGlite,
  plan: SchoolPlan,
  today: string,
  semesters?: Semester[],
): Promise<School | null> {
  const read = async <T>(sql: string, ...more: unknown[]) =>
    (await pg.query<T>(sql, [plan.id, ...more])).rows;
  const [config] = await read<Period & { titik: School['titik'] }>(
    `select tahun_ajaran, semester, pengaturan_akademik->'absensi' as titik from config where id_sekolah = $1`,
  );
  if (!config) return null;
  const { titik, ...present } = config;

  async function readTerm(semester: Semester, isPresent: boolean): Promise<Term> {
    const { tahun_ajaran, semester: half } = semester.period;
    const slots = await read<Slot>(
      `select hari, kelas, mapel, username_guru, nama_guru, jam_ke, jam_mulai, jam_selesai from jadwal_master
       where id_sekolah = $1 and tahun_ajaran = $2 and semester = $3 and jam_mulai is not null
       order by hari, kelas, jam_ke`,
      tahun_ajaran,
      half,
    );
    // A closed semester's classes stand in the archive that each student carries along.
    const students = isPresent
      ? await read<Student>(
          `select nis, nama, jk, agama, kelas from siswa where id_sekolah = $1 and status <> all ($2)
           order by kelas, nama, nis`,
          [...SISWA_LEAVING_STATUSES],
        )
      : await read<Student>(
          `select nis, nama, jk, agama, arsip_akademik->$2->>'kelas' as kelas from siswa
           where id_sekolah = $1 and arsip_akademik ? $2 order by 5, nama, nis`,
          `${tahun_ajaran.replace('/', '-')}_${half}`,
        );
    const classes = new Map<string, Student[]>();
    for (const student of students) {
      const members = classes.get(student.kelas);
      if (members) members.push(student);
      else classes.set(student.kelas, [student]);
    }
    return { ...semester, classes, lessons: joinPeriods(slots) };
  }

  const terms: Term[] = [];
  for (const semester of semesters ?? [{ period: present, from: '', until: today }]) {
    terms.push(await readTerm(semester, semester.until === today));
  }
  const staff = await read<StaffMember>(
    `select username, a.nama, role, auth_id, wali_kelas, nip_nik as nip, jabatan_struktural as jabatan
     from akun a left join pegawai p on p.id_sekolah = a.id_sekolah and p.nama = a.nama
     where a.id_sekolah = $1 and role !~ 'siswa|nonaktif|system_owner|super_admin' order by username`,
  );
  const holidays = await read<{ tanggal: string; tanggal_akhir: string | null }>(
    `select tanggal, tanggal_akhir from kalender where id_sekolah = $1 and jenis ~* 'libur|cuti'`,
  );
  const now = terms.at(-1)!;
  return {
    ...now,
    id_sekolah: plan.id,
    plan,
    today,
    students: [...now.classes.values()].flat(),
    staff,
    terms,
    titik,
    isClosed: day =>
      holidays.some(({ tanggal, tanggal_akhir }) => tanggal <= day && day <= (tanggal_akhir ?? tanggal)),
  };
}
