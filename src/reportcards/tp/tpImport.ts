import { gradeOfClass } from '@/core/lib/classNames';
import { type Fase, faseOfTingkat, type TpMode } from '../shared/jenjangRaporUtils';
import type { TpEntry } from './tpBank';
import { type TpPlace, type TpScopes, tpKey } from './tpScope';

export interface TpImportRow extends TpEntry {
  /** The cell that names a class or phase; without one the row is for what is open. */
  scope?: string;
  mapel: string;
}

const HEADS = ['kelas', 'fase', 'tingkat', 'mapel', 'mata pelajaran'];
const PHASE = /^(?:fase\s*)?([a-f]|fondasi)$/i;
const LEVEL = '(?:kelas|kls|k)?\\s*(?:\\d{1,2}|[ivx]+)';
/** "Fase B", "Kelas 4", "K4", "7A", "X-2": no subject has such a name. */
const SCOPE_ALONE = new RegExp(`${PHASE.source}|^${LEVEL}(?:[\\s./_-]*(?:[a-z]|\\d{1,2}))?$`, 'i');
const LEVEL_ALONE = new RegExp(`^${LEVEL}$`, 'i');

/** The phase or grade that a cell names; null when it names none that the school's objectives are sorted by. */
export function parseTpScopeToken(cell: string, mode: TpMode): Fase | number | null {
  const text = cell.trim();
  const phase = PHASE.exec(text)?.[1];
  if (mode === 'fase' && phase) return phase.length > 1 ? 'Fondasi' : (phase.toUpperCase() as Fase);
  const grade = gradeOfClass(text.replace(/^k(?=\s*[\divx])/i, ''));
  if (grade === null) return null;
  if (mode === 'fase') return faseOfTingkat(grade);
  return LEVEL_ALONE.test(text) ? grade : null;
}

/** A line of three or four cells; null for heads and for what says too little. */
function readCells(cells: readonly string[], mode: TpMode): TpImportRow | null {
  const [first = '', second = '', third = '', fourth = ''] = cells.map(cell => cell.trim());
  if (!first || !second || HEADS.includes(first.toLowerCase())) return null;
  const namesScope = SCOPE_ALONE.test(first) || (fourth !== '' && parseTpScopeToken(first, mode) !== null);
  if (!namesScope) return { mapel: first, tp1: second, tp2: third || second };
  return third ? { scope: first, mapel: second, tp1: third, tp2: fourth || third } : null;
}

const isRow = (row: TpImportRow | null): row is TpImportRow => row !== null;

export function readPastedTp(text: string, mode: TpMode): TpImportRow[] {
  return text
    .split(/\r?\n/)
    .filter(line => line.trim())
    .map(line => {
      const mark = ['\t', '|', ';'].find(sign => line.includes(sign)) ?? '\t';
      return readCells(line.trimStart().split(mark), mode);
    })
    .filter(isRow);
}

export const readTpSheet = (rows: readonly (readonly unknown[])[], mode: TpMode): TpImportRow[] =>
  rows.map(row => readCells(row.slice(0, 4).map(String), mode)).filter(isRow);

/** The entries of the rows that the user may write, by their key in the school's objectives. */
export function tpEntries(rows: readonly TpImportRow[], place: TpPlace, access: TpScopes | null) {
  const entries: Record<string, TpEntry> = {};
  let count = 0;
  for (const { scope, mapel, tp1, tp2 } of rows) {
    const target = { ...place };
    if (scope) {
      const named = parseTpScopeToken(scope, place.mode);
      if (named === null) continue;
      if (typeof named === 'number') target.tingkat = named;
      else target.fase = named;
      const isAllowed =
        !access ||
        (place.mode === 'tingkat'
          ? access.tingkats.includes(target.tingkat)
          : access.fases.includes(target.fase));
      if (!isAllowed) continue;
    }
    entries[tpKey(target, mapel)] = { tp1, tp2 };
    count++;
  }
  return { entries, count };
}
