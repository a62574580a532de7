/** The device's copy of the school's choices. */
export const ERAPORT_PTS_STORAGE_KEY = 'eraport_pts_config';

/** From `min` points on a grade is called `label`. */
export interface PredikatLevel {
  min: number;
  label: string;
}

export const DEFAULT_PREDIKAT_LEVELS: readonly PredikatLevel[] = [
  { min: 90, label: 'Sangat Baik' },
  { min: 80, label: 'Baik' },
  { min: 70, label: 'Cukup' },
  { min: 0, label: 'Perlu Bimbingan' },
];

/** How a school's report cards look. */
export interface PtsConfig {
  /** Of the report in mid-semester; `formatSemester` of the one at its end. */
  format: 'standar' | 'ringkas';
  formatSemester: 'standar' | 'ringkas';
  /** What the report in mid-semester takes as the grade. */
  sumberNilai: 'bobot' | 'pts_murni' | 'rata_rata';
  urutanMapel: 'disiplin_ilmu' | 'alfabetis';
  /** Highest first. */
  predikat: readonly PredikatLevel[];
}

export const DEFAULT_PTS_CONFIG: PtsConfig = {
  format: 'standar',
  formatSemester: 'standar',
  sumberNilai: 'bobot',
  urutanMapel: 'disiplin_ilmu',
  predikat: DEFAULT_PREDIKAT_LEVELS,
};

function readLevels(value: unknown): readonly PredikatLevel[] {
  const levels = (Array.isArray(value) ? (value as unknown[]) : [])
    .map(level => (level ?? {}) as { min?: unknown; label?: unknown })
    .map(({ min, label }) => ({ min: Number(min), label: typeof label === 'string' ? label.trim() : '' }))
    .filter(({ min, label }) => label && Number.isFinite(min))
    .sort((a, b) => b.min - a.min);
  return levels.length > 0 ? levels : DEFAULT_PREDIKAT_LEVELS;
}

/** A complete record from whatever is stored; what is missing or unknown takes its default. */
export function normalizePtsConfig(raw: unknown): PtsConfig {
  const stored = (typeof raw === 'object' && raw !== null ? raw : {}) as Record<keyof PtsConfig, unknown>;
  const pick = <Key extends keyof PtsConfig>(key: Key, ...known: PtsConfig[Key][]): PtsConfig[Key] =>
    known.find(value => value === stored[key]) ?? DEFAULT_PTS_CONFIG[key];
  return {
    format: pick('format', 'ringkas'),
    formatSemester: pick('formatSemester', 'ringkas'),
    sumberNilai: pick('sumberNilai', 'pts_murni', 'rata_rata'),
    urutanMapel: pick('urutanMapel', 'alfabetis'),
    predikat: readLevels(stored.predikat),
  };
}
