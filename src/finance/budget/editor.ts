import { newId } from '../newId';
import type { BudgetLine } from './realisation';

/** A line as the editor holds it; one that was never saved has a key of its own and no id. */
export interface EditorLine extends Omit<BudgetLine, 'id' | 'id_sekolah' | 'tahun_ajaran'> {
  key: string;
  id?: string;
  /** As it was stored when the editor opened. */
  before?: BudgetLine;
  isTouched: boolean;
}

export function editorLine(before: BudgetLine): EditorLine {
  const { id_sekolah: _, tahun_ajaran: __, ...line } = before;
  return { ...line, before, key: line.id, isTouched: false };
}

export const newLine = (dompet: readonly string[], unitKerja: readonly string[]): EditorLine => ({
  key: `NEW_${newId()}`,
  sumber_dana: dompet[0] ?? 'Yayasan / Komite',
  unit_kerja: unitKerja[0] ?? 'Umum',
  kode_rekening: '',
  kategori_utama: '',
  sub_kategori: '-',
  anggaran: 0,
  isTouched: true,
});

export const isFaulty = ({ kategori_utama, anggaran }: EditorLine): boolean =>
  !kategori_utama.trim() || anggaran <= 0;

/**
 * Whether somebody has to say why: a line is new or an amount differs from what is stored now, and the year has a budget
 * already.
 */
export function needsReason(lines: readonly EditorLine[], stored: readonly BudgetLine[]): boolean {
  const amounts = new Map(stored.map(({ id, anggaran }) => [id, anggaran]));
  return (
    stored.length > 0 &&
    lines.some(({ id, anggaran }) => !id || (amounts.has(id) && amounts.get(id) !== anggaran))
  );
}

const contentOf = (line: Omit<EditorLine, 'key' | 'before' | 'isTouched'>): string =>
  JSON.stringify([
    line.sumber_dana,
    line.unit_kerja || 'Umum',
    line.kode_rekening || '',
    line.kategori_utama,
    line.sub_kategori || '-',
    line.anggaran,
  ]);

/**
 * After a save whose answer was lost: new lines that were stored all the same take over their ids. Stored a second time
 * they would lock the budget, which knows each line once.
 */
export function withStoredIds(lines: readonly EditorLine[], stored: readonly BudgetLine[]): EditorLine[] {
  const known = new Set(lines.map(({ id }) => id));
  const others = stored.filter(({ id }) => !known.has(id));
  return lines.map(line => {
    const at = line.id ? -1 : others.findIndex(other => contentOf(other) === contentOf(line));
    return at < 0 ? line : { ...line, id: others.splice(at, 1)[0]!.id };
  });
}
