import { readAttendance } from '@/core/lib/attendance';
import { dayKey } from '@/core/lib/dates';
import { comparePlain } from '@/core/lib/text';

const NOTHING = /^(null|undefined|n\/a|none|[\s\-–—_./]*)$/i;

/** Whether a stored text says something: imports and old forms leave dashes, "n/a" and the like in empty fields. */
export const hasMeaningfulText = (value: unknown): boolean => !NOTHING.test(String(value || '').trim());

/** Apostrophes, hyphens and commas are written in many ways, or left out. */
const lettersOf = (mapel: string) =>
  mapel
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '')
    .replace(
      /^(b|bhs)(?=indonesia|inggris|arab|jawa|sunda|madura|bali|daerah|jepang|jerman|mandarin|prancis|perancis|korea)/,
      'bahasa',
    )
    .replace(/^mtk/, 'matematika');

/** What report cards print, by the letters of the ways to write it. The database has the same names. */
export const SUBJECT_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'Bahasa Indonesia': ['bahasaindonesia', 'bahasaindonesaia', 'bindo'],
    'Bahasa Inggris': ['bahasainggris'],
    'Bahasa Arab': ['bahasaarab'],
    Matematika: ['matematika'],
    'Pendidikan Agama Islam': ['pendidikanagamaislam', 'pai'],
    'Pendidikan Jasmani Olahraga dan Kesehatan': [
      'pendidikanjasmaniolahragadankesehatan',
      'pjok',
      'penjasorkes',
      'penjaskes',
      'penjas',
    ],
    "Al-Qur'an Hadis": ['quran', 'alquran'].flatMap(quran =>
      ['hadis', 'hadits', 'hadist'].map(hadis => quran + hadis),
    ),
    'Seni Rupa': ['senirupa'],
    'Pendidikan Pancasila': ['pendidikanpancasila', 'pancasila'],
  }).flatMap(([name, written]) => written.map(letters => [letters, name] as const)),
);

/** Short and long names of one subject, of which cards print whichever was written. */
export const SAME_SUBJECTS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ipa: ['ilmupengetahuanalam'],
    ips: ['ilmupengetahuansosial'],
    ipas: ['ilmupengetahuanalamdansosial'],
    pendidikanagamaislam: ['pendidikanagamaislamdanbudipekerti', 'paidanbudipekerti', 'paibp', 'paidanbp'],
    ppkn: ['pendidikanpancasiladankewarganegaraan', 'pkn', 'pendidikankewarganegaraan'],
    ski: ['sejarahkebudayaanislam'],
    akidahakhlak: ['aqidahakhlak'],
    fikih: ['fiqih', 'fiqh'],
    tik: ['teknologiinformasidankomunikasi'],
    pkwu: ['prakaryadankewirausahaan'],
    sbdp: ['senibudayadanprakarya'],
  }).flatMap(([key, written]) => written.map(letters => [letters, key] as const)),
);

/** One name for a subject that teachers write in several ways: "PJOK" and its long form are one line of the report. */
export function canonicalMapelName(mapel: string | null | undefined): string {
  const name = (mapel ?? '').trim();
  return SUBJECT_NAMES.get(lettersOf(name)) ?? name;
}

/** What all ways to write a subject have in common; marks are found by it, in the column `kunci_mapel`. */
export function subjectKey(mapel: string | null | undefined): string {
  const name = canonicalMapelName(mapel);
  const letters = lettersOf(name);
  return SAME_SUBJECTS.get(letters) ?? (letters || name.toLowerCase());
}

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
