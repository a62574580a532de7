/*
 * Reads and writes the signature images and scales of a school: those in its letterhead and those
 * of its staff. The two query definitions serve the editing screens with fresh data, and the two
 * save functions write first, then put the new values into those same caches. Other cached readers
 * of the data are only marked as outdated, without waiting for their reload.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import {
  changeMasterKop,
  fetchMasterKopConfig,
  loadMasterKopConfig,
  type MasterKopConfig,
  masterKop,
} from '@/core/documents/masterKop';
import { loadStaffSignatures } from '../rapor/staffSignatures';

/** What the signature dialog looks after in the school's letterhead. */
export type SignatureFields = Pick<
  MasterKopConfig,
  'ttdKepsekUrl' | 'stempelUrl' | 'ttdScale' | 'stempelScale'
>;

// Named previews so that no device keeps them: the dialog would store an old copy again.

export const letterhead = (idSekolah: string) =>
  queryOptions({
    queryKey: ['ttd_kop_preview', idSekolah],
    queryFn: () => loadMasterKopConfig(idSekolah),
    staleTime: 0,
    gcTime: 0,
  });

export const staffList = (idSekolah: string) =>
  queryOptions({
    queryKey: ['ttd_pegawai_preview', idSekolah],
    queryFn: async () => {
      // Names can repeat, so the id settles the order; rows fetched in pages could otherwise be
      // skipped or doubled at a page border.
      const staff = supabase
        .from('pegawai')
        .select('id,nip_nik,nama,jabatan_struktural,ttd_url')
        .eq('id_sekolah', idSekolah)
        .order('nama')
        .order('id');
      return rowsOf(await supabaseFetchAll(staff));
    },
    staleTime: 0,
    gcTime: 0,
  });

/** Resolves to the letterhead in force. */
export async function saveSignatureFields(
  idSekolah: string,
  changes: Partial<SignatureFields>,
): Promise<MasterKopConfig> {
  await changeMasterKop(idSekolah, changes, ['kop_rapor']);
  // The changes are laid over what was read back, so the result holds them even if that read still
  // returned older values.
  const kop = { ...(await fetchMasterKopConfig(idSekolah)), ...changes };
  queryClient.setQueryData(letterhead(idSekolah).queryKey, kop);
  void queryClient.invalidateQueries(masterKop(idSekolah));
  return kop;
}

const REFUSED =
  'Tanda tangan pegawai ini tidak dapat diubah oleh akun Anda. Minta admin sekolah menyimpannya.';

export async function saveStaffSignature(idSekolah: string, id: string, image: string): Promise<void> {
  // An empty image clears the signature: the column gets null, not an empty string.
  const ttd_url = image || null;
  const staff = supabase.from('pegawai').update({ ttd_url }).eq('id_sekolah', idSekolah).eq('id', id);
  // Asking for the ids makes the update return the rows it touched. An update that row policies
  // filter out gives no database error, just no rows.
  changedRows(await staff.select('id'), REFUSED);
  void queryClient.invalidateQueries(loadStaffSignatures(idSekolah));
  // Alters only the saved member in the cached list; if no list is cached, it stays undefined and
  // nothing is created.
  queryClient.setQueryData(staffList(idSekolah).queryKey, list =>
    list?.map(member => (member.id === id ? { ...member, ttd_url } : member)),
  );
}
