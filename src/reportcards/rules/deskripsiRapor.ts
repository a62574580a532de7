/*
 * Writes the texts of a report card from scores. For Kurikulum Merdeka, `buildDeskripsiMerdeka`
 * settles grade, phase and semester first, because the keys of the objectives are made of them;
 * then it takes each objective from the school or the bank and sets both into the sentences for
 * the score's band. The 2013 texts, the letters and the level names depend on the score and its
 * bands alone, while the homeroom note weighs the average, the marks below their pass mark and the
 * absences. Nothing is stored between calls.
 */
import { sentence } from '@/core/lib/text';
import {
  type Fase,
  faseOfTingkat,
  getTingkatKelas,
  normalizeSemesterKey,
  normalizeTpMode,
  type TpMode,
} from '../shared/jenjangRaporUtils';
import {
  getTpPairFase,
  getTpPairTingkat,
  type SemesterKey,
  type TpEntry,
  tpKeyFase,
  tpKeyTingkat,
} from '../tp/tpBank';
import { DEFAULT_PREDIKAT_LEVELS, type PredikatLevel } from './ptsConfig';

/** A school's own objectives, by `tpKeyFase` and `tpKeyTingkat`. An entry may fill one of the two and leave the other. */
export type CustomTpConfig = Readonly<Record<string, Partial<TpEntry> | null | undefined>>;

export interface DeskripsiRequest {
  nilai: number | null | undefined;
  mapel: string;
  kelas?: string | null;
  jenjang?: string;
  semester?: string | null;
  customTpConfig?: CustomTpConfig | null;
  tpMode?: unknown;
  /** In place of the grade that the class tells. */
  tingkat?: number | null;
  /**
   * Used from 50 to 90; outside that range, or without one, 70 takes its place.
   */
  kkm?: number | null;
}

export interface DeskripsiMerdeka {
  fase: Fase;
  tingkat: number;
  tpMode: TpMode;
  semester: SemesterKey;
  mapelKey: string | null;
  /** What the student has achieved. */
  tinggi: string;
  /** What needs more work. */
  rendah: string;
  fullText: string;
  /**
   * "custom" as soon as one objective is the school's, even if the other came from the bank.
   */
  source: 'custom' | 'bank' | 'fallback';
}

/**
 * Checks the type as well, since a school's entry may lack either objective.
 */
const filled = (text: unknown): text is string => typeof text === 'string' && text.trim() !== '';

const says = (entry: Partial<TpEntry> | null | undefined) => filled(entry?.tp1) || filled(entry?.tp2);

/** An objective as it stands in the middle of a sentence. */
function inSentence(objective: string): string {
  // The sentences add their own dot, so trailing dots and blanks go. Only the first letter is
  // lowered, to leave names and abbreviations further on as they are: "Menghitung luas. " becomes
  // "menghitung luas".
  const text = objective.trim().replace(/[.\s]+$/, '');
  return text.charAt(0).toLowerCase() + text.slice(1);
}

/** Report cards speak of young children by name. */
const isYoung = (jenjang: string) => jenjang === 'SD' || jenjang === 'TK';

const USUAL_KKM = 70;

/** The two sentences of a subject, from the band of its score. 80 is good whatever the pass mark. */
function sentences(nilai: number, kkm: number, tp1: string, tp2: string) {
  // Checked from the top down, and before the pass mark. With a pass mark of 80 or more the third
  // band is therefore empty: at 85, a score of 82 is good and 79 is in the last band.
  if (nilai >= 90)
    return [
      `menunjukkan penguasaan yang sangat baik dalam ${tp1}.`,
      `Mampu mempertahankan ketelitian dan bernalar kritis dalam ${tp2}.`,
    ] as const;
  if (nilai >= 80)
    return [
      `menunjukkan penguasaan yang baik dalam ${tp1}.`,
      `Perlu penguatan lebih lanjut dalam ${tp2}.`,
    ] as const;
  if (nilai >= kkm)
    return [
      `menunjukkan pemahaman yang cukup baik dalam ${tp1}.`,
      `Perlu bimbingan dan latihan terarah dalam ${tp2}.`,
    ] as const;
  return [
    `mulai menunjukkan perkembangan dalam ${tp1}.`,
    `Perlu pendampingan intensif dan bimbingan berkelanjutan dalam ${tp2}.`,
  ] as const;
}

/** What a report card under Kurikulum Merdeka says about one subject, with the sources that it was built from. */
export function buildDeskripsiMerdeka(request: DeskripsiRequest): DeskripsiMerdeka {
  const { mapel, kelas, jenjang = 'SMP', customTpConfig } = request;
  const tpMode = normalizeTpMode(request.tpMode);
  // A grade given in the request wins over the one read from the class.
  const tingkat = request.tingkat ?? getTingkatKelas(kelas, jenjang);
  const fase = faseOfTingkat(tingkat);
  const semester = normalizeSemesterKey(request.semester);

  // Looked up only when the school works by grade; otherwise null, which leaves the choice to the
  // phase.
  const ofGrade = tpMode === 'tingkat' ? customTpConfig?.[tpKeyTingkat(tingkat, mapel, semester)] : null;
  // The entries are not mixed: a grade entry with just one objective hides the phase entry
  // completely, and the bank supplies the other objective.
  const custom = says(ofGrade) ? ofGrade : customTpConfig?.[tpKeyFase(fase, mapel, semester)];
  const bank =
    tpMode === 'tingkat' ? getTpPairTingkat(mapel, tingkat, semester) : getTpPairFase(mapel, fase, semester);
  const tp1 = inSentence(filled(custom?.tp1) ? custom.tp1 : bank.pair.tp1);
  // An objective of dots alone counts as filled but is empty once trimmed. The first objective
  // then serves in both sentences, so that the second doesn't break off after "dalam".
  const tp2 = inSentence(filled(custom?.tp2) ? custom.tp2 : bank.pair.tp2) || tp1;

  const kkm = request.kkm && request.kkm >= 50 && request.kkm <= 90 ? request.kkm : USUAL_KKM;
  // A missing score counts as 0 and, as the pass mark is at least 50, falls into the last band.
  const [achieved, rendah] = sentences(request.nilai || 0, kkm, tp1, tp2);
  // The first sentence comes in lower case to follow "Ananda"; without that word it needs its
  // capital.
  const tinggi = isYoung(jenjang)
    ? `Ananda ${achieved}`
    : achieved.charAt(0).toUpperCase() + achieved.slice(1);
  return {
    fase,
    tingkat,
    tpMode,
    semester,
    mapelKey: bank.mapelKey,
    tinggi,
    rendah,
    fullText: `${tinggi} ${rendah}`,
    source: says(custom) ? 'custom' : bank.fromBank ? 'bank' : 'fallback',
  };
}

/** The same as one text. Report cards hand over the student's name too: the text does without it. */
export const getDeskripsiMerdeka = (
  nilai: DeskripsiRequest['nilai'],
  mapel: string,
  jenjang?: string,
  _nama?: string | null,
  options: Pick<DeskripsiRequest, 'kelas' | 'semester' | 'customTpConfig' | 'tpMode' | 'kkm'> = {},
): string => buildDeskripsiMerdeka({ ...options, nilai, mapel, jenjang }).fullText;

/** What a report card of the 2013 curriculum says about knowledge, or skill, in one subject. */
export function getDeskripsiK13(
  nilai: number | null | undefined,
  mapel: string,
  keterampilan = false,
): string {
  const score = nilai || 0;
  // For texts that end with the subject's name, so that a name like "P.Kn." doesn't end in two
  // dots. Where the name stands inside the sentence, `mapel` is used as it is.
  const last = sentence(mapel);
  if (keterampilan) {
    if (score >= 90) return `Sangat terampil dalam mempraktikkan dan mendemonstrasikan materi ${last}`;
    if (score >= 80) return `Terampil dalam mempraktikkan materi ${last}`;
    if (score >= 70) return `Cukup terampil dalam materi ${mapel}, perlu peningkatan latihan berkelanjutan.`;
    return `Perlu pendampingan intensif dalam praktik ${last}`;
  }
  if (score >= 90) return `Memiliki penguasaan yang sangat baik dalam memahami konsep materi ${last}`;
  if (score >= 80) return `Memiliki penguasaan yang baik dalam memahami materi ${last}`;
  if (score >= 70) return `Cukup memahami materi ${mapel}, perlu bimbingan mandiri berkelanjutan.`;
  return `Perlu bimbingan dan pendampingan intensif dalam materi ${last}`;
}

/**
 * Fixed borders without rounding, whatever the school's pass mark: 89.9 is a B, and a missing
 * score a D.
 */
export function getPredikat(nilai: number | null | undefined): 'A' | 'B' | 'C' | 'D' {
  const score = nilai || 0;
  if (score >= 90) return 'A';
  if (score >= 80) return 'B';
  return score >= 70 ? 'C' : 'D';
}

/** What a school calls a score; "-" for what isn't one. */
export function getPredikatLabel(nilai: unknown, levels?: readonly PredikatLevel[] | null): string {
  // `Number` makes 0 of null and of a blank text, so these get a level; undefined and other text
  // become NaN.
  const score = Number(nilai);
  if (Number.isNaN(score)) return '-';
  // Highest minimum first, so that the first level the score reaches is the right one: with 60 and
  // 80, a score of 85 meets 80 before 60. `toSorted` makes a copy and leaves the caller's list and
  // the shared defaults in their order.
  const sorted = (levels?.length ? levels : DEFAULT_PREDIKAT_LEVELS).toSorted((a, b) => b.min - a.min);
  // A score under every minimum still gets the lowest level: 10 is called what 60 is called.
  return sorted.find(({ min }) => min <= score)?.label ?? (sorted.at(-1)?.label || 'Perlu Bimbingan');
}

export interface CatatanRequest {
  nilaiList: readonly { nilai_akhir?: number | null; kkm?: number | null }[];
  /** Days of unexcused absence. */
  alpha?: number | null;
  jenjang?: string;
  tipeRapor?: string;
}

/**
 * For marks that bring no pass mark above 0 of their own. Subject descriptions fall back on 70
 * instead, so the two can judge a 72 differently.
 */
const NOTE_KKM = 75;

/**
 * The first case that fits wins. Praise needs every mark to reach its pass mark. One or two marks
 * below still get the note on progress if the average is at least 72; three or more, or a lower
 * average, lead to the last text, which names no period.
 */
function noteOn(average: number, below: number, jenjang: string, periode: string): string {
  if (average >= 90 && below === 0) {
    const proud = `menunjukkan prestasi belajar yang sangat membanggakan pada ${periode}.`;
    return isYoung(jenjang)
      ? `${proud} Pertahankan semangat belajar, keceriaan, dan kebiasaan baikmu agar terus berprestasi!`
      : `${proud} Pertahankan semangat belajar, ketekunan, dan sikap rendah hati untuk meraih capaian yang lebih gemilang!`;
  }
  if (average >= 80 && below === 0)
    return `menunjukkan kemajuan belajar yang baik dan konsisten pada ${periode}. Terus jaga semangat, kedisiplinan, dan rasa percaya diri agar prestasimu semakin meningkat ke depannya.`;
  if (below > 0 && below <= 2 && average >= 72)
    return `sudah menunjukkan perkembangan belajar yang positif pada ${periode}. Teruslah semangat berlatih, jangan ragu bertanya saat mengalami kesulitan, dan yakini bahwa usaha yang konsisten akan membuahkan hasil terbaik.`;
  if (below === 0)
    return `telah mengikuti pembelajaran dengan baik pada ${periode}. Tingkatkan lagi kemandirian belajar dan keaktifan di kelas agar potensimu berkembang semakin maksimal.`;
  return 'memiliki potensi yang baik untuk terus berkembang. Tetap semangat, tingkatkan ketekunan belajar setiap hari, dan jangan sungkan berdiskusi dengan guru maupun orang tua agar capaian belajarmu semakin meningkat.';
}

/** The homeroom teacher's note on a report card, for those who write none of their own. */
export function generateCatatanWaliKelas({
  nilaiList,
  alpha,
  jenjang = 'SMP',
  tipeRapor,
}: CatatanRequest): string {
  // Entries without a number are left out rather than counted as 0, which would pull the average
  // down. A real 0 stays in.
  const marks = nilaiList.flatMap(({ nilai_akhir: nilai, kkm }) =>
    typeof nilai === 'number' && !Number.isNaN(nilai)
      ? [{ nilai, kkm: kkm && kkm > 0 ? kkm : NOTE_KKM }]
      : [],
  );
  // Has to come before the average, which would otherwise divide by zero. Absences go unmentioned
  // here.
  if (marks.length === 0)
    return 'Ananda menunjukkan semangat belajar yang baik di kelas. Terus tingkatkan keaktifan dan kedisiplinan dalam mengikuti seluruh kegiatan pembelajaran.';
  // Not rounded: an average of 89.9 does not reach the praise for 90.
  const average = marks.reduce((sum, { nilai }) => sum + nilai, 0) / marks.length;
  const below = marks.filter(({ nilai, kkm }) => nilai < kkm).length;
  const periode = tipeRapor === 'PTS' ? 'tengah semester ini' : 'semester ini';
  const note = `Ananda ${noteOn(average, below, jenjang, periode)}`;
  // From three days on the reminder is added after any note about marks, even the best one; an
  // unknown number counts as none.
  return (alpha ?? 0) >= 3
    ? `${note} Tingkatkan juga kedisiplinan kehadiran di sekolah agar proses belajarmu semakin optimal.`
    : note;
}
