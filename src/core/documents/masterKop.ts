import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { rowsOf } from '../backend/paged';
import { validNipOrEmpty } from '../lib/nip';
import { settings } from '../settings';

/** The school's letterhead and signers, as every printed document takes them. Images are addresses or data URLs. */
export type MasterKopConfig = {
  /** Composed of logos and lines, or one finished image. */
  mode: 'builder' | 'banner';
  bannerUrl: string;
  bannerWidthMode: 'content' | 'edge';
  /** Left: emblem of the government, foundation or ministry. */
  kopUrl: string;
  /** Right: the school's own logo. */
  kopUrl2: string;
  baris1: string;
  baris2: string;
  namaSekolah: string;
  alamatSekolah: string;
  teleponSekolah: string;
  emailSekolah: string;
  websiteSekolah: string;
  kodePos: string;
  garisPembatas: 'double' | 'single' | 'none';
  namaKepsek: string;
  nipKepsek: string;
  /** Place of signing. */
  kota: string;
  /** The head's title, "Kepala Sekolah" or another. */
  sebutanKepala: string;
  ttdKepsekUrl: string;
  stempelUrl: string;
  ttdScale: number;
  stempelScale: number;
};

export const DEFAULT_MASTER_KOP: MasterKopConfig = {
  mode: 'builder',
  bannerUrl: '',
  bannerWidthMode: 'content',
  kopUrl: '',
  kopUrl2: '',
  baris1: '',
  baris2: '',
  namaSekolah: '',
  alamatSekolah: '',
  teleponSekolah: '',
  emailSekolah: '',
  websiteSekolah: '',
  kodePos: '',
  garisPembatas: 'double',
  namaKepsek: '',
  nipKepsek: '',
  kota: '',
  sebutanKepala: '',
  ttdKepsekUrl: '',
  stempelUrl: '',
  ttdScale: 1,
  stempelScale: 1,
};

export interface SchoolRow {
  nama_sekolah?: string | null;
  alamat?: string | null;
  telepon?: string | null;
  email?: string | null;
  website?: string | null;
  kabupaten?: string | null;
  kota?: string | null;
  app_logo?: string | null;
}

export interface StaffRow {
  nama?: string | null;
  nip_nik?: string | null;
  ttd_url?: string | null;
  jabatan_struktural?: string | null;
  status_aktif?: boolean | null;
}

/** The title of a school's head when none is set. */
export function headTitle(schoolName: string): string {
  const words = settings.MADRASAH_KEYWORDS.toLowerCase().split(',');
  const name = schoolName.toLowerCase();
  const isMadrasah =
    /madrasah|mts|\bm[ai]\s/.test(name) || words.some(word => word.trim() && name.includes(word.trim()));
  return isMadrasah ? 'Kepala Madrasah' : 'Kepala Sekolah';
}

/** The principal among the staff whose position holds "kepala" (also heads of laboratories, deputies, …). */
export function pickPrincipal(staff: readonly StaffRow[]): StaffRow | undefined {
  const rank = ({ jabatan_struktural, status_aktif }: StaffRow) => {
    const position = jabatan_struktural?.toLowerCase() ?? '';
    const isPrincipal = /kepala (sekolah|madrasah)/.test(position) && !position.includes('wakil');
    return (isPrincipal ? 0 : 2) + (status_aktif === false ? 1 : 0);
  };
  return staff.toSorted((a, b) => rank(a) - rank(b))[0];
}

/**
 * The letterhead in force: what the school has stored, else what its own record and the principal's say. An emptied
 * text of the letterhead stays empty; an image or a signer left out is filled.
 */
export function resolveMasterKop(
  stored: Record<string, unknown> | null,
  school: SchoolRow | null,
  principal: StaffRow | undefined,
): MasterKopConfig {
  const kop = stored ?? {};
  const typed = (key: keyof MasterKopConfig, fallback?: string | null) =>
    String((key in kop ? kop[key] : fallback) ?? '');
  const filled = (key: keyof MasterKopConfig, fallback?: string | null) => String(kop[key] || fallback || '');
  const named = (key: keyof MasterKopConfig, fallback?: string | null) =>
    String(kop[key] ?? '').trim() ? String(kop[key]) : (fallback ?? '');
  const scale = (key: keyof MasterKopConfig) => (Number(kop[key]) > 0 ? Number(kop[key]) : 1);

  return {
    mode: kop.mode === 'banner' && kop.bannerUrl ? 'banner' : 'builder',
    bannerUrl: filled('bannerUrl'),
    bannerWidthMode: filled('bannerWidthMode', 'content') as MasterKopConfig['bannerWidthMode'],
    kopUrl: filled('kopUrl'),
    kopUrl2: filled('kopUrl2', stored ? '' : school?.app_logo),
    baris1: typed('baris1'),
    baris2: typed('baris2'),
    namaSekolah: typed('namaSekolah', school?.nama_sekolah),
    alamatSekolah: typed('alamatSekolah', school?.alamat),
    teleponSekolah: typed('teleponSekolah', school?.telepon),
    emailSekolah: typed('emailSekolah', school?.email),
    websiteSekolah: typed('websiteSekolah', school?.website),
    kodePos: typed('kodePos'),
    garisPembatas: filled('garisPembatas', 'double') as MasterKopConfig['garisPembatas'],
    namaKepsek: named('namaKepsek', principal?.nama),
    nipKepsek: named('nipKepsek', validNipOrEmpty(principal?.nip_nik)),
    kota: typed('kota', school?.kabupaten || school?.kota),
    sebutanKepala: filled('sebutanKepala', headTitle(filled('namaSekolah', school?.nama_sekolah))),
    ttdKepsekUrl: filled('ttdKepsekUrl', principal?.ttd_url),
    stempelUrl: filled('stempelUrl'),
    ttdScale: scale('ttdScale'),
    stempelScale: scale('stempelScale'),
  };
}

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

const localKey = (idSekolah: string) => `master_kop_${idSekolah}`;

/** Finance documents and gate permits read these copies when there is no connection. */
function keepLocalCopies(idSekolah: string, kop: MasterKopConfig): void {
  const text = JSON.stringify(kop);
  for (const key of [localKey(idSekolah), 'master_kop_active']) {
    try {
      localStorage.setItem(key, text);
    } catch {
      // Letterheads with uploaded images can outgrow the device's store.
    }
  }
}

function readLocalCopy(idSekolah: string): MasterKopConfig | null {
  try {
    const copy = JSON.parse(localStorage.getItem(localKey(idSekolah)) ?? 'null');
    return copy && { ...DEFAULT_MASTER_KOP, ...copy };
  } catch {
    return null;
  }
}

async function assemble(
  idSekolah: string,
  school: Promise<SchoolRow | null>,
  heads: Promise<StaffRow[]>,
): Promise<MasterKopConfig> {
  const sources = await Promise.all([readStoredKop(idSekolah), school, heads]);
  const kop = resolveMasterKop(sources[0], sources[1], pickPrincipal(sources[2]));
  keepLocalCopies(idSekolah, kop);
  return kop;
}

/** The letterhead for editing: fails rather than give a partial record, which a save would make the school's own. */
export const loadMasterKopConfig = (idSekolah: string): Promise<MasterKopConfig> =>
  assemble(idSekolah, readSchool(idSekolah), readHeads(idSekolah));

/**
 * The letterhead for a document. Never fails: without a connection it is the one last seen on this device, else what
 * could be read.
 */
export async function fetchMasterKopConfig(idSekolah: string | null | undefined): Promise<MasterKopConfig> {
  if (!idSekolah) return DEFAULT_MASTER_KOP;
  const school = readSchool(idSekolah).catch(() => null);
  const heads = readHeads(idSekolah).catch(() => []);
  try {
    return await assemble(idSekolah, school, heads);
  } catch (error) {
    console.error('Error fetching master kop:', error);
    return readLocalCopy(idSekolah) ?? resolveMasterKop(null, await school, pickPrincipal(await heads));
  }
}

/** The letterhead for a screen that prints; the editor refreshes it. */
export const masterKop = (idSekolah: string) =>
  queryOptions({
    queryKey: ['master-kop', idSekolah],
    queryFn: () => fetchMasterKopConfig(idSekolah),
    // Without a connection it is read from the device.
    networkMode: 'always',
  });

/** Stores the letterhead for all documents of the school; false when it could not be stored. */
export async function saveMasterKopConfig(
  idSekolah: string | null | undefined,
  kop: MasterKopConfig,
): Promise<boolean> {
  if (!idSekolah) return false;
  keepLocalCopies(idSekolah, kop);
  try {
    const { data, error } = await supabase.rpc('simpan_pengaturan', {
      p_id_sekolah: idSekolah,
      p_kolom: 'pengaturan_akademik',
      p_ubah: { kop_rapor: kop, master_kop: kop },
    });
    if (error) throw error;
    if (data === null) throw new Error(`No settings row for school ${idSekolah}`);
    if (kop.namaSekolah) {
      await supabase
        .from('sekolah')
        .update({ nama_sekolah: kop.namaSekolah, alamat: kop.alamatSekolah })
        .eq('id_sekolah', idSekolah);
    }
    return true;
  } catch (error) {
    console.error('Error saving master kop:', error);
    return false;
  }
}
