import { plain } from '@/core/lib/text';

interface StaffSex {
  nama: string | null;
  jk: string | null;
}

const TITLES = [
  'bapak',
  'ibu',
  'pak',
  'bu',
  'h.',
  'hj.',
  'hjh.',
  'drs.',
  'dra.',
  'ust.',
  'ustadz.',
  'ustadzah.',
];

/** One key for the ways in which lists write a person's name: without title, degrees, blanks and signs. */
export function nameKey(name: string | null | undefined): string {
  const text = plain(name);
  const title = TITLES.find(word => text.startsWith(word)) ?? '';
  return text
    .slice(title.length)
    .split(',')[0]!
    .replace(/[^a-z0-9]/g, '');
}

/** The person's own record; only without one a record whose name holds the other, or is held by it. */
export function findSex(staff: readonly StaffSex[], key: string): string | null {
  if (!key) return null;
  const keyed = staff.map(row => ({ jk: row.jk, key: nameKey(row.nama) })).filter(row => row.key);
  const found =
    keyed.find(row => row.key === key) ?? keyed.find(row => row.key.includes(key) || key.includes(row.key));
  return found?.jk ?? null;
}

const FEMALE_START = /^(hj\.|hjh\.|dra\.|ibu|bu |ustadzah)/;
const MALE_START = /^(drs\.|bapak|pak |ust\.|ustadz)/;
const FEMALE_NAMES =
  /siti|nurul|rizka|yuyun|putri|dewi|ani|laili|fatimah|indah|retno|rini|tri|dwi|safitri|khusnul/;

function isFemale(name: string, sex: string | null): boolean {
  const known = sex?.trim().toLowerCase();
  if (known === 'p' || known === 'perempuan') return true;
  if (known === 'l' || known === 'laki-laki') return false;
  const text = plain(name);
  if (FEMALE_START.test(text)) return true;
  return !MALE_START.test(text) && FEMALE_NAMES.test(text);
}

/** "Ibu Siti Rahma, S.Pd.": how a message to all teachers names one of them. */
export function sapaanGuru(name: string | null | undefined, sex: string | null): string {
  if (!name) return '-';
  const bare = name.trim().replace(/^(bapak|ibu|pak|bu)\s+/i, '');
  return `${isFemale(name, sex) ? 'Ibu' : 'Bapak'} ${bare}`;
}
