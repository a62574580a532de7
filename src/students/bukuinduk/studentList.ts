import { sortedClasses } from '@/core/lib/classNames';
import { readSex } from '@/core/lib/students';
import { plain } from '@/core/lib/text';
import type { ListedStudent } from './queries';

export interface StudentFilter {
  /** Null for all classes. */
  kelas: string | null;
  sex: 'Semua' | 'L' | 'P';
  origin: 'Semua' | 'Reguler' | 'Mutasi Masuk';
  search: string;
}

export const ALL_STUDENTS: StudentFilter = { kelas: null, sex: 'Semua', origin: 'Semua', search: '' };

/** The book as the list works with it: what a search looks through is made once, not at each keystroke. */
export interface IndexedBook {
  students: { student: ListedStudent; text: string }[];
  classes: string[];
}

export function indexBook(students: readonly ListedStudent[]): IndexedBook {
  return {
    students: students.map(student => ({
      student,
      // Between the parts stands what nobody types: a search never runs from one into the next.
      text: [student.nama, student.nis, student.no_hp].join('\n').toLowerCase(),
    })),
    classes: sortedClasses(students.map(({ kelas }) => kelas)),
  };
}

export function filterBook(
  { students }: IndexedBook,
  { kelas, sex, origin, search }: StudentFilter,
): ListedStudent[] {
  const wanted = plain(search);
  return students.flatMap(({ student, text }) => {
    const cameFromElsewhere = Boolean(student.tgl_masuk || student.sekolah_asal);
    const fits =
      (!kelas || student.kelas === kelas) &&
      (sex === 'Semua' || readSex(student.jk) === sex) &&
      (origin === 'Semua' || cameFromElsewhere === (origin === 'Mutasi Masuk')) &&
      text.includes(wanted);
    return fits ? [student] : [];
  });
}
