import { readAttendance } from '@/core/lib/attendance';
import { dayKey } from '@/core/lib/dates';
import { comparePlain } from '@/core/lib/text';

const NOTHING = /^(null|undefined|n\/a|none|[\s\-–—_./]*)$/i;

/** Whether a stored text says something: imports and old forms leave dashes, "n/a" and the like in empty fields. */
export const hasMeaningfulText = (value: unknown): boolean => !NOTHING.test(String(value || '').trim());

/** Columns that hold JSON as text in older rows and as a value in newer ones. */
export function parseJsonOr<T>(value: unknown, fallback: T): T {
  if (typeof value !== 'string') return (value as T | null | undefined) ?? fallback;
  try {
    return (JSON.parse(value) as T | null) ?? fallback;
  } catch {
    return fallback;
  }
}

export interface KehadiranNote {
  /** DD/MM/YYYY */
  tanggal: string;
  kategori: 'terlambat' | 'sebagian_jam' | 'bentrok_status';
  ringkasan: string;
}

/** The attendance of one student and period, counted in days. */
export interface KehadiranRapor {
  sakit: number;
  izin: number;
  alpha: number;
  terlambatHari: number;
  /** Days in some lessons, and ill, on leave or absent in others. */
  sebagianJamHari: number;
  waliKelasNotes: KehadiranNote[];
}

export interface KehadiranRow {
  tanggal?: string | null;
  status?: string | null;
  mapel?: string | null;
}

/** What a day counts as when its lessons disagree: the first of these that occurs. */
const ABSENCES = ['Sakit', 'Izin', 'Alpha'] as const;
const COUNTED = { Sakit: 'sakit', Izin: 'izin', Alpha: 'alpha' } as const;

const noteDate = (day: string) => day.replace(/^(\d{4})-(\d\d)-(\d\d)$/, '$3/$2/$1');

function byDay(rows: readonly KehadiranRow[]): [string, KehadiranRow[]][] {
  const days = new Map<string | number, KehadiranRow[]>();
  for (const [at, row] of rows.entries()) {
    // Rows without a date can't be told to be of one day.
    const day = dayKey(row.tanggal) ?? (row.tanggal?.trim().slice(0, 10) || at);
    days.set(day, [...(days.get(day) ?? []), row]);
  }
  return [...days]
    .map(([day, lessons]): [string, KehadiranRow[]] => [typeof day === 'string' ? day : '', lessons])
    .sort(([a], [b]) => comparePlain(a, b));
}

/** Folds lesson attendance into the days that a report card prints, with a note on each day that needs an explanation. */
export function summarizeKehadiranRapor(rows: readonly KehadiranRow[] | null | undefined): KehadiranRapor {
  const sum: KehadiranRapor = {
    sakit: 0,
    izin: 0,
    alpha: 0,
    terlambatHari: 0,
    sebagianJamHari: 0,
    waliKelasNotes: [],
  };
  for (const [day, lessons] of byDay(rows ?? [])) {
    const seen = new Set(lessons.map(({ status }) => readAttendance(status)));
    const labels = lessons
      .flatMap(lesson => {
        const status = readAttendance(lesson.status);
        const mapel = lesson.mapel?.trim();
        return !status || status === 'Hadir' ? [] : [mapel ? `${status} (${mapel})` : status];
      })
      .join(', ');
    const note = (kategori: KehadiranNote['kategori'], ringkasan: string) =>
      sum.waliKelasNotes.push({ tanggal: noteDate(day), kategori, ringkasan });
    const absences = ABSENCES.filter(status => seen.has(status));
    const [first] = absences;

    if (seen.has('Terlambat')) {
      sum.terlambatHari++;
      note('terlambat', labels);
    }
    if (seen.has('Terlambat') || seen.has('Hadir')) {
      if (!first) continue;
      sum.sebagianJamHari++;
      note('sebagian_jam', `Tercatat Hadir di mapel lain, namun ${labels}`);
    } else if (first) {
      sum[COUNTED[first]]++;
      if (absences.length > 1) note('bentrok_status', `Dihitung ${first} (prioritas S>I>A) dari: ${labels}`);
    }
  }
  return sum;
}

/**
 * The same, or undefined where a child has no attendance to count: the gate notes late arrivals also in a school that keeps
 * none of its lessons, and they say nothing of the days that were missed.
 */
export const knownAbsences = (rows: readonly KehadiranRow[]): KehadiranRapor | undefined =>
  rows.some(({ status }) => ![null, 'Terlambat'].includes(readAttendance(status)))
    ? summarizeKehadiranRapor(rows)
    : undefined;
