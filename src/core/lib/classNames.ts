import { compareNatural, uniqueSorted } from './text';

/** The grade of kindergarten groups, before all others. */
export const KINDERGARTEN = 0;

const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];

// The database reads names by the same patterns, in `layanan.sebutan_kelas`.
const PREFIX = /^(KELAS|KLS)[\s.]*(?=\S)/i;
/** One class letter may follow: "IPA 2" begins with no numeral. From X on it may be a major, whose I's aren't counted. */
const NUMERAL = /^(X(?:I(?!(?:PA|PS|IS|BB|IK)(?![A-Z]))){0,2}(?![A-Z]{7})|(?:IX|IV|V?I{1,3}|V)(?![A-Z]{2}))/;
const NUMBER = /^0?(1[0-2]|[1-9])(?![0-9])/;
const GROUP = /(?:^|[^A-Z])((?:TK|RA|KB|PAUD|KELOMPOK)(?:[ .-]*[AB])?)(?![A-Z])/;

/** By this a class is known, however it is written: "Kelas VII-A" and "vii-a" are one. */
export const plainName = (kelas: string | null | undefined) =>
  (kelas ?? '').trim().toUpperCase().replace(PREFIX, '').trim();

const gradeInName = (name: string) => NUMERAL.exec(name)?.[1] ?? NUMBER.exec(name)?.[1];

/** The grade that a class name tells, 1 to 12, or `KINDERGARTEN`; null where it tells none. */
export function gradeOfClass(kelas: string | null | undefined): number | null {
  const name = plainName(kelas);
  const grade = gradeInName(name);
  if (grade) return ROMAN.indexOf(grade) + 1 || Number(grade);
  return GROUP.test(name) ? KINDERGARTEN : null;
}

/** A class's level as the school writes it: "XI" of "Kelas XI IPA 2", "7" of "7A", "TK B" of "TK-B1". */
export function getKelasLevel(kelas: string | null | undefined): string {
  const name = plainName(kelas);
  const group = () => GROUP.exec(name)?.[1]?.replace(/^(..+?)[ .-]*([AB])$/, '$1 $2');
  return gradeInName(name) ?? group() ?? name.split(/[\s._/-]/)[0]!;
}

/**
 * The names under which settings may hold something for a class, the closest first: its own, its level, and the level
 * in the other spelling, as schools change from "VII" to "7".
 */
export function settingNames(kelas: string | null | undefined): string[] {
  const level = getKelasLevel(kelas);
  const numeral = ROMAN.indexOf(level) + 1;
  const other = numeral ? String(numeral) : (ROMAN[Number(level) - 1] ?? level.split(' ')[0]!);
  return [...new Set([(kelas ?? '').trim(), plainName(kelas), level, other])].filter(Boolean);
}

const orderOf = (kelas: string) => (kelas.trim() ? (gradeOfClass(kelas) ?? 99) : -1);

/** From kindergarten upwards, then by name: for classes and for their levels. Who has none yet stands first. */
export const compareKelasOrder = (a: string, b: string): number =>
  orderOf(a) - orderOf(b) || compareNatural(a, b);

/** The distinct classes among the names. */
export const sortedClasses = (names: Iterable<string | null | undefined>): string[] =>
  uniqueSorted(names, compareKelasOrder);

/** The numeral that a name begins with, and the parts behind it. */
function partsOf(kelas: string): [grade: string, ...parts: string[]] {
  const name = plainName(kelas);
  const grade = gradeInName(name) ?? '';
  const rest = name.slice(name.indexOf(grade) + grade.length);
  return [grade, ...(rest.match(/\p{L}+|\d+|[^\p{L}\d\s._/-]+/gu) ?? [])];
}

/** The same however the parts of a name are set apart: in one list people write "VII-A", "VII A" and "VIIA". */
export const looseName = (kelas: string): string => partsOf(kelas).join(' ');

/** The same also in the other numerals: "VII A" and "7A". */
export const spokenName = (kelas: string) => [gradeOfClass(kelas), ...partsOf(kelas).slice(1)].join(' ');

/** The same name a grade higher, in its own numerals: "6A" after "5A". */
export function nameAbove(kelas: string): string | undefined {
  const [grade] = partsOf(kelas);
  const next = gradeOfClass(grade) ?? ROMAN.length;
  if (next === ROMAN.length) return;
  return kelas.replace(new RegExp(grade, 'i'), ROMAN.includes(grade) ? ROMAN[next]! : String(next + 1));
}

/** The class of that name as the school writes it: "vii a" is its "Kelas VII-A", or its "7A". */
export function knownClass(name: string, classes: readonly string[]): string | undefined {
  if (classes.includes(name)) return name;
  const [plain, loose] = [plainName(name), looseName(name)];
  return (
    classes.find(kelas => plainName(kelas) === plain) ??
    // A dash alone is no name.
    (loose
      ? (classes.find(kelas => looseName(kelas) === loose) ??
        classes.find(kelas => spokenName(kelas) === spokenName(name)))
      : undefined)
  );
}

/** The name of a new class as it is to be stored: screens and papers put "Kelas" before it themselves. */
export const newClassName = (typed: string) => typed.trim().replace(PREFIX, '');

/** A typed class name as it is to be stored: fields show a new one in capitals. */
export const classAsWritten = (typed: string, classes: readonly string[]): string =>
  knownClass(typed.trim(), classes) ?? newClassName(typed).toUpperCase();

/** The levels of a school's classes, from the lowest up. */
export const levelsOfClasses = (classes: readonly string[]): string[] =>
  sortedClasses(classes.map(getKelasLevel));
