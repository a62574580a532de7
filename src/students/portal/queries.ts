/*
 * Query options for the student portal: what a user may browse, the students of a class, a search,
 * one student, and that student's term. The school's id is part of each key, next to whatever else
 * the query depends on, so cached answers of different schools, classes or terms don't mix.
 * Results pass through rowsOf before they are used. The term's rows come back unfiltered by
 * viewer; narrowing them to a teacher's own is the work of visibleTo in ./record.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { coversAllClasses, joinedNames, parseAssignmentList } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import type { AcademicPeriod } from '@/core/lib/period';
import { classMembers } from '@/core/lib/schoolPeriods';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { isUserGlobalAdmin } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { readTeaching } from '@/lessons/shared/taughtLessons';
import { hasFullView, newestFirst } from './record';

/**
 * Gathers the user's classes from three sources: assignments, timetable and homeroom, the last
 * being a comma-separated text that may be missing.
 */
async function loadStudentPortalConfig(user: SessionUser) {
  const { timetable, assignment, subjects: named, homeroom } = await readTeaching(user);
  const own = joinedNames([
    ...parseAssignmentList(assignment),
    ...timetable.map(({ kelas }) => kelas),
    ...(homeroom?.split(',') ?? []),
  ]);
  const subjects = joinedNames([...named, ...timetable.map(({ mapel }) => mapel)]);
  // Either the role or the assignments can open every class. The school's class list is fetched
  // just in that case; other users get their own classes without a further request.
  const seesAll = isUserGlobalAdmin(user.role) || hasFullView(user.role) || coversAllClasses(own);
  return { classes: seesAll ? await fetchGlobalClasses(user.id_sekolah) : own, subjects };
}

/** The classes that a user may leaf through, and the subjects whose marks are the user's business. */
export const portalConfig = (user: SessionUser) =>
  queryOptions({
    queryKey: ['datasiswa_config', user.id_sekolah, user.username],
    queryFn: () => loadStudentPortalConfig(user),
  });

/** The columns of a student's card in the directory. */
const CARD = 'nis,nama,kelas,jk,status';

/**
 * The filter is negated: students whose status is in the ENROLLED_FILTER list are left out.
 */
const enrolled = (idSekolah: string) =>
  supabase.from('siswa').select(CARD).eq('id_sekolah', idSekolah).not('status', 'in', ENROLLED_FILTER);

/** The students of a class as it was in a period; who has left since shows it in his status. */
export const classDirectory = (idSekolah: string, kelas: string | null, period: AcademicPeriod) =>
  queryOptions({
    queryKey: ['portal_siswa', idSekolah, kelas, period.tahun_ajaran, period.semester],
    enabled: kelas !== null,
    // `nis` breaks ties between equal names. Without it, rows could change places between pages
    // and be read twice or missed.
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          classMembers(idSekolah, period, kelas).select(CARD).order('nama').order('nis'),
        ),
      ),
  });

/**
 * The search makes a single request, so hits beyond the first 50 by name are dropped; a longer
 * text narrows them.
 */
const MOST_HITS = 50;

/** Students of the whole school whose name or number holds the text. */
export const searchPortalStudents = (idSekolah: string, text: string) =>
  queryOptions({
    queryKey: ['portal_cari_siswa', idSekolah, text],
    enabled: text !== '',
    queryFn: async ({ signal }) => {
      // Escaped first and wrapped afterwards, so that the two outer % stay wildcards: 'ani'
      // becomes '%ani%'.
      const pattern = `%${escapePattern(text)}%`;
      const hits = enrolled(idSekolah).or(
        anyOf([
          ['nama', 'ilike', pattern],
          ['nis', 'ilike', pattern],
        ]),
      );
      // Passing the signal on lets the query library cancel a request whose text has been replaced
      // by further typing.
      return rowsOf(await hits.order('nama').order('nis').limit(MOST_HITS).abortSignal(signal));
    },
  });

async function readStudent(idSekolah: string, nis: string) {
  const found = await supabase
    .rpc('siswa_berarsip', { p_id_sekolah: idSekolah, p_nis: [nis] }, READING)
    .select(`${CARD},arsip_akademik`);
  return rowsOf(found)[0] ?? null;
}

/**
 * Derived from the query's own result, so a column added to or dropped from the select changes
 * this type too. Null is taken out: whoever holds an OpenStudent has a student that was found.
 */
export type OpenStudent = NonNullable<Awaited<ReturnType<typeof readStudent>>>;

/** One student, enrolled or not; null when nobody has the number. */
export const studentByNumber = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['portal_siswa_nis', idSekolah, nis],
    queryFn: () => readStudent(idSekolah, nis),
  });

/**
 * Spreads the period into the match, so its property names must equal the column names. The four
 * reads don't depend on each other and run side by side.
 */
async function loadStudentDetail(idSekolah: string, nis: string, period: AcademicPeriod) {
  const scope = { id_sekolah: idSekolah, nis, ...period };
  const [member, nilai, absensi, catatan] = await Promise.all([
    classMembers(idSekolah, period).select('kelas').eq('nis', nis),
    supabaseFetchAll(
      supabase
        .from('nilai')
        .select('id,mapel,jenis,skor,tanggal,nama_guru')
        .match(scope)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
    supabaseFetchAll(
      supabase
        .from('absensi')
        .select('id,mapel,status,tanggal,jam')
        .match(scope)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
    supabaseFetchAll(
      supabase
        .from('catatan_siswa')
        .select('id,jenis,catatan,tanggal,pelapor')
        .match(scope)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
  ]);
  // Marks and attendance are sorted again by their day, since creation order says nothing about
  // rows entered late. The sort is stable, so rows of one day keep the newest entry first. Notes
  // stay in order of creation. `kelas` is null when the student belonged to no class in that
  // period.
  return {
    kelas: rowsOf(member)[0]?.kelas ?? null,
    nilai: newestFirst(rowsOf(nilai)),
    absensi: newestFirst(rowsOf(absensi)),
    catatan: rowsOf(catatan),
  };
}

/** Marks, attendance and notes of one term. */
export const studentDetail = (idSekolah: string, nis: string, period: AcademicPeriod) =>
  queryOptions({
    queryKey: ['siswa_detail', idSekolah, nis, period.tahun_ajaran, period.semester],
    // Opened again it shows at once, and is read again: colleagues write into it all day.
    staleTime: 0,
    queryFn: () => loadStudentDetail(idSekolah, nis, period),
  });

/**
 * Hands on the stored text unparsed; evaluationNames in ./record reads it and copes with null.
 */
export const schoolEvaluationList = (idSekolah: string) =>
  queryOptions({
    queryKey: ['master_evaluasi_sekolah', idSekolah],
    queryFn: async () => {
      const found = await supabase.from('config').select('master_evaluasi').eq('id_sekolah', idSekolah);
      return rowsOf(found)[0]?.master_evaluasi ?? null;
    },
  });
