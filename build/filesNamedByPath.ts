import type { Plugin } from 'vite';
import { SESSION_KEYS } from '../src/core/session/sessionRecord.ts';
import { source } from './source.ts';

/** What the application is opened with, and the screens that are drawn then. */
const OPENED = {
  '/login': [source('core/session/Login.tsx')],
  '/': [source('home/launcher/Launcher.tsx')],
  '/presensi': [
    'home/office/MainLayout.tsx',
    'lessons/presensi/Presensi.tsx',
    'lessons/presensi/firstRoll.ts',
  ].map(source),
  '/jurnal': ['home/office/MainLayout.tsx', 'lessons/jurnal/JurnalMengajar.tsx'].map(source),
};

/** Runs in the page before anything else: asks for the files of the screen that its path will need. */
const nameFiles = (files: string[], pages: Record<string, number[]>, sessionKey: string) => {
  const own = pages[location.pathname];
  // Visitors are led to the sign-in, but for the public pages.
  const page = own && !localStorage.getItem(sessionKey) ? pages['/login'] : own;
  for (const at of page ?? []) {
    const isStyle = files[at]!.endsWith('.css');
    const link = Object.assign(document.createElement('link'), {
      // The screen then finds its style in force; one that had only been fetched would hold it up.
      rel: isStyle ? 'stylesheet' : 'modulepreload',
      crossOrigin: '',
      // Not at the cost of the libraries, which run first.
      fetchPriority: 'low',
      href: `/${files[at]}`,
    });
    document.head.append(link);
  }
};

/**
 * The application learns from its own code which screen to fetch, after all libraries have arrived and run. The page names
 * the screen's files beforehand, so that they come meanwhile.
 */
export const filesNamedByPath: Plugin = {
  name: 'files-named-by-path',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle, path }) {
      if (!bundle || path !== '/index.html') return;
      const chunks = Object.values(bundle).filter(file => file.type === 'chunk');
      const filesOf = (start: string[]) => {
        const found = new Set(start);
        for (const name of found) {
          const file = bundle[name];
          if (file?.type !== 'chunk') continue;
          for (const part of [...(file.viteMetadata?.importedCss ?? []), ...file.imports]) found.add(part);
        }
        return found;
      };
      const always = filesOf(chunks.flatMap(({ isEntry, fileName }) => (isEntry ? fileName : [])));
      const files: string[] = [];
      const pages = Object.entries(OPENED).map(([page, screens]) => {
        const start = chunks.filter(({ moduleIds }) => screens.some(screen => moduleIds.includes(screen)));
        const needed = [...filesOf(start.map(({ fileName }) => fileName))].filter(name => !always.has(name));
        for (const name of needed) if (!files.includes(name)) files.push(name);
        return [page, needed.map(name => files.indexOf(name))];
      });
      const values = [files, Object.fromEntries(pages), SESSION_KEYS.user].map(value =>
        JSON.stringify(value),
      );
      // Behind a stylesheet it would wait for that; before the first module, the import map would come too late.
      return html.replace(
        /<script type="module".*?<\/script>/,
        module => `${module}\n    <script>(${nameFiles})(${values})</script>`,
      );
    },
  },
};
