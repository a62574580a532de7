import { canonicalMapelName, subjectKey } from '@/core/lib/subjects';
import { type Fase, faseOfTingkat } from '../shared/jenjangRaporUtils';
import { FASE_AGAMA } from './objectives/faseAgama';
import { FASE_ILMU } from './objectives/faseIlmu';
import { FASE_SENI_DAERAH } from './objectives/faseSeniDaerah';
import { FASE_UMUM } from './objectives/faseUmum';
import { TINGKAT_LAIN } from './objectives/tingkatLain';
import { TINGKAT_UMUM } from './objectives/tingkatUmum';
import { TP_SUBJECTS, type TpSubjectKey } from './objectives/tpSubjects';
import type { GradeObjectives, PhaseObjectives, YearObjectives } from './objectives/types';

export type SemesterKey = 'ganjil' | 'genap';

/** Two learning objectives: the first is reported as achieved, the second as what needs more work. */
export interface TpEntry {
  tp1: string;
  tp2: string;
}

export interface TpSubject {
  key: TpSubjectKey;
  label: string;
  kelompok: string;
  aliases: readonly string[];
  fases: Partial<Record<Fase, Record<SemesterKey, TpEntry>>>;
}

export interface TpLookup {
  /** The subject that the name was taken for. */
  mapelKey: TpSubjectKey | null;
  pair: TpEntry;
  /** False for the sentences that fit any subject. */
  fromBank: boolean;
}

/** Kindergarten has no lessons whose objectives another phase could lend. */
const FASES: readonly Fase[] = ['A', 'B', 'C', 'D', 'E', 'F'];

const BY_PHASE: Record<TpSubjectKey, PhaseObjectives> = {
  ...FASE_UMUM,
  ...FASE_ILMU,
  ...FASE_AGAMA,
  ...FASE_SENI_DAERAH,
};
const BY_GRADE: Partial<Record<TpSubjectKey, GradeObjectives>> = { ...TINGKAT_UMUM, ...TINGKAT_LAIN };

const semesters = ([a, b, c, d]: YearObjectives): Record<SemesterKey, TpEntry> => ({
  ganjil: { tp1: a, tp2: b },
  genap: { tp1: c, tp2: d },
});

export const TP_BANK_FASE: readonly TpSubject[] = TP_SUBJECTS.map(subject => ({
  ...subject,
  fases: Object.fromEntries(
    Object.entries(BY_PHASE[subject.key]).map(([fase, year]) => [fase, semesters(year)]),
  ),
}));

/** Without what people leave out or write in another way: apostrophes, hyphens and points, "dan", "hadits". */
const wordsOf = (mapel: string | null | undefined): string[] =>
  (mapel ?? '')
    .toLowerCase()
    .replace(/['’‘`]/g, '')
    .replace(/\bhadi(ts|st)\b/g, 'hadis')
    .split(/[^\p{L}\d]+/u)
    .filter(word => word && word !== 'dan');

const KNOWN_NAMES = TP_BANK_FASE.map(({ key, label, aliases }) => {
  const names = [key, label, ...aliases].map(name => wordsOf(name).join(' '));
  const subjects = new Set([label, ...aliases].map(subjectKey));
  return { key, names, subjects, words: new Set(names.flatMap(name => name.split(' '))) };
});

/** What a name may add without meaning another subject: for whom it is taught, and how much of it. */
const ADDED =
  /^(kelas|fase|semester|ganjil|genap|[a-f]|[ivx]+|\d+[a-z]?|ipa|ips|mipa|tingkat|lanjut|tl|wajib|umum|peminatan|minat|pilihan|dasar|terpadu|mapel|bp)$/;

/**
 * The subject that a school's own name means: the same name, else the longest known one that occurs in it. With a word of
 * its own it is another subject: "Komputer Akuntansi" teaches no networks.
 */
export function matchMapelKey(mapel: string | null | undefined): TpSubjectKey | null {
  const words = wordsOf(canonicalMapelName(mapel));
  const name = words.join(' ');
  const same =
    KNOWN_NAMES.find(({ names }) => names.includes(name)) ??
    KNOWN_NAMES.find(({ subjects }) => subjects.has(subjectKey(mapel)));
  if (same || !name) return same?.key ?? null;
  let found: { key: TpSubjectKey; length: number } | null = null;
  for (const { key, names, words: own } of KNOWN_NAMES) {
    if (!words.every(word => own.has(word) || ADDED.test(word))) continue;
    for (const known of names)
      if (known.length > (found?.length ?? 0) && ` ${name} `.includes(` ${known} `))
        found = { key, length: known.length };
  }
  return found?.key ?? null;
}

/** For subjects that no bank knows. */
function generalPair(mapel: string | null | undefined, fase: string): TpEntry {
  const name = mapel?.trim() || 'mata pelajaran ini';
  if (fase === 'Fondasi')
    return {
      tp1: `mengikuti kegiatan ${name} dengan rasa ingin tahu dan percaya diri`,
      tp2: `mencoba kegiatan ${name} secara mandiri dan bersama teman`,
    };
  if (/^[ABC]$/.test(fase))
    return {
      tp1: `memahami konsep dasar dan mempraktikkan keterampilan inti pada mata pelajaran ${name}`,
      tp2: `menerapkan pemahaman materi ${name} secara teliti dan mandiri dalam aktivitas sehari-hari`,
    };
  if (/^[EF]$/.test(fase))
    return {
      tp1: `menganalisis konsep esensial dan menyelesaikan pemecahan masalah pada mata pelajaran ${name}`,
      tp2: `mengevaluasi penerapan materi ${name} secara kritis, sistematis, dan kontekstual`,
    };
  return {
    tp1: `memahami konsep esensial dan menerapkan materi inti pada mata pelajaran ${name}`,
    tp2: `menganalisis serta mengaitkan materi ${name} dalam pemecahan masalah sehari-hari`,
  };
}

/**
 * The objectives of a subject in a phase, else of the neighbouring one, the lower first. From further away they would
 * tell a vocational school what eleven-year-olds learn.
 */
export function getTpPairFase(
  mapel: string | null | undefined,
  fase: string,
  semester: SemesterKey,
): TpLookup {
  const mapelKey = matchMapelKey(mapel);
  const fases = TP_BANK_FASE.find(({ key }) => key === mapelKey)?.fases;
  const asked = FASES.indexOf(fase as Fase);
  const away = (other: Fase) => Math.abs(FASES.indexOf(other) - asked);
  const nearest =
    fases &&
    fase !== 'Fondasi' &&
    FASES.toSorted((a, b) => away(a) - away(b)).find(other => away(other) <= 1 && fases[other]);
  const pair = nearest && fases[nearest]?.[semester];
  return pair
    ? { mapelKey, pair, fromBank: true }
    : { mapelKey, pair: generalPair(mapel, fase), fromBank: false };
}

/** The objectives of a subject in a grade; of the grade's phase where the bank doesn't tell grades apart. */
export function getTpPairTingkat(
  mapel: string | null | undefined,
  tingkat: number,
  semester: SemesterKey,
): TpLookup & { tingkatSpecific: boolean } {
  const mapelKey = matchMapelKey(mapel);
  const year = mapelKey && BY_GRADE[mapelKey]?.[tingkat];
  return year
    ? { mapelKey, pair: semesters(year)[semester], fromBank: true, tingkatSpecific: true }
    : { ...getTpPairFase(mapel, faseOfTingkat(tingkat), semester), tingkatSpecific: false };
}

const subjectPart = (mapel: string) =>
  matchMapelKey(mapel) ?? mapel.trim().toLowerCase().replace(/\s+/g, '_');

/** Where a school keeps its own objectives of a phase. */
export const tpKeyFase = (fase: string, mapel: string, semester: string): string =>
  `${fase}__${subjectPart(mapel)}__${semester}`;

/** Where a school keeps its own objectives of a grade. */
export const tpKeyTingkat = (tingkat: number, mapel: string, semester: string): string =>
  `K${tingkat}__${subjectPart(mapel)}__${semester}`;
