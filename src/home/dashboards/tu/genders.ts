/*
 * Tallies students by class in one pass, keeping a pair of counters per class in a map, and
 * returns the classes sorted by name with comparePlain.
 */
import { comparePlain } from '@/core/lib/text';
import type { ClassGenders } from '../GenderChart';

interface Student {
  kelas: string | null;
  jk: string | null;
}

const COLUMNS = { L: 'Laki-laki', 'laki-laki': 'Laki-laki', P: 'Perempuan', perempuan: 'Perempuan' } as const;

function columnOf(jk: string | null): 'Laki-laki' | 'Perempuan' | undefined {
  // Only words longer than one letter are lowercased, because the one-letter keys are capitals:
  // "PEREMPUAN" is found as "perempuan", "L" as it stands.
  const word = jk && jk.length > 1 ? jk.toLowerCase() : jk;
  return COLUMNS[word as keyof typeof COLUMNS];
}

/** Boys and girls of each class; who has neither word still makes a class. */
export function gendersByClass(students: readonly Student[]): ClassGenders[] {
  const classes = new Map<string, ClassGenders>();
  for (const { kelas, jk } of students) {
    if (!kelas) continue;
    const entry = classes.get(kelas) ?? { name: kelas, 'Laki-laki': 0, Perempuan: 0 };
    const column = columnOf(jk);
    if (column) entry[column]++;
    classes.set(kelas, entry);
  }
  return [...classes.values()].sort((a, b) => comparePlain(a.name, b.name));
}
