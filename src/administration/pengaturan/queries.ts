/*
 * Reads what the settings page shows: the settings themselves, the audit trail and the rows for a
 * backup. `schoolSettings` and `auditTrail` wrap their readers as query options, and the key of
 * the former is also where a save writes its new values into the cache. `readBackup` stands apart
 * from the cache and returns sheets ready for a workbook.
 */
import { queryOptions } from '@tanstack/react-query';
import { readAuditTrail } from '@/core/audit/trail';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { loadMasterKopConfig, pickPrincipal } from '@/core/documents/masterKop';
import { levelsOfClasses } from '@/core/lib/classNames';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { leadsSchool } from '@/core/lib/letterhead';
import { readKkmMap } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { backupSheet } from './backup';

export interface SchoolSettings {
  nama_sekolah: string;
  alamat: string;
  /** Before the date of letters and cards. */
  kota: string;
  /**
   * This and the semester are empty strings where the school has stored none.
   */
  tahun_ajaran: string;
  semester: string;
  /**
   * Holds a mark per level and, under `default`, the one for levels without their own.
   */
  kkm: KkmMap;
  /** As it is stored: `readEvaluations` reads it. */
  master_evaluasi: string | null;
  levels: string[];
  /**
   * Null when no head of school with a name is found; a missing staff number becomes "-".
   */
  principal: { nama: string; nip: string } | null;
}

async function loadSettings(idSekolah: string): Promise<SchoolSettings> {
  // The five reads do not depend on each other, so they run together, and a rejection of one
  // rejects the whole load.
  const [school, config, heads, classes, kop] = await Promise.all([
    supabase.from('sekolah').select('nama_sekolah,alamat').eq('id_sekolah', idSekolah).single(),
    supabase
      .from('config')
      .select('tahun_ajaran,semester,master_evaluasi,kkm:pengaturan_akademik->kkm')
      .eq('id_sekolah', idSekolah)
      .single(),
    supabase
      .from('pegawai')
      .select('nama,nip_nik,jabatan_struktural,status_aktif')
      .eq('id_sekolah', idSekolah)
      .ilike('jabatan_struktural', '%kepala%')
      .order('nama')
      .order('id'),
    fetchGlobalClasses(idSekolah),
    loadMasterKopConfig(idSekolah),
  ]);
  // Supabase reports a failure in the reply instead of throwing. Without these two checks the
  // lines below would read from null data.
  if (school.error) throw school.error;
  if (config.error) throw config.error;
  // The query's "%kepala%" matches any post containing that word, so `leadsSchool` narrows the
  // rows before one is picked.
  const principal = pickPrincipal(rowsOf(heads).filter(leadsSchool));
  return {
    nama_sekolah: school.data.nama_sekolah,
    alamat: school.data.alamat ?? '',
    kota: kop.kota,
    tahun_ajaran: config.data.tahun_ajaran ?? '',
    semester: config.data.semester ?? '',
    kkm: readKkmMap(config.data.kkm),
    master_evaluasi: config.data.master_evaluasi,
    levels: levelsOfClasses(classes),
    principal: principal?.nama ? { nama: principal.nama, nip: principal.nip_nik || '-' } : null,
  };
}

export const schoolSettings = (idSekolah: string) =>
  queryOptions({
    // Named a preview so that no device keeps it: nobody should decide on old settings.
    queryKey: ['pengaturan-preview', idSekolah],
    queryFn: () => loadSettings(idSekolah),
    staleTime: 0,
    gcTime: 0,
    refetchOnWindowFocus: false,
  });

export const auditTrail = (idSekolah: string) =>
  queryOptions({
    queryKey: ['audit_log', idSekolah],
    ...AROUND_THE_WORK,
    queryFn: () => readAuditTrail(idSekolah, 100),
    staleTime: 0,
    gcTime: 0,
  });

/** Every student and every member of staff of the school. Without one of both there is no backup. */
export async function readBackup(idSekolah: string): Promise<SheetTask[]> {
  const all = supabase.rpc('siswa_berarsip', { p_id_sekolah: idSekolah }, READING);
  const [students, staff] = await Promise.all([
    supabaseFetchAll(all.order('id')).then(rowsOf<object>),
    supabaseFetchAll(supabase.from('pegawai').select('*').eq('id_sekolah', idSekolah).order('id')).then(
      rowsOf<object>,
    ),
  ]);
  // An empty table yields false and is filtered out, so a school with staff but no students gets a
  // workbook of one sheet.
  const sheets = [
    students.length > 0 && backupSheet('Data Siswa', students),
    staff.length > 0 && backupSheet('Data Pegawai', staff),
  ].filter(sheet => !!sheet);
  if (sheets.length === 0) throw new Error('Belum ada data siswa maupun pegawai.');
  return sheets;
}
