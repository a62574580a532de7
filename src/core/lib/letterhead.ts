import { settings } from '../settings';
import { validNipOrEmpty } from './nip';
import { normalizeNamaPegawai, plainSchoolName } from './text';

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
  const name = plainSchoolName(schoolName).toLowerCase();
  // "SMP Mas Mansyur" bears a person's name.
  const isMadrasah =
    /madrasah|mts|^(?!(sd|smp|sma|smk|tk)).*\bm[ai][ns]?\b/.test(name) ||
    words.some(word => word.trim() && name.includes(word.trim()));
  return isMadrasah ? 'Kepala Madrasah' : 'Kepala Sekolah';
}

/** What the school's head signs as, on every paper. */
export const titleOfHead = (kop: { sebutanKepala?: string; namaSekolah?: string }): string =>
  kop.sebutanKepala?.trim() || headTitle(kop.namaSekolah ?? '');

const HEAD_OF_SCHOOL =
  /kepala (sekolah|madrasah|(tk|ra|kb|paud|sd|mi|smp|mts|sma|ma|smk|slb)(n|s|i|it)?)(?![\p{L}\d])/iu;

/** Also "Kepala TK" and its like, but no deputies and no heads of a laboratory. */
export const leadsSchool = ({ jabatan_struktural }: Pick<StaffRow, 'jabatan_struktural'>): boolean =>
  HEAD_OF_SCHOOL.test(jabatan_struktural ?? '') && !/wakil/i.test(jabatan_struktural ?? '');

/** The principal among the staff whose position holds "kepala" (also heads of laboratories, deputies, …). */
export function pickPrincipal(staff: readonly StaffRow[]): StaffRow | undefined {
  const rank = (row: StaffRow) => (leadsSchool(row) ? 0 : 2) + (row.status_aktif === false ? 1 : 0);
  return staff.toSorted((a, b) => rank(a) - rank(b))[0];
}

/** The city at an address's end, without its postcode and district; nothing where the address ends with its street. */
function cityOf(address: string): string {
  const last = address.split(',').at(-1)!.trim();
  if (/^(jl|jln|jalan|gang|gg|kampung|kp|dusun|desa|rt|rw|no)\b/i.test(last)) return '';
  return last
    .replace(/\d+/g, '')
    .replace(/Kec\.?\s*\w+/i, '')
    .trim();
}

/** The place and date of signing, as every paper says them. A school that has named no place signs with the date alone. */
export const signedAt = ({ kota }: Pick<MasterKopConfig, 'kota'>, date: string): string =>
  [kota.trim(), date].filter(Boolean).join(', ');

/** A changed letterhead as it is to be stored: a new principal doesn't inherit the signature of the one before. */
export function withOwnSignature(changed: MasterKopConfig, before: MasterKopConfig): MasterKopConfig {
  const isSame = normalizeNamaPegawai(changed.namaKepsek) === normalizeNamaPegawai(before.namaKepsek);
  return isSame ? changed : { ...changed, ttdKepsekUrl: '' };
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
  const namaKepsek = named('namaKepsek', principal?.nama);
  // The letterhead may name another principal than the staff list: his name never stands over her signature.
  const isSame = normalizeNamaPegawai(namaKepsek) === normalizeNamaPegawai(principal?.nama ?? '');
  const signer = isSame ? principal : undefined;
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
    namaKepsek,
    nipKepsek: named('nipKepsek', validNipOrEmpty(signer?.nip_nik)),
    kota: typed('kota', school?.kabupaten || school?.kota || cityOf(typed('alamatSekolah', school?.alamat))),
    sebutanKepala: filled('sebutanKepala', headTitle(filled('namaSekolah', school?.nama_sekolah))),
    ttdKepsekUrl: filled('ttdKepsekUrl', signer?.ttd_url),
    stempelUrl: filled('stempelUrl'),
    ttdScale: scale('ttdScale'),
    stempelScale: scale('stempelScale'),
  };
}
