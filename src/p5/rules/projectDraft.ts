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

/** A list as it is now, with what one form has added to it and taken from it. */
export const joinLists = (now: readonly string[], before: readonly string[], after: readonly string[]) => [
  ...now.filter(name => after.includes(name) || !before.includes(name)),
  ...after.filter(name => !before.includes(name) && !now.includes(name)),
];

export function joinElements(now: Elements, before: Elements, after: Elements): Elements {
  const keys = Object.keys({ ...now, ...after }) as DimensionKey[];
  const joined = keys.map(
    key => [key, joinLists(now[key] ?? [], before[key] ?? [], after[key] ?? [])] as const,
  );
  return Object.fromEntries(joined.filter(([, elements]) => elements.length > 0));
}

/** What keeps a project from being saved, or null. */
export function projectFault({ nama_projek, tema, kelas_target }: ProjectDraft): string | null {
  if (!nama_projek.trim()) return 'Nama projek wajib diisi!';
  if (!tema) return 'Tema wajib dipilih!';
  return kelas_target.length === 0 ? 'Pilih minimal 1 kelas target!' : null;
}
