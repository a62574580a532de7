import type { Accent } from '@/ui/useAccent';
import { PAGES } from './pageTable';

/** The pages that stand in the office's frame. */
export const OFFICE_PATHS: readonly string[] = Object.entries(PAGES).flatMap(([path, { frame }]) =>
  frame === 'office' ? path : [],
);

const OWN_SECTIONS = ['absensi', 'bk', 'inventaris', 'bank-soal', 'tatib', 'piket', 'ibadah', 'keuangan'];

const liesUnder = (path: string, prefix: string) => path === prefix || path.startsWith(`${prefix}/`);

/** The module a path belongs to: moving inside one section needs no curtain. */
export function getModuleSection(path: string): string {
  if (!path) return '';
  const clean =
    path
      .toLowerCase()
      .replace(/[?#].*$/s, '')
      .replace(/\/+$/, '') || '/';
  if (clean === '/') return 'launcher';
  if (liesUnder(clean, '/eraport') || liesUnder(clean, '/p5')) return 'rapor';
  if (OFFICE_PATHS.some(prefix => liesUnder(clean, prefix))) return 'office';
  return OWN_SECTIONS.find(name => liesUnder(clean, `/${name}`)) ?? clean;
}

export function isSameModuleSection(previousPath: string, path: string): boolean {
  if (!previousPath || !path || previousPath === path) return false;
  const section = getModuleSection(path);
  return section !== 'launcher' && section === getModuleSection(previousPath);
}

const ACCENTS: [prefix: string, accent: Accent][] = [
  ['/absensi', 'emerald'],
  ['/ibadah', 'fuchsia'],
  ['/tatib', 'rose'],
  ['/piket', 'sky'],
  ['/keuangan', 'teal'],
  ['/bk', 'cyan'],
  ['/eraport', 'orange'],
  ['/p5', 'orange'],
  ['/command-center', 'slate'],
];

/** The colour family of a module: its accent, and that of the curtain in front of it. */
export function getAccent(path: string): Accent {
  const lower = path.toLowerCase();
  if (getModuleSection(lower) === 'office') return 'blue';
  return ACCENTS.find(([prefix]) => lower.startsWith(prefix))?.[1] ?? 'indigo';
}

/** Returning to the launcher shows the colour of the module that was left. */
export function getTransitionGradient(path: string, fromPath?: string | null): Accent {
  return getAccent(path === '/' ? (fromPath ?? path) : path);
}
