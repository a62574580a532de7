import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { quoted } from '@/core/backend/filters';
import { failureOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { coversAllClasses } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/classes';
import { comparePlain } from '@/core/lib/text';
import { normalizeRoles } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import {
  authorId,
  authorNames,
  followsAllHomework,
  type HomeworkTask,
  ownHomework,
} from '../shared/homework';
import { ALL, type SignOffStats } from './homeworkList';
import { assignedChoices, choicesOf, type TeachingChoices } from './teachingChoices';

/** Sees and manages the homework of every teacher. */
const managesAll = ({ role }: SessionUser) =>
  followsAllHomework(role) || normalizeRoles(role).includes('system_owner');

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
  return { ...choicesOf(rowsOf(lessons), comparePlain), classes };
}

async function ownChoices(user: SessionUser): Promise<TeachingChoices> {
  const { id_sekolah, username, nama } = user;
  const lessonsOf = async (column: 'username_guru' | 'nama_guru', name: string) =>
    rowsOf(
      await supabaseFetchAll(
        supabase
          .from('jadwal_master')
          .select('kelas,mapel')
          .eq('id_sekolah', id_sekolah)
          .eq(column, name)
          .order('id'),
      ),
    );
  const byLogin = username ? await lessonsOf('username_guru', username) : [];
  const lessons = byLogin.length > 0 ? byLogin : await lessonsOf('nama_guru', nama || username);
  if (lessons.some(({ mapel }) => mapel)) return choicesOf(lessons);
  const account = await fetchOwnAccount(username);
  const assigned = assignedChoices(account?.kelas || user.kelas, account?.mapel || user.mapel);
  if (!coversAllClasses(assigned.classes)) return assigned;
  return { ...assigned, classes: await fetchGlobalClasses(id_sekolah), lessons: [] };
}

export const teachingChoices = (user: SessionUser) =>
  queryOptions({
    queryKey: ['guru-penugasan-schedule', user.id_sekolah, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    queryFn: () => (managesAll(user) ? schoolChoices(user.id_sekolah) : ownChoices(user)),
  });

export const HOMEWORK = 'tugas-pr-list';
export const SIGN_OFF_STATS = 'tugas-konfirmasi-stats';
export const SIGN_OFFS = 'tugas-konfirmasi';

/** The homework that the user follows, newest first. */
export const homeworkTasks = (user: SessionUser, { kelas, mapel }: { kelas: string; mapel: string }) =>
  queryOptions({
    ...(managesAll(user) && TOO_LARGE_TO_KEEP),
    queryKey: [HOMEWORK, user.id_sekolah, kelas, mapel, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    queryFn: async (): Promise<HomeworkTask[]> => {
      let tasks = supabase.from('tugas_pr').select().eq('id_sekolah', user.id_sekolah);
      if (!managesAll(user)) tasks = tasks.or(ownHomework(user));
      if (kelas !== ALL) tasks = tasks.eq('kelas_id', kelas);
      if (mapel !== ALL) tasks = tasks.eq('mapel', mapel);
      return rowsOf(await supabaseFetchAll(tasks.order('created_at', { ascending: false }).order('id')));
    },
  });

export const signOffStats = (user: SessionUser) =>
  queryOptions({
    ...(managesAll(user) && TOO_LARGE_TO_KEEP),
    queryKey: [SIGN_OFF_STATS, user.id_sekolah, ...keyOf(user)],
    enabled: Boolean(user.id_sekolah),
    // The device keeps answers as text, which a map does not survive.
    queryFn: async (): Promise<Record<string, SignOffStats>> => {
      const own = { p_nama: authorNames(user).map(quoted), p_guru: authorId(user) ?? undefined };
      const reply = await supabase.rpc(
        'ringkas_tugas',
        { p_id_sekolah: user.id_sekolah, ...(!managesAll(user) && own) },
        READING,
      );
      if (reply.error) throw failureOf(reply);
      const sums = Object.entries(reply.data as Record<string, [number, number, number]>);
      return Object.fromEntries(
        sums.map(([id, [total, confirmed, verified]]) => [id, { total, confirmed, verified }]),
      );
    },
  });

type Tables = Database['public']['Tables'];

/** A parent's signature under one piece of homework, and what the teacher found in the book. */
export type HomeworkSignOff = Tables['tugas_konfirmasi_ortu']['Row'] & {
  /** Null when the school has no such student any more. */
  siswa: Pick<Tables['siswa']['Row'], 'nis' | 'nama' | 'kelas'> | null;
};

export const signOffsOf = ({ id, id_sekolah }: Pick<HomeworkTask, 'id' | 'id_sekolah'>) =>
  queryOptions({
    queryKey: [SIGN_OFFS, id],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('tugas_konfirmasi_ortu')
          .select('*,siswa(nis,nama,kelas)')
          .eq('tugas_id', id)
          .eq('id_sekolah', id_sekolah)
          .order('created_at')
          .order('id')
          .overrideTypes<HomeworkSignOff[], { merge: false }>(),
      ),
  });
