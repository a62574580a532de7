import { MONTHS, parseDay, WEEKDAYS } from '@/core/lib/dates';
import { HARI_LIST } from '@/timetable/shared/periods';

/** What people write where the assistant expects a class: none of these is one. */
const NO_CLASS = new Set([
  'binaan',
  'binaan saya',
  'saya',
  'kami',
  'kita',
  'wali',
  'walas',
  'wali kelas',
  'ampu',
  'ampuan',
  'ajar',
  'mengajar',
  'penuh',
  'ini',
  'itu',
  'tersebut',
  'kosong',
  'lain',
  'lainnya',
  'tertentu',
  'semua',
  'keseluruhan',
  'siswa',
  'murid',
  'anak',
  'satu',
  'informatika',
  'informasi',
  'info',
  'izin',
  'ikut',
  'islam',
  'indonesia',
  'inggris',
  'ilmu',
  'isi',
  'indah',
  'identitas',
  'inval',
  'input',
  'item',
  'ipa',
  'ips',
  'tugas',
  'ujian',
  'ulangan',
  'remedial',
  'nilai',
  'presensi',
  'absen',
  'jadwal',
  'sejarah',
  'sejarah (tl)',
  'fiqih',
  'ski',
  'bhs. arab',
  'bahasa arab',
  'matematika',
]);

/** "dua belas" stands before "dua", which it contains. */
const NUMBER_WORDS = [
  ['dua belas', '12'],
  ['sebelas', '11'],
  ['sepuluh', '10'],
  ['sembilan', '9'],
  ['delapan', '8'],
  ['tujuh', '7'],
  ['satu', '1'],
  ['dua', '2'],
  ['tiga', '3'],
  ['empat', '4'],
  ['lima', '5'],
  ['enam', '6'],
].map(([word, digits]) => [new RegExp(`\\b${word}\\b`, 'g'), digits!] as const);

const ROMAN: Record<string, string> = { 7: 'VII', 8: 'VIII', 9: 'IX', 10: 'X', 11: 'XI', 12: 'XII' };

const LEVEL = /^(?:X|XI|XII|VII|VIII|IX|[1-9]|1[0-2])$/;
const PART = /^(?:\d{1,2}|[A-Z]{1,4})$/;
/** "7A", "XIPA": the longest level that leaves something to name the class by. */
const JOINED = /^(XII|XI|X|VIII|VII|VI|V|IX|10|11|12|7|8|9)(\d{1,2}|[A-F]|IPA|IPS|MIPA)$/;

const levelOf = (text: string) => ROMAN[text] ?? text;

/**
 * One key for the many ways to write a class: "Kelas X-1", "10-1" and "sepuluh satu" are "X.1". Empty for a text that
 * names no class, and for classes of another make, such as "XI IPA 1".
 */
export function normalizeKelasName(value: unknown): string {
  let text = String(value || '')
    .trim()
    .toLowerCase()
    .replace(/^(?:kelas|kls|rombel|ruang)\s+/, '')
    .trim();
  if (NO_CLASS.has(text)) return '';
  for (const [word, digits] of NUMBER_WORDS) text = text.replace(word, digits);
  text = text.toUpperCase();
  const [first = '', ...parts] = text.split(/[.\-_\s]+/).filter(Boolean);
  const level = levelOf(first);
  const isPart = (part: string) => PART.test(part) && !NO_CLASS.has(part.toLowerCase());
  if (parts.length > 0 && LEVEL.test(level) && parts.every(isPart)) return [level, ...parts].join('.');
  const joined = JOINED.exec(text);
  return joined ? `${levelOf(joined[1]!)}.${joined[2]}` : '';
}

const shortMonths = MONTHS.map(month => (month === 'Agustus' ? 'Ags' : month.slice(0, 3)));

/** "5 Juli 2024", "Jumat, 5 Jul 2024". A text that is no day stays as it is. */
export function formatTanggalPanjang(key: string, { shortMonth = false, withDay = false } = {}): string {
  const [year, month, day] = String(key).split('-').map(Number);
  if (!year || !month || !day) return key;
  const date = parseDay(key);
  if (date.getMonth() !== month - 1) return key;
  const text = `${day} ${(shortMonth ? shortMonths : MONTHS)[month - 1]} ${year}`;
  return withDay ? `${WEEKDAYS[date.getDay()]}, ${text}` : text;
}

/** Each day once, from Monday on; what is no day of the week comes last, as it was written. */
export function sortNamaHari(days: Iterable<string> | null | undefined): string[] {
  const written = new Map<string, string>();
  for (const day of days ?? []) if (day.trim()) written.set(day.trim().toLowerCase(), day.trim());
  const known = HARI_LIST.filter(day => written.delete(day.toLowerCase()));
  return [...known, ...written.values()];
}

/** Registers often hold names in capitals. */
export const toTitleCase = (text: string | null | undefined): string =>
  (text ?? '')
    .toLowerCase()
    .split(' ')
    .filter(Boolean)
    .map(word => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

const TITLE = /^(?:dra|drs|dr|hj|h)\.\s+/i;

/** A name as timetables hold it, too: without its first title and its degrees. */
export const cleanedName = (nama: string | null | undefined): string =>
  (nama ?? '').replace(TITLE, '').split(',')[0]!.trim();
