// biome-ignore lint/plugin: the bundler's configuration reads this file too, and takes nothing but whole paths.
import { lazily } from '../../ui/lazily.ts';

const natural = lazily(() => new Intl.Collator('id', { numeric: true, sensitivity: 'base' }));

/** "X-2" before "X-10", letters without regard to case or accents. */
export const compareNatural = (a: string, b: string): number => natural().compare(a, b);

/** By character codes, whatever the device's language: "X-10" before "X-2", capitals before small letters. */
export const comparePlain = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

/** A stored word or name as it is compared: in small letters, with single blanks and none around it. */
export const plain = (text: string | null | undefined): string =>
  text?.trim().replace(/\s+/g, ' ').toLowerCase() ?? '';

const lettersOf = (name: string) => name.toLowerCase().replace(/[^a-z]/g, '');

/** Whether a file names somebody as the school does: points, apostrophes and blanks are written in many ways. */
export const isSamePerson = (written: string, stored: string): boolean =>
  lettersOf(written) === lettersOf(stored);

/** The distinct non-empty texts, trimmed, in natural order unless told otherwise. */
export function uniqueSorted(
  values: Iterable<string | null | undefined>,
  compare: (a: string, b: string) => number = compareNatural,
): string[] {
  const seen = new Set<string>();
  for (const value of values) if (value?.trim()) seen.add(value.trim());
  return [...seen].sort(compare);
}

/** A school's name in capitals, where an apostrophe belongs to its word: "Ma'arif" holds no "MA". */
export const plainSchoolName = (name: string | null | undefined): string =>
  (name ?? '').toUpperCase().replace(/['’‘ʼ`]/g, '');

const SERVER_TROUBLE = 'Server sedang bermasalah. Coba lagi sebentar lagi.';

/**
 * What browsers, gateways and the database say in English, and what the reader can do about it. Known by its text: the
 * procedures refuse in Indonesian under the same codes, and their own words say more.
 */
const READABLE: [RegExp, string][] = [
  [
    /failed to fetch|load failed|networkerror|fetch failed/i,
    'Koneksi internet terputus. Periksa koneksi, lalu coba lagi.',
  ],
  [
    /gateway time-?out|statement timeout|lock timeout|timed out|TimeoutError|due to timeout/i,
    'Server belum menjawab. Periksa koneksi, lalu coba lagi.',
  ],
  [
    /^\s*<(!doctype|html)|bad gateway|service unavailable|internal server error|unexpected failure|deadlock detected|schema cache/i,
    SERVER_TROUBLE,
  ],
  [
    /too many requests|rate limit/i,
    'Terlalu banyak permintaan sekaligus. Tunggu satu menit, lalu coba lagi.',
  ],
  [
    /row-level security|permission denied for/i,
    'Akun Anda tidak berhak melakukan tindakan ini. Login kembali, atau hubungi admin sekolah.',
  ],
  [/jwt expired|invalid jwt|refresh token|auth session missing/i, 'Sesi berakhir. Silakan login kembali.'],
  [
    /out of range|numeric field overflow|value too long|invalid input (syntax|value)|violates (check|not-null) constraint/i,
    'Ada isian yang tidak dapat disimpan. Periksa angka, tanggal, dan panjang teks, lalu coba lagi.',
  ],
  [/violates unique constraint/i, 'Data yang sama sudah ada. Muat ulang halaman, lalu periksa isian Anda.'],
  [
    /violates foreign key constraint/i,
    'Data terkait masih dipakai atau sudah dihapus. Muat ulang halaman, lalu coba lagi.',
  ],
  [
    /could not start video source|failed to allocate videosource|device in use/i,
    'Kamera sedang dipakai aplikasi lain. Tutup aplikasi itu, lalu coba lagi.',
  ],
  [/requested device not found/i, 'Kamera tidak ditemukan pada perangkat ini. Periksa sambungannya.'],
  [
    /location services|location.*(not enabled|disabled)/i,
    'Layanan lokasi perangkat mati. Nyalakan GPS, lalu coba lagi.',
  ],
  [/password should be different/i, 'Password baru harus berbeda dari password lama.'],
  [
    /^password (should|is known)/i,
    'Password ini terlalu mudah ditebak. Pakai password yang lebih panjang, dengan huruf dan angka.',
  ],
  [
    /exceeded the maximum allowed size|payload too large|entity too large/i,
    'File terlalu besar. Pilih file yang lebih kecil.',
  ],
  [
    /quota.*exceeded|exceeded.*quota|full disk/i,
    'Penyimpanan perangkat ini penuh, jadi data belum tersimpan. Hapus foto atau file yang tidak dipakai, lalu simpan lagi.',
  ],
];

const ENGLISH =
  /\b(is|are|was|does|do|did|must|should|could|has|have|can) not\b|\b(cannot|must be|already exists|failed to|unable to|not (found|allowed|supported))\b/i;

/** What browsers and servers say over faults of the program: it helps nobody but its developers. */
const isFault = (error: unknown, message: string) =>
  ENGLISH.test(message) ||
  error instanceof TypeError ||
  error instanceof RangeError ||
  error instanceof ReferenceError ||
  error instanceof SyntaxError ||
  error instanceof DOMException;

/** What a caught failure says, in words that its reader understands; nothing when it has none. */
export function messageOf(error: unknown): string {
  const { name = '', message = '' } = (
    typeof error === 'string' ? { message: error } : (error ?? {})
  ) as Partial<Error>;
  const known = READABLE.find(([english]) => english.test(message) || english.test(name));
  if (known) return known[1];
  return isFault(error, message)
    ? 'Terjadi kesalahan pada aplikasi. Muat ulang halaman, lalu coba lagi.'
    : message;
}

/** What to say of a server's answer without a reason of its own. */
export const statusText = (status: number): string =>
  status >= 500
    ? SERVER_TROUBLE
    : `Permintaan ditolak server (${status}). Muat ulang halaman, lalu coba lagi.`;

/** With a full stop, unless it brings its own: subjects are called "P.Kn.", and people type whole sentences. */
export const sentence = (text: string): string => (/[.!?]$/.test(text) ? text : `${text}.`);

/**
 * A person's name without degrees and honorific: staff lists, accounts and letterheads write it differently, and the
 * apostrophe of "Nur'aini", too.
 */
export function normalizeNamaPegawai(nama: string): string {
  return nama
    .toLowerCase()
    .replace(/[’‘ʼ`]/g, "'")
    .replace(/,.*$/s, '')
    .trim()
    .replace(/^(drs\.|dra\.|dr\.|hj\.|h\.|kh\.|ust\.|ustadz|ustadzah)\s+/, '')
    .replace(/\s+/g, ' ')
    .trim();
}

const bareName = (name: string) => normalizeNamaPegawai(name.trim().replace(/^(bapak|ibu|pak|bu)\s+/i, ''));

/** Who of the school's lists is meant by a name that was typed and not picked. Undefined when it fits nobody or several. */
export function personMeant(names: readonly string[], typed: string): string | undefined {
  const text = bareName(typed);
  if (text.length < 3) return;
  const fits = [
    (name: string) => plain(name) === plain(typed),
    (name: string) => bareName(name) === text,
    (name: string) => ` ${bareName(name)}`.includes(` ${text}`),
  ];
  const found = fits.map(fit => new Set(names.filter(fit))).find(({ size }) => size > 0);
  return found?.size === 1 ? [...found][0] : undefined;
}
