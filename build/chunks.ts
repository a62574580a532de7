import { parse } from 'node:path';
import { source, within } from './source.ts';

/** Readers and writers of documents: large, and never used by many who open the application every day. */
export const documents = {
  name: 'document',
  test: /node_modules[\\/](@cj-tech-master|@e965|canvg|docxtemplater|dompurify|html2canvas(-pro)?|jspdf|pdfjs-dist|pizzip)[\\/]/,
  entriesAware: true,
};

/** Large, and of use with a connection only, or to few: nobody fetches them before he needs them. */
const LATE = [
  documents.name,
  ...['core/documents/PdfPages.tsx', 'core/documents/pdf.worker.ts', 'core/spreadsheet/excel.worker.ts'].map(
    name => parse(source(name)).name,
  ),
];
export const isLate = (file: string) => LATE.some(name => file.startsWith(`assets/${name}`));

const ATTENDANCE = source('lessons/presensi/Presensi.tsx');

/**
 * Every page of the office needs all of its frame, and would otherwise ask for sixty files of a few lines. Dialogs and
 * menus come behind the first page.
 */
export const FRAMES = {
  login: [source('core/session/Login.tsx')],
  home: [source('home/launcher/Launcher.tsx')],
  office: [source('home/office/MainLayout.tsx')],
  visit: ['reportcards/validasi/ValidasiDokumen.tsx', 'duty-desk/gate/PublicGatePass.tsx'].map(source),
  dialogs: [
    'Companions.tsx',
    'core/app/DialogHost.tsx',
    'home/office/NotificationCenter.tsx',
    'home/office/ProfileEntries.tsx',
    'ui/BarMenu.tsx',
    'ui/BellPopup.tsx',
    'ui/PanelSheet.tsx',
  ].map(source),
};

interface Graph {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null;
}

/** What these modules need before they can run. */
function partsOf(modules: string[], graph: Graph): Set<string> {
  const parts = new Set(modules);
  for (const part of parts) for (const id of graph.getModuleInfo(part)?.importedIds ?? []) parts.add(id);
  return parts;
}

/** These modules and their parts in one file. */
const partsIn = (name: string, priority: number, ...modules: string[]) => {
  let parts: Set<string> | undefined;
  return {
    name: (id: string, graph: Graph) => {
      parts ??= partsOf(modules, graph);
      return parts.has(id) ? name : undefined;
    },
    debugName: name,
    test: /src[\\/]/,
    priority,
  };
};

/** What several of these need, in a file of its own: none of them brings another one along. */
const sharedBy = (name: string, priority: number, screens: string[][]) => {
  let parts: Set<string>[] | undefined;
  return {
    name: (id: string, graph: Graph) => {
      parts ??= screens.map(modules => partsOf(modules, graph));
      return parts.filter(each => each.has(id)).length > 1 ? name : undefined;
    },
    debugName: name,
    test: /src[\\/]|react-query/,
    priority,
  };
};

/** What the first page can't do without. */
const INITIAL: ['$initial'] = ['$initial'];

/**
 * How the application is cut into files. A module goes into the matching group with the highest priority, so the order of
 * the numbers is what counts: from what every page needs to what one page needs. What must hold:
 *
 * - Groups that every page loads take `INITIAL` modules alone, or a library of one screen would come along with all.
 * - A `partsIn` group holds all that its screens import and no earlier group took. Shared parts go to the first of them.
 * - What `FRAMES` names is kept on the device from the first visit on.
 *
 * After a change, look at the sizes that `npm run build` prints, and open a page without a connection.
 */
export const FILES = [
  // Every page loads it: in a chunk with a library, that one would come along.
  { name: 'loader', test: 'vite/preload-helper', priority: 9 },
  { ...documents, priority: 8 },
  // A new version of the application leaves the libraries on the device as they are.
  { name: 'libraries', test: /node_modules/, tags: INITIAL, priority: 7 },
  // All screens import it. Apart from the list of screens, which changes with each of them.
  { name: 'core', test: within('core', 'ui'), tags: INITIAL, priority: 6 },
  // Each would be a file of its own, smaller than the question for it.
  { name: 'icons', test: /lucide-react/, minShareCount: 3, priority: 6 },
  sharedBy('shared', 5, [
    ...Object.values(FRAMES),
    [ATTENDANCE],
    // The office's menu has the same icons.
    [source('home/launcher/modules.ts')],
    // Asked for before any screen has been fetched.
    [source('lessons/presensi/firstRoll.ts')],
  ]),
  ...Object.entries(FRAMES).map(([name, screens]) => partsIn(name, 4, ...screens)),
  // What a page is usually made of: a teacher's first one would ask for twenty files of a few lines.
  {
    ...partsIn('pieces', 3, ATTENDANCE),
    test: within('ui', 'core'),
  },
  { name: 'library', test: /node_modules/, entriesAware: true, minSize: 20_000, priority: 3 },
  // What many screens are made of: each of them would ask for fifty files.
  { name: 'kit', test: within('ui', 'core'), minShareCount: 16, priority: 2 },
];

/**
 * Nearly every file imports these. The page says what they are called in this version: otherwise one changed line would
 * rename them, then all that name them, and phones would fetch the application anew.
 */
export const RENAMED_OFTEN = ['core', 'shared', 'pieces', 'kit', ...Object.keys(FRAMES)];
