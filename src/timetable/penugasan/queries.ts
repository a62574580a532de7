/*
 * Describes what the homework screens read from the server, as query options that pair a cache key
 * with its fetch. Users who manage all homework get the whole school, others what is theirs; that
 * difference goes into the keys as well as into the requests. The list, its figures, the sign-off
 * sums and the books of one item are fetched separately, under three key prefixes that the
 * mutations use to mark them stale. Failed requests are thrown, so that they reach the query as
 * errors.
 */
import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { anyOf, escapePattern, quoted } from '@/core/backend/filters';
import { failureOf, READING, readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { coversAllClasses } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { ownRows } from '@/core/lib/ownRows';
import { subjectKey } from '@/core/lib/subjects';
import { compareNatural, comparePlain } from '@/core/lib/text';
import { normalizeRoles } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Sort } from '@/ui/Table';
import {
  authorId,
  authorNames,
  followsAllHomework,
  type HomeworkTask,
  ownHomework,
} from '../shared/homework';
import { ALL, type HomeworkFilter, type SignOffStats } from './homeworkList';
import { assignedChoices, choicesOf, type TeachingChoices } from './teachingChoices';

/** Sees and manages the homework of every teacher. */
const managesAll = ({ role }: SessionUser) =>
  followsAllHomework(role) || normalizeRoles(role).includes('system_owner');

/**
 * Whatever decides whose homework is read belongs in the key. Otherwise a second account on the
 * same device, or a changed role, would be shown the answers of the first.
 */
const keyOf = (user: SessionUser) =>
  [user.username, user.nama, user.auth_id ?? null, managesAll(user)] as const;

async function schoolChoices(idSekolah: string): Promise<TeachingChoices> {
  const [classes, lessons] = await Promise.all([
    fetchGlobalClasses(idSekolah),
    supabaseFetchAll(
      supabase
        .rpc('mapel_kelas', { p_id_sekolah: idSekolah }, READING)
        .select('kelas,mapel')
        .eq('dari_jadwal', true),
    ),
  ]);
  // The school's class list replaces the one drawn from lessons, so a class without any timetabled
  // lesson can be chosen too.
  return { ...choicesOf(rowsOf(lessons), comparePlain), classes };
}

async function ownChoices(user: SessionUser): Promise<TeachingChoices> {
  const { id_sekolah, username } = user;
  const lessons = rowsOf(
    await supabaseFetchAll(
      supabase
        .from('jadwal_master')
        .select('kelas,mapel')
        .eq('id_sekolah', id_sekolah)
        .or(ownRows(user))
        .order('id'),
    ),
  );
  // A timetable counts as soon as one lesson names a subject. Without that, the subjects and
  // classes noted on the account are used, and where the account has none, those in the session.
  if (lessons.some(({ mapel }) => mapel)) return choicesOf(lessons);
  const account = await fetchOwnAccount(username);
  const assigned = assignedChoices(account?.kelas || user.kelas, account?.mapel || user.mapel);
  if (!coversAllClasses(assigned.classes)) return assigned;
  // An assignment to all classes is no list to choose from, so the real classes are put in its
  // place. The lessons are emptied along with it.
  return { ...assigned, classes: await fetchGlobalClasses(id_sekolah), lessons: [] };
}

export const teachingChoices = (user: SessionUser) =>
  queryOptions({
    queryKey: ['guru-penugasan-schedule', user.id_sekolah, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    queryFn: () => (managesAll(user) ? schoolChoices(user.id_sekolah) : ownChoices(user)),
  });

/**
 * Invalidation goes by prefix: this one reaches every page of the list and also the single items,
 * whose keys begin the same way.
 */
export const HOMEWORK = 'tugas-pr-list';
/**
 * Shared by the figures above the list and the sums per item, so one refresh brings both up to
 * date.
 */
export const SIGN_OFF_STATS = 'tugas-konfirmasi-stats';
export const SIGN_OFFS = 'tugas-konfirmasi';

/** What fills the cards of a few screens. */
export const PAGE_SIZE = 60;

export interface HomeworkOrder {
  /**
   * Counted from 1.
   */
  page: number;
  /** The newest first, unless a column is chosen. */
  sort: Sort | null;
}

/** One page of the homework that the user follows; what is shown stays until the next one is there. */
export const homeworkTasks = (user: SessionUser, filter: HomeworkFilter, { page, sort }: HomeworkOrder) =>
  queryOptions({
    queryKey: [HOMEWORK, user.id_sekolah, filter, page, sort, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    placeholderData: keepPreviousData,
    queryFn: () => {
      const { kelas, mapel, status, cari } = filter;
      // Taken when the request is made and kept out of the key; a time within the key would make a
      // new query at every render.
      const now = new Date().toISOString();
      let tasks = supabase.from('tugas_pr').select('*', { count: 'exact' }).eq('id_sekolah', user.id_sekolah);
      // Several or() calls on one request are joined by AND, so this limit holds together with the
      // status and the search below.
      if (!managesAll(user)) tasks = tasks.or(ownHomework(user));
      if (kelas !== ALL) tasks = tasks.eq('kelas_id', kelas);
      if (mapel !== ALL) tasks = tasks.eq('kunci_mapel', subjectKey(mapel));
      // A comparison with null is never true in SQL, so items without a deadline drop out here;
      // the next line asks for them by name. Each item thus falls under exactly one of the two.
      if (status === 'aktif') tasks = tasks.gte('deadline', now);
      if (status === 'selesai') tasks = tasks.or(`deadline.lt.${now},deadline.is.null`);
      if (cari.trim()) {
        const columns = ['judul', 'mapel', 'instruksi_buku', 'kelas_id'];
        // The typed text is escaped before the wildcards go around it, so a search for 0% looks
        // for that very text.
        const pattern = `%${escapePattern(cari.trim())}%`;
        tasks = tasks.or(anyOf(columns.map(column => [column, 'ilike', pattern] as const)));
      }
      // Empty values come last in both directions. The chosen column goes before created_at and
      // id, which then settle ties; without a unique last column, rows could repeat or go missing
      // between pages.
      if (sort) tasks = tasks.order(sort.key, { ascending: !sort.down, nullsFirst: false });
      return readPage<HomeworkTask>(
        tasks.order('created_at', { ascending: false }).order('id'),
        page,
        PAGE_SIZE,
      );
    },
  });

/** One item; null when it is gone. `known` holds those that are shown already. */
export const homeworkTask = (
  { id_sekolah }: SessionUser,
  id: string | null,
  known: readonly HomeworkTask[] = [],
) =>
  queryOptions({
    queryKey: [HOMEWORK, id_sekolah, id],
    enabled: id !== null,
    // When the item isn't among the known ones this gives undefined, which means no initial data,
    // and the query starts out pending.
    initialData: () => known.find(task => task.id === id),
    // A query function may not resolve to undefined, so an item that is gone has to be null.
    queryFn: async (): Promise<HomeworkTask | null> =>
      rowsOf(await supabase.from('tugas_pr').select().match({ id, id_sekolah }))[0] ?? null,
  });

/**
 * No parameters means no limit to one teacher. Others are counted by their names and, where there
 * is one, their id; an undefined p_guru vanishes when the request is written as JSON.
 */
const ownSums = (user: SessionUser) =>
  managesAll(user) ? {} : { p_nama: authorNames(user).map(quoted), p_guru: authorId(user) ?? undefined };

/** The figures above the list: of all homework of a class and subject, whatever is searched for. */
export const homeworkFigures = (user: SessionUser, { kelas, mapel }: HomeworkFilter) =>
  queryOptions({
    queryKey: [SIGN_OFF_STATS, user.id_sekolah, kelas, mapel, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    placeholderData: keepPreviousData,
    queryFn: async () => {
      // Spreading false adds nothing, so a filter set to ALL is left out of the request
      // altogether.
      const chosen = { ...(kelas !== ALL && { p_kelas: kelas }), ...(mapel !== ALL && { p_mapel: mapel }) };
      const asked = { p_id_sekolah: user.id_sekolah, ...ownSums(user), ...chosen };
      const reply = await supabase.rpc('jumlah_tugas', asked, READING);
      if (reply.error) throw failureOf(reply);
      return reply.data;
    },
  });

/** How far the sign-offs of the shown items are. */
export const signOffStats = ({ id_sekolah }: SessionUser, tasks: readonly HomeworkTask[]) =>
  queryOptions({
    queryKey: [SIGN_OFF_STATS, id_sekolah, tasks.map(({ id }) => id)],
    enabled: tasks.length > 0,
    placeholderData: keepPreviousData,
    // The device keeps answers as text, which a map does not survive.
    queryFn: async (): Promise<Record<string, SignOffStats>> => {
      const asked = { p_id_sekolah: id_sekolah, p_tugas: tasks.map(({ id }) => id) };
      const reply = await supabase.rpc('ringkas_tugas', asked, READING);
      if (reply.error) throw failureOf(reply);
      // The numbers come by position: { t1: [30, 12, 5] } becomes total 30, confirmed 12 and
      // verified 5. The order must stay that of ringkas_tugas.
      const sums = Object.entries(reply.data as Record<string, [number, number, number]>);
      return Object.fromEntries(
        sums.map(([id, [total, confirmed, verified]]) => [id, { total, confirmed, verified }]),
      );
    },
  });

type Tables = Database['public']['Tables'];

/** A parent's signature under one piece of homework, and what the teacher found in the book. */
export type HomeworkSignOff = Omit<Tables['tugas_konfirmasi_ortu']['Row'], 'verified_at'> & {
  /** Null when the school has no such student any more. */
  siswa: Pick<Tables['siswa']['Row'], 'nis' | 'nama' | 'kelas'> | null;
};

/**
 * Has to agree with HomeworkSignOff: verified_at is missing from both. The reply's type is set by
 * hand below, so the compiler won't notice a column that is dropped here.
 */
const SIGN_OFF =
  'id,id_sekolah,tugas_id,siswa_nis,is_confirmed,confirmed_at,catatan_ortu,status_guru,catatan_guru,jenis_nilai,skor_nilai,created_at';

/** Books lie on the desk as the class is called; a pupil who has no record any more comes last. */
const asOnRoll = (a: HomeworkSignOff, b: HomeworkSignOff): number =>
  Number(!a.siswa) - Number(!b.siswa) ||
  compareNatural(a.siswa?.nama ?? '', b.siswa?.nama ?? '') ||
  comparePlain(a.siswa_nis, b.siswa_nis);

/**
 * saveVerifikasi writes a stored verdict straight into the cache under this key, so the cached
 * value must stay a plain array of sign-offs.
 */
export const signOffsOf = ({ id, id_sekolah }: Pick<HomeworkTask, 'id' | 'id_sekolah'>) =>
  queryOptions({
    queryKey: [SIGN_OFFS, id],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('tugas_konfirmasi_ortu')
          .select(`${SIGN_OFF},siswa(nis,nama,kelas)`)
          .eq('tugas_id', id)
          .eq('id_sekolah', id_sekolah)
          .overrideTypes<HomeworkSignOff[], { merge: false }>(),
      ).sort(asOnRoll),
  });
