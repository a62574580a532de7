/*
 * Decides where a back press leads from the path and the page table alone, without navigating. The
 * rules run from the most specific to the general, and the first match wins.
 */
import { OFFICE_PATHS } from '../app/moduleSections';
import { pageAt } from '../app/pageTable';

export type BackStep =
  | { kind: 'ask-exit' }
  | { kind: 'ask-leave'; root: string; name: string }
  | { kind: 'replace'; path: string }
  | { kind: 'history' };

/** Where the phone's back button leads when nothing lies open above the page. */
export function backStep(path: string, canGoBack: boolean): BackStep {
  if (path === '/' || path === '/login') return { kind: 'ask-exit' };
  const page = pageAt(path);
  // Must precede the root rule below: for `/keuangan` the root is the path itself, and the page
  // would be replaced by itself instead of asking.
  if (page?.leave) return { kind: 'ask-leave', root: path, name: page.leave };
  const isOfficePage = OFFICE_PATHS.includes(path) && page?.back !== 'history';
  if (isOfficePage || path.startsWith('/validasi/')) return { kind: 'replace', path: '/e-office' };
  // The first segment: `/absensi/pengaturan` splits into an empty text, `absensi` and
  // `pengaturan`, giving `/absensi`.
  const root = `/${path.split('/')[1]}`;
  if (pageAt(root)?.leave) return { kind: 'replace', path: root };
  return canGoBack ? { kind: 'history' } : { kind: 'replace', path: '/' };
}
