import type { MasterKopConfig } from '@/core/documents/masterKop';
import { changedFields } from '@/core/lib/changes';
import { titleOfHead } from '@/core/lib/letterhead';

/** What a school has set for its generated letters. */
export interface LetterSettings {
  namaSekolah: string;
  alamatSekolah: string;
  teleponSekolah: string;
  emailSekolah: string;
  namaKepsek: string;
  nipKepsek: string;
  /** The head's title. */
  sebutanKepala: string;
  /** Stands in the middle of the letters' QR code. */
  logoQR: string;
  kodeSuratAktif: string;
  kodeSuratTugas: string;
  kodeSuratMutasi: string;
  /** Lines and logos of the letterhead. */
  baris1: string;
  baris2: string;
  logo1: string;
  logo2: string;
}

/** A file that a letter is made from, or a sample of it. */
export interface LetterTemplateRef {
  name: string;
  /** Its public address. */
  data: string;
  /** As the browser that sent it named its kind; may be empty, and older entries have none. */
  type?: string;
  storagePath?: string;
}

export type TemplateIndex = Record<string, LetterTemplateRef>;

const DEFAULTS: LetterSettings = {
  namaSekolah: 'NAMA SEKOLAH',
  alamatSekolah: 'Alamat Sekolah',
  teleponSekolah: '',
  emailSekolah: '',
  namaKepsek: '',
  nipKepsek: '',
  sebutanKepala: '',
  logoQR: '',
  kodeSuratAktif: '421.3',
  kodeSuratTugas: '800',
  kodeSuratMutasi: '421.3',
  baris1: '',
  baris2: '',
  logo1: '',
  logo2: '',
};

const FROM_LETTERHEAD = [
  'namaSekolah',
  'alamatSekolah',
  'teleponSekolah',
  'emailSekolah',
  'namaKepsek',
  'nipKepsek',
] as const satisfies readonly (keyof LetterSettings & keyof MasterKopConfig)[];

/** The settings in force: what was stored, then the master letterhead, whose lines and logos always count. */
export function resolveLetterSettings(
  stored: Partial<LetterSettings> | null,
  kop: MasterKopConfig,
): LetterSettings {
  const settings = { ...DEFAULTS, ...stored };
  for (const key of FROM_LETTERHEAD) settings[key] = stored?.[key] || kop[key] || DEFAULTS[key];
  const sebutanKepala = titleOfHead({ ...kop, namaSekolah: settings.namaSekolah });
  return {
    ...settings,
    sebutanKepala,
    baris1: kop.baris1,
    baris2: kop.baris2,
    logo1: kop.kopUrl,
    logo2: kop.kopUrl2,
  };
}

/**
 * What a save sends of the form `draft` to a school that has `stored`: what was changed, and a word of the letterhead
 * only where it differs, so that letters follow a new principal.
 */
export function changedLetterSettings(
  stored: Partial<LetterSettings>,
  kop: MasterKopConfig,
  draft: LetterSettings,
): Partial<LetterSettings> {
  const change = changedFields(resolveLetterSettings(stored, kop), draft);
  for (const key of FROM_LETTERHEAD) if (change[key] === kop[key]) change[key] = '';
  return change;
}

const SETTINGS_COPY = 'tavi_surat_settings';
const TEMPLATES_COPY = 'tavi_templates_refs';
/** Whose copies these are: a device may serve two schools. */
const COPIED_SCHOOL = 'tavi_surat_sekolah';

export interface StoredLetters {
  settings: Partial<LetterSettings>;
  templates: TemplateIndex;
}

/** The copies that this device keeps of a school's letters; null when it has none, or another school's. */
export function readLocalLetters(idSekolah: string): StoredLetters | null {
  const read = (key: string) => {
    try {
      const value: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
      return value && typeof value === 'object' ? value : null;
    } catch {
      return null;
    }
  };
  const owner = localStorage.getItem(COPIED_SCHOOL);
  if (owner && owner !== idSekolah) return null;
  const settings = read(SETTINGS_COPY);
  const templates = read(TEMPLATES_COPY);
  return settings || templates
    ? { settings: settings ?? {}, templates: (templates ?? {}) as TemplateIndex }
    : null;
}

export function keepLocalLetters(idSekolah: string, { settings, templates }: StoredLetters): void {
  try {
    localStorage.setItem(COPIED_SCHOOL, idSekolah);
    localStorage.setItem(SETTINGS_COPY, JSON.stringify(settings));
    localStorage.setItem(TEMPLATES_COPY, JSON.stringify(templates));
  } catch {
    // Logos can outgrow the device's store.
  }
}
