import { compareKelasOrder } from '@/core/lib/classNames';
import { type AcademicPeriod, periodOfMonth } from '@/core/lib/period';
import { isAtSchool, type Stay } from '@/core/lib/students';
import { compareNatural } from '@/core/lib/text';
import type { WorshipStudent } from './prayers';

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
}

export interface PrayerRecapRow {
  no: number;
  nis: string;
  nama: string;
  kelas: string;
  harian: Record<string, string>;
  counts: LetterCounts;
  persen: number;
}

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

function rosterOf(days: readonly StudentDays[], members: readonly WorshipStudent[]) {
  const roster = new Map<string, Omit<StudentDays, 'harian'>>(
    members.map(({ nis, nama, kelas }) => [nis, { nis, nama_siswa: nama, kelas }]),
  );
  for (const row of days) if (!roster.has(row.nis)) roster.set(row.nis, row);
  return [...roster.values()];
}

/**
 * Every student with each day of the period, and those who belong to the class without a single one. A day without a
 * record lowers the share like an absence, but not before a student came or after he left, as `stays` tell.
 */
export function buildPrayerRecap(
  days: readonly StudentDays[],
  members: readonly WorshipStudent[],
  stays: readonly ({ nis: string } & Stay)[] = [],
): PrayerRecap {
  const dates = [...new Set(days.flatMap(({ harian }) => Object.keys(harian)))].sort();
  const byStudent = new Map(days.map(row => [row.nis, row.harian]));
  const stayOf = new Map(stays.map(stay => [stay.nis, stay]));
  const presentOn = Object.fromEntries(dates.map(date => [date, 0]));
  const totals = noCounts();

  const rows = rosterOf(days, members)
    .map(student => ({
      nis: student.nis || '-',
      nama: student.nama_siswa || '-',
      kelas: student.kelas || '-',
    }))
    .sort((a, b) => compareKelasOrder(a.kelas, b.kelas) || compareNatural(a.nama, b.nama))
    .map((student, index) => {
      const harian = byStudent.get(student.nis) ?? {};
      const counts = noCounts();
      for (const [date, letter] of Object.entries(harian)) {
        if (!isLetter(letter)) continue;
        counts[letter]++;
        totals[letter]++;
        if (letter === 'H') presentOn[date]!++;
      }
      const present = counts.H + counts.T;
      const stay = stayOf.get(student.nis) ?? {};
      const own = dates.filter(date => date in harian || isAtSchool(stay, date)).length;
      const persen = own > 0 ? Math.round((present / own) * 100) : 0;
      return { no: index + 1, ...student, harian, counts, persen };
    });
  const sum = rows.reduce((total, { persen }) => total + persen, 0);
  return { dates, rows, presentOn, totals, avgPersen: rows.length > 0 ? Math.round(sum / rows.length) : 0 };
}
