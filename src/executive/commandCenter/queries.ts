/*
 * Gathers what the command centre shows of one school on one day: query definitions come first,
 * then one hook that runs them and combines their answers. The answers are kept as separate
 * queries, so a failed part need not take the others with it; figures that need several sources
 * are built with `joined`. Some parts follow the chosen day, others the active period, and the
 * running lesson follows today. Keys that begin with `absensi_guru` are invalidated by that prefix
 * when a leave request is decided.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { readAuditTrail } from '@/core/audit/trail';
import { supabase } from '@/core/backend/client';
import { joined } from '@/core/backend/joined';
import { failureOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { coverageOf, together } from '@/core/lib/coverage';
import { addDays, dateVariants, parseDay } from '@/core/lib/dates';
import { readDay, rollCoverage } from '@/core/lib/dayRoll';
import { homeroomTeachers } from '@/core/lib/homeroom';
import { schoolClasses, studentCount } from '@/core/lib/kelasUtils';
import { activePeriod, periodOfDay } from '@/core/lib/period';
import { schoolPeriods, useIsPurged } from '@/core/lib/schoolPeriods';
import { useClock } from '@/core/lib/useClock';
import { useToday } from '@/core/lib/useToday';
import { readKkmMap } from '@/core/session/kkm';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useDutyDay } from '@/duty-desk/shared/useDutyDay';
import { FROM_MARKS } from '@/grades/shared/marksChanged';
import { staffDay } from '@/teacher-attendance/shared/staffDay';
import { daySlots } from '@/timetable/shared/daySlots';
import { freeDay } from '@/timetable/shared/freeDay';
import { useIsUnplanned } from '@/timetable/shared/hasTimetable';
import { classifyTeacherAttendance, disciplineOn, isPending, isTeacher } from '../shared/teacherRadar';
import { emptyLessons, periodsDue, runningPeriod, teachersMissing } from './lessonsOfDay';
import { type AcademicStats, academicStanding, radarStudents, studentsAtRisk } from './students';

/** Every key holds the day or period that it answers for, so that a late answer stays with its own date. */
const CENTRE = 'command-center';

const staffAccounts = (idSekolah: string) =>
  queryOptions({
    queryKey: [CENTRE, 'akun', idSekolah],
    queryFn: async () => {
      const accounts = supabase
        .from('akun')
        .select('username,nama,role,wali_kelas')
        .eq('id_sekolah', idSekolah)
        .neq('role', 'siswa')
        .order('nama')
        .order('username');
      // An empty name counts as none too, so the username takes its place and later code can show
      // `nama` without a fallback of its own.
      return rowsOf(await supabaseFetchAll(accounts)).map(account => ({
        ...account,
        nama: account.nama || account.username,
      }));
    },
  });

const academicStats = (user: SessionUser, withStudents: boolean) => {
  const { tahun_ajaran, semester } = activePeriod(user);
  // The pass marks are part of the key as text: when they change, the scores are judged afresh
  // instead of being answered from the cache. `withStudents` is in the key as well, so the answers
  // with and without students never replace each other.
  const kkm = JSON.stringify(readKkmMap(user.kkm_map));
  return queryOptions({
    queryKey: ['radar-nilai', user.id_sekolah, tahun_ajaran, semester, kkm, withStudents],
    queryFn: async () => {
      const period = { p_id_sekolah: user.id_sekolah, p_tahun_ajaran: tahun_ajaran, p_semester: semester };
      const { data, error, status } = await supabase.rpc(
        'get_cc_akademik_stats',
        { ...period, p_kkm_map: kkm, p_rincian: withStudents },
        READING,
      );
      // Supabase hands a database error back as a value; without this throw the query would count
      // as successful with `data` null, and the selectors would fail on it.
      if (error) throw failureOf({ error, status });
      return data as unknown as AcademicStats;
    },
  });
};

interface Highlight {
  nis: string;
  nama: string | null;
  kelas: string;
  nilai: number;
}

interface Highlights {
  teratas: Highlight[];
  terbawah: Highlight[];
  tren: { tanggal: string; skor: number }[];
}

const gradeHighlights = (user: SessionUser, day: string) => {
  const { tahun_ajaran, semester } = activePeriod(user);
  return queryOptions({
    ...FROM_MARKS,
    queryKey: [CENTRE, 'sorotan', user.id_sekolah, tahun_ajaran, semester, day],
    queryFn: async () => {
      const { data, error, status } = await supabase.rpc(
        'sorotan_nilai',
        { p_id_sekolah: user.id_sekolah, p_tahun_ajaran: tahun_ajaran, p_semester: semester, p_tanggal: day },
        READING,
      );
      if (error) throw failureOf({ error, status });
      return data as unknown as Highlights;
    },
  });
};

/** How many requests wait from each day of the period: one that nobody has decided on its day must not be forgotten. */
const waitingRequests = (user: SessionUser) => {
  const scope = { id_sekolah: user.id_sekolah, ...activePeriod(user) };
  return queryOptions({
    queryKey: ['absensi_guru', 'menunggu', scope],
    staleTime: 0,
    // Gives one date per waiting request, repeats included, because the number of dates is the
    // number of requests. The hook drops those of the chosen day and counts that day from its own
    // rows: with 2 pending there and 3 on other days, `menunggu` has 5 entries.
    queryFn: async () => {
      const waiting = supabase
        .from('absensi_guru')
        .select('tanggal')
        .match(scope)
        .like('status', 'Pending%')
        .order('tanggal')
        .order('id');
      return rowsOf(await supabaseFetchAll(waiting)).map(({ tanggal }) => tanggal);
    },
  });
};

/**
 * Offsets from the chosen day, earliest first: `staffBefore` takes the first one as its lower
 * bound, so an earlier day added further down would find no rows.
 */
const TREND_DAYS = [-5, -4, -3, -2, -1];

/**
 * Leaves out the chosen day itself, whose rows come from `staffDay`; fetching it here as well
 * would give the trend two sources for the same day.
 */
const staffBefore = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['absensi_guru', 'tren', idSekolah, day],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('absensi_guru')
            .select('username,tanggal,status')
            .eq('id_sekolah', idSekolah)
            .gte('tanggal', addDays(day, TREND_DAYS[0]!))
            .lt('tanggal', day)
            .order('tanggal')
            .order('id'),
        ),
      ),
  });

const journalOfDay = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['jurnal', 'hari', idSekolah, day],
    staleTime: 0,
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('jurnal_akademik')
            .select('id_jurnal,kelas,mata_pelajaran,materi_kegiatan,username_guru,nama_guru,created_at')
            .eq('id_sekolah', idSekolah)
            .in('tanggal', dateVariants(day))
            .order('created_at', { ascending: false })
            .order('id_jurnal'),
        ),
      ),
  });

const absencesOfDay = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: [CENTRE, 'alpha', idSekolah, day],
    staleTime: 0,
    queryFn: () => readDay(idSekolah, day, { statuses: ['Alpha'] }),
  });

/**
 * `staleTime` stands after the spread and so wins over a value from there: the log counts as stale
 * as soon as it has arrived.
 */
const securityLog = (idSekolah: string) =>
  queryOptions({
    queryKey: ['audit_log', 'keamanan', idSekolah],
    ...AROUND_THE_WORK,
    staleTime: 0,
    queryFn: () => readAuditTrail(idSekolah, 50, ['DATA_EXPORT', 'DELETE']),
  });

const REFRESH_MS = 30_000;

/** One school on one day, each part with its own answer or failure. `needsRadar` while students with weak marks are shown. */
export function useCommandCenter(user: SessionUser, day: string, needsRadar: boolean) {
  const idSekolah = user.id_sekolah;
  const now = useClock();
  const today = useToday();
  const isToday = day === today;

  const totalSiswa = useQuery(studentCount(idSekolah));
  const accounts = useQuery(staffAccounts(idSekolah));
  const sorotan = useQuery(gradeHighlights(user, day));
  // Polls every 30 seconds while the chosen day is today; for another day the expression is
  // `false`, which switches polling off.
  const staff = useQuery({ ...staffDay(idSekolah, day), refetchInterval: isToday && REFRESH_MS });
  const waiting = useQuery(waitingRequests(user));
  const before = useQuery(staffBefore(idSekolah, day));
  const journal = useQuery(journalOfDay(idSekolah, day));
  const siswaAlpha = useQuery(absencesOfDay(idSekolah, day));
  const { data: rolls } = useQuery(rollCoverage(idSekolah, day));
  const { data: classes } = useQuery(schoolClasses(idSekolah));
  const slots = useQuery(daySlots(user, day));
  const isUnplanned = useIsUnplanned(user, slots.data);
  const libur = useQuery(freeDay(user, day));
  // Takes today and not `day`: `tanpaGuru` tells of the lesson running now even while another day
  // is on display.
  const duty = useDutyDay(user, today);
  const logKeamanan = useQuery(securityLog(idSekolah));
  const isPurged = useIsPurged(idSekolah, activePeriod(user)) === true;
  const periods = useQuery(schoolPeriods(idSekolah));
  // Looks at the period that the chosen day falls in, whereas `isPurged` looks at the active one.
  // Until the periods are loaded the list is empty, and an answer that is not yet known counts as
  // not purged.
  const isDayPurged = useIsPurged(idSekolah, periodOfDay(day, periods.data ?? [])) === true;
  const standing = useQuery({ ...academicStats(user, false), select: academicStanding });
  // Has a cache entry of its own beside `standing` and is not fetched before weak marks are to be
  // shown. `siswaBerisiko` joins it and so depends on that switch too.
  const radar = useQuery({ ...academicStats(user, true), select: radarStudents, enabled: needsRadar });

  // Keeps the same array between renders while the accounts are unchanged; a bare filter would
  // hand out a new one each time.
  const guruList = useMemo(() => accounts.data?.filter(isTeacher), [accounts.data]);
  // Loading and failure come from the accounts query; the data alone is swapped for the teachers
  // among them.
  const teachers = { ...accounts, data: guruList };

  return {
    isToday,
    totalSiswa,
    guruList: teachers,
    /** The marks of the semester lie in the archive alone: what would be counted here is no news, good or bad. */
    isPurged,
    /** The journals of that day are gone with its semester: no lesson was missed for that. */
    isDayPurged,
    standing,
    radar,
    homerooms: joined([accounts], staff => homeroomTeachers(staff)),
    sorotan,
    siswaAlpha,
    /** Whether each class has its attendance. */
    rolls,
    /** The same, and marks in the semester. */
    records:
      rolls &&
      classes &&
      standing.data &&
      together(
        coverageOf({
          recorded: standing.data.peringkatKelas.length,
          expected: classes.length,
          gap: missing => `${missing} kelas belum punya nilai semester ini`,
        }),
        standing.data.graded,
        rolls,
      ),
    logKeamanan,
    jurnalHariIni: journal,
    absensiGuruGroups: joined([staff, teachers], classifyTeacherAttendance),
    /** All rows of the day with the names of their people: requests wait among them. */
    izin: joined([staff, accounts], (rows, people) => {
      // The name on the account goes before the one stored with the row; the username is the last
      // resort, for a row that has neither.
      const names = new Map(people.map(({ username, nama }) => [username, nama]));
      return rows.map(row => ({
        ...row,
        nama_guru: names.get(row.username) ?? row.nama_guru ?? row.username,
      }));
    }),
    /** The days on which requests wait, a request each: those of the chosen day as they stand, then the others. */
    menunggu: joined([staff, waiting], (rows, days) => [
      ...rows.filter(isPending).map(() => day),
      ...days.filter(other => other !== day),
    ]),
    trenDisiplin: joined([before, staff, teachers], (earlier, rows, people) => [
      ...TREND_DAYS.map(offset => {
        // Dates are compared as text, so `addDays` must give the form that `tanggal` has. A day
        // without rows still gets its point, from an empty list.
        const date = addDays(day, offset);
        return disciplineOn(
          parseDay(date),
          earlier.filter(({ tanggal }) => tanggal === date),
          people,
        );
      }),
      disciplineOn(parseDay(day), rows, people),
    ]),
    siswaBerisiko: joined([siswaAlpha, radar], studentsAtRisk),
    /** Why nobody is expected at school; null on a day of lessons. */
    libur,
    /** The semester has no timetable yet: nothing is known of lessons, good or bad. */
    isUnplanned: isUnplanned === true && !libur.data,
    jamKeAktif: isToday ? runningPeriod(now) : 0,
    kbmKosong: joined([slots, journal, staff, libur], (lessons, entries, rows, free) =>
      free || isDayPurged
        ? []
        : emptyLessons({ slots: lessons, journal: entries, staff: rows, until: periodsDue(day, now) }),
    ),
    /** The running lesson of today, whatever day is chosen. */
    tanpaGuru: joined([duty], dutyDay => teachersMissing(dutyDay, now)),
  };
}

export type CommandCenterData = ReturnType<typeof useCommandCenter>;
