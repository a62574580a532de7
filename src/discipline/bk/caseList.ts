import type { RollStudent } from '../shared/roll';
import type { CounsellingCase } from './bkApi';

export const ALL_COUNSELLORS = 'all';
export const PAGE_SIZE = 10;

export type Directory = ReadonlyMap<string, RollStudent>;

export const directoryOf = (roll: readonly RollStudent[] = []): Directory =>
  new Map(roll.map(student => [student.nis, student]));

/** "Siti Nurhaliza (X-2)"; an unknown number stands for itself. */
export function studentLabel(students: Directory, nis: string): string {
  const student = students.get(nis);
  return student ? `${student.nama} (${student.kelas ?? '-'})` : nis;
}

/** Whoever has written in one of the cases, in the order in which they appear. */
export const counsellorsOf = (cases: readonly CounsellingCase[]): string[] => [
  ...new Set(
    cases.flatMap(({ bk_kronologis }) => bk_kronologis.flatMap(({ guru_bk_id }) => guru_bk_id || [])),
  ),
];

interface Named {
  id: string | null;
  nama: string | null;
}

/** Counsellors are known by their login: that of a staff member is the staff number. */
export function counsellorNames(staff: readonly Named[], accounts: readonly Named[]): (id: string) => string {
  const nameIn = (people: readonly Named[], id: string) => people.find(person => person.id === id)?.nama;
  return id => nameIn(staff, id) || nameIn(accounts, id) || id;
}

export function filterCases(
  cases: readonly CounsellingCase[],
  students: Directory,
  search: string,
  counsellor: string,
): CounsellingCase[] {
  const text = search.toLowerCase();
  return cases.filter(
    ({ siswa_id, kategori, bk_kronologis }) =>
      (studentLabel(students, siswa_id).toLowerCase().includes(text) ||
        (kategori ?? '').toLowerCase().includes(text)) &&
      (counsellor === ALL_COUNSELLORS || bk_kronologis.some(({ guru_bk_id }) => guru_bk_id === counsellor)),
  );
}

/** "individu" becomes "Individu". */
export const capitalized = (text: string | null): string =>
  (text ?? '').replace(/(^|\s)\p{L}/gu, letter => letter.toUpperCase());
