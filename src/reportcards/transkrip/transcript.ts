/*
 * Turns live grades and archived summaries into one ordered list of semesters, and reads a trend
 * from its two ends. Both sources go through periodOf, which gives a semester the same name
 * wherever it comes from; that name is the key by which transcriptPeriods merges them. Archived
 * semesters are laid down first and live ones replace them, keeping a class the archive knows.
 */
import { gradeOfClass } from '@/core/lib/classNames';
import { comparePlain } from '@/core/lib/text';
import { isSmaSchoolName } from '@/core/session/roles';
import type { SemesterGrades } from '@/grades/shared/schoolGrades';
import { showDecimals } from '@/ui/numbers';
import { meanOf, roundTo } from '../rules/means';

export interface TranscriptPeriod {
  /** "Ganjil (2026/2027)" */
  name: string;
  /**
   * The average of the semester, rounded to two decimals for both sources.
   */
  rataRata: number;
  raw_ta: string;
  raw_sem: 'Ganjil' | 'Genap';
  kelas: string;
  /**
   * The number of subjects with a grade. It can be 0 for an archived semester of which only the
   * average was stored.
   */
  mapelCount: number;
  sumber: 'Aktif' | 'Arsip';
}

/** The final grades of a semester that still stands in the grade book. */
export type LivePeriod = Pick<SemesterGrades, 'tahun_ajaran' | 'semester' | 'kelas' | 'mapel'>;

/**
 * Stored data whose shape is not checked beforehand, so every field may be missing and archived()
 * tests what it uses.
 */
interface ArchivedPeriod {
  tahun_ajaran?: string | null;
  semester?: string | null;
  kelas?: string | null;
  ringkasan_nilai?: { rata_rata?: unknown; detail_mapel?: Record<string, unknown> | null } | null;
}

type Grades = Pick<TranscriptPeriod, 'rataRata' | 'mapelCount' | 'sumber'>;

function periodOf(
  year: string | null | undefined,
  semester: string | null | undefined,
  kelas: string,
  grades: Grades,
): TranscriptPeriod {
  const raw_ta = (year ?? '').trim();
  // Spaces and capitals do not matter: "genap " becomes "Genap". Every other value, a missing one
  // included, counts as "Ganjil".
  const raw_sem = semester?.trim().toLowerCase() === 'genap' ? 'Genap' : 'Ganjil';
  return { name: `${raw_sem} (${raw_ta})`, raw_ta, raw_sem, kelas, ...grades };
}

/**
 * Keeps real numbers above zero. A zero, NaN or a number stored as text such as "80" falls out, so
 * it can neither lower an average nor raise the subject count.
 */
const positive = (values: readonly unknown[]) =>
  values.filter((value): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0);

function archived(archive: unknown): TranscriptPeriod[] {
  const entries = Object.entries((archive ?? {}) as Record<string, ArchivedPeriod | null>);
  return entries.flatMap(([key, entry]) => {
    // Notes between homeroom teachers lie beside the semesters.
    if (key.startsWith('__') || !entry || typeof entry !== 'object' || !entry.tahun_ajaran?.trim()) return [];
    const grades = positive(Object.values(entry.ringkasan_nilai?.detail_mapel ?? {}));
    const [stored] = positive([entry.ringkasan_nilai?.rata_rata]);
    // A stored average goes first. Only without a usable one is it counted from the subjects: 80,
    // 90 and 0 give 85 from two grades.
    const rataRata = stored ? roundTo(stored, 2) : meanOf(grades, 2);
    // Nothing usable was kept of this semester, and a point at zero would spoil the chart and the
    // trend.
    if (rataRata <= 0) return [];
    const { tahun_ajaran, semester, kelas } = entry;
    return [
      periodOf(tahun_ajaran, semester, kelas || '-', {
        rataRata,
        mapelCount: grades.length,
        sumber: 'Arsip',
      }),
    ];
  });
}

/** All semesters of which anything is known, the oldest first. The grade book goes before the archive. */
export function transcriptPeriods(
  live: readonly LivePeriod[],
  archive: unknown,
  today: string | null | undefined,
): TranscriptPeriod[] {
  // Keyed by name, such as "Genap (2024/2025)". When two archived entries share a name, the later
  // one stays.
  const periods = new Map(archived(archive).map(period => [period.name, period]));
  for (const { tahun_ajaran, semester, kelas, mapel } of live) {
    if (!tahun_ajaran?.trim()) continue;
    const grades = Object.values(mapel);
    const period = periodOf(tahun_ajaran, semester, kelas || today || '-', {
      rataRata: meanOf(grades, 2),
      mapelCount: grades.length,
      sumber: 'Aktif',
    });
    // Has to be read before set() below replaces the archived period.
    const before = periods.get(period.name)?.kelas;
    // The archived class wins over the live one: "XI IPA 2" stays even when the grade book says
    // "X-1". The "-" only marks an unknown class and gives way.
    periods.set(period.name, { ...period, kelas: before && before !== '-' ? before : period.kelas });
  }
  // Within a year plain text order is already the right one, as "Ganjil" comes before "Genap". The
  // trend relies on this order, since it compares the first period with the last.
  return [...periods.values()].sort(
    (a, b) => comparePlain(a.raw_ta, b.raw_ta) || comparePlain(a.raw_sem, b.raw_sem),
  );
}

/**
 * Either sign is enough: the school's name, or a class of grade 10 or above. A class without a
 * readable grade counts as 0.
 */
export const isUpperSecondary = (namaSekolah: string, kelas: string | null): boolean =>
  isSmaSchoolName(namaSekolah) || (gradeOfClass(kelas) ?? 0) >= 10;

export interface Trend {
  direction: 'naik' | 'turun' | 'stabil';
  title: string;
  text: string;
}

/** What the way from the first semester to the last says. A single semester says nothing. */
export function trendOf(periods: readonly TranscriptPeriod[], isSma: boolean): Trend | null {
  if (periods.length < 2) return null;
  // Rounded before it is compared, so that a tiny remainder of the subtraction cannot push a
  // change of exactly one point over the limit.
  const difference = roundTo(periods.at(-1)!.rataRata - periods[0]!.rataRata, 2);
  const d = showDecimals(difference, 2);
  // The limit itself is not a rise: +1.00 is stable, +1.01 is "naik". The text adds the plus
  // because d carries none.
  if (difference > 1)
    return {
      direction: 'naik',
      ...(isSma
        ? {
            title: 'Tren SNBP Sangat Baik',
            text: `Rata-rata nilai naik +${d} poin sejak awal masuk. Sangat direkomendasikan untuk mendaftar PTN Jalur Prestasi.`,
          }
        : {
            title: 'Tren Perkembangan Belajar Sangat Baik',
            text: `Rata-rata nilai naik +${d} poin sejak awal semester. Siswa menunjukkan peningkatan pemahaman materi yang sangat memuaskan.`,
          }),
    };
  // Here d already starts with a minus, so the text adds no sign.
  if (difference < -1)
    return {
      direction: 'turun',
      ...(isSma
        ? {
            title: 'Tren SNBP Menurun',
            text: `Rata-rata nilai turun ${d} poin. Perlu pertimbangan khusus jika ingin mendaftar Universitas Negeri jalur Undangan.`,
          }
        : {
            title: 'Tren Nilai Perlu Perhatian',
            text: `Rata-rata nilai turun ${d} poin. Disarankan pendampingan belajar berkala oleh wali kelas dan orang tua.`,
          }),
    };
  // From -1 to 1 inclusive. A rise gets its plus here, a fall has its minus already, and zero
  // stays unsigned.
  const signed = difference > 0 ? `+${d}` : d;
  return {
    direction: 'stabil',
    ...(isSma
      ? {
          title: 'Tren Nilai Stabil',
          text: `Pergerakan nilai stabil (${signed} poin). Cukup aman, namun perlu strategi tepat dalam memilih jurusan kuliah.`,
        }
      : {
          title: 'Tren Prestasi Belajar Stabil',
          text: `Pergerakan nilai stabil (${signed} poin). Terus pertahankan motivasi dan konsistensi belajar siswa.`,
        }),
  };
}
