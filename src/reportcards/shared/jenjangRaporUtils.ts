import { gradeOfClass, KINDERGARTEN } from '@/core/lib/classNames';
import { plainSchoolName } from '@/core/lib/text';
import { settings } from '@/core/settings';
import { parseJsonOr } from '@/grades/shared/eraportUtils';

/** TK with RA, SD with MI, SMP with MTs, SMA with MA and SMK. Rules that take a level treat any other text like "SMP". */
export type Jenjang = (typeof JENJANG)[number];
const JENJANG = ['TK', 'SD', 'SMP', 'SMA'] as const;
export type Fase = 'Fondasi' | 'A' | 'B' | 'C' | 'D' | 'E' | 'F';
/** Whether a school writes its learning objectives by phase or by grade. */
export type TpMode = 'fase' | 'tingkat';

/** The device's copy of the school's choice. */
export const ERAPORT_TP_MODE_STORAGE_KEY = 'eraport_tp_kurmer_mode';

export const FASE_LABELS: Record<Fase, string> = {
  Fondasi: 'Fase Fondasi (TK/RA)',
  A: 'Fase A (Kelas 1–2 SD/MI)',
  B: 'Fase B (Kelas 3–4 SD/MI)',
  C: 'Fase C (Kelas 5–6 SD/MI)',
  D: 'Fase D (Kelas 7–9 SMP/MTs)',
  E: 'Fase E (Kelas 10 SMA/MA/SMK)',
  F: 'Fase F (Kelas 11–12 SMA/MA/SMK)',
};

export function faseOfTingkat(tingkat: number): Fase {
  if (tingkat <= KINDERGARTEN) return 'Fondasi';
  if (tingkat <= 2) return 'A';
  if (tingkat <= 4) return 'B';
  if (tingkat <= 6) return 'C';
  if (tingkat <= 9) return 'D';
  return tingkat === 10 ? 'E' : 'F';
}

const TINGKAT = [KINDERGARTEN, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];

export const tingkatName = (tingkat: number) => (tingkat === KINDERGARTEN ? 'TK/RA' : `Kelas ${tingkat}`);

export const TINGKAT_LABELS: Record<number, string> = Object.fromEntries(
  TINGKAT.map(tingkat => [tingkat, `${tingkatName(tingkat)} (Fase ${faseOfTingkat(tingkat)})`]),
);

const DEFAULT_TINGKAT: Record<string, number> = { TK: KINDERGARTEN, SD: 4, SMA: 10 };

/** A class's grade, up to 12; a name that tells none gets the level's usual one. */
export const getTingkatKelas = (kelas: string | null | undefined, jenjang: string): number =>
  gradeOfClass(kelas) ?? DEFAULT_TINGKAT[jenjang] ?? 7;

export const getFaseKelas = (kelas: string | null | undefined, jenjang: string): Fase =>
  faseOfTingkat(getTingkatKelas(kelas, jenjang));

export function getTingkatListJenjang(jenjang: string): number[] {
  if (jenjang === 'TK') return [KINDERGARTEN];
  if (jenjang === 'SD') return [1, 2, 3, 4, 5, 6];
  return jenjang === 'SMA' ? [10, 11, 12] : [7, 8, 9];
}

export const getFaseListJenjang = (jenjang: string): Fase[] => [
  ...new Set(getTingkatListJenjang(jenjang).map(faseOfTingkat)),
];

const PRINTED_GRADES: Record<Exclude<Fase, 'Fondasi'>, string> = {
  A: '1-2',
  B: '3-4',
  C: '5-6',
  D: '7-9',
  E: '10',
  F: '11-12',
};
const PRINTED_LEVELS: Record<string, string> = {
  TK: 'Fase Fondasi',
  SD: 'Fase A / B / C',
  SMP: 'Fase D (Kelas 7-9)',
  SMA: 'Fase E / F',
};

/** The phase as a report card prints it. @public */
export function getFase(kelas: string | null | undefined, jenjang: string): string {
  if (!kelas?.trim()) return PRINTED_LEVELS[jenjang] ?? '-';
  const fase = getFaseKelas(kelas, jenjang);
  return fase === 'Fondasi' ? PRINTED_LEVELS.TK! : `Fase ${fase} (Kelas ${PRINTED_GRADES[fase]})`;
}

/** Levels of single schools, set by the installation: they hold whatever a name or a class says. */
const JENJANG_BY_SEKOLAH = new Map(
  Object.entries(parseJsonOr<Record<string, Jenjang>>(settings.JENJANG_BY_SEKOLAH, {})),
);

const ID_MARKS: readonly (readonly [Jenjang, RegExp])[] = [
  ['SD', /^(sd|mi)[_-]|[_-](sd|mi)$/],
  ['SMP', /^(smp|mts)[_-]|[_-](smp|mts)$/],
  ['SMA', /^(sma|smk|ma)[_-]|[_-](sma|smk|ma)$/],
  ['TK', /^(tk|ra|paud)[_-]|[_-](tk|ra|paud)$/],
];

const NAME_MARKS: readonly (readonly [Jenjang, RegExp])[] = [
  [
    'SD',
    /\b(sd|sdi|sdit|sdtq|sdn|sds|mi|min|mis)\b|\bsd[\s._/-]?(it|tq|plus|islam)\b|sekolah dasar|madrasah ibtidaiyah/,
  ],
  [
    'SMP',
    /\b(smp|smpi|smpit|smptq|smpn|smps|mts|mtsn|mtss)\b|\bsmp[\s._/-]?(it|tq|plus|islam)\b|sekolah menengah pertama|madrasah tsanawiyah/,
  ],
  [
    'SMA',
    /\b(sma|smai|smait|smatq|sman|smas|smk|smki|smkit|smkn|smks|ma|man|mas)\b|\bsm[ak][\s._/-]?(it|tq|plus|islam)\b|sekolah menengah (atas|kejuruan)|madrasah aliyah/,
  ],
  ['TK', /\b(tk|tkit|tkn|paud|ra(?!\W+kartini))\b|taman kanak|raudhatul athfal/],
];

const levelOf = (text: string, marks: typeof ID_MARKS) => marks.find(([, mark]) => mark.test(text))?.[0];

const levelOfGrade = (tingkat: number | null) =>
  JENJANG.find(jenjang => tingkat !== null && getTingkatListJenjang(jenjang).includes(tingkat));

/** The level of a school, from its id, else from a class, else from its name. Many primary schools hold a kindergarten. */
export function detectJenjang(
  kelas?: string | null,
  namaSekolah?: string | null,
  idSekolah?: string | null,
): Jenjang {
  const id = idSekolah?.trim() ?? '';
  const ofClass = levelOfGrade(gradeOfClass(kelas));
  if (ofClass === 'TK') return 'TK';
  return (
    JENJANG_BY_SEKOLAH.get(id) ??
    levelOf(id.toLowerCase(), ID_MARKS) ??
    ofClass ??
    levelOf(plainSchoolName(namaSekolah).toLowerCase(), NAME_MARKS) ??
    'SMP'
  );
}

export const normalizeTpMode = (mode: unknown): TpMode => (mode === 'tingkat' ? 'tingkat' : 'fase');

/** "Genap", "Semester 2" and the like are the even semester. */
export const normalizeSemesterKey = (semester: string | null | undefined): 'ganjil' | 'genap' =>
  /genap|2/i.test(semester ?? '') ? 'genap' : 'ganjil';
