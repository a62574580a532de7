/*
 * Holds the fixed tables that marks, recaps and sheets are built from, and derives the types of
 * their keys and codes from the rows themselves, so that table and type can't drift apart. The
 * order of the rows carries meaning: quick fill, class recap and sheets walk the dimensions as
 * listed here, and the note on a sheet names the first two that it shows. Keys and codes are
 * compared as plain text with what is stored, so renaming one cuts existing marks off from their
 * row, whereas labels may change freely as far as the sheets' notes don't cut names out of them.
 */
import type { Tone } from '@/ui/Badge';

/** Fills that tell dimensions and themes apart; they judge nothing, unlike the colours of the scale. */
const COLOURS = {
  emerald: 'bg-chart-2',
  blue: 'bg-info',
  amber: 'bg-chart-3',
  purple: 'bg-care',
  cyan: 'bg-chart-5',
  rose: 'bg-chart-4',
  indigo: 'bg-chart-1',
};

/** The six dimensions of the profile, under the keys that projects and marks store. */
export const P5_DIMENSIONS = [
  {
    key: 'beriman',
    label: 'Beriman, Bertakwa & Berakhlak Mulia',
    sheetLabel: 'Beriman, Bertakwa kepada Tuhan YME, dan Berakhlak Mulia',
    shortLabel: 'Beriman',
    recapLabel: 'Beriman',
    title: 'Beriman & Bertakwa',
    description: 'Beriman, bertakwa kepada Tuhan YME, dan berakhlak mulia',
    icon: '🤲',
    colour: COLOURS.emerald,
  },
  {
    key: 'berkebinekaan',
    label: 'Berkebinekaan Global',
    sheetLabel: 'Berkebinekaan Global',
    shortLabel: 'Kebinekaan',
    recapLabel: 'Kebinekaan',
    title: 'Berkebinekaan Global',
    description: 'Mengenal dan menghargai budaya serta komunikasi interkultural',
    icon: '🌏',
    colour: COLOURS.blue,
  },
  {
    key: 'bergotong-royong',
    label: 'Bergotong Royong',
    sheetLabel: 'Bergotong Royong',
    shortLabel: 'Gotong Royong',
    recapLabel: 'Gotong Royong',
    title: 'Bergotong Royong',
    description: 'Kemampuan kolaborasi, kepedulian, dan berbagi bersama',
    icon: '🤝',
    colour: COLOURS.amber,
  },
  {
    key: 'mandiri',
    label: 'Mandiri',
    sheetLabel: 'Mandiri',
    shortLabel: 'Mandiri',
    recapLabel: 'Mandiri',
    title: 'Kemandirian',
    description: 'Kesadaran akan diri dan situasi yang dihadapi serta regulasi diri',
    icon: '🎯',
    colour: COLOURS.purple,
  },
  {
    key: 'bernalar-kritis',
    label: 'Bernalar Kritis',
    sheetLabel: 'Bernalar Kritis',
    shortLabel: 'Bernalar Kritis',
    recapLabel: 'Kritis',
    title: 'Bernalar Kritis',
    description: 'Memperoleh, memproses informasi, dan menganalisis secara objektif',
    icon: '💡',
    colour: COLOURS.cyan,
  },
  {
    key: 'kreatif',
    label: 'Kreatif',
    sheetLabel: 'Kreatif',
    shortLabel: 'Kreatif',
    recapLabel: 'Kreatif',
    title: 'Kreativitas',
    description: 'Menghasilkan gagasan orisinal, karya, dan tindakan bermakna',
    icon: '🎨',
    colour: COLOURS.rose,
  },
] as const;

/**
 * A union of the six literal rows, not one general shape: `as const` keeps each text as its own
 * type.
 */
export type Dimension = (typeof P5_DIMENSIONS)[number];
/**
 * Without `as const` above, this would widen to `string` and a mistyped key would compile. A new
 * row extends it by itself, and `fillEmpty` then makes one more cell for each student.
 */
export type DimensionKey = Dimension['key'];

/** Lowest level first. */
export const P5_SCALE = [
  {
    code: 'BB',
    name: 'Belum Berkembang',
    description: 'Peserta didik masih membutuhkan bimbingan intensif',
    tone: 'trouble',
  },
  {
    code: 'MB',
    name: 'Mulai Berkembang',
    description: 'Peserta didik mulai menunjukkan kompetensi',
    tone: 'attention',
  },
  {
    code: 'BSH',
    name: 'Berkembang Sesuai Harapan',
    description: 'Target capaian fase terpenuhi secara mandiri',
    tone: 'good',
  },
  {
    code: 'SB',
    name: 'Sangat Berkembang',
    description: 'Peserta didik melampaui target capaian fase',
    tone: 'info',
  },
] as const satisfies readonly { code: string; name: string; description: string; tone: Tone }[];

/**
 * Comes to "BB", "MB", "BSH" or "SB"; `satisfies` checks the rows without widening these to
 * `string`. `recapOf` starts from a record with a count for each code, so a further level won't
 * compile until it is given one there. Marks themselves hold a plain string, as their level may be
 * empty.
 */
export type P5Code = (typeof P5_SCALE)[number]['code'];

/**
 * Takes any text, since a cell without a level has an empty one: "SB" gives "info", while "" and
 * unknown codes give "neutral". It is meant for codes of `P5_SCALE` alone; an "SB" of `PPRA_SCALE`
 * would get the tone of the highest level here, though it is the second there.
 */
export const toneOfCode = (code: string): Tone =>
  P5_SCALE.find(level => level.code === code)?.tone ?? 'neutral';

/**
 * Looked up by the text in a project's `tema`, so a key must match it letter for letter. The type
 * accepts any string, but a theme that isn't listed, or the empty one of a project stored without
 * a theme, yields undefined, and callers need a fill of their own for it. Sharing a fill with a
 * dimension means nothing: "Kearifan Lokal" and `bergotong-royong` are both amber.
 */
export const P5_THEMES: Readonly<Record<string, string>> = {
  'Gaya Hidup Berkelanjutan': COLOURS.emerald,
  'Kearifan Lokal': COLOURS.amber,
  'Bhinneka Tunggal Ika': COLOURS.blue,
  'Bangunlah Jiwa dan Raganya': COLOURS.rose,
  'Suara Demokrasi': COLOURS.purple,
  'Berekayasa dan Berteknologi': COLOURS.cyan,
  Kewirausahaan: COLOURS.indigo,
};

/** The values of the Rahmatan Lil 'Alamin profile, which madrasahs grade beside the dimensions. */
export const PPRA_VALUES = [
  {
    key: 'taaddub',
    label: "Berkeadaban (Ta'addub)",
    description: 'Shaleh sosial, berakhlak mulia, dan beradab luhur kepada sesama dan lingkungan.',
  },
  {
    key: 'qudwah',
    label: 'Keteladanan (Qudwah)',
    description: 'Menjadi panutan, inisiator, dan pelopor tindakan kebaikan dalam projek.',
  },
  {
    key: 'muwathanah',
    label: 'Kewarganegaraan & Kebangsaan (Muwathanah)',
    description: 'Cinta tanah air, kepatuhan hukum, dan komitmen kebangsaan.',
  },
  {
    key: 'tawassuth',
    label: 'Mengambil Jalan Tengah (Tawassuth)',
    description: 'Sikap moderat beragama, adil, bijak, dan tidak ekstrem.',
  },
  {
    key: 'tawazun',
    label: 'Berimbang (Tawazun)',
    description: 'Keseimbangan akal & kalbu, hak & kewajiban, serta duniawi & ukhrawi.',
  },
  {
    key: 'itidal',
    label: "Lurus dan Tegas (I'tidal)",
    description: 'Berintegritas tinggi, proporsional, dan konsisten membela kebenaran.',
  },
  {
    key: 'musawah',
    label: 'Kesetaraan (Musawah)',
    description: 'Menghargai martabat sesama manusia secara inklusif tanpa diskriminasi.',
  },
  {
    key: 'syura',
    label: 'Musyawarah (Syura)',
    description: 'Mengedepankan musyawarah mufakat, dialog santun, dan gotong royong.',
  },
  {
    key: 'tasamuh',
    label: 'Toleransi (Tasamuh)',
    description: 'Menghormati keragaman latar belakang, mazhab, budaya, dan keyakinan.',
  },
  {
    key: 'tathawwur',
    label: 'Dinamis dan Inovatif (Tathawwur wa Ibtikar)',
    description: 'Kreatif, terbuka terhadap kemajuan IPTEK, dan solutif bagi kemaslahatan umat.',
  },
] as const;

/** A scale of its own: its "SB" is the second level, not the highest. */
export const PPRA_SCALE = [
  { code: 'MB', name: 'Mulai Berkembang' },
  { code: 'SB', name: 'Sedang Berkembang' },
  { code: 'BSH', name: 'Berkembang Sesuai Harapan' },
  { code: 'SAB', name: 'Sangat Berkembang' },
] as const;
