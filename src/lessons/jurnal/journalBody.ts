import { dateVariants, dayKey } from '@/core/lib/dates';

/** What one entry of the teaching journal holds, decoded; empty texts for what is absent. */
export interface JournalBody {
  topik: string;
  uraian: string;
  tindakLanjut: string;
  /** "Hadir: 30, Sakit: 1, Izin: 0, Alpha: 1", as the lesson's attendance was saved. */
  kehadiran: string;
  /** "Sakit: Ani, Budi. Alpha: Citra." */
  absensiDetail: string;
}

/** What a teacher writes about a lesson that has just been held. */
export type JournalText = Pick<JournalBody, 'topik' | 'uraian'>;

/** In the order in which they are stored. */
const TAGS: Record<keyof JournalBody, string> = {
  topik: '[TOPIK]',
  uraian: '[URAIAN]',
  tindakLanjut: '[TINDAK_LANJUT]',
  kehadiran: '[KEHADIRAN]',
  absensiDetail: '[ABSENSI_DETAIL]',
};
const FIELDS = Object.keys(TAGS) as (keyof JournalBody)[];

const NEXT_BRACKET = /\n\[/;
const NEXT_TAG = /\n\[(?:TOPIK|URAIAN|TINDAK_LANJUT|KEHADIRAN|ABSENSI_DETAIL)\]/;

/**
 * The stored text of an entry. Readers end a section at a line that begins with "[", so a typed one gets a blank in
 * front: it would be lost.
 */
export function buildMateriKegiatan(body: Partial<JournalBody>): string {
  return FIELDS.flatMap(field => {
    const value = body[field]?.trim().replace(/\n\[/g, '\n [');
    return value ? [`${TAGS[field]} ${value}`] : [];
  }).join('\n');
}

function decode(text: string | null | undefined, sectionEnd: RegExp): JournalBody {
  const body: JournalBody = { topik: '', uraian: '', tindakLanjut: '', kehadiran: '', absensiDetail: '' };
  const found = FIELDS.filter(field => text?.includes(TAGS[field]));
  if (!text || found.length === 0) return { ...body, uraian: text ?? '' };
  for (const field of found) {
    const value = text.slice(text.indexOf(TAGS[field]) + TAGS[field].length);
    body[field] = value.split(sectionEnd, 1)[0]!.trim();
  }
  return body;
}

export const parseMateriKegiatan = (text: string | null | undefined): JournalBody =>
  decode(text, NEXT_BRACKET);

/**
 * For reading an entry that may be saved again: older ones hold typed lines that begin with "[" and no blank before
 * it, and what isn't read here would be gone with the next save.
 */
export const parseWholeMateriKegiatan = (text: string | null | undefined): JournalBody =>
  decode(text, NEXT_TAG);

export interface AttendanceMark {
  nama: string | null;
  status: string | null;
}

/** "Sakit: Ani, Budi. Alpha: Citra.", leaving out what nobody has. */
export function namesByStatus(marks: readonly AttendanceMark[], statuses: readonly string[]): string {
  return statuses
    .map(status => ({ status, names: marks.filter(mark => mark.status === status).map(({ nama }) => nama) }))
    .filter(({ names }) => names.length > 0)
    .map(({ status, names }) => `${status}: ${names.join(', ')}.`)
    .join(' ');
}

/** The attendance of a lesson in the words of the journal; students without a mark appear nowhere. */
export function journalAttendance(
  marks: readonly AttendanceMark[],
): Pick<JournalBody, 'kehadiran' | 'absensiDetail'> {
  const count = (wanted: string) => marks.filter(({ status }) => status === wanted).length;
  const counts = ['Hadir', 'Sakit', 'Izin', 'Alpha'].map(status => `${status}: ${count(status)}`);
  if (count('Terlambat') > 0) counts.push(`Terlambat: ${count('Terlambat')}`);
  return {
    kehadiran: counts.join(', '),
    absensiDetail: namesByStatus(marks, ['Sakit', 'Izin', 'Alpha', 'Terlambat']),
  };
}

/** The day of an entry as a local date at midnight; an unreadable one is taken from the moment of writing. */
export function parseJurnalTanggal(tanggal?: string | null, createdAt?: string | null): Date | null {
  const text = tanggal?.trim() ?? '';
  const iso = /^(\d{4})-(\d{1,2})-(\d{1,2})/.exec(text);
  const [year, month, day] = iso
    ? iso.slice(1)
    : (/^(\d{1,2})[/-](\d{1,2})[/-](\d{4})/.exec(text)?.slice(1).reverse() ?? []);
  if (year) return new Date(Number(year), Number(month) - 1, Number(day));
  const moment = [text, createdAt].map(value => new Date(value || Number.NaN)).find(date => +date);
  return moment ? new Date(moment.getFullYear(), moment.getMonth(), moment.getDate()) : null;
}

const DAY_MS = 86_400_000;
const EDITABLE_DAYS = 7;

export interface DatedEntry {
  tanggal?: string | null;
  created_at?: string | null;
  /** Still waits on this device for a connection. */
  isPendingSync?: boolean;
}

/** On the day of teaching and the seven days after it. */
export function isJurnalEditable(entry: DatedEntry | null | undefined, now = new Date()): boolean {
  if (!entry || entry.isPendingSync) return false;
  const day = parseJurnalTanggal(entry.tanggal, entry.created_at);
  if (!day) return false;
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  const age = Math.floor((+today - +day) / DAY_MS);
  return age >= 0 && age <= EDITABLE_DAYS;
}

/** All forms in which the attendance of the entry's day may be stored. */
export function jurnalDateVariants(tanggal: string): string[] {
  const key = dayKey(tanggal);
  return [...new Set([tanggal, ...(key ? dateVariants(key) : [])])];
}

/** The day that a new entry carries: the one in universal time, which in Indonesia changes in the early morning. */
export const journalDay = (now = new Date()): string => now.toISOString().slice(0, 10);
