/*
 * Words the reminder to a homeroom teacher and works out who that is. The text is built from
 * students already sorted by what they lack: the categories that occur decide the opening
 * sentence, the total and whether counts are shown. The contact comes from two lists, the accounts
 * for who leads the class and the staff register for the phone number, joined only by name.
 */
import { type HomeroomAccount, homeroomTeachers, isBlocked } from '@/core/lib/homeroom';
import { plain } from '@/core/lib/text';
import { normalizeWaNumber } from '@/core/lib/whatsapp';
import { showNumber } from '@/ui/numbers';
import type { WaliReminderEntry } from './remedialRows';

interface Reminder {
  waliNama?: string;
  kelas: string;
  mapel: string;
  semester: string;
  tahunAjaran: string;
  guruNama: string;
  kkm: number;
  students: readonly WaliReminderEntry[];
}

/**
 * "Kelas X-1" and "kls X-1" both become "X-1". The word must be followed by a space, so a name
 * that merely begins with it stays whole.
 */
const withoutKelas = (kelas: string) => kelas.replace(/^\s*(kelas|kls)\s+/i, '').trim();

/** "masih kosong, bernilai 0 / di bawah KKM (75)". */
function joinFindings(words: readonly string[]): string {
  // Three words give "a, b / c", two give "a / b", and one stands alone. An empty list gives an
  // empty string.
  const last = words.at(-1) ?? '';
  return words.length > 1 ? `${words.slice(0, -1).join(', ')} / ${last}` : last;
}

/**
 * Gives a list of one or none, so that spreading it into the details leaves no empty part between
 * the semicolons.
 */
const listed = (label: string, items: readonly string[]) =>
  items.length > 0 ? [`${label}: ${items.join(', ')}`] : [];

function studentLine({ nama, missingExams, zeroExams, belowKkmExams }: WaliReminderEntry, index: number) {
  const details = [
    ...listed('kosong', missingExams),
    ...listed('nilai 0', zeroExams),
    ...listed(
      'di bawah KKM',
      belowKkmExams.map(({ jenis, skor }) => `${jenis} (${showNumber(skor)})`),
    ),
  ];
  return `${index + 1}. ${nama} — ${details.join('; ')}`;
}

/** The message to the homeroom teacher; asterisks are the messenger's bold marks. */
export function buildWaliReminderText({
  waliNama = '',
  kelas,
  mapel,
  semester,
  tahunAjaran,
  guruNama,
  kkm,
  students,
}: Reminder): string {
  // Falls back to the name as given when nothing but the prefix was in it.
  const label = withoutKelas(kelas) || kelas;
  const wali = waliNama.trim();
  // 'Semua' is left out, so "Semua" with "2026/2027" gives just "2026/2027". When both are empty
  // the brackets in the message go too.
  const period = [semester === 'Semua' ? '' : semester, tahunAjaran].filter(Boolean).join(' ');
  // The order here is the order in the sentence and in the counts. `as const` keeps each `of` a
  // literal key, which lets it index a student below.
  const categories = [
    { word: 'masih kosong', short: 'kosong', of: 'missingExams' },
    { word: 'bernilai 0', short: 'nilai 0', of: 'zeroExams' },
    { word: `di bawah KKM (${kkm})`, short: 'di bawah KKM', of: 'belowKkmExams' },
  ] as const;
  // Counts students, not exams, and one student can be in several categories. The counts can
  // therefore add up to more than the total.
  const found = categories
    .map(category => ({
      ...category,
      count: students.filter(student => student[category.of].length > 0).length,
    }))
    .filter(({ count }) => count > 0);
  const onlyMissing = found.length === 1 && found[0]!.of === 'missingExams';
  const counts = found.map(({ short, count }) => `${short}: ${count}`).join(', ');
  const total = onlyMissing
    ? `Total: ${students.length} siswa belum lengkap.`
    : `Total: ${students.length} siswa perlu tindak lanjut${found.length > 1 ? ` (${counts})` : ''}.`;
  const sender = guruNama.trim();
  return [
    "Assalamu'alaikum Wr. Wb.",
    wali ? `Yth. Bapak/Ibu ${wali} (Wali Kelas ${label}),` : `Yth. Bapak/Ibu Wali Kelas ${label},`,
    '',
    `Mohon bantuan tindak lanjut nilai *${mapel}*${period && ` (${period})`} yang ${joinFindings(found.map(({ word }) => word))} di *Kelas ${label}*:`,
    '',
    ...students.map(studentLine),
    '',
    total,
    'Terima kasih atas kerja samanya.',
    ...(sender ? [`— ${sender}`] : []),
  ].join('\n');
}

export interface StaffPhone {
  nama: string | null;
  no_hp: string | null;
}

/** A name without what stands before and after it: "Drs. Budi Santoso, M.Pd." is "budi santoso". */
const nameKey = (name: string | null) =>
  plain(name)
    .replace(/,.*$/s, '')
    .replace(/^(drs\.|dr\.|hj\.|h\.|kh\.|ust\.|ustadz|ustadzah|bpk\.|ibu)\s+/, '')
    .replace(/\s+/g, ' ')
    .trim();

export interface WaliContact {
  nama: string;
  /** Empty when it isn't known. */
  noHp: string;
}

/** Who leads a class, and the number that the staff register has under that name. */
export function pickWaliContact(
  kelas: string,
  accounts: readonly HomeroomAccount[],
  staff: readonly StaffPhone[],
): WaliContact | null {
  const wali = homeroomTeachers(accounts)(kelas);
  const nama = wali?.nama?.trim();
  // Null when nobody leads the class, the name is blank or the account is blocked.
  if (!nama || isBlocked(wali!)) return null;
  // The full name is tried on the whole register first, so a row that agrees only without its
  // titles can't win over an exact one. Within each pass the first row is taken, even if others
  // share the name.
  const person =
    staff.find(row => plain(row.nama) === plain(nama)) ??
    staff.find(row => nameKey(row.nama) === nameKey(nama));
  return { nama, noHp: normalizeWaNumber(person?.no_hp) };
}
