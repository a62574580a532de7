import { getKelasLevel, gradeOfClass, KINDERGARTEN, levelsOfClasses } from '@/core/lib/classNames';

const MAJORS_BEGIN = 10;

/** The year of a class: both years of kindergarten are one grade. */
const yearOf = (kelas: string) => {
  const grade = gradeOfClass(kelas);
  return grade === KINDERGARTEN ? getKelasLevel(kelas) : grade;
};

/** The classes with which a school ends, of its classes from the lowest up; none where no name tells a grade. */
export function finalClasses(classes: readonly string[]): string[] {
  const last = classes.findLast(kelas => gradeOfClass(kelas) !== null);
  return last ? classes.filter(kelas => yearOf(kelas) === yearOf(last)) : [];
}

/** Whether students of a class choose a major for the next year. */
export const choosesMajor = (kelas: string): boolean => gradeOfClass(kelas) === MAJORS_BEGIN;

/** A class that the students of another may go to, as an example of how the school writes it. */
export function exampleAfter(classes: readonly string[], from: string | null): string {
  const next = from === null ? undefined : (gradeOfClass(from) ?? 0) + 1;
  return classes.find(kelas => gradeOfClass(kelas) === next) ?? classes.at(-1) ?? 'XI-1';
}

/** What the ways into the new school year are called at a school with these classes. */
export function promotionTitles(classes: readonly string[]) {
  const levels = levelsOfClasses(classes.filter(kelas => gradeOfClass(kelas) !== null));
  const step = (from: number) => (levels[from + 1] ? ` (${levels[from]} ke ${levels[from + 1]})` : '');
  const majors = levels.findIndex(choosesMajor);
  const last = levels.at(-1) ?? '';
  return {
    linear: `Kenaikan Linier${step(Math.max(0, levels.length - 2))}`,
    penjurusan: majors < 0 ? 'Pembagian Kelas Baru' : `Penjurusan Minat${step(majors)}`,
    hasMajors: majors >= 0,
    /** The last year, as people speak of it: "Kelas XII", "TK B". */
    finalYear: gradeOfClass(last) === KINDERGARTEN ? last : `Kelas ${last || 'Akhir'}`,
  };
}
