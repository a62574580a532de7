import { comparePlain } from '@/core/lib/text';

export type Semester = 'Ganjil' | 'Genap';

/** Two decimals, halves up, also where a sum of thirds leaves them a hair below. */
export const round2 = (value: number): number => Math.round(value * 100 + 1e-6) / 100;

export const mean = (values: readonly number[]): number =>
  values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : 0;

const SEMESTERS = new Map<string, Semester>([
  ...['ganjil', 'gasal', '1', 'i', 'smt 1'].map(word => [word, 'Ganjil'] as const),
  ...['genap', '2', 'ii', 'smt 2'].map(word => [word, 'Genap'] as const),
]);

/** The semester that a word or number means; null for anything else. */
export const normalizeSemester = (value: unknown): Semester | null =>
  SEMESTERS.get(
    String(value ?? '')
      .trim()
      .toLowerCase(),
  ) ?? null;

/** "2024 - 2025" as "2024/2025"; null when it is no school year. */
export function normalizeTahunAjaran(value: unknown): string | null {
  const [, from, to] = /^(\d{4})[-/](\d{4})$/.exec(String(value ?? '').replace(/\s/g, '')) ?? [];
  return from && to && Number(to) >= Number(from) ? `${from}/${to}` : null;
}

/** The key of a period in a student's archive: "2024-2025_Ganjil". */
export const makePeriodKey = (tahunAjaran: string, semester: string): string =>
  `${tahunAjaran.trim().replaceAll('/', '-')}_${semester}`;

export interface Period {
  /** The first of the two; 0 when the key can't be read. */
  year: number;
  order: 0 | 1 | 2;
  tahunAjaran: string;
  semester: Semester;
}

const UNREADABLE: Period = { year: 0, order: 0, tahunAjaran: '', semester: 'Ganjil' };

function readPeriodKey(key: string): Period {
  const [, from, to, word] = /^(\d{4})[-/](\d{4})[_\s]+(ganjil|gasal|genap)$/i.exec(key.trim()) ?? [];
  const semester = normalizeSemester(word);
  if (!from || !semester) return UNREADABLE;
  return {
    year: Number(from),
    order: semester === 'Ganjil' ? 1 : 2,
    tahunAjaran: `${from}/${to}`,
    semester,
  };
}

/** A school has a dozen of them, and sorts them for each of its students. */
const readKeys = new Map<string, Period>();

/** Reads a period key, also in the forms of older archives ("2024/2025 Gasal"). */
export function parsePeriodKey(key: string): Period {
  const period = readKeys.get(key) ?? readPeriodKey(key);
  readKeys.set(key, period);
  return period;
}

/** By time; keys that can't be read come first. */
export function comparePeriodKeys(a: string, b: string): number {
  const [x, y] = [parsePeriodKey(a), parsePeriodKey(b)];
  return x.year - y.year || x.order - y.order || comparePlain(a, b);
}

/** "24/25 Gnp": a period below a chart. */
export const shortSemesterLabel = (label: string): string =>
  label.replace(
    /^\d\d(\d\d)[-/]\d\d(\d\d)\s+(ganjil|gasal|genap)$/i,
    (_, from: string, to: string, word: string) =>
      `${from}/${to} ${normalizeSemester(word) === 'Genap' ? 'Gnp' : 'Gjl'}`,
  );
