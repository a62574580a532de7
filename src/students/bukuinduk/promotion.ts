import { getKelasLevel, gradeOfClass, KINDERGARTEN, levelsOfClasses, nameAbove } from '@/core/lib/classNames';
import type { PeriodColumns } from '@/core/lib/schoolPeriods';

const MAJORS_BEGIN = 10;

/** The year of a class: both years of kindergarten are one grade. */
const yearOf = (kelas: string) => {
  const grade = gradeOfClass(kelas);
  return grade === KINDERGARTEN ? getKelasLevel(kelas) : grade;
};

const endsSchool = (kelas: string) => {
  const grade = gradeOfClass(kelas);
  return grade === KINDERGARTEN ? getKelasLevel(kelas).endsWith(' B') : [6, 9, 12].includes(grade ?? 0);
};

/**
 * The classes with which a school ends, of its classes from the lowest up. None where no name tells a grade, and at a
 * young school whose first students are still on their way.
 */
export function finalClasses(classes: readonly string[]): string[] {
  const last = classes.findLast(kelas => gradeOfClass(kelas) !== null);
  return last && endsSchool(last) ? classes.filter(kelas => yearOf(kelas) === yearOf(last)) : [];
}

/** Whether students of a class choose a major for the next year. */
export const choosesMajor = (kelas: string): boolean => gradeOfClass(kelas) === MAJORS_BEGIN;

/** A class that the students of another may go to, as an example of how the school writes it. */
export function exampleAfter(classes: readonly string[], from: string | null): string {
  const next = from === null ? undefined : (gradeOfClass(from) ?? 0) + 1;
  // The next grade may just have gone up itself.
  return (
    classes.find(kelas => gradeOfClass(kelas) === next) ?? nameAbove(from ?? '') ?? classes.at(-1) ?? 'XI-1'
  );
}

/** What the ways into the new school year are called at a school with these classes. */
export function promotionTitles(classes: readonly string[]) {
  const levels = levelsOfClasses(classes.filter(kelas => gradeOfClass(kelas) !== null));
  const step = (from: string | undefined, to: string | undefined) => {
    const years = [from, to].map(level => gradeOfClass(level) ?? -1);
    return from && to && years[1]! - years[0]! <= 1 ? ` (${from} ke ${to})` : '';
  };
  const majors = levels.findIndex(choosesMajor);
  const last = getKelasLevel(finalClasses(classes).at(-1)) || 'Akhir';
  return {
    linear: `Kenaikan Linier${step(levels.at(-2), levels.at(-1))}`,
    penjurusan:
      majors < 0 ? 'Pembagian Kelas Baru' : `Penjurusan Minat${step(levels[majors], levels[majors + 1])}`,
    /** The level whose students choose a major. */
    majors: levels[majors],
    /** The last year, as people speak of it: "Kelas XII", "TK B". */
    finalYear: gradeOfClass(last) === KINDERGARTEN ? last : `Kelas ${last}`,
  };
}

/** Two classes become one when a class goes up into another that hasn't gone up itself. */
export const mergeQuestion = (move: { from: string; coming: number; to: string; staying: number }) => ({
  title: `Kelas ${move.to} Masih Berisi Siswa`,
  text: `Kelas ${move.to} masih berisi ${move.staying} siswa. Bersama ${move.coming} siswa dari Kelas ${move.from} jumlahnya menjadi ${move.staying + move.coming}. Naikkan atau luluskan dahulu siswa Kelas ${move.to} bila keduanya tidak digabung.`,
  confirmButtonText: 'Ya, Gabungkan',
});

/** What is asked before a class goes up, and said after it. Whoever repeats the year is named once more. */
export function promotionWords(
  from: string,
  to: string,
  going: number,
  repeating: readonly { nama: string }[],
) {
  if (repeating.length === 0)
    return {
      question: `Anda akan memindahkan semua siswa aktif dari Kelas ${from} ke Kelas ${to}. Lanjutkan?`,
      done: `Seluruh siswa Kelas ${from} berhasil dipindah ke ${to}.`,
    };
  const names = repeating.map(({ nama }) => nama).join(', ');
  return {
    question: `Anda akan memindahkan ${going} siswa dari Kelas ${from} ke Kelas ${to}. Tetap di Kelas ${from}: ${names}. Lanjutkan?`,
    done: `${going} siswa Kelas ${from} berhasil dipindah ke ${to}, ${repeating.length} siswa tetap di ${from}.`,
  };
}

interface ClosablePeriod extends PeriodColumns {
  ditutup_pada: string | null;
}

/** What graduates should have first: the last semester of their year in the archive. */
export function unclosedNote(periods: readonly ClosablePeriod[], count: number): string[] {
  const last = periods.find(({ semester }) => semester === 'Genap');
  if (!last || last.ditutup_pada) return [];
  return [
    `Semester Genap ${last.tahun_ajaran} belum ditutup, jadi nilai ${count} siswa ini belum tersimpan di Arsip Rapor. Sebaiknya tutup semester dahulu.`,
  ];
}

/**
 * What else bears the name that a whole class gives up within its year, for a new one: teachers go on finding the old class,
 * without a student. `others` stay behind, or are there already.
 */
export function renamedNote(from: string, to: string, others: number): string[] {
  if (others > 0 || yearOf(from) !== yearOf(to)) return [];
  return [
    `Jadwal pelajaran, wali kelas, dan kelas yang diampu guru masih bernama Kelas ${from}. Ganti juga menjadi Kelas ${to}, supaya guru menemukan siswanya.`,
  ];
}
