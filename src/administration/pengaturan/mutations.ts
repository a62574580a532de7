import { supabase } from '@/core/backend/client';
import { queryClient } from '@/core/backend/queryClient';
import { askBeforeReplacing, ChangedMeanwhile, changeSettings, updateRow } from '@/core/backend/writes';
import { changeMasterKop, loadMasterKopConfig, type MasterKopConfig } from '@/core/documents/masterKop';
import { isSameValue } from '@/core/lib/changes';
import { readKkmMap } from '@/core/session/kkm';
import { readSession, type SessionUser, writeSession } from '@/core/session/sessionRecord';
import { type SchoolSettings, schoolSettings } from './queries';
import {
  changedEvaluations,
  type EvaluationChanges,
  type KkmDraft,
  kkmChanges,
  readEvaluations,
} from './schoolSettings';

const REFUSED = 'Pengaturan sekolah ini tidak dapat diubah oleh akun Anda. Minta admin sekolah mengubahnya.';

/** This device works by the new settings at once, others from their next start. */
function followHere(idSekolah: string, change: Partial<SchoolSettings>, session: Partial<SessionUser>): void {
  queryClient.setQueryData(schoolSettings(idSekolah).queryKey, shown => shown && { ...shown, ...change });
  const user = readSession();
  if (user) writeSession({ ...user, ...session });
  // Nearly every screen reads them.
  void queryClient.invalidateQueries();
}

export type IdentityDraft = Pick<
  SchoolSettings,
  'nama_sekolah' | 'alamat' | 'kota' | 'tahun_ajaran' | 'semester'
>;

/** A letterhead that names the school as its record did goes along with it. */
async function changeLetterhead(
  idSekolah: string,
  { nama_sekolah, alamat, kota }: Partial<IdentityDraft>,
  before: Partial<IdentityDraft> = {},
): Promise<void> {
  const kop = await loadMasterKopConfig(idSekolah);
  const change: Partial<MasterKopConfig> = {};
  if (kota !== undefined) change.kota = kota;
  if (nama_sekolah && kop.namaSekolah === before.nama_sekolah) change.namaSekolah = nama_sekolah;
  if (alamat !== undefined && kop.alamatSekolah === before.alamat) change.alamatSekolah = alamat;
  if (Object.keys(change).length > 0) await changeMasterKop(idSekolah, change);
}

/** Where a colleague has changed the same fields since they showed what stands in `filledFrom`, it asks first. */
export async function saveSchoolConfig(
  idSekolah: string,
  change: Partial<IdentityDraft>,
  before?: Partial<IdentityDraft>,
  filledFrom: Partial<IdentityDraft> | undefined = before,
): Promise<void> {
  const { nama_sekolah, alamat, kota, ...period } = change;
  const key = { id_sekolah: idSekolah };
  // Asked before the address changes: a school that has named no city has the one of its address.
  if (filledFrom && kota !== undefined)
    await askBeforeReplacing(await loadMasterKopConfig(idSekolah), filledFrom, { kota });
  await updateRow('sekolah', key, { nama_sekolah, alamat }, { filledFrom, gone: REFUSED });
  await changeLetterhead(idSekolah, change, before);
  await updateRow('config', key, period, { filledFrom, gone: REFUSED });
  followHere(idSekolah, change, period);
}

/**
 * Stores the changed pass marks, beside those that others have set meanwhile, and the changed list of evaluations. A school
 * without a list gets the one that it was shown: teachers are offered what is stored.
 */
export async function saveAcademicSettings(
  idSekolah: string,
  kkm: KkmDraft,
  { master_evaluasi, kkm: shownMarks }: Pick<SchoolSettings, 'master_evaluasi' | 'kkm'>,
  evaluations: EvaluationChanges,
): Promise<void> {
  const names = readEvaluations(master_evaluasi);
  const list = { master_evaluasi: JSON.stringify(changedEvaluations(names, evaluations)) };
  const isChanged = !isSameValue(readEvaluations(list.master_evaluasi), names);
  if (isChanged || !master_evaluasi) {
    const shown = { master_evaluasi };
    try {
      await updateRow('config', { id_sekolah: idSekolah }, list, { onlyIf: shown, gone: REFUSED });
      followHere(idSekolah, list, {});
    } catch (error) {
      // Where nothing was changed here, the list that a colleague has stored meanwhile holds.
      if (isChanged || !(error instanceof ChangedMeanwhile)) throw error;
    }
  }
  if (Object.keys(kkm).length === 0) return;
  const change = { kkm: kkmChanges(kkm) };
  const before = { kkm: shownMarks };
  const stored = await changeSettings(idSekolah, 'pengaturan_akademik', change, ['kkm'], before);
  const marks = readKkmMap(stored.kkm);
  followHere(idSekolah, { kkm: marks }, { kkm_map: marks });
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
  void queryClient.invalidateQueries();
}
