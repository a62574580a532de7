import { fetchMasterKopConfig, knownMasterKop } from '@/core/documents/masterKop';
import { useLetterhead } from '@/core/documents/useLetterhead';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { schoolKop } from './schoolKop';

/** The heading of all finance documents. */
export interface FinanceLetterhead {
  baris1: string;
  baris2: string;
  baris3: string;
  logo: string;
  logo2?: string;
  bannerUrl?: string;
  /** Logos and lines, or the banner alone. */
  mode: 'builder' | 'banner';
  align: 'left' | 'center' | 'right';
  /** In points. */
  size1: number;
  size2: number;
  size3: number;
  namaSekolah: string;
  namaKepsek?: string;
  sebutanKepala?: string;
  nipKepsek?: string;
  alamatSekolah?: string;
  teleponSekolah?: string;
  emailSekolah?: string;
  websiteSekolah?: string;
  kodePos?: string;
  garisPembatas: string;
}

type Stored = Record<string, unknown>;

function readStored(key: string): Stored | null {
  try {
    const value: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
    const isRecord = value && typeof value === 'object' && !Array.isArray(value);
    return isRecord && Object.keys(value).length > 0 ? (value as Stored) : null;
  } catch {
    return null;
  }
}

const text = (record: Stored | null, key: string): string => {
  const value = record?.[key];
  return typeof value === 'string' ? value.trim() : '';
};

const size = (record: Stored | null, key: string, usual: number): number => {
  const value = record?.[key];
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : usual;
};

function fromMaster(kop: Stored): FinanceLetterhead {
  const name = text(kop, 'namaSekolah');
  const address = text(kop, 'alamatSekolah');
  const phone = text(kop, 'teleponSekolah');
  const bannerUrl = text(kop, 'bannerUrl');
  const baris2 = text(kop, 'baris2') || name || 'NAMA SEKOLAH';
  return {
    baris1: text(kop, 'baris1') || (name ? '' : 'YAYASAN PENDIDIKAN'),
    baris2,
    baris3: [address, phone && `Telp: ${phone}`].filter(Boolean).join(' | ') || 'Alamat Sekolah',
    logo: text(kop, 'kopUrl') || text(kop, 'kopUrl2'),
    logo2: text(kop, 'kopUrl2'),
    bannerUrl,
    mode: text(kop, 'mode') === 'banner' && bannerUrl ? 'banner' : 'builder',
    align: 'center',
    size1: 12,
    size2: 16,
    size3: 10,
    namaSekolah: name || baris2,
    namaKepsek: text(kop, 'namaKepsek'),
    sebutanKepala: text(kop, 'sebutanKepala'),
    nipKepsek: text(kop, 'nipKepsek'),
    alamatSekolah: address,
    teleponSekolah: phone,
    emailSekolah: text(kop, 'emailSekolah'),
    websiteSekolah: text(kop, 'websiteSekolah'),
    kodePos: text(kop, 'kodePos'),
    garisPembatas: text(kop, 'garisPembatas') || 'double',
  };
}

const ALIGNMENTS = ['left', 'center', 'right'] as const;

function fromOlderSettings(): FinanceLetterhead {
  const receipt = readStored(RECEIPT);
  const letters = readStored('tavi_surat_settings');
  const phone = letters?.teleponSekolah;
  const address =
    letters &&
    (text(letters, 'alamatSekolah') || 'Alamat') + (phone && typeof phone === 'string' ? ` - ${phone}` : '');
  const baris2 = text(receipt, 'baris2') || text(letters, 'namaSekolah') || 'NAMA SEKOLAH';
  return {
    baris1: text(receipt, 'baris1') || (letters ? '' : 'YAYASAN PENDIDIKAN'),
    baris2,
    baris3: text(receipt, 'baris3') || address || 'Alamat Sekolah',
    logo: text(receipt, 'logo') || text(letters, 'logoQR'),
    mode: 'builder',
    align: ALIGNMENTS.find(align => align === receipt?.align) ?? 'center',
    size1: size(receipt, 'size1', 12),
    size2: size(receipt, 'size2', 16),
    size3: size(receipt, 'size3', 10),
    namaSekolah: baris2,
    garisPembatas: 'double',
  };
}

const RECEIPT = 'TaviNelo_kop_surat';
/** Within the stored receipt letterhead, by school: what was typed in place of the school's own lines. */
const TYPED = 'diketik';

type TypedLines = Partial<Pick<FinanceLetterhead, 'baris1' | 'baris2' | 'baris3'>>;

/** The school's letterhead as this device knows it, without what was typed for receipts. */
function schoolLetterhead(idSekolah?: string): FinanceLetterhead {
  const kop = (idSekolah && knownMasterKop(idSekolah)) || readStored('master_kop_active');
  return kop ? fromMaster(kop) : fromOlderSettings();
}

/** The letterhead as this device knows it: at once and without fail, since a parent waits for the print. */
export function resolveFinanceLetterhead(idSekolah = ''): FinanceLetterhead {
  const typed = readStored(RECEIPT)?.[TYPED] as Record<string, TypedLines> | undefined;
  return { ...schoolLetterhead(idSekolah), ...typed?.[idSekolah] };
}

/** The same as papers take it: at once where this device knows the school's letterhead, else as soon as it is read. */
export async function financeKop(idSekolah: string): Promise<MasterKopConfig> {
  if (!knownMasterKop(idSekolah)) await fetchMasterKopConfig(idSekolah);
  return schoolKop(resolveFinanceLetterhead(idSekolah));
}

/**
 * Keeps the heading of finance documents on this device. Only lines that differ from the school's letterhead are its
 * own: the others follow the school, and a line that is emptied does so again.
 */
export function keepReceiptLetterhead(idSekolah: string, kop: FinanceLetterhead): void {
  const school = schoolLetterhead(idSekolah);
  const lines = (['baris1', 'baris2', 'baris3'] as const)
    .map(key => [key, kop[key].trim()] as const)
    .filter(([key, line]) => line && line !== school[key]);
  const typed = { ...(readStored(RECEIPT)?.[TYPED] as object), [idSekolah]: Object.fromEntries(lines) };
  localStorage.setItem(RECEIPT, JSON.stringify({ ...kop, [TYPED]: typed }));
}

/** The same after a look at what the school has stored. */
export async function loadFinanceLetterhead(idSekolah: string): Promise<FinanceLetterhead> {
  await fetchMasterKopConfig(idSekolah);
  return resolveFinanceLetterhead(idSekolah);
}

/**
 * The letterhead for a screen that prints: the device's copy at once, the school's own as soon as it is read. Undefined
 * while a new device has neither: what is printed then would name no school.
 */
export function useFinanceLetterhead(idSekolah: string): FinanceLetterhead | undefined {
  const { data } = useLetterhead(idSekolah);
  return data || knownMasterKop(idSekolah) ? resolveFinanceLetterhead(idSekolah) : undefined;
}
