/**
 * Keeps a set of four colour strings for each kind of sheet, and the order of sets for sheets by
 * category. Other code names a set by its key, which the compiler checks against the table.
 */
interface Palette {
  banner: string;
  header: string;
  point: string;
  pointText: string;
}

/**
 * Four strings in a row: a swapped pair compiles, so mind the order.
 */
const palette = (banner: string, header: string, point: string, pointText: string): Palette => ({
  banner,
  header,
  point,
  pointText,
});

/** The colours that tell a sheet's kind, alpha first. */
export const PALETTES = {
  violation: palette('FF9F1239', 'FFBE123C', 'FFFFF1F2', 'FFE11D48'),
  award: palette('FF065F46', 'FF047857', 'FFECFDF5', 'FF059669'),
  restitution: palette('FF3730A3', 'FF4338CA', 'FFEEF2FF', 'FF4F46E5'),
  light: palette('FFB45309', 'FFD97706', 'FFFFFBEB', 'FFB45309'),
  medium: palette('FFC2410C', 'FFEA580C', 'FFFFF7ED', 'FFC2410C'),
  heavy: palette('FF991B1B', 'FFDC2626', 'FFFEF2F2', 'FF991B1B'),
  slate: palette('FF475569', 'FF64748B', 'FFF1F5F9', 'FF334155'),
  teal: palette('FF0F766E', 'FF0D9488', 'FFF0FDFA', 'FF0F766E'),
};

/**
 * Derived from the table, so a palette added there is a valid name here at once.
 */
export type PaletteName = keyof typeof PALETTES;

/** For sheets by category, one after the other. */
export const CATEGORY_PALETTES: PaletteName[] = ['light', 'medium', 'heavy', 'slate', 'teal'];
