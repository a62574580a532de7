/*
 * Works out, without any requests, what the sign-offs of one item amount to: which are shown, how
 * they are counted and which marks they give. For the grade book, gradeRows makes the rows first,
 * and otherMarks then compares them with the stored marks to find those that need the teacher's
 * consent.
 */
import type { AcademicPeriod } from '@/core/lib/period';
import { plain } from '@/core/lib/text';
import { type GradeEntry, gradeStamp } from '@/grades/shared/gradeRows';
import type { HomeworkTask } from '../shared/homework';
import type { HomeworkSignOff } from './queries';

export type Verdict = 'lengkap' | 'revisi' | 'tidak_mengerjakan';

/**
 * Kept out of Verdict, so a book can't be set back to unchecked through a finding, and the scores
 * need no value for it.
 */
export const UNCHECKED = 'belum_diperiksa';

export type SignOffFilter = 'semua' | 'diparaf' | 'lengkap' | 'belum';

/**
 * Being a Record, it won't compile until a new filter has its test here. "belum" asks about the
 * teacher's check, not the parent's signature.
 */
const ADMITS: Record<SignOffFilter, (signOff: HomeworkSignOff) => boolean> = {
  semua: () => true,
  diparaf: ({ is_confirmed }) => is_confirmed,
  lengkap: ({ status_guru }) => status_guru === 'lengkap',
  belum: ({ status_guru }) => status_guru === UNCHECKED,
};

export function shownSignOffs(
  signOffs: readonly HomeworkSignOff[],
  cari: string,
  filter: SignOffFilter,
): HomeworkSignOff[] {
  // An empty text is part of every string, so it also admits pupils without a record; any other
  // text leaves them out.
  const text = cari.toLowerCase();
  return signOffs.filter(
    signOff =>
      ADMITS[filter](signOff) &&
      [signOff.siswa?.nama, signOff.siswa?.nis].some(part => (part ?? '').toLowerCase().includes(text)),
  );
}

export const tallySignOffs = (signOffs: readonly HomeworkSignOff[]) => ({
  total: signOffs.length,
  signed: signOffs.filter(({ is_confirmed }) => is_confirmed).length,
  unsigned: signOffs.filter(({ is_confirmed }) => !is_confirmed).length,
  complete: signOffs.filter(({ status_guru }) => status_guru === 'lengkap').length,
  toRevise: signOffs.filter(({ status_guru }) => status_guru === 'revisi').length,
});

/** What each verdict is worth in the grade book. */
export type VerdictScores = Record<Verdict, number>;

export const DEFAULT_SCORES: VerdictScores = { lengkap: 90, revisi: 75, tidak_mengerjakan: 0 };

const NAME_LENGTH = 60;

export const proposedName = ({ judul }: Pick<HomeworkTask, 'judul'>): string =>
  `Tugas: ${judul ?? ''}`.slice(0, NAME_LENGTH);

/** The evaluation that this homework's marks went to before. */
export const sentName = (signOffs: readonly HomeworkSignOff[]): string | null =>
  signOffs.find(({ jenis_nilai }) => jenis_nilai)?.jenis_nilai ?? null;

/** The marks that these would replace, and that didn't come from this homework. */
export function otherMarks(
  rows: readonly GradeEntry[],
  stored: Readonly<Record<string, number>>,
  signOffs: readonly HomeworkSignOff[],
) {
  const own = new Map(signOffs.map(signOff => [signOff.siswa_nis, signOff]));
  return rows.flatMap(({ nis, nama, jenis, skor }) => {
    const mark = stored[nis ?? ''];
    const sent = own.get(nis ?? '');
    // Both name and score must be as last sent. With 75 sent and 80 stored, somebody has changed
    // the mark since, and it counts as another's.
    const isOwn = plain(sent?.jenis_nilai) === plain(jenis) && sent?.skor_nilai === mark;
    // A pupil without a mark loses nothing, nor does one whose mark stays the same. A stored 0 is
    // a mark like any other.
    return mark === undefined || mark === skor || isOwn ? [] : [{ nama, mark, skor }];
  });
}

interface GradeTarget {
  task: HomeworkTask;
  jenis: string;
  scores: VerdictScores;
  /** Who gets the marks' signature when the item names nobody. */
  teacher: string;
  period: AcademicPeriod;
}

/** The marks of all pupils whose books were looked at. */
export function gradeRows(
  signOffs: readonly HomeworkSignOff[],
  { task, jenis, scores, teacher, period }: GradeTarget,
): GradeEntry[] {
  // Unchecked books are left out, so they don't become zeros in the grade book.
  return signOffs
    .filter(({ status_guru }) => status_guru !== UNCHECKED)
    .map(({ siswa, siswa_nis, status_guru }) => ({
      ...gradeStamp({ id_sekolah: task.id_sekolah, nama: task.guru_nama || teacher }),
      ...period,
      nis: siswa?.nis || siswa_nis,
      nama: siswa?.nama || 'Siswa',
      kelas: siswa?.kelas || task.kelas_id,
      mapel: task.mapel,
      jenis,
      skor: scores[status_guru as Verdict] ?? scores.tidak_mengerjakan,
    }));
}
