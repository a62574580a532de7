import { plain } from './text';

/** Stored status words of students who have left; a student with none of them is enrolled. */
export const SISWA_LEAVING_STATUSES = [
  'Mutasi Keluar',
  'Mutasi',
  'Lulus',
  'lulus',
  'Alumni',
  'Pindah',
] as const;

/** The same for a query of one's own. */
export const ENROLLED_SQL = `status not in (${SISWA_LEAVING_STATUSES.map(status => `'${status}'`).join(', ')})`;

/** For `.not('status', 'in', ENROLLED_FILTER)`: keeps the enrolled students. */
export const ENROLLED_FILTER = `(${SISWA_LEAVING_STATUSES.map(status => `"${status}"`).join(',')})`;

export const isEnrolled = (status: string | null | undefined): boolean =>
  !SISWA_LEAVING_STATUSES.some(leaving => leaving === status);

/**
 * Whether a student was at the school at any time between two days, or two months. The database tells his times, as
 * "2025-07-14/2026-01-09", and none of whoever was always there.
 */
export const wasAtSchool = (masa: readonly string[] | undefined, first: string, last = first): boolean =>
  !masa ||
  masa.some(span => {
    const [from, to] = span.split('/');
    return from! <= last && first <= to!;
  });

/** "L" or "P", however the school has typed it; null where it tells neither. The database counts by the same words. */
export function readSex(typed: string | null | undefined): 'L' | 'P' | null {
  const word = plain(typed);
  if (/^(l|lk|laki.*|pria)$/.test(word)) return 'L';
  return /^(p|pr|perempuan|wanita)$/.test(word) ? 'P' : null;
}

export const sexWord = (jk: string | null | undefined): string =>
  ({ L: 'Laki-laki', P: 'Perempuan', '-': '-' })[readSex(jk) ?? '-'];

type Phones = Record<'wa_ortu' | 'no_telp' | 'no_hp', string | null>;

/** The number under which a student's parents are reached; where none is known, the student's own. */
export const parentPhone = ({ wa_ortu, no_telp, no_hp }: Phones): string =>
  wa_ortu?.trim() || no_telp?.trim() || no_hp?.trim() || '';

/** The same for a query of one's own. */
export const PARENT_PHONE_SQL =
  "coalesce(nullif(btrim(wa_ortu), ''), nullif(btrim(no_telp), ''), btrim(no_hp), '')";

const NEWCOMER_MS = 30 * 86_400_000;

/** Came from another school in the last 30 days; without a date of entry, the former school alone tells. */
export function isNewTransfer(
  student: { tgl_masuk?: string | null; sekolah_asal?: string | null },
  now = Date.now(),
): boolean {
  if (!student.tgl_masuk) return Boolean(student.sekolah_asal);
  return now - Date.parse(student.tgl_masuk) <= NEWCOMER_MS;
}
