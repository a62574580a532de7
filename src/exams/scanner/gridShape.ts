import { clamp } from '../engine/layout';
import type { GridConfig, TemplateMode } from '../engine/types';

type Shape = Pick<GridConfig, 'columns' | 'rowsPerCol'>;

/** The arrangement for another number of questions; paper that people have in stock keeps its own. */
export function relaidGrid(grid: Shape, questionCount: number): Shape {
  const columns =
    questionCount <= 10 ? 1 : questionCount <= 25 ? 2 : questionCount <= 30 && grid.columns === 3 ? 3 : 4;
  const keepsThirteen =
    questionCount >= 36 && questionCount <= 50 && grid.columns === 4 && grid.rowsPerCol === 13;
  const rowsPerCol = keepsThirteen ? 13 : Math.ceil(questionCount / columns);
  return { columns, rowsPerCol };
}

/** Which questions stand in which column, and whether all of them have a place. */
export function questionMap({ columns, rowsPerCol }: Shape, questionCount: number) {
  const c = clamp(columns || 1, 1, 5);
  const r = Math.max(1, rowsPerCol || 1);
  const capacity = c * r;
  const isShort = capacity < questionCount;
  const spare = capacity > questionCount ? `, kapasitas ${capacity}` : '';
  const parts = Array.from({ length: c }, (_, at) => [at * r + 1, Math.min(questionCount, (at + 1) * r)])
    .filter(([first]) => first! <= questionCount)
    .map(([first, last], at) => `K${at + 1}: ${first}–${last}`);
  return {
    isShort,
    heading: isShort
      ? `Kapasitas ${capacity} < ${questionCount} soal!`
      : `Peta ${questionCount} soal (${c}×${r}${spare})`,
    columns: parts.join(' • '),
    /** As many rows as the questions need. */
    fittingRows: Math.ceil(questionCount / c),
  };
}

/** A wide grid fills the picture only with the phone on its side. */
export const suitsLandscape = (templateMode: TemplateMode, { columns, rowsPerCol }: Shape) =>
  templateMode === 'external_grid' && columns >= 3 && rowsPerCol <= 15;
