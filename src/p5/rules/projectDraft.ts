import type { P5Project } from './capaian';
import type { DimensionKey } from './reference';

/** What the form edits; the values of the madrasah sheet stay as they are. */
export type ProjectDraft = Omit<P5Project, 'id' | 'target_ppra'>;

export const EMPTY_PROJECT: ProjectDraft = {
  nama_projek: '',
  tema: '',
  deskripsi: '',
  kelas_target: [],
  target_elemen: {},
};

type Elements = P5Project['target_elemen'];

/** Each text once in its dimension. */
export function addElement(elements: Elements, dimensi: DimensionKey, typed: string): Elements {
  const text = typed.trim();
  const known = elements[dimensi] ?? [];
  return !text || known.includes(text) ? elements : { ...elements, [dimensi]: [...known, text] };
}

/** A dimension that has lost its last element is assessed as a whole again. */
export function removeElement(elements: Elements, dimensi: DimensionKey, text: string): Elements {
  const { [dimensi]: known = [], ...others } = elements;
  const left = known.filter(element => element !== text);
  return left.length > 0 ? { ...elements, [dimensi]: left } : (others as Elements);
}

/** What keeps a project from being saved, or null. */
export function projectFault({ nama_projek, tema, kelas_target }: ProjectDraft): string | null {
  if (!nama_projek.trim()) return 'Nama projek wajib diisi!';
  if (!tema) return 'Tema wajib dipilih!';
  return kelas_target.length === 0 ? 'Pilih minimal 1 kelas target!' : null;
}
