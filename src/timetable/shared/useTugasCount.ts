/*
 * Reads the homework figures for the signed-in user and keeps them in a React Query cache. The
 * role picks one of two paths: for those who follow all homework the database does the counting,
 * for the others their own tasks and the waiting replies are fetched and tallied here. Both paths
 * build the same three counts and pass them with the task rows to `countHomework`, so the result
 * has one shape.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { chunked, countOf, failureOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { countHomework, followsAllHomework, ownHomework, startOfDay } from './homework';

const MINUTE = 60_000;

/**
 * With `head` Supabase sends the number of matching rows but not the rows themselves.
 */
const COUNTED = { count: 'exact', head: true } as const;

const tasksOf = (idSekolah: string) =>
  supabase.from('tugas_pr').select('id,judul,kelas_id,mapel,deadline').eq('id_sekolah', idSekolah);

/**
 * Without `options` the answer holds the rows, which the own count needs to tell tasks apart; with
 * `COUNTED` it holds only their number.
 */
const waitingIn = (idSekolah: string, options?: typeof COUNTED) =>
  supabase
    .from('tugas_konfirmasi_ortu')
    .select('tugas_id', options)
    .eq('id_sekolah', idSekolah)
    .eq('is_confirmed', true)
    .eq('status_guru', 'belum_diperiksa');

/** A year of the whole school is thousands of items: the database counts them. */
async function readSchoolCount(id_sekolah: string, now: Date) {
  // Four independent reads run side by side. Only tasks due from the start of today on come as
  // rows; the total has no deadline filter and so includes the past ones.
  const [current, total, waiting, items] = await Promise.all([
    supabaseFetchAll(tasksOf(id_sekolah).gte('deadline', startOfDay(now)).order('id')),
    supabase.from('tugas_pr').select('id', COUNTED).eq('id_sekolah', id_sekolah),
    waitingIn(id_sekolah, COUNTED),
    supabase.rpc('tugas_menunggu', { p_id_sekolah: id_sekolah }, READING),
  ]);
  // A failed `rpc` resolves with an `error` instead of rejecting, so it has to be thrown for the
  // query to count as failed.
  if (items.error) throw failureOf(items);
  const counts = {
    total: countOf(total),
    totalSiswaBelumVerif: countOf(waiting),
    butuhVerif: items.data,
  };
  return countHomework(rowsOf(current), counts, now);
}

async function readOwnCount(user: SessionUser, now: Date) {
  const tasks = rowsOf(await supabaseFetchAll(tasksOf(user.id_sekolah).or(ownHomework(user)).order('id')));
  // These reads need the task ids and so must follow the first one. An `in` filter travels in the
  // request's URL, so the ids are split over several requests.
  const replies = await Promise.all(
    chunked(tasks.map(({ id }) => id)).map(ids =>
      supabaseFetchAll(waitingIn(user.id_sekolah).in('tugas_id', ids).order('id')),
    ),
  );
  const waiting = replies.flatMap(rowsOf);
  // One task can have many waiting replies: replies to tasks a, a and b give 3 for
  // `totalSiswaBelumVerif` but 2 for `butuhVerif`.
  const counts = {
    total: tasks.length,
    totalSiswaBelumVerif: waiting.length,
    butuhVerif: new Set(waiting.map(({ tugas_id }) => tugas_id)).size,
  };
  return countHomework(tasks, counts, now);
}

/**
 * The key holds the user's fields, so another user or role gets a separate cache entry.
 */
const homeworkCount = (user: SessionUser | null) =>
  queryOptions({
    queryKey: ['tugas-active-count', user?.id_sekolah, user?.username, user?.nama, user?.role],
    ...AROUND_THE_WORK,
    enabled: Boolean(user?.id_sekolah),
    // The `user!` holds because `enabled` keeps the query idle without a school id. The date is
    // taken on each run, so a page left open overnight moves on to the new day.
    queryFn: () =>
      followsAllHomework(user!.role)
        ? readSchoolCount(user!.id_sekolah, new Date())
        : readOwnCount(user!, new Date()),
    staleTime: MINUTE,
    refetchInterval: 3 * MINUTE,
  });

/** The signed-in teacher's homework in figures; without data until it is read. */
export const useTugasCount = () => useQuery(homeworkCount(useSession()));
