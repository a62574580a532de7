import { OFFICE_PATHS } from '../app/moduleSections';

const MODULE_ROOT_PATHS: Record<string, string> = {
  '/e-office': 'E-Office & RORUZO',
  '/absensi': 'Absensi',
  '/tatib': 'Buku Tata Tertib',
  '/piket': 'Meja Piket',
  '/ibadah': 'Bina Ibadah',
  '/keuangan': 'Portal Keuangan',
  '/eraport': 'E-Raport',
  '/command-center': 'Command Center',
};

/** Office pages that are reached from several places and so go back in the history. */
const HISTORY_PAGES = ['/snbp', '/penugasan', '/tugas'];

export type BackStep =
  | { kind: 'ask-exit' }
  | { kind: 'ask-leave'; root: string; name: string }
  | { kind: 'replace'; path: string }
  | { kind: 'history' };

/** Where the phone's back button leads when nothing lies open above the page. */
export function backStep(path: string, canGoBack: boolean): BackStep {
  if (path === '/' || path === '/login') return { kind: 'ask-exit' };
  const name = MODULE_ROOT_PATHS[path];
  if (name) return { kind: 'ask-leave', root: path, name };
  const isOfficePage = OFFICE_PATHS.includes(path) && !HISTORY_PAGES.includes(path);
  if (isOfficePage || path.startsWith('/validasi/')) return { kind: 'replace', path: '/e-office' };
  const root = `/${path.split('/')[1]}`;
  if (MODULE_ROOT_PATHS[root]) return { kind: 'replace', path: root };
  return canGoBack ? { kind: 'history' } : { kind: 'replace', path: '/' };
}
