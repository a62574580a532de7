import { formatLongDate, localDate, MONTHS, weekdayName } from '@/core/lib/dates';
import { subjectKey, subjectNamer } from '@/core/lib/subjects';
import { payloadRows } from '@/core/offline/flushRules';
import type { OfflineQueueItem } from '@/core/offline/queueStore';
import { type DatedEntry, lessonDay } from '../shared/journalBody';
import type { TeachingJournalEntry } from './queries';

/** The entries that still wait on this device, in the order of writing. */
export function queuedJournals(
  items: readonly OfflineQueueItem[],
  idSekolah: string,
  username: string,
): TeachingJournalEntry[] {
  return items.flatMap(item => {
    const [row] = payloadRows(item);
    const isOwn = row?.id_sekolah === idSekolah && row.username_guru === username;
    if (item.table !== 'jurnal_akademik' || !isOwn) return [];
    return [
      {
        ...row,
        created_at: new Date(item.timestamp).toISOString(),
        isPendingSync: true,
      } as TeachingJournalEntry,
    ];
  });
}

/** Waiting entries first. One whose answer got lost stands in both lists: the stored one counts. */
export function mergeJournals(
  queued: readonly TeachingJournalEntry[],
  stored: readonly TeachingJournalEntry[],
): TeachingJournalEntry[] {
  const keys = new Set(stored.map(({ id_jurnal }) => id_jurnal));
  return [...queued.filter(({ id_jurnal }) => !keys.has(id_jurnal)), ...stored];
}

/** "Mei 2024"; a hyphen when the entry's day can't be read. */
export function monthLabel({ id_jurnal, tanggal }: DatedEntry): string {
  const day = lessonDay({ id_jurnal, tanggal });
  return day ? `${MONTHS[day.getMonth()]} ${day.getFullYear()}` : '-';
}

/** "Senin, 6 Mei 2024", or the stored text when it is no date. */
export function journalDate({ id_jurnal, tanggal }: DatedEntry): string {
  const day = lessonDay({ id_jurnal, tanggal });
  return day ? `${weekdayName(day)}, ${formatLongDate(day)}` : (tanggal ?? '');
}

export const ALL = 'Semua';

export interface JournalFilter {
  cari: string;
  bulan: string;
  kelas: string;
  mapel: string;
}

export const NO_FILTER: JournalFilter = { cari: '', bulan: ALL, kelas: ALL, mapel: ALL };

const distinct = (values: (string | null)[]) => [
  ...new Set(values.filter((value): value is string => !!value)),
];

export function filterOptions(
  entries: readonly Pick<TeachingJournalEntry, 'id_jurnal' | 'tanggal' | 'kelas' | 'mata_pelajaran'>[],
) {
  return {
    bulan: distinct(entries.map(monthLabel)).filter(label => label !== '-'),
    kelas: distinct(entries.map(({ kelas }) => kelas)).sort(),
    mapel: distinct(entries.map(({ mata_pelajaran }) => mata_pelajaran).map(subjectNamer())).sort(),
  };
}

/** The stored forms of the days in a month as `monthLabel` names it, as patterns. */
export function monthPatterns(label: string): string[] {
  const [name = '', year = ''] = label.split(' ');
  const month = (MONTHS as readonly string[]).indexOf(name) + 1;
  const two = String(month).padStart(2, '0');
  return [...new Set([`${year}-${two}-%`, `%/${two}/${year}`, `%/${month}/${year}`])];
}

/** For entries at hand; the backend chooses by the same rules. */
export function filterJournals(
  entries: readonly TeachingJournalEntry[],
  filter: JournalFilter,
): TeachingJournalEntry[] {
  const wanted = filter.cari.toLowerCase();
  const fits = (choice: string, value: string | null) => choice === ALL || choice === value;
  const isOfSubject = ({ mata_pelajaran }: TeachingJournalEntry) =>
    filter.mapel === ALL || subjectKey(mata_pelajaran) === subjectKey(filter.mapel);
  return entries.filter(
    entry =>
      fits(filter.bulan, monthLabel(entry)) &&
      fits(filter.kelas, entry.kelas) &&
      isOfSubject(entry) &&
      [entry.kelas, entry.mata_pelajaran, entry.materi_kegiatan].some(text =>
        (text ?? '').toLowerCase().includes(wanted),
      ),
  );
}

export interface JournalLesson {
  kelas: string;
  mapel: string;
}

/** Today's entry of a lesson, if the teacher has written it. */
export function findTodaysJournal(
  entries: readonly TeachingJournalEntry[],
  { kelas, mapel }: JournalLesson,
  now = new Date(),
): TeachingJournalEntry | undefined {
  const today = localDate(now);
  return entries.find(entry => {
    const day = lessonDay(entry);
    const isOfLesson = entry.kelas === kelas && subjectKey(entry.mata_pelajaran) === subjectKey(mapel);
    return isOfLesson && day && localDate(day) === today;
  });
}
