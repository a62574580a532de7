/*
 * Works out which grades and phases a user may write objectives for, and which objectives hold for
 * a subject at a given place. A place is turned into a key of the school's bank, and the lookup
 * goes from the school's entry for that key to the one for the grade's phase, then to the built-in
 * texts. Nothing is stored here: the bank and the access are passed in by the caller.
 */
import type { CustomTpConfig } from '../rules/deskripsiRapor';
import {
  FASE_LABELS,
  type Fase,
  faseOfTingkat,
  getFaseListJenjang,
  getTingkatKelas,
  getTingkatListJenjang,
  type Jenjang,
  TINGKAT_LABELS,
  type TpMode,
  tingkatName,
} from '../shared/jenjangRaporUtils';
import {
  getTpPairFase,
  getTpPairTingkat,
  matchMapelKey,
  type SemesterKey,
  TP_BANK_FASE,
  type TpEntry,
  tpKeyFase,
  tpKeyTingkat,
} from './tpBank';

/** Grades, and the phases they lie in. */
export interface TpScopes {
  tingkats: number[];
  fases: Fase[];
}

/** Homeroom teachers write objectives for the grades of their own classes alone; whoever manages them for all. */
export function tpAccessScope(
  canManage: boolean,
  classes: readonly (string | null | undefined)[],
  jenjang: Jenjang,
): TpScopes | null {
  // Null means no limit, not no access; offeredScopes and the import both read it that way.
  if (canManage) return null;
  const named = classes.flatMap(names => (names ?? '').split(',')).map(name => name.trim());
  const grades = named.filter(name => name && name !== '-').map(name => getTingkatKelas(name, jenjang));
  // Without a named class the grade for an empty name stands in, so the list is never empty.
  // Sorting needs the comparison, since by default 10 would come before 7.
  const tingkats = [...new Set(grades.length > 0 ? grades : [getTingkatKelas('', jenjang)])].sort(
    (a, b) => a - b,
  );
  return { tingkats, fases: [...new Set(tingkats.map(faseOfTingkat))] };
}

/**
 * Object keys are strings; as such the grades would never equal a numeric tingkat.
 */
const ALL: TpScopes = {
  tingkats: Object.keys(TINGKAT_LABELS).map(Number),
  fases: Object.keys(FASE_LABELS) as Fase[],
};

/**
 * A limited access wins even when all is true.
 */
export const offeredScopes = (access: TpScopes | null, jenjang: Jenjang, all: boolean): TpScopes =>
  access ?? (all ? ALL : { tingkats: getTingkatListJenjang(jenjang), fases: getFaseListJenjang(jenjang) });

/** For whom an objective is: a phase, or a grade. */
export interface TpPlace {
  /**
   * Decides which of fase and tingkat counts; the other may hold a value that doesn't fit it.
   */
  mode: TpMode;
  fase: Fase;
  tingkat: number;
  semester: SemesterKey;
}

/**
 * In grade mode tingkat must be a key of TINGKAT_LABELS, or the label is undefined despite its
 * type.
 */
export const scopeLabel = ({ mode, fase, tingkat }: TpPlace): string =>
  mode === 'tingkat' ? TINGKAT_LABELS[tingkat]! : FASE_LABELS[fase];

export const semesterLabel = ({ semester }: TpPlace) => (semester === 'genap' ? 'Genap' : 'Ganjil');

/**
 * Import and lookup both build their keys here, so what one writes the other finds.
 */
export const tpKey = ({ mode, fase, tingkat, semester }: TpPlace, mapel: string): string =>
  mode === 'tingkat' ? tpKeyTingkat(tingkat, mapel, semester) : tpKeyFase(fase, mapel, semester);

/** The objectives that report cards take now, and where they come from. */
export function currentPair(bank: CustomTpConfig, place: TpPlace, mapel: string) {
  const { mode, tingkat, fase, semester } = place;
  const isByGrade = mode === 'tingkat';
  const phase = isByGrade ? faseOfTingkat(tingkat) : fase;
  const own = bank[tpKey(place, mapel)];
  // Only for grades: in phase mode this would be the same key as own.
  const inherited = isByGrade ? bank[tpKeyFase(phase, mapel, semester)] : null;
  const byGrade = isByGrade ? getTpPairTingkat(mapel, tingkat, semester) : null;
  const built = byGrade ?? getTpPairFase(mapel, fase, semester);
  // A stored entry that lacks tp2 gives an empty text, not the built-in one.
  const pair: TpEntry = { tp1: '', tp2: '', ...(own ?? inherited ?? built.pair) };
  let source = 'Template Adaptif Kurmer';
  // These cases must keep the order in which the pair was chosen, or the label names the wrong
  // source.
  if (own) source = `Custom Sekolah (${isByGrade ? tingkatName(tingkat) : `Fase ${fase}`})`;
  else if (inherited) source = `Mewarisi Custom Fase ${phase}`;
  else if (byGrade?.tingkatSpecific) source = `Otomatis Bank Kelas ${tingkat}`;
  else if (built.fromBank) source = `Otomatis Bank Standar Fase ${phase}`;
  return { pair, source, isOwn: Boolean(own) };
}

export interface TpSubjectChoice {
  mapel: string;
  group: string;
}

/** The school's own subjects, then those that only the built-in objectives know. Each subject stands once, as it was named first. */
export function tpSubjects(schoolNames: readonly string[]): TpSubjectChoice[] {
  const seen = new Set<string>();
  return [
    ...schoolNames.map(mapel => ({ mapel: mapel.trim(), group: 'Mapel Sekolah' })),
    ...TP_BANK_FASE.map(({ label, kelompok }) => ({ mapel: label, group: kelompok })),
  ].filter(({ mapel }) => {
    // "Matematika Wajib" and the built-in "Matematika" share the key matematika, so the school's
    // name, coming first, pushes out the other.
    const identity = matchMapelKey(mapel) ?? mapel.toLowerCase().replace(/\s+/g, ' ');
    if (!mapel || mapel === '-' || seen.has(identity)) return false;
    seen.add(identity);
    return true;
  });
}
