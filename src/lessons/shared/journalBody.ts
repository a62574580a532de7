import { dateVariants, dayKey, localDate, parseDay } from '@/core/lib/dates';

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

const NEXT_TAG = /\n\[(?:TOPIK|URAIAN|TINDAK_LANJUT|KEHADIRAN|ABSENSI_DETAIL)\]/;

/**
 * The stored text of an entry. Some readers end a section at any line that begins with "[", so a typed one gets a
 * blank in front: they would lose it.
 */
export function buildMateriKegiatan(body: Partial<JournalBody>): string {
  return FIELDS.flatMap(field => {
    const value = body[field]?.trim().replace(/\n\[/g, '\n [');
    return value ? [`${TAGS[field]} ${value}`] : [];
  }).join('\n');
}

/** Older entries hold typed lines that begin with "[" and no blank before it: only a tag ends a section. */
export function parseMateriKegiatan(text: string | null | undefined): JournalBody {
  const body: JournalBody = { topik: '', uraian: '', tindakLanjut: '', kehadiran: '', absensiDetail: '' };
  const found = FIELDS.filter(field => text?.includes(TAGS[field]));
  if (!text || found.length === 0) return { ...body, uraian: text ?? '' };
  for (const field of found) {
    const value = text.slice(text.indexOf(TAGS[field]) + TAGS[field].length);
    body[field] = value.split(NEXT_TAG, 1)[0]!.trim();
  }
  return body;
}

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

export interface DatedEntry {
  id_jurnal?: string | null;
  tanggal?: string | null;
  created_at?: string | null;
  /** Still waits on this device for a connection. */
  isPendingSync?: boolean;
}

/** The key holds the moment of writing, also of an entry that waited for a connection. */
const WRITTEN = /^JRN_(\d{13})/;

/**
 * The day of the lesson. Entries that were written before seven in the morning once carried the day in universal time,
 * which is the one before.
 */
export function lessonDay({ id_jurnal, tanggal, created_at }: DatedEntry): Date | null {
  const day = parseJurnalTanggal(tanggal, created_at);
  const written = new Date(Number(WRITTEN.exec(id_jurnal ?? '')?.[1]));
  if (!day || !+written || written.toISOString().slice(0, 10) !== localDate(day)) return day;
  return parseDay(localDate(written));
}

const DAY_MS = 86_400_000;
const EDITABLE_DAYS = 7;

/** On the day of teaching and the seven days after it. */
export function isJurnalEditable(entry: DatedEntry | null | undefined, now = new Date()): boolean {
  if (!entry || entry.isPendingSync) return false;
  const day = lessonDay(entry);
  if (!day) return false;
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  const age = Math.floor((+today - +day) / DAY_MS);
  return age >= 0 && age <= EDITABLE_DAYS;
}

/** All forms in which the attendance of the entry's day may be stored. */
export function jurnalDateVariants(entry: DatedEntry): string[] {
  const day = dayKey(entry.tanggal) && lessonDay(entry);
  return day ? dateVariants(localDate(day)) : [entry.tanggal ?? ''];
}
