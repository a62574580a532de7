import { gradeOfClass } from '@/core/lib/classNames';
import { faseOfTingkat } from '@/reportcards/shared/jenjangRaporUtils';
import { type DimensionKey, P5_DIMENSIONS, type P5Code } from './reference';

/** Which projects and marks are meant. */
export interface P5Period {
  id_sekolah: string;
  tahun_ajaran: string;
  semester: string;
}

export interface P5Project {
  id: string;
  nama_projek: string;
  tema: string;
  deskripsi: string;
  kelas_target: string[];
  /** What is assessed in each dimension; one without a key is assessed as a whole. */
  target_elemen: Partial<Record<DimensionKey, string[]>>;
  target_ppra: string[];
}

/** A student's achievement in one dimension of a project. */
export interface P5Mark {
  /** Empty as long as there is only a note. */
  capaian: string;
  /** By the text of the element. */
  capaian_detail: Readonly<Record<string, string>>;
  catatan: string;
}

/** What a tap or a note changes. The rest of the cell stays as it is, whoever has written it. */
export interface MarkChange {
  capaian: string | null;
  /** Only the elements that were marked. */
  capaian_detail: Readonly<Record<string, string>>;
  catatan: string | null;
}

export interface P5Assessment extends MarkChange, P5Period {
  nis: string;
  projek_id: string;
  dimensi: string;
  updated_by: string;
  updated_at: string;
}

export const NO_MARK: P5Mark = { capaian: '', capaian_detail: {}, catatan: '' };

/** The marks of one project. */
export type MarksMap = Readonly<Record<string, P5Mark>>;

export const markKey = (nis: string, dimensi: string) => `${nis}_${dimensi}`;

/** Marks an element, else the dimension as a whole, which also follows the element that was marked last. */
export const markCell = (code: P5Code, element?: string): MarkChange => ({
  capaian: code,
  capaian_detail: element === undefined ? {} : { [element]: code },
  catatan: null,
});

export const writeNote = (catatan: string): MarkChange => ({ capaian: null, capaian_detail: {}, catatan });

/** One change after another, as one. */
export const joinChanges = (first: MarkChange, next: MarkChange): MarkChange => ({
  capaian: next.capaian ?? first.capaian,
  capaian_detail: { ...first.capaian_detail, ...next.capaian_detail },
  catatan: next.catatan ?? first.catatan,
});

/** Older than every mark: the quick fill never takes the place of one, however old the grid is that it was made on. */
export const OLDEST = new Date(0).toISOString();

/** A mark as it will stand once the database has taken the change. A note needs a mark to stand beside. */
export function changedMark(mark: P5Mark, change: MarkChange & { updated_at?: string }): P5Mark {
  if (change.updated_at === OLDEST && mark.capaian) return mark;
  const { capaian, capaian_detail, catatan } = joinChanges(mark, change);
  return { capaian: capaian || 'BSH', capaian_detail, catatan: catatan ?? '' };
}

export interface CellMark {
  nis: string;
  dimensi: DimensionKey;
  change: MarkChange;
}

/** "BSH" for everything that nobody has marked yet; notes stay. */
export function fillEmpty(
  marks: MarksMap,
  students: readonly { nis: string }[],
  { target_elemen }: Pick<P5Project, 'target_elemen'>,
): CellMark[] {
  return students.flatMap(({ nis }) =>
    P5_DIMENSIONS.flatMap(({ key }) => {
      if (marks[markKey(nis, key)]?.capaian) return [];
      const capaian_detail = Object.fromEntries((target_elemen[key] ?? []).map(element => [element, 'BSH']));
      return [{ nis, dimensi: key, change: { capaian: 'BSH', capaian_detail, catatan: null } }];
    }),
  );
}

export const projectsOf = (projects: readonly P5Project[], kelas: string) =>
  projects.filter(({ kelas_target }) => kelas_target.includes(kelas));

/**
 * What a student's sheet is about: the class's projects, or, for one who came to it later, those that he was marked in
 * before. Marks alone don't tell: they are kept when a class is taken off a project.
 */
export function projectsOfStudent(
  projects: readonly P5Project[],
  kelas: string,
  cameLater: boolean,
  isMarked: (project: P5Project) => boolean,
): readonly P5Project[] {
  const own = projectsOf(projects, kelas);
  if (!cameLater) return own;
  const marked = projects.filter(isMarked);
  return marked.every(project => own.includes(project)) ? own : marked;
}

/** The curriculum phase of a class, as the report sheets print it. */
export function getP5Fase(kelas: string | null | undefined): string {
  const fase = faseOfTingkat(gradeOfClass(kelas) ?? 10);
  return fase === 'Fondasi' ? 'Fondasi (PAUD)' : fase;
}
