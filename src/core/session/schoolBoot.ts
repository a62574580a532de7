import { supabase } from '../backend/client';
import { queryClient } from '../backend/queryClient';

const FRESH_MS = 300_000;

const schoolKey = (idSekolah: string) => ['sekolah-boot', idSekolah];

async function cached<Row>(queryKey: string[], force: boolean, queryFn: () => Promise<Row>): Promise<Row> {
  if (force) queryClient.removeQueries({ queryKey, exact: true });
  // Callers have something to go on with: without a connection they need the failure, not a wait for the signal.
  return queryClient.fetchQuery({ queryKey, queryFn, staleTime: FRESH_MS, networkMode: 'always' });
}

/** The school's row as the frame needs it: name and branding. */
export function fetchSchoolBoot(idSekolah: string, force = false) {
  return cached(schoolKey(idSekolah), force, async () => {
    const { data, error } = await supabase
      .from('sekolah')
      .select('id_sekolah,nama_sekolah,white_label')
      .eq('id_sekolah', idSekolah)
      .maybeSingle();
    if (error) throw error;
    return data;
  });
}

type SchoolBoot = NonNullable<Awaited<ReturnType<typeof fetchSchoolBoot>>>;

/** Merges a live change into the cached row; without one the next read brings it anyway. */
export function patchSchoolBootCache(idSekolah: string, changes: Partial<SchoolBoot>): void {
  queryClient.setQueryData<SchoolBoot>(schoolKey(idSekolah), row => row && { ...row, ...changes });
}

const accountKey = (username: string) => ['akun-self', username];

export function fetchOwnAccount(username: string, force = false) {
  return cached(accountKey(username), force, async () => {
    const { data, error } = await supabase
      .from('akun')
      .select('username,role,id_sekolah,kelas,mapel,wali_kelas,gender')
      .eq('username', username)
      .maybeSingle();
    if (error) throw error;
    return data;
  });
}

/** For whoever has read it along with something else. */
export function keepOwnAccount(username: string, account: Awaited<ReturnType<typeof fetchOwnAccount>>): void {
  queryClient.setQueryData(accountKey(username), account);
}
