import type { PGlite } from '@electric-sql/pglite';
import type { Preparation } from '../../backend/database.ts';
import { addDays } from '../../src/core/lib/dates.ts';
import { readSettings } from '../../src/core/settings.ts';
import { moment, periodOf, type Semester, semestersBefore, timeInJakarta, weekdayOf } from './clock.ts';
import { conductRows, conductRules } from './conduct.ts';
import { counsellingPlans, counsellingRows } from './counselling.ts';
import { dutyDeskRows } from './dutyDesk.ts';
import { examRows } from './exams.ts';
import { fillFinance, openFinance } from './finance.ts';
import { archiveOf, gradeRows } from './grades.ts';
import { homeworkRows } from './homework.ts';
import { inventoryRows } from './inventory.ts';
import { lessonRows } from './lessons.ts';
import { calendarRows, isHoliday, noticeRows } from './notices.ts';
import { auditRows, letterRows, schoolRows } from './office.ts';
import { p5Rows } from './p5.ts';
import {
  type Account,
  accountRows,
  type Staff,
  type Student,
  staffOf,
  staffRows,
  studentBody,
} from './people.ts';
import { recapRows } from './reportRecaps.ts';
import { insertRows, type Row, type Rows, withoutIndexes } from './rows.ts';
import { readSchool, type School } from './school.ts';
import { type SchoolDay, type Span, schoolDays } from './schoolDay.ts';
import { type SampleSize, type SchoolPlan, type StaffPlan, samplePlans } from './schools.ts';
import { staffAttendanceRows } from './staffAttendance.ts';
import { assignTeachers, type Lesson, timetables } from './timetable.ts';
import { worshipRows } from './worship.ts';

export interface SampleAccount {
  username: string;
  password: string;
  nama: string;
  peran: string;
  sekolah: string;
}

interface SampleDay {
  /** YYYY-MM-DD in Jakarta. */
  today: string;
  /** HH:MM in Jakarta, the present time when left out: what lies after it today hasn't happened yet. */
  time?: string;
}

const PASSWORD = process.env.INITIAL_PASSWORD || 'belajar123';
const passwordOf = (username: string) =>
  username === 'demo' ? process.env.DEMO_PASSWORD || PASSWORD : PASSWORD;

const FIRST_SCHOOL = 'SMA_NUSANTARA';

/** Runs the installation and reaches every school. */
const OPERATOR: Account = {
  username: 'pemilik',
  nama: 'Rudi Hartanto',
  peran: 'system_owner, super_admin',
  jk: 'L',
};

const STUDENT = { username: 'siswa', nama: "Nur'aini Salsabila", peran: 'siswa' };

const rolesOf = ({ peran, wali }: StaffPlan) => (wali ? `${peran}, wali_kelas` : peran);

/** Whom a newcomer may sign in as: one account for each role. */
export const SAMPLE_ACCOUNTS: SampleAccount[] = [
  ...samplePlans('full').flatMap(school =>
    school.staf
      .filter(person => person.username && !person.pergi)
      .map(person => ({
        username: person.username!,
        nama: person.nama,
        peran: rolesOf(person),
        sekolah: school.id,
      })),
  ),
  ...[STUDENT, OPERATOR].map(({ username, nama, peran }) => ({
    username,
    nama,
    peran,
    sekolah: FIRST_SCHOOL,
  })),
].map(account => ({ ...account, password: passwordOf(account.username) }));

/**
 * What the modules' tables hold, each made in a file of its own. `ONCE` is asked when the school is made, with the
 * semesters behind it; `DAILY` for every day of these semesters, and later for each day since the last start. Both draw
 * on the same people, lessons and happenings, so that a late arrival stands in every book that should know of it.
 */
const ONCE: ((school: School) => Rows)[] = [
  conductRules,
  examRows,
  counsellingPlans,
  gradeRows,
  inventoryRows,
  letterRows,
  noticeRows,
  p5Rows,
];
const DAILY: ((day: SchoolDay) => Rows)[] = [
  auditRows,
  conductRows,
  counsellingRows,
  dutyDeskRows,
  homeworkRows,
  lessonRows,
  staffAttendanceRows,
  worshipRows,
];

function staffAccount(person: Staff, lessons: Map<string, Lesson[]>): Account {
  const mengajar: Record<string, string[]> = {};
  for (const [kelas, week] of lessons) {
    for (const mapel of new Set(week.filter(({ guru }) => guru === person).map(lesson => lesson.mapel))) {
      mengajar[mapel] = [...(mengajar[mapel] ?? []), kelas];
    }
  }
  const teaches = Object.keys(mengajar).length > 0;
  // Accounts from the early days hold their classes as plain text.
  const plain = person.nama.startsWith('I Gede') ? Object.values(mengajar).flat().join(', ') : undefined;
  return {
    ...person,
    peran: rolesOf(person),
    mengajar: teaches ? mengajar : undefined,
    kelas: plain || undefined,
  };
}

function studentAccounts(students: Student[]): Account[] {
  const [first, ...others] = students
    .filter(({ kelas }) => kelas === 'X-1')
    .sort((a, b) => Number(b.nama === STUDENT.nama) - Number(a.nama === STUDENT.nama));
  return [
    { ...first!, username: STUDENT.username },
    ...others.slice(0, 2).map(other => ({ ...other, username: other.nis })),
  ].map(account => ({ ...account, peran: STUDENT.peran, kelas: JSON.stringify([account.kelas]) }));
}

const periodRows = (school: SchoolPlan, semesters: Semester[]): Row<'periode_sekolah'>[] =>
  semesters.map(({ period, from, until }, at) => ({
    id_sekolah: school.id,
    ...period,
    aktif_sejak: moment(from, '06:00'),
    ditutup_pada: at < semesters.length - 1 ? moment(until, '15:00') : null,
  }));

async function makeSchool(
  pg: PGlite,
  school: SchoolPlan,
  semesters: Semester[],
  today: string,
  passwordHash: (username: string) => string,
): Promise<void> {
  const period = periodOf(today);
  const staff = staffOf(school);
  const lessons = assignTeachers(school, staff);
  const { students, rows } = studentBody(school, period, today, archiveOf(school, period));
  const accounts = staff.map(person => staffAccount(person, lessons));
  if (school.id === FIRST_SCHOOL) accounts.push(OPERATOR, ...studentAccounts(students));
  const domain = readSettings(process.env).LOGIN_EMAIL_DOMAIN;
  await insertRows(
    pg,
    schoolRows(school, staff, period),
    accountRows(school, accounts, { domain, passwordHash, today }),
    staffRows(school, staff),
    rows,
    { periode_sekolah: periodRows(school, semesters) },
    ...timetables(school, semesters, staff, lessons),
    calendarRows(school, semesters, today),
  );
}

/** Of a large school: a row for each student and lesson, mark or task. */
const LONG_TABLES = ['absensi', 'nilai', 'tugas_konfirmasi_ortu'];

/**
 * What the database would have noted by itself since the oldest archive: the semesters that were closed, those without
 * their daily rows as wiped, since when each student has been in his class, and who has led it.
 */
async function recordPast(pg: PGlite, { id_sekolah }: School): Promise<void> {
  await pg.query(
    `insert into periode_sekolah (id_sekolah, tahun_ajaran, semester, aktif_sejak, ditutup_pada, dibersihkan_pada)
     select distinct id_sekolah, entri->>'tahun_ajaran', entri->>'semester', mulai::date, sampai::date - 10, sampai::date - 10
     from siswa, jsonb_each(arsip_akademik) as arsip (kunci, entri),
       layanan.rentang_semester(entri->>'tahun_ajaran', entri->>'semester')
     where id_sekolah = $1 on conflict do nothing`,
    [id_sekolah],
  );
  await pg.query(
    `update siswa set arsip_akademik = (
       select jsonb_object_agg(kunci, entri || jsonb_strip_nulls(jsonb_build_object('dibersihkan_pada', dibersihkan_pada)))
       from jsonb_each(arsip_akademik) as arsip (kunci, entri) join periode_sekolah as periode
         on periode.id_sekolah = $1 and layanan.kunci_arsip(tahun_ajaran, semester) = kunci)
     where id_sekolah = $1 and arsip_akademik <> '{}'`,
    [id_sekolah],
  );
  await pg.query(
    `insert into layanan.riwayat_siswa (id_siswa, sejak, kelas)
     select id, sejak, kelas from (
       select *, lag(kelas, 1, '') over (partition by id order by sejak) as sebelumnya from (
         select id, (layanan.rentang_semester(entri->>'tahun_ajaran', entri->>'semester')).mulai::date as sejak,
           entri->>'kelas' as kelas
         from siswa, jsonb_each(arsip_akademik) as arsip (kunci, entri) where id_sekolah = $1
         union all
         select id, case when layanan.terdaftar(status) then greatest((layanan.rentang_semester(tahun_ajaran, 'Ganjil')).mulai::date, layanan.baca_hari(tgl_masuk))
             else coalesce(layanan.baca_hari(tgl_mutasi), aktif_sejak::date) end,
           case when layanan.terdaftar(status) then kelas end
         from siswa join config using (id_sekolah) join periode_sekolah using (id_sekolah, tahun_ajaran, semester)
         where id_sekolah = $1
       ) as catatan
     ) as urutan where kelas is distinct from sebelumnya on conflict do nothing`,
    [id_sekolah],
  );
  await pg.query(
    `insert into layanan.riwayat_wali (id_sekolah, kelas, sejak, username, nama)
     select $1, kelas, min(aktif_sejak), username, nama
     from layanan.wali_kelas($1), periode_sekolah join config using (id_sekolah, tahun_ajaran) where id_sekolah = $1
     group by kelas, username, nama having min(aktif_sejak) is not null on conflict do nothing`,
    [id_sekolah],
  );
}

/** What the days of a closed semester came to, as closing it would have written it down. */
async function archiveTerms(pg: PGlite, { id_sekolah, terms }: School): Promise<void> {
  for (const { period } of terms.slice(0, -1)) {
    await pg.query(
      `update siswa set arsip_akademik = arsip_akademik || jsonb_build_object(kunci, arsip_akademik->kunci || (entri - 'ringkasan_nilai'))
       from layanan.kunci_arsip($2, $3) as kunci, layanan.ringkas_periode($1, $2, $3) as ringkas
       where id_sekolah = $1 and siswa.nis = ringkas.nis and arsip_akademik ? kunci`,
      [id_sekolah, period.tahun_ajaran, period.semester],
    );
  }
}

const DAYS_AT_ONCE = 5;

async function fillDays(pg: PGlite, school: School, span: Span): Promise<void> {
  let days: Rows[] = [];
  let count = 0;
  for await (const day of schoolDays(pg, school, span)) {
    days.push(...DAILY.map(records => records(day)));
    if (++count % DAYS_AT_ONCE > 0) continue;
    await insertRows(pg, ...days);
    days = [];
  }
  await insertRows(pg, ...days);
}

/** The rows above were stored without triggers. */
const COUNT_BADGES = 'select layanan.hitung_lencana(id_sekolah) from config';

export async function seedSampleSchools(
  pg: PGlite,
  {
    today,
    time,
    size = 'full',
    plans = samplePlans(size),
  }: SampleDay & { size?: SampleSize; plans?: SchoolPlan[] },
): Promise<void> {
  const hashes = new Map<string, string>();
  for (const password of new Set([PASSWORD, passwordOf('demo')])) {
    const { rows } = await pg.query<{ hash: string }>(
      "select extensions.crypt($1, extensions.gen_salt('bf')) as hash",
      [password],
    );
    hashes.set(password, rows[0]!.hash);
  }
  // A test wants the same half of a school day at every hour.
  const until = `${today} ${time ?? (size === 'small' ? '10:30' : timeInJakarta())}`;
  const schools: School[] = [];
  const fill = async () => {
    for (const plan of plans) {
      const semesters = semestersBefore(today, plan.hari);
      await makeSchool(pg, plan, semesters, today, username => hashes.get(passwordOf(username))!);
      const school = (await readSchool(pg, plan, today, semesters))!;
      await insertRows(pg, ...ONCE.map(rows => rows(school)));
      await fillDays(pg, school, { after: `${semesters[0]!.from} 00:00`, until });
      schools.push(school);
    }
  };
  await (size === 'large' ? withoutIndexes(pg, LONG_TABLES, fill) : fill());
  // What follows looks things up in the long tables, student by student.
  await pg.exec('analyze');
  for (const school of schools) {
    await recordPast(pg, school);
    await archiveTerms(pg, school);
    await insertRows(pg, await recapRows(pg, school));
    await openFinance(pg, school.id_sekolah, until);
  }
  await pg.exec('create schema contoh; create table contoh.terisi (sampai text not null)');
  await pg.query('insert into contoh.terisi values ($1)', [until]);
  await pg.exec(COUNT_BADGES);
  await pg.exec('analyze');
}

/** Whether a school made on another day would be at work today as well. */
const isOrdinary = (today: string, plans: SchoolPlan[]) =>
  !isHoliday(today) && plans.every(plan => plan.jam[weekdayOf(today)]);

/** The sample schools of this day, for the backend to start from. */
export function sampleSchools(today: string, size: SampleSize = 'full'): Preparation {
  const isLarge = size === 'large';
  // Making them takes a minute or two, so the large ones of this month are taken up and led on to today.
  const made = isLarge && isOrdinary(today, samplePlans(size)) ? today.slice(0, 7) : today;
  // Accounts made with other settings wouldn't open.
  const key = [size, made, PASSWORD, passwordOf('demo'), readSettings(process.env).LOGIN_EMAIL_DOMAIN].join(
    '-',
  );
  return { key, run: pg => seedSampleSchools(pg, { today, size }), isLarge };
}

/** After a long pause only the last weeks are made up for. */
const LONGEST_GAP = 45;

/** Adds what the schools have written down since the last time; what is there stays as it is. */
export async function topUpSampleSchools(
  pg: PGlite,
  { today, time = timeInJakarta() }: SampleDay,
): Promise<void> {
  const { rows: marks } = await pg.query("select from pg_tables where schemaname = 'contoh'");
  if (marks.length === 0) return;
  const { rows } = await pg.query<{ sampai: string }>('select sampai from contoh.terisi');
  const filled = rows[0]!.sampai;
  const until = `${today} ${time}`;
  if (until <= filled) return;
  const earliest = `${addDays(today, -LONGEST_GAP)} 00:00`;
  const after = filled > earliest ? filled : earliest;
  for (const plan of samplePlans('full')) {
    const school = await readSchool(pg, plan, today);
    if (!school) continue;
    await fillDays(pg, school, { after, until });
    await fillFinance(pg, plan.id, { after, until });
  }
  await pg.query('update contoh.terisi set sampai = $1', [until]);
  await pg.exec(COUNT_BADGES);
}
