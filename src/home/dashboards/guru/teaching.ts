import { joinedNames, parseAssignmentList, type TeachingAssignment } from '@/core/lib/assignments';
import { plain } from '@/core/lib/text';

interface Sources {
  account: TeachingAssignment;
  /** The teacher's periods in the timetable. */
  timetable: readonly TeachingAssignment[];
  homeroom: string | null;
}

/** What a teacher teaches, and to whom. Account and timetable are kept by different people; neither is complete. */
export function teachingOf({ account, timetable, homeroom }: Sources): {
  classes: string[];
  subjects: string[];
} {
  const subjects = joinedNames([
    ...parseAssignmentList(account.mapel, 'mapel'),
    ...timetable.map(({ mapel }) => mapel),
  ]);
  return {
    classes: joinedNames([
      ...parseAssignmentList(account.kelas),
      ...timetable.map(({ kelas }) => kelas),
      ...parseAssignmentList(homeroom),
    ]),
    subjects: subjects.length > 0 ? subjects : ['Umum'],
  };
}

export const coversAllSubjects = (subjects: readonly string[]): boolean =>
  subjects.some(subject => subject.toLowerCase() === 'semua');

export function salutation(gender: string | null | undefined): 'Bpk' | 'Ibu' | 'Bpk/Ibu' {
  const word = plain(gender);
  if (word === 'l' || word === 'pria' || word.includes('laki')) return 'Bpk';
  if (word === 'p' || word === 'wanita' || word.includes('perempuan')) return 'Ibu';
  return 'Bpk/Ibu';
}

export const ABSENCES = ['Alpha', 'Sakit', 'Izin'] as const;
type Absence = (typeof ABSENCES)[number];

export interface AbsenceCount {
  nis: string;
  kelas: string;
  nama: string;
  status: string;
  count: number;
}

export interface ClassAbsenceSummary {
  kelas: string;
  /** For each kind of absence the student with the most of it. */
  most: Partial<Record<Absence, { nama: string; count: number }>>;
  /** Of the whole class. */
  alpha: number;
}

export function worstAbsences(rows: readonly AbsenceCount[]): ClassAbsenceSummary[] {
  const totals = new Map<string, number>();
  const classes = new Map<string, ClassAbsenceSummary>();
  for (const { nis, kelas, nama, status, count } of rows) {
    const kind = ABSENCES.find(word => word === status);
    // A missing class or name was once stored as the word.
    if (!kind || [kelas, nama].some(name => !name || name === 'null')) continue;
    const key = [kelas, status, nis].join('\n');
    const total = (totals.get(key) ?? 0) + count;
    totals.set(key, total);
    const entry = classes.get(kelas) ?? { kelas, most: {}, alpha: 0 };
    if (total > (entry.most[kind]?.count ?? 0)) entry.most[kind] = { nama, count: total };
    if (kind === 'Alpha') entry.alpha += count;
    classes.set(kelas, entry);
  }
  return [...classes.values()];
}
