import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { READING, readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { ACCOUNT_ROLE_OPTIONS } from './roles';
import type { TeachingAccount } from './teaching';

export const PAGE_SIZE = 10;

export interface AccountFilter {
  page: number;
  search: string;
  /** A key of the role catalogue, or "all". */
  role: string;
  status: 'all' | 'aktif' | 'nonaktif';
}

export const ALL_ACCOUNTS: AccountFilter = { page: 1, search: '', role: 'all', status: 'all' };

export type Account = TeachingAccount;

const ACCOUNT = 'username,nama,role,mapel,kelas,wali_kelas';

async function loadAccountPage(idSekolah: string, { page, search, role, status }: AccountFilter) {
  let query = supabase.from('akun').select(ACCOUNT, { count: 'exact' }).eq('id_sekolah', idSekolah);
  if (search.trim()) {
    const pattern = `%${escapePattern(search.trim())}%`;
    query = query.or(
      anyOf([
        ['username', 'ilike', pattern],
        ['nama', 'ilike', pattern],
      ]),
    );
  }
  const wanted = ACCOUNT_ROLE_OPTIONS.find(({ key }) => key === role);
  if (wanted) {
    const words = [wanted.key, ...(wanted.alsoStored ?? [])];
    query = query.or(anyOf(words.map(word => ['role', 'ilike', `%${escapePattern(word)}%`] as const)));
  }
  if (status === 'nonaktif') query = query.ilike('role', '%nonaktif%');
  // An account without a role is an active one.
  if (status === 'aktif') query = query.or('role.is.null,role.not.ilike.%nonaktif%');
  return readPage<Account>(
    query.order('created_at', { ascending: false }).order('username'),
    page,
    PAGE_SIZE,
  );
}

/** One page of the accounts; what is shown stays until the next one is there. */
export const accountPage = (idSekolah: string, filter: AccountFilter) =>
  queryOptions({
    queryKey: ['akun', idSekolah, filter],
    queryFn: () => loadAccountPage(idSekolah, filter),
    staleTime: 0,
    placeholderData: keepPreviousData,
  });

/** What all colleagues teach, to tell which classes are free. */
export const colleagues = (idSekolah: string) =>
  queryOptions({
    queryKey: ['akun', idSekolah, 'mengajar'],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('akun')
            .select(ACCOUNT)
            .eq('id_sekolah', idSekolah)
            // A member of staff may have a student's name.
            .or('role.is.null,role.neq.siswa')
            .order('username'),
        ),
      ),
    staleTime: 0,
  });

/** Active staff without a login. */
export const loadStaffWithoutAccount = (idSekolah: string) =>
  queryOptions({
    queryKey: ['akun', idSekolah, 'tanpa-akun'],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .rpc('pegawai_tanpa_akun', { p_id_sekolah: idSekolah }, READING)
            .select('nip_nik,nama,mata_pelajaran'),
        ),
      ),
    staleTime: 0,
  });
