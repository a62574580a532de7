/*
 * Defines what the teacher's dashboard reads and how it is cached. `teaching` comes first: it
 * gathers timetable, classes and subjects. Its result is the `taught` argument of the queries for
 * grades, absences and coverage, which are skipped while it is undefined. Those three narrow their
 * rows to the same classes and subjects. Announcements and calendar need just the school and run
 * on their own.
 */
import { queryOptions, skipToken } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern, quoted } from '@/core/backend/filters';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { coversAllClasses } from '@/core/lib/assignments';
import { coverageOf } from '@/core/lib/coverage';
import { addDays } from '@/core/lib/dates';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { ownRows } from '@/core/lib/ownRows';
import { subjectKey } from '@/core/lib/subjects';
import { readKkmMap } from '@/core/session/kkm';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import { homeroomClass, type KkmMap, type SessionUser } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { FROM_MARKS } from '@/grades/shared/marksChanged';
import { readStaffAnnouncements } from '../queries';
import { ABSENCES, coversAllSubjects, teachingOf, worstAbsences } from './teaching';

const NAME = 'dashboard_guru';

/**
 * Year and semester are part of the key, so another period gets its own cache entry instead of the
 * old one's data. The parts added by a query must include whatever else its answer depends on.
 */
const keyOf = ({ id_sekolah, username, tahun_ajaran, semester }: SessionUser, ...part: unknown[]) => [
  NAME,
  id_sekolah,
  username,
  tahun_ajaran,
  semester,
  ...part,
];

/** The staff register knows a teacher by number, else by name. */
async function readGender({ id_sekolah, username, nama }: SessionUser): Promise<string | null> {
  // Drops what follows the first comma, such as a degree: "Ani, S.Pd" is looked up as "Ani". If
  // nothing is left, the username is searched for instead.
  const name = nama.split(',')[0]!.trim();
  const staff = rowsOf(
    await supabase
      .from('pegawai')
      .select('nip_nik,jk')
      .eq('id_sekolah', id_sekolah)
      .or(
        anyOf([
          ['nip_nik', 'eq', username],
          ['nama', 'ilike', `%${escapePattern(name || username)}%`],
        ]),
      )
      .order('id'),
  );
  // The name search may find several people, so a matching number wins and the lowest id comes
  // next. `||` also passes over an empty jk, where `??` would stop.
  return staff.find(({ nip_nik }) => nip_nik === username)?.jk || staff[0]?.jk || null;
}

/**
 * Reads the whole week; the dashboard picks today from it. The id settles the order of rows within
 * the same period, so it doesn't change between reads.
 */
async function readTimetable(teacher: SessionUser) {
  const { id_sekolah, tahun_ajaran, semester } = teacher;
  return rowsOf(
    await supabase
      .from('jadwal_master')
      .select('hari,jam_ke,jam_mulai,jam_selesai,kelas,mapel,ruang')
      .eq('id_sekolah', id_sekolah)
      .eq('tahun_ajaran', tahun_ajaran)
      .eq('semester', semester)
      .or(ownRows(teacher))
      .order('jam_ke')
      .order('id'),
  );
}

/** The teacher's week, classes and subjects. */
export const teaching = (record: SessionUser) =>
  queryOptions({
    queryKey: keyOf(record, 'mengajar', record.nama, record.kelas, record.mapel, homeroomClass(record)),
    enabled: Boolean(record.id_sekolah && record.username),
    // The three reads run side by side. A failed timetable fails the query, while a failed account
    // or gender becomes null and the page still opens.
    queryFn: async () => {
      const [timetable, account, gender] = await Promise.all([
        readTimetable(record),
        // The record of the sign-in says the same, if less freshly.
        fetchOwnAccount(record.username).catch(() => null),
        readGender(record).catch(() => null),
      ]);
      // The two fields fall back differently: an empty kelas in the fresh account gives way to
      // that of the session, but an empty mapel is taken as the answer. The session's mapel counts
      // only when no account could be read.
      const { classes, subjects } = teachingOf({
        account: { kelas: account?.kelas || record.kelas, mapel: account ? account.mapel : record.mapel },
        timetable,
        homeroom: homeroomClass(record),
      });
      // Later queries compare class names, so an assignment to all classes has to be replaced by
      // the school's real list.
      return {
        timetable,
        subjects,
        classes: coversAllClasses(classes) ? await fetchGlobalClasses(record.id_sekolah) : classes,
        gender,
      };
    },
  });

type Teaching = { classes: string[]; subjects: string[] } | undefined;

/** Keeps the rows of the teacher's own subjects, by whatever name. */
function ofSubjects<Query extends { or(filters: string): Query }>(query: Query, subjects: readonly string[]) {
  // A teacher of "semua" gets no filter, as no row carries that word as its subject's key.
  if (coversAllSubjects(subjects)) return query;
  // Subjects are alternatives to each other, but the group is combined with the query's other
  // filters by "and". teachingOf puts in "Umum" when it finds no subject, so the list isn't empty
  // here.
  return query.or(anyOf(subjects.map(subject => ['kunci_mapel', 'eq', subjectKey(subject)] as const)));
}

/** A teacher's classes in this period, as the backend's procedures ask for them. */
const scopeOf = ({ id_sekolah, tahun_ajaran, semester }: SessionUser, classes: readonly string[]) => ({
  p_id_sekolah: id_sekolah,
  p_tahun_ajaran: tahun_ajaran,
  p_semester: semester,
  p_kelas_arr: classes.map(quoted),
});

/**
 * Applies to both ways of reading weak grades. The dashboard counts the shortened list, so its
 * figure stops at 50 too.
 */
const MOST_ISSUES = 50;

export interface GradeIssue {
  nis: string | null;
  nama: string | null;
  kelas: string | null;
  mapel: string | null;
  jenis: string | null;
  skor: number | null;
}

/**
 * With a pass mark of 75, null and 74 are weak and 75 is not. The null test comes first because in
 * a comparison null would count as 0.
 */
const isWeak = ({ kelas, mapel, skor }: GradeIssue, kkm: KkmMap) =>
  skor === null || skor < kkmForClass(kelas, kkm, mapel);

/**
 * Asks the database procedure first and does the same selection in the browser if that fails. Both
 * ways use the same classes, subjects and pass marks.
 */
async function readWeakGrades(
  record: SessionUser,
  { classes, subjects }: NonNullable<Teaching>,
): Promise<GradeIssue[]> {
  // The counter and the store see this page, too, and may not ask for any child's.
  if (classes.length === 0) return [];
  const { id_sekolah, tahun_ajaran, semester } = record;
  const kkm = readKkmMap(record.kkm_map);
  const weak = supabase.rpc(
    'get_guru_tugas_kosong',
    { ...scopeOf(record, classes), p_kkm_map: JSON.stringify(kkm) },
    READING,
  );
  // The subjects are filtered before the limit is applied, so other teachers' subjects don't use
  // up the 50 places.
  const { data, error } = await ofSubjects(weak, subjects).limit(MOST_ISSUES);
  if (!error) return data;

  console.warn('RPC get_guru_tugas_kosong failed, falling back to JS query.', error.message);
  // Here the good scores are fetched as well, so all pages have to be read. The order ends with
  // the id, because rows that tie could otherwise be skipped or repeated between pages.
  const all = supabase
    .from('nilai')
    .select('nis,nama,kelas,mapel,jenis,skor')
    .eq('id_sekolah', id_sekolah)
    .eq('tahun_ajaran', tahun_ajaran)
    .eq('semester', semester)
    .in('kelas', classes)
    .order('kelas')
    .order('nama')
    .order('id');
  // Cut after filtering; the other way round, 50 good scores at the top would hide the weak ones
  // below.
  const grades = rowsOf<GradeIssue>(await supabaseFetchAll(ofSubjects(all, subjects)));
  return grades.filter(grade => isWeak(grade, kkm)).slice(0, MOST_ISSUES);
}

/** Scores of the teacher's students that are missing or below the pass mark. */
export const tugasKosong = (record: SessionUser, taught: Teaching) =>
  queryOptions({
    ...FROM_MARKS,
    queryKey: keyOf(record, 'nilai', taught?.classes, taught?.subjects, record.kkm_map),
    queryFn: taught ? () => readWeakGrades(record, taught) : skipToken,
  });

/** Whether each of the teacher's students has marks and attendance. Asked where nothing wrong was found. */
export const recordsOf = (record: SessionUser, taught: Teaching) =>
  queryOptions({
    ...FROM_MARKS,
    queryKey: keyOf(record, 'tercatat', taught?.classes, taught?.subjects),
    queryFn: taught
      ? async () => {
          const { classes, subjects } = taught;
          const { id_sekolah, tahun_ajaran, semester } = record;
          // For a teacher of all subjects p_kunci_mapel is left out altogether: spreading `false`
          // adds no property.
          const scope = {
            p_id_sekolah: id_sekolah,
            p_tahun_ajaran: tahun_ajaran,
            p_semester: semester,
            p_kelas: classes.map(quoted),
            ...(!coversAllSubjects(subjects) && { p_kunci_mapel: subjects.map(subjectKey).map(quoted) }),
          };
          const [found] = rowsOf(await supabase.rpc('siswa_tercatat', scope, READING));
          const { siswa: expected, dinilai, dipresensi } = found!;
          // Both figures are measured against the same number of students: 20 of 32 gives the gap
          // text "20 dari 32 siswa sudah dinilai".
          const part = (recorded: number, word: string) =>
            coverageOf({ recorded, expected, gap: () => `${recorded} dari ${expected} siswa sudah ${word}` });
          return { marks: part(dinilai, 'dinilai'), rolls: part(dipresensi, 'dipresensi') };
        }
      : skipToken,
  });

/** Who is missing most often in the teacher's own lessons. */
export const seringAbsen = (record: SessionUser, taught: Teaching) =>
  queryOptions({
    queryKey: keyOf(record, 'absensi', taught?.classes, taught?.subjects),
    queryFn: taught
      ? async () => {
          if (taught.classes.length === 0) return [];
          // Leaves out the rows of students who were present, which worstAbsences would skip
          // anyway, and so saves pages.
          const counts = supabase
            .rpc('get_guru_absensi_kritis', scopeOf(record, taught.classes), READING)
            .in('status', ABSENCES);
          // A student can appear once per subject, and worstAbsences adds these rows up. It needs
          // all pages, as a missing one would lower the totals and could change who leads.
          return worstAbsences(rowsOf(await supabaseFetchAll(ofSubjects(counts, taught.subjects))));
        }
      : skipToken,
  });

export const staffAnnouncements = (record: SessionUser) =>
  queryOptions({
    queryKey: keyOf(record, 'pengumuman'),
    enabled: Boolean(record.id_sekolah),
    staleTime: 0,
    // With a staleTime of 0 the cached announcements show at once and are asked for again whenever
    // the page mounts.
    queryFn: () => readStaffAnnouncements(record.id_sekolah),
  });

/** What goes on in the school's calendar, and its next dates. */
export const agendaMendatang = (record: SessionUser, today: string) =>
  queryOptions({
    queryKey: keyOf(record, 'kalender', today),
    enabled: Boolean(record.id_sekolah),
    // On 1 March an event from 25 February to 5 March still passes by its end date, while a
    // one-day event of 28 February doesn't. The latest start is 30 April, 60 days on. The limit of
    // 4 comes after sorting by date, so the nearest ones stay.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('kalender')
          .select('id,tanggal,tanggal_akhir,nama,jenis')
          .eq('id_sekolah', record.id_sekolah)
          // An exam week that has begun stays until it ends.
          .or(
            anyOf([
              ['tanggal', 'gte', today],
              ['tanggal_akhir', 'gte', today],
            ]),
          )
          .lte('tanggal', addDays(today, 60))
          .order('tanggal')
          .order('id')
          .limit(4),
      ),
  });
