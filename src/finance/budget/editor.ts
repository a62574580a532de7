import { randomUuid } from '@/core/lib/uuid';
import type { BudgetLine } from './realisation';

/** A line as the editor holds it. */
export interface EditorLine extends Omit<BudgetLine, 'id_sekolah' | 'tahun_ajaran'> {
  /** As it was stored when the editor opened; a new one wasn't. */
  before?: BudgetLine;
  isTouched: boolean;
}

export function editorLine(before: BudgetLine): EditorLine {
  const { id_sekolah: _, tahun_ajaran: __, ...line } = before;
  return { ...line, before, isTouched: false };
}

export const newLine = (dompet: readonly string[], unitKerja: readonly string[]): EditorLine => ({
  id: randomUuid(),
  sumber_dana: dompet[0] ?? '',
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
    lines.some(({ id, before, anggaran }) => (!before || amounts.has(id)) && amounts.get(id) !== anggaran)
  );
}
