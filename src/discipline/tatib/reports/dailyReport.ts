/*
 * Turns the day's feed of discipline cases into class options, sorted rows, cell texts, a chat
 * message and a file name. The filter value chosen from dailyClasses goes to dailyRows, and the
 * same value then words the scope in dailyMessage and dailyFileName. The message counts and groups
 * the rows it is handed, without filtering them again. Nothing is fetched or stored here.
 */
import { compareKelasOrder, sortedClasses } from '@/core/lib/classNames';
import { formatLongDate, weekdayName } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import { signedPoints } from '../../shared/points';
import { clockOf, type FeedKind, type TodayFeedItem } from '../feed';

/**
 * Shares one value space with the class names in the filter, so every comparison has to test for
 * it before treating the value as a class.
 */
export const ALL_CLASSES = 'all';

const KIND_WORDS: Record<FeedKind, string> = {
  Keterlambatan: 'Keterlambatan',
  pelanggaran: 'Pelanggaran',
  penghargaan: 'Penghargaan',
  restitusi: 'Restitusi',
};

/**
 * A missing class and one of spaces alone both become an empty string, which the message shows as
 * "Tanpa Kelas".
 */
const classOf = ({ kelas }: TodayFeedItem) => kelas?.trim() ?? '';
const isLate = ({ tipe }: TodayFeedItem) => tipe === 'Keterlambatan';
/**
 * Base sensitivity ignores capitals and accents, so "andi" and "Andi" rank as equal.
 */
const plainOrder = new Intl.Collator('id', { sensitivity: 'base' });

export const longDay = (date: Date) => `${weekdayName(date)}, ${formatLongDate(date)}`;

/** "Semua Kelas (12)", then each class with its number of cases. */
export const dailyClasses = (items: readonly TodayFeedItem[]) => [
  { value: ALL_CLASSES, label: `Semua Kelas (${items.length})` },
  ...sortedClasses(items.map(({ kelas }) => kelas)).map(kelas => ({
    value: kelas,
    label: `${kelas} (${items.filter(item => classOf(item) === kelas).length})`,
  })),
];

/** By class, then by name. */
export const dailyRows = (items: readonly TodayFeedItem[], kelas: string): TodayFeedItem[] =>
  items
    .filter(item => kelas === ALL_CLASSES || classOf(item) === kelas)
    .sort((a, b) => compareKelasOrder(classOf(a), classOf(b)) || plainOrder.compare(a.nama, b.nama));

/** What happened, as paper says it. */
export function formatRincianKejadian(item: TodayFeedItem): string {
  const detail = item.detail.trim();
  // A violation may begin with the same word, and goes on.
  if (!isLate(item)) return detail || '-';
  // "07.20 • Alasan: hujan" gives "Terlambat (Alasan: hujan)". Without the marker, or with "-"
  // after it, the plain word remains.
  const reason = detail.split('• Alasan:')[1]?.trim();
  return reason && reason !== '-' ? `Terlambat (Alasan: ${reason})` : 'Terlambat';
}

/** The category, and the kind in words: praise stands in the same list as offences. */
export const kindAndCategory = ({ tipe, kategori }: TodayFeedItem): string =>
  kategori ? `${kategori} (${KIND_WORDS[tipe]})` : KIND_WORDS[tipe];

/** Restitution takes points away, here as everywhere. */
export const pointsText = ({ tipe, poin }: TodayFeedItem): string =>
  poin ? signedPoints(tipe === 'restitusi' ? -poin : poin) : '-';

const RULE = '━'.repeat(21);

interface DailyMessage {
  rows: readonly TodayFeedItem[];
  /**
   * Words the scope line only; the rows must already be narrowed to this class.
   */
  kelas: string;
  school: string;
  officer: string;
  appName: string;
  now: Date;
}

/** The day's cases as a message, class by class. */
export function dailyMessage({ rows, kelas, school, officer, appName, now }: DailyMessage): string {
  const scope = kelas === ALL_CLASSES ? 'Semua Kelas' : `Kelas ${kelas}`;
  const classes = [...groupBy(rows, item => classOf(item) || 'Tanpa Kelas')].sort(([a], [b]) =>
    compareNatural(a, b),
  );
  // The index is the place within one class, so numbering starts at 1 again under every class
  // heading.
  const line = (item: TodayFeedItem, index: number) => {
    const time = `${clockOf(item.wkt)} WIB`;
    const praise = ['penghargaan', 'restitusi'].includes(item.tipe) ? `${KIND_WORDS[item.tipe]}: ` : '';
    // A late arrival shows just its time here: the reason that formatRincianKejadian would add
    // stays out of the message.
    const what = isLate(item) ? time : `${praise}${formatRincianKejadian(item)} (${time})`;
    return `${index + 1}. *${item.nama}* - ${what}`;
  };
  // The total counts cases, the class headings count students: three cases of one nis make "3
  // Kasus" but "(1 Siswa)". Where nis is missing the name stands in, so namesakes without one
  // count as a single student.
  return [
    '*LAPORAN KEDISIPLINAN HARIAN*',
    `*${(school || 'SEKOLAH').toUpperCase()}*`,
    `Hari/Tanggal: ${longDay(now)} (${clockOf(now.toISOString())} WIB)`,
    `Filter: *${scope}* | Total: *${rows.length} Kasus*`,
    RULE,
    '',
    ...classes.flatMap(([name, items]) => [
      `*KELAS ${name.toUpperCase()}* (${new Set(items.map(({ nis, nama }) => nis ?? nama)).size} Siswa):`,
      ...items.map(line),
      '',
    ]),
    RULE,
    `Petugas: *${officer || 'Tim Ketertiban'}*`,
    `_Sistem Informasi ${appName}_`,
  ].join('\n');
}

/**
 * Runs of white space become one underscore, in the class as well as the date: class "7 A" gives
 * "Kelas_7_A".
 */
export const dailyFileName = (kelas: string, now: Date): string =>
  `Laporan_Harian_Tatib_${kelas === ALL_CLASSES ? 'Semua_Kelas' : `Kelas_${kelas}`}_${formatLongDate(now)}`.replace(
    /\s+/g,
    '_',
  );
