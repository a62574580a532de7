import { gradeOfClass } from '@/core/lib/classNames';
import { faseOfTingkat } from '@/grades/shared/jenjangRaporUtils';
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

export interface P5Assessment extends P5Mark, P5Period {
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

/** The dimension as a whole follows the element that was marked last. */
export const markElement = (mark: P5Mark, element: string, code: P5Code): P5Mark => ({
  ...mark,
  capaian: code,
  capaian_detail: { ...mark.capaian_detail, [element]: code },
});

/** A note needs a mark to stand beside. */
export const writeNote = (mark: P5Mark, catatan: string): P5Mark => ({
  ...mark,
  capaian: mark.capaian || 'BSH',
  catatan,
});

export interface CellMark {
  nis: string;
  dimensi: DimensionKey;
  mark: P5Mark;
}

/** "BSH" for everything that nobody has marked yet; notes stay. */
export function fillEmpty(
  marks: MarksMap,
  students: readonly { nis: string }[],
  { target_elemen }: Pick<P5Project, 'target_elemen'>,
): CellMark[] {
  return students.flatMap(({ nis }) =>
    P5_DIMENSIONS.flatMap(({ key }) => {
      const mark = marks[markKey(nis, key)] ?? NO_MARK;
      if (mark.capaian) return [];
      const capaian_detail = Object.fromEntries((target_elemen[key] ?? []).map(element => [element, 'BSH']));
      return [{ nis, dimensi: key, mark: { ...mark, capaian: 'BSH', capaian_detail } }];
    }),
  );
}

export const projectsOf = (projects: readonly P5Project[], kelas: string) =>
  projects.filter(({ kelas_target }) => kelas_target.includes(kelas));

/** The curriculum phase of a class, as the report sheets print it. */
export function getP5Fase(kelas: string | null | undefined): string {
  const fase = faseOfTingkat(gradeOfClass(kelas) ?? 10);
  return fase === 'Fondasi' ? 'Fondasi (PAUD)' : fase;
}
