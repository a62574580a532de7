import { compareKelasOrder } from '@/core/lib/classNames';
import { type AcademicPeriod, periodOfMonth } from '@/core/lib/period';
import { compareNatural } from '@/core/lib/text';

export const ALL_CLASSES = 'Semua Kelas';
export const ALL_SESSIONS = 'Semua Sesi';
export const ALL_KINDS = 'Semua Jenis';

export const CUSTOM_PERIOD = 'Rentang Khusus';
export const RECAP_PERIODS = [
  'Bulan Ini',
  'Semester Ganjil',
  'Semester Genap',
  'Semua Waktu',
  CUSTOM_PERIOD,
] as const;
export type RecapPeriod = (typeof RECAP_PERIODS)[number];

/** Both ends belong to it; an empty one is open. */
export interface DayRange {
  mulai: string;
  sampai: string;
}

/** The days of a period; the semesters are those of the school year that `today` lies in. */
export function recapRange(period: RecapPeriod, today: string, custom: DayRange): DayRange {
  const year = Number(today.slice(0, 4));
  const startYear = Number(today.slice(5, 7)) >= 7 ? year : year - 1;
  switch (period) {
    case 'Bulan Ini':
      return { mulai: `${today.slice(0, 7)}-01`, sampai: '' };
    case 'Semester Ganjil':
      return { mulai: `${startYear}-07-01`, sampai: `${startYear}-12-31` };
    case 'Semester Genap':
      return { mulai: `${startYear + 1}-01-01`, sampai: `${startYear + 1}-06-30` };
    case CUSTOM_PERIOD:
      return custom;
    default:
      return { mulai: '', sampai: '' };
  }
}

/** The semester that is asked for as a whole. */
export const semesterOf = (period: RecapPeriod, { mulai }: DayRange): AcademicPeriod | null =>
  period.startsWith('Semester') ? periodOfMonth(mulai) : null;

export const DAY_LETTERS = ['H', 'T', 'S', 'U', 'A'] as const;
export type DayLetter = (typeof DAY_LETTERS)[number];
export const LETTER_NAMES: Record<DayLetter, string> = {
  H: 'Hadir',
  T: 'Terlambat',
  S: 'Sakit',
  U: 'Udzur',
  A: 'Alpha',
};
export type LetterCounts = Record<DayLetter, number>;

export interface StudentDays {
  nis: string;
  nama_siswa: string | null;
  kelas: string | null;
  /** The letter of each day on which the student has a record. */
  harian: Record<string, string>;
  /** How many of the recap's days count for him: none on which he wasn't at the school. */
  dihitung: number;
}

export interface PrayerRecapRow {
  no: number;
  nis: string;
  nama: string;
  kelas: string;
  harian: Record<string, string>;
  counts: LetterCounts;
  /** Null where none of the days counts. */
  persen: number | null;
}

export const shareText = (persen: number | null): string => (persen === null ? '-' : `${persen}%`);

export interface PrayerRecap {
  /** Days on which anybody prayed. */
  dates: string[];
  rows: PrayerRecapRow[];
  presentOn: Record<string, number>;
  totals: LetterCounts;
  avgPersen: number;
}

const noCounts = (): LetterCounts => ({ H: 0, T: 0, S: 0, U: 0, A: 0 });
const isLetter = (letter: string): letter is DayLetter => DAY_LETTERS.some(known => known === letter);

/** Every student with each day of the period. A day without a record lowers the share like an absence. */
export function buildPrayerRecap(students: readonly StudentDays[]): PrayerRecap {
  const dates = [...new Set(students.flatMap(({ harian }) => Object.keys(harian)))].sort();
  const presentOn = Object.fromEntries(dates.map(date => [date, 0]));
  const totals = noCounts();

  const rows = students
    .map(({ nis, nama_siswa, kelas, ...days }) => ({
      nis: nis || '-',
      nama: nama_siswa || '-',
      kelas: kelas || '-',
      ...days,
    }))
    .sort((a, b) => compareKelasOrder(a.kelas, b.kelas) || compareNatural(a.nama, b.nama))
    .map(({ dihitung, ...student }, index) => {
      const counts = noCounts();
      for (const [date, letter] of Object.entries(student.harian)) {
        if (!isLetter(letter)) continue;
        counts[letter]++;
        totals[letter]++;
        if (letter === 'H') presentOn[date]!++;
      }
      const share = dihitung > 0 ? Math.round(((counts.H + counts.T) / dihitung) * 100) : null;
      return { no: index + 1, ...student, counts, persen: dates.length > 0 ? share : 0 };
    });
  const shares = rows.flatMap(({ persen }) => persen ?? []);
  const sum = shares.reduce((total, persen) => total + persen, 0);
  return {
    dates,
    rows,
    presentOn,
    totals,
    avgPersen: shares.length > 0 ? Math.round(sum / shares.length) : 0,
  };
}
