import { canonicalMapelName, type SubjectKey, subjectKey } from '@/core/lib/subjects';
import { hasMeaningfulText } from './eraportUtils';

/** The device's copy of the school's weights. */
export const ERAPORT_BOBOT_STORAGE_KEY = 'eraport_bobot_config';

/** The school's grade weights in percent: for the report in mid-semester (`pts`) and for the one at its end. */
export interface BobotConfig {
  /** Copies for readers of the older shape, which knew only these two. */
  k13: { uh: number; pts: number; pas: number };
  merdeka: { formatif: number; sumatif: number };
  pts: { k13: { uh: number; pts: number }; merdeka: { formatif: number; sumatif: number } };
  semester: { k13: { uh: number; pts: number; pas: number }; merdeka: { sumatif: number; sas: number } };
}

export const DEFAULT_BOBOT_CONFIG: BobotConfig = {
  k13: { uh: 50, pts: 25, pas: 25 },
  merdeka: { formatif: 40, sumatif: 60 },
  pts: { k13: { uh: 60, pts: 40 }, merdeka: { formatif: 40, sumatif: 60 } },
  semester: { k13: { uh: 50, pts: 25, pas: 25 }, merdeka: { sumatif: 60, sas: 40 } },
};

type Entries = Record<string, unknown>;

const entriesOf = (value: unknown): Entries | null =>
  typeof value === 'object' && value !== null ? (value as Entries) : null;

function readWeight(value: unknown, fallback: number): number {
  const weight = entriesOf(value) ? Number.NaN : Number(value);
  return Number.isFinite(weight) ? Math.min(100, Math.max(0, Math.round(weight))) : fallback;
}

/** The named weights of a set; those that are missing or unreadable take the defaults. */
function readSet<Weights extends Record<string, number>>(set: Entries | null, defaults: Weights): Weights {
  const weights = Object.entries(defaults).map(([name, weight]) => [name, readWeight(set?.[name], weight)]);
  return Object.fromEntries(weights) as Weights;
}

/** Older schools stored one set only; without a share for the final test it was meant for mid-semester. */
function midSemesterK13(set: Entries | null, older: Entries | null): BobotConfig['pts']['k13'] {
  const defaults = DEFAULT_BOBOT_CONFIG.pts.k13;
  if (set) return readSet(set, defaults);
  const { uh, pts, pas } = readSet(older, { uh: 0, pts: 0, pas: 0 });
  return readSet(uh + pts === 100 && pas === 0 ? older : null, defaults);
}

/** Complete weights from whatever a school has stored, the older shape and nothing at all included. */
export function normalizeBobotConfig(raw: unknown): BobotConfig {
  const stored = entriesOf(raw);
  const [k13, merdeka] = [entriesOf(stored?.k13), entriesOf(stored?.merdeka)];
  const [pts, semester] = [entriesOf(stored?.pts), entriesOf(stored?.semester)];
  const final = entriesOf(semester?.merdeka);
  return toStoredBobotConfig({
    ...DEFAULT_BOBOT_CONFIG,
    pts: {
      k13: midSemesterK13(entriesOf(pts?.k13), k13),
      merdeka: readSet(entriesOf(pts?.merdeka) ?? merdeka, DEFAULT_BOBOT_CONFIG.pts.merdeka),
    },
    semester: {
      k13: readSet(entriesOf(semester?.k13) ?? k13, DEFAULT_BOBOT_CONFIG.semester.k13),
      // Before there was a share for the final test, this set meant something else.
      merdeka: readSet(final && 'sas' in final ? final : null, DEFAULT_BOBOT_CONFIG.semester.merdeka),
    },
  });
}

/** The record to store: the older shape is filled from the newer one. */
export const toStoredBobotConfig = ({ pts, semester }: BobotConfig): BobotConfig => ({
  k13: { ...semester.k13 },
  merdeka: { ...pts.merdeka },
  pts: { k13: { ...pts.k13 }, merdeka: { ...pts.merdeka } },
  semester: { k13: { ...semester.k13 }, merdeka: { ...semester.merdeka } },
});

/** The weights that apply, in one short line: "UH 60% • PTS 40%". Scope "PTS" is the report in mid-semester. */
export function describeBobot(raw: unknown, kurikulum: string, scope: string): string {
  const { pts, semester } = normalizeBobotConfig(raw);
  const isMid = scope === 'PTS';
  const label = (names: Record<string, string>, weights: Record<string, number>) =>
    Object.entries(weights)
      .map(([name, weight]) => `${names[name]} ${weight}%`)
      .join(' • ');
  if (kurikulum === 'K13') return label({ uh: 'UH', pts: 'PTS', pas: 'PAS' }, isMid ? pts.k13 : semester.k13);
  return label({ formatif: 'Form', sumatif: 'Sum', sas: 'SAS' }, isMid ? pts.merdeka : semester.merdeka);
}

type EvaluationKind = 'formatif' | 'sumatif' | 'pts' | 'pas';

/** The database counts by the same words (`layanan.macam_nilai`). */
const KIND_WORDS: readonly (readonly [EvaluationKind, readonly string[]])[] = [
  ['pts', ['pts', 'sts', 'uts', 'asts', 'psts']],
  ['pas', ['pas', 'sas', 'pat', 'uas', 'asas', 'psas', 'asat', 'psat', 'sat']],
  ['sumatif', ['sumatif', 'lm']],
];

function readKind(jenis: string): EvaluationKind {
  const words: string[] = jenis.toLowerCase().match(/\p{L}+/gu) ?? [];
  // Homework is named by what it is about, such as the test that it prepares for.
  if (words[0] === 'tugas') return 'formatif';
  return KIND_WORDS.find(([, marks]) => marks.some(mark => words.includes(mark)))?.[0] ?? 'formatif';
}

/** A school has a few dozen names of evaluations and subjects, on a hundred thousand marks. */
const kinds = new Map<string, EvaluationKind>();
const subjectNames = new Map<string, string | null>();

/**
 * What an evaluation is, told by the words of its name; a number may be tied to one, as in "PAS1". Whole words, because
 * "Evaluasi 1" holds "uas" and "Tugas Sastra" holds "sas", and neither ends a semester.
 */
export function evaluationKind(jenis: string | null | undefined): EvaluationKind {
  const name = jenis ?? '';
  const kind = kinds.get(name) ?? readKind(name);
  kinds.set(name, kind);
  return kind;
}

/** The name that a report card prints; null for what names no subject. */
function subjectName(mapel: string | null | undefined): string | null {
  const stored = mapel ?? '';
  let name = subjectNames.get(stored);
  if (name === undefined) {
    name = canonicalMapelName(stored);
    if (!hasMeaningfulText(name)) name = null;
    subjectNames.set(stored, name);
  }
  return name;
}

export interface ScoredRow {
  mapel?: string | null;
  jenis?: string | null;
  skor?: number | string | null;
  /** How many scores of one kind the row stands for with their mean; 1 by default. */
  banyak?: number;
}

/** The grades of one subject as report cards print them: whole numbers. */
export interface MapelScores {
  mapel: string;
  /** At the end of the semester. */
  nilai_akhir: number;
  /** In mid-semester. */
  nilai_akhir_pts: number;
  formatif: number;
  sumatif: number;
  /** The summative evaluations that a report in mid-semester can know. */
  sumatif_pts: number;
  uh: number;
  pts: number;
  /** Null without a test in mid-semester; `pts` then shows the daily tests. */
  pts_murni: number | null;
  rata_all: number;
  rata_pts: number;
  pas: number;
}

interface Score {
  kind: EvaluationKind;
  skor: number;
  banyak: number;
}

function mean(scores: readonly Score[]): number | null {
  const count = scores.reduce((sum, { banyak }) => sum + banyak, 0);
  return count > 0 ? scores.reduce((sum, { skor, banyak }) => sum + skor * banyak, 0) / count : null;
}

/** Halves go up, also where sevenths and thirds leave them a hair below. */
const whole = (value: number) => Math.round(value + 1e-9);

type Part = readonly [value: number | null, weight: number];

/** What there is of the parts, at their weights; a part without scores leaves its share to the others. */
function weigh(parts: readonly Part[], fallback: number): number {
  const present = parts.filter((part): part is [number, number] => part[0] !== null);
  if (present.length === 0) return fallback;
  const total = present.reduce((sum, [, weight]) => sum + weight, 0);
  if (total <= 0) return present.reduce((sum, [value]) => sum + value, 0) / present.length;
  return present.reduce((sum, [value, weight]) => sum + value * weight, 0) / total;
}

function scoreSubject(
  mapel: string,
  scores: readonly Score[],
  kurikulum: string,
  { pts, semester }: BobotConfig,
): MapelScores {
  const meanOf = (...kinds: EvaluationKind[]) => mean(scores.filter(({ kind }) => kinds.includes(kind)));
  const all = mean(scores) ?? 0;
  const daily = meanOf('formatif');
  const midTest = meanOf('pts');
  const finalTest = meanOf('pas');
  const summativeSoFar = meanOf('sumatif', 'pts');
  const soFar = meanOf('formatif', 'sumatif', 'pts');

  const shownDaily = daily ?? all;
  const summative = meanOf('sumatif', 'pts', 'pas') ?? shownDaily;
  const isK13 = kurikulum === 'K13';
  const atEnd: Part[] = isK13
    ? [
        [daily, semester.k13.uh],
        [midTest, semester.k13.pts],
        [finalTest, semester.k13.pas],
      ]
    : // Everything before the final test makes up the summative share, daily work included.
      [
        [soFar, semester.merdeka.sumatif],
        [finalTest, semester.merdeka.sas],
      ];
  const atMid: Part[] = isK13
    ? [
        [daily, pts.k13.uh],
        [midTest, pts.k13.pts],
      ]
    : [
        [daily, pts.merdeka.formatif],
        [summativeSoFar, pts.merdeka.sumatif],
      ];
  return {
    mapel,
    nilai_akhir: whole(weigh(atEnd, all)),
    nilai_akhir_pts: whole(weigh(atMid, soFar ?? all)),
    formatif: whole(shownDaily),
    sumatif: whole(summative),
    sumatif_pts: whole(summativeSoFar ?? daily ?? summative),
    uh: whole(shownDaily),
    pts: whole(midTest ?? shownDaily),
    pts_murni: midTest === null ? null : whole(midTest),
    rata_all: whole(all),
    rata_pts: whole(soFar ?? all),
    pas: whole(finalTest ?? shownDaily),
  };
}

/** The weights at the end of the semester by part, as the database works out a whole school's grades with them. */
export function finalWeights(kurikulum: string, bobot: unknown): Record<string, number> {
  const { k13, merdeka } = normalizeBobotConfig(bobot).semester;
  return kurikulum === 'K13'
    ? { harian: k13.uh, pts: k13.pts, pas: k13.pas }
    : { sebelum: merdeka.sumatif, pas: merdeka.sas };
}

function readScore(skor: ScoredRow['skor']): number {
  if (typeof skor === 'number') return skor;
  return (skor ?? '').trim() === '' ? Number.NaN : Number(skor);
}

/** A student's grades by subject, in the order in which the rows name the subjects. */
export function computeMapelScores(
  rows: readonly ScoredRow[] | null | undefined,
  kurikulum: string,
  bobot: unknown,
): MapelScores[] {
  const subjects = new Map<SubjectKey, { name: string; scores: Score[] }>();
  for (const { mapel, jenis, skor: stored, banyak = 1 } of rows ?? []) {
    const name = subjectName(mapel);
    const skor = readScore(stored);
    if (name === null || !Number.isFinite(skor)) continue;
    const subject = subjects.get(subjectKey(name)) ?? { name, scores: [] };
    subject.scores.push({ kind: evaluationKind(jenis), skor, banyak });
    subjects.set(subjectKey(name), subject);
  }
  const weights = normalizeBobotConfig(bobot);
  return [...subjects.values()].map(({ name, scores }) => scoreSubject(name, scores, kurikulum, weights));
}

/** The final grade of each subject. */
export function computeNilaiAkhirMap(
  rows: readonly ScoredRow[] | null | undefined,
  kurikulum: string,
  bobot: unknown,
  scope = 'SEMESTER',
): Record<string, number> {
  return Object.fromEntries(
    computeMapelScores(rows, kurikulum, bobot).map(scores => [
      scores.mapel,
      scope === 'PTS' ? scores.nilai_akhir_pts : scores.nilai_akhir,
    ]),
  );
}
