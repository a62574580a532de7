/*
 * Reads students and teachers from the backend and turns them into card data: by typed text, by
 * the key of one person, or by class. Student rows go straight through studentCard. Teachers start
 * as accounts and pass through teacherCards, which joins them with their staff records before
 * teacherCard. Requests carry the school's id, except the staff lookup, which uses ids obtained
 * for that school.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { escapePattern } from '@/core/backend/filters';
import { READING, rowsOf } from '@/core/backend/paged';
import { findStudents } from '@/core/backend/personSearch';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { LEAST_LETTERS } from '@/ui/PersonField';
import { type CardType, studentCard, teacherCard } from './cards';

const MOST_HITS = 10;

const accountsOf = (idSekolah: string) =>
  supabase.from('akun').select('username,nama,role').eq('id_sekolah', idSekolah);

/**
 * Joins in two steps, since accounts know only a username and staff records only an id: first
 * username to id, then id to record. An account without a match is kept and gets undefined as its
 * staff, so its card falls back on login and role. The accounts' order is kept.
 */
async function teacherCards(idSekolah: string, accounts: Parameters<typeof teacherCard>[0][]) {
  const logins = supabase.rpc('login_pegawai', { p_id_sekolah: idSekolah }, READING).select('id,username');
  const names = accounts.map(({ username }) => username);
  const idOf = new Map(rowsOf(await logins.in('username', names)).map(({ id, username }) => [username, id]));
  const staff = supabase
    .from('pegawai')
    .select('id,nip_nik,jabatan_struktural')
    .in('id', [...idOf.values()]);
  const found = rowsOf(await staff);
  return accounts.map(account =>
    teacherCard(
      account,
      found.find(({ id }) => id === idOf.get(account.username)),
    ),
  );
}

async function findTeachers(idSekolah: string, text: string, signal: AbortSignal) {
  const found = accountsOf(idSekolah)
    .ilike('role', '%guru%')
    .ilike('nama', `%${escapePattern(text)}%`)
    .order('nama')
    .order('username')
    .limit(MOST_HITS);
  return teacherCards(idSekolah, rowsOf(await found.abortSignal(signal)));
}

/** Whose card may be meant by what was typed. */
export const searchCardholders = (idSekolah: string, type: CardType, text: string) =>
  queryOptions({
    queryKey: ['pemegang_kartu', idSekolah, type, text],
    enabled: text.length >= LEAST_LETTERS,
    // Passing the signal on lets React Query abort a search that newer typing has replaced.
    queryFn: async ({ signal }) => {
      if (type === 'guru') return findTeachers(idSekolah, text, signal);
      const options = { signal, limit: MOST_HITS, withLeavers: true };
      return (await findStudents(idSekolah, text, options)).map(studentCard);
    },
  });

/** Whose card it is, as the school knows this person now. */
export async function readCardholder(idSekolah: string, type: CardType, key: string) {
  if (type === 'guru') {
    const accounts = rowsOf(await accountsOf(idSekolah).eq('username', key));
    // An unknown key leaves no account, so the result is undefined; the student branch ends the
    // same way.
    return (await teacherCards(idSekolah, accounts))[0];
  }
  const students = supabase.from('siswa').select('id,nis,nama,kelas,foto');
  return rowsOf(await students.match({ id_sekolah: idSekolah, id: key })).map(studentCard)[0];
}

/** The cards of a whole class; who has left keeps the class's name and gets none. */
export const loadClassCardholders = (idSekolah: string, kelas: string | null) =>
  queryOptions({
    queryKey: ['kartu_kelas', idSekolah, kelas],
    enabled: kelas !== null,
    // Equal names are ordered by nis, which keeps the printed order steady.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('siswa')
          .select('id,nis,nama,kelas,foto')
          .match({ id_sekolah: idSekolah, kelas })
          .not('status', 'in', ENROLLED_FILTER)
          .order('nama')
          .order('nis'),
      ).map(studentCard),
  });
