import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { readKkmMap } from '@/core/session/kkm';
import { type KkmMap, readSession, type SessionUser, writeSession } from '@/core/session/sessionRecord';
import { type KkmDraft, kkmChanges } from './schoolSettings';

const REFUSED = 'Pengaturan sekolah ini tidak dapat diubah oleh akun Anda.';

/** This device works by the new settings at once, others from their next start. */
function followHere(change: Partial<SessionUser>): void {
  const session = readSession();
  if (session) writeSession({ ...session, ...change });
  // Nearly every screen reads them.
  void queryClient.invalidateQueries({ predicate: ({ queryKey }) => queryKey[0] !== 'pengaturan-preview' });
}

export interface IdentityDraft {
  nama_sekolah: string;
  alamat: string;
  tahun_ajaran: string;
  semester: string;
}

export async function saveSchoolConfig(idSekolah: string, draft: IdentityDraft): Promise<void> {
  const { nama_sekolah, alamat, tahun_ajaran, semester } = draft;
  const school = supabase.from('sekolah').update({ nama_sekolah, alamat }).eq('id_sekolah', idSekolah);
  changedRows(await school.select('id_sekolah'), REFUSED);
  const config = supabase.from('config').update({ tahun_ajaran, semester }).eq('id_sekolah', idSekolah);
  changedRows(await config.select('id_sekolah'), REFUSED);
  followHere({ tahun_ajaran, semester });
}

/** Stores the changed pass marks, beside those that others have set meanwhile, and the list of evaluations; resolves to all pass marks. */
export async function saveAcademicSettings(
  idSekolah: string,
  kkm: KkmDraft,
  evaluations: readonly string[],
): Promise<KkmMap> {
  const { data, error } = await supabase.rpc('simpan_pengaturan', {
    p_id_sekolah: idSekolah,
    p_kolom: 'pengaturan_akademik',
    p_ubah: { kkm: kkmChanges(kkm) },
    p_gabung: ['kkm'],
  });
  if (error) throw new Error(error.message);
  if (data === null) throw new Error(REFUSED);
  const config = supabase.from('config').update({ master_evaluasi: JSON.stringify(evaluations) });
  changedRows(await config.eq('id_sekolah', idSekolah).select('id_sekolah'), REFUSED);
  const kkm_map = readKkmMap((data as { kkm?: unknown }).kkm);
  followHere({ kkm_map });
  return kkm_map;
}

/** Copies the period's records into each student's archive and deletes them. */
export async function archiveAndWipe(
  idSekolah: string,
  tahunAjaran: string,
  semester: string,
): Promise<void> {
  const { error } = await supabase.rpc('archive_academic_data_and_wipe', {
    p_id_sekolah: idSekolah,
    p_tahun_ajaran: tahunAjaran || 'TA_UNKNOWN',
    p_semester: semester || 'SEM_UNKNOWN',
  });
  if (error) throw new Error(`Gagal mengeksekusi RPC hapus & arsip data: ${error.message}`);
  void queryClient.invalidateQueries({ predicate: ({ queryKey }) => queryKey[0] !== 'pengaturan-preview' });
}
