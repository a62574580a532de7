import type { Accent } from '@/ui/useAccent';
import { PAGES, pageAt } from './pageTable';

/** The pages that stand in the office's frame. */
export const OFFICE_PATHS: readonly string[] = Object.entries(PAGES).flatMap(([path, { frame }]) =>
  frame === 'office' ? path : [],
);

const plainPath = (path: string) =>
  path
    .toLowerCase()
    .replace(/[?#].*$/s, '')
    .replace(/\/+$/, '') || '/';

/** "bk" of `/bk/sesi`. */
const firstWord = (path: string) => path.split('/')[1] ?? '';

/** The page itself, or the one that a deeper path lies under. */
const pageOf = (path: string) => pageAt(path) ?? pageAt(`/${firstWord(path)}`);

/** The module a path belongs to: moving inside one section needs no curtain. */
export function getModuleSection(path: string): string {
  if (!path) return '';
  const clean = plainPath(path);
  const page = pageOf(clean);
  return page ? (page.section ?? firstWord(clean)) : clean;
}

export function isSameModuleSection(previousPath: string, path: string): boolean {
  if (!previousPath || !path || previousPath === path) return false;
  const section = getModuleSection(path);
  return section !== 'launcher' && section === getModuleSection(previousPath);
}

/** The colour family of a module: its accent, and that of the curtain in front of it. */
export const getAccent = (path: string): Accent => pageOf(plainPath(path))?.accent ?? 'indigo';

/** Returning to the launcher shows the colour of the module that was left. */
export function getTransitionGradient(path: string, fromPath?: string | null): Accent {
  return getAccent(path === '/' ? (fromPath ?? path) : path);
}
