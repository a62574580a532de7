import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { rowsOf } from '../backend/paged';
import { AROUND_THE_WORK, queryClient } from '../backend/queryClient';
import { changeSettings, updateRow } from '../backend/writes';
import { changedFields, isRecord } from '../lib/changes';
import {
  DEFAULT_MASTER_KOP,
  headTitle,
  type MasterKopConfig,
  pickPrincipal,
  resolveMasterKop,
  type SchoolRow,
  type StaffRow,
} from '../lib/letterhead';

export { DEFAULT_MASTER_KOP, headTitle, type MasterKopConfig, pickPrincipal, resolveMasterKop };

/**
 * The stored letterhead, or null. It stands under two keys with the same images in it, so only one is fetched; the
 * report cards' signature dialog changes the first alone.
 */
async function readStoredKop(idSekolah: string): Promise<Record<string, unknown> | null> {
  for (const key of ['kop_rapor', 'master_kop']) {
    const { data, error } = await supabase
      .from('config')
      .select(`kop:pengaturan_akademik->${key}`)
      .eq('id_sekolah', idSekolah)
      .maybeSingle();
    if (error) throw error;
    const kop = (data as { kop?: unknown } | null)?.kop;
    if (kop && typeof kop === 'object' && Object.keys(kop).length) return kop as Record<string, unknown>;
  }
  return null;
}

async function readSchool(idSekolah: string): Promise<SchoolRow | null> {
  const { data, error } = await supabase
    .from('sekolah')
    .select('nama_sekolah,alamat,telepon,email,website,kabupaten,kota,app_logo')
    .eq('id_sekolah', idSekolah)
    .maybeSingle();
  if (error) throw error;
  return data;
}

async function readHeads(idSekolah: string): Promise<StaffRow[]> {
  return rowsOf(
    await supabase
      .from('pegawai')
      .select('nama,nip_nik,ttd_url,jabatan_struktural,status_aktif')
      .eq('id_sekolah', idSekolah)
      .ilike('jabatan_struktural', '%kepala%')
      .order('nama')
      .order('id'),
  );
}

const keyOf = (idSekolah: string) => ['master-kop', idSekolah] as const;
const localKey = (idSekolah: string) => `master_kop_${idSekolah}`;

/** What was read serves all papers, also where the device's store is too full for the copies that outlast the page. */
function keepCopies(idSekolah: string, kop: MasterKopConfig): void {
  queryClient.setQueryData(keyOf(idSekolah), kop);
  const text = JSON.stringify(kop);
  for (const key of [localKey(idSekolah), 'master_kop_active']) {
    try {
      localStorage.setItem(key, text);
    } catch {
      // Letterheads with uploaded images can outgrow the device's store.
    }
  }
}

/** The letterhead as this device knows it, or null: at once, for whoever can't wait. */
export function knownMasterKop(idSekolah: string): MasterKopConfig | null {
  const inUse = queryClient.getQueryData<MasterKopConfig>(keyOf(idSekolah));
  if (inUse) return inUse;
  try {
    const copy: unknown = JSON.parse(localStorage.getItem(localKey(idSekolah)) ?? 'null');
    return isRecord(copy) && Object.keys(copy).length > 0 ? { ...DEFAULT_MASTER_KOP, ...copy } : null;
  } catch {
    return null;
  }
}

/** The letterhead for editing: fails rather than give an old record, which a save would make the school's own. */
export async function loadMasterKopConfig(idSekolah: string): Promise<MasterKopConfig> {
  const [stored, school, heads] = await Promise.all([
    readStoredKop(idSekolah),
    readSchool(idSekolah),
    readHeads(idSekolah),
  ]);
  const kop = resolveMasterKop(stored, school, pickPrincipal(heads));
  keepCopies(idSekolah, kop);
  return kop;
}

/**
 * The letterhead for a document: without a connection the one last seen on this device. Fails where there is none, since a
 * paper with half a heading looks like a finished one.
 */
export async function fetchMasterKopConfig(idSekolah: string | null | undefined): Promise<MasterKopConfig> {
  if (!idSekolah) return DEFAULT_MASTER_KOP;
  try {
    return await loadMasterKopConfig(idSekolah);
  } catch (error) {
    console.error('Error fetching master kop:', error);
    const known = knownMasterKop(idSekolah);
    if (known) return known;
    throw error;
  }
}

/** The letterhead for a screen that prints; the editor refreshes it. */
export const masterKop = (idSekolah: string) =>
  queryOptions({
    queryKey: keyOf(idSekolah),
    ...AROUND_THE_WORK,
    queryFn: () => fetchMasterKopConfig(idSekolah),
    // Without a connection it is read from the device.
    networkMode: 'always',
  });

const MASTER_KOP_KEYS = ['kop_rapor', 'master_kop'];

/**
 * Changes parts of the school's letterhead, beside all that others have changed in it meanwhile. Only those are stored:
 * the rest goes on following the school's record and its staff list.
 */
export async function changeMasterKop(
  idSekolah: string,
  change: Partial<MasterKopConfig>,
  keys = MASTER_KOP_KEYS,
): Promise<void> {
  const stored = supabase.from('config').select('kop:pengaturan_akademik->kop_rapor');
  const [config] = rowsOf(await stored.eq('id_sekolah', idSekolah)) as { kop: unknown }[];
  const under = (names: string[], kop: object) => Object.fromEntries(names.map(name => [name, kop]));
  if (Object.keys(config?.kop ?? {}).length > 0) {
    if (Object.keys(change).length > 0)
      await changeSettings(idSekolah, 'pengaturan_akademik', under(keys, change), keys);
    return;
  }
  // In a letterhead of its own, a logo left out is one that the school has taken away.
  const first = (await readStoredKop(idSekolah)) ?? {
    kopUrl2: (await readSchool(idSekolah))?.app_logo ?? '',
  };
  await changeSettings(idSekolah, 'pengaturan_akademik', under(MASTER_KOP_KEYS, { ...first, ...change }));
}

/** Stores for all documents of the school what somebody has changed in the letterhead `before`. */
export async function saveMasterKopConfig(
  idSekolah: string,
  kop: MasterKopConfig,
  before: MasterKopConfig,
): Promise<void> {
  const change = changedFields(before, kop);
  await changeMasterKop(idSekolah, change);
  keepCopies(idSekolah, kop);
  if (!kop.namaSekolah) return;
  const { namaSekolah: nama_sekolah, alamatSekolah: alamat } = change;
  await updateRow('sekolah', { id_sekolah: idSekolah }, { nama_sekolah, alamat });
}
