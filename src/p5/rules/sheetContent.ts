/*
 * Works out what a report sheet says about one student in one project, as plain data without any
 * layout. `projectSection` chooses the dimensions and values that the template calls for, gives
 * each a level from the reader or the samples, and hands the finished rows to `processNote`, whose
 * text therefore names only what the sheet lists.
 */
import type { P5Mark, P5Project } from './capaian';
import { type DimensionKey, P5_DIMENSIONS, PPRA_VALUES } from './reference';
import { sampleMark, samplePpraMark } from './samples';
import type { Template } from './templates';

export interface SheetStudent {
  nis: string;
  nama: string;
  nisn: string | null;
  kelas: string | null;
}

/** Null for the sample student, whose marks are invented. */
export type MarkReader = ((projek: string, dimensi: DimensionKey) => P5Mark | undefined) | null;

/** What a level is ticked with; a row without one heads those below it. */
interface TickRow {
  label: string;
  code?: string;
}

export interface ProjectSection {
  dimensions: (TickRow & { key: DimensionKey; elements: TickRow[] })[];
  /** Only madrasahs grade these. */
  values: (TickRow & { description: string })[];
  note: string;
  /** What teachers have written, by dimension. */
  remarks: { label: string; text: string }[];
}

/**
 * A madrasah sheet shows these even if the project has no elements in them; the other three need
 * at least one.
 */
const ALWAYS_LISTED: readonly DimensionKey[] = ['beriman', 'bergotong-royong', 'bernalar-kritis'];
const USUAL_VALUES: readonly string[] = ['taaddub', 'qudwah', 'tawassuth', 'tathawwur'];

/**
 * A single name stands alone, without "dan"; an empty list gives an empty text.
 */
const joined = (names: readonly string[]) => names.slice(0, 2).join(' dan ');

function processNote(
  template: Template,
  nama: string,
  section: Pick<ProjectSection, 'dimensions' | 'values'>,
) {
  if (template === 'kemenag') {
    // Keeps the first word of a label: "Keteladanan (Qudwah)" becomes "Keteladanan".
    const values = joined(section.values.map(({ label }) => label.split(' ')[0]!));
    return `Ananda ${nama} menunjukkan perkembangan yang sangat memuaskan dalam dimensi P5 serta mampu menginternalisasikan nilai-nilai Rahmatan Lil 'Alamin (terutama nilai ${values}) dengan santun, adil, dan moderat dalam proses pembelajaran projek madrasah.`;
  }
  // Cuts at the first comma, so the long name of the first dimension shrinks to "Beriman".
  const dimensions = joined(section.dimensions.map(({ label }) => label.split(',')[0]!));
  return `Ananda ${nama} menunjukkan keaktifan yang sangat baik dalam dimensi ${dimensions}. Ananda mampu bekerjasama efektif, menyumbang ide pemecahan masalah dengan bernalar kritis, dan menyelesaikan aksi nyata projek secara bertanggung jawab.`;
}

/** What a sheet says about one student in one project. What nobody has marked counts as expected. */
export function projectSection(
  project: P5Project,
  template: Template,
  nama: string,
  markOf: MarkReader,
): ProjectSection {
  const isMadrasah = template === 'kemenag';
  const read = (key: DimensionKey) => (markOf ? markOf(project.id, key) : sampleMark(key));
  const listed = P5_DIMENSIONS.filter(
    ({ key }) => !isMadrasah || ALWAYS_LISTED.includes(key) || project.target_elemen[key]?.length,
  );
  const dimensions = listed.map(({ key, sheetLabel }) => {
    const mark = read(key);
    // `||` rather than `??`, as a mark with only a note has an empty level, which must count as
    // "BSH" too.
    const code = mark?.capaian || 'BSH';
    const elements = (project.target_elemen[key] ?? []).map(label => ({
      label,
      code: mark?.capaian_detail[label] ?? code,
    }));
    return { key, label: sheetLabel, code: elements.length > 0 ? undefined : code, elements };
  });
  const graded = project.target_ppra.length > 0 ? project.target_ppra : USUAL_VALUES;
  const values = isMadrasah
    ? PPRA_VALUES.filter(({ key }) => graded.includes(key)).map(({ key, label, description }) => ({
        label,
        description,
        code: markOf ? 'BSH' : samplePpraMark(key),
      }))
    : [];
  // Goes through all six dimensions, not just the listed ones, so a note on a dimension that a
  // madrasah sheet leaves out is still printed.
  const remarks = P5_DIMENSIONS.flatMap(({ key, shortLabel }) => {
    const text = read(key)?.catatan.trim();
    return text ? [{ label: shortLabel, text }] : [];
  });
  return { dimensions, values, remarks, note: processNote(template, nama, { dimensions, values }) };
}
