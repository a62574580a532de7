import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { gzipSync } from 'node:zlib';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, loadEnv, type Plugin } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { SESSION_KEYS } from './src/core/session/sessionRecord.ts';
import { readSettings } from './src/core/settings.ts';

const backend = `http://127.0.0.1:${process.env.PORT ?? 4310}`;
const BACKEND_PATHS = ['/rest', '/auth', '/storage', '/functions', '/api', '/realtime'];

/** Scripts outside the application that need its settings: the notification worker's, and the static games'. */
function installationScripts(settings: object): Plugin {
  const text = JSON.stringify(settings);
  const games = readFileSync(`${import.meta.dirname}/scripts/game-backend.js`, 'utf8');
  const scripts = {
    'installation.js': `self.INSTALLATION = ${text};\n`,
    'game-backend.js': `(INSTALLATION => {\n${games}})(${text});\n`,
  };
  return {
    name: 'installation-scripts',
    configureServer(server) {
      for (const [name, source] of Object.entries(scripts)) {
        server.middlewares.use(`/${name}`, (_, response) => {
          response.setHeader('Content-Type', 'text/javascript').end(source);
        });
      }
    },
    generateBundle() {
      for (const [fileName, source] of Object.entries(scripts)) {
        this.emitFile({ type: 'asset', fileName, source });
      }
    },
  };
}

/** Readers and writers of documents: large, and never used by many who open the application every day. */
const documents = {
  name: 'document',
  test: /node_modules[\\/](@cj-tech-master|@e965|canvg|docxtemplater|dompurify|html2canvas(-pro)?|jspdf|pdfjs-dist|pizzip)[\\/]/,
  entriesAware: true,
};

/** Pages that people open before they have a connection for the first time, or lose it on the way to the classroom. */
const FIRST_PAGES = /src[\\/](core|ui|home|lessons[\\/](presensi|jurnal))[\\/]/;

/**
 * Every page of the office needs all of its frame, and would otherwise ask for sixty files of a few lines. Dialogs and
 * menus come behind the first page.
 */
const FRAMES = {
  home: ['home/launcher/Launcher.tsx'],
  office: ['home/office/MainLayout.tsx'],
  visit: ['reportcards/validasi/ValidasiDokumen.tsx', 'duty-desk/gate/PublicGatePass.tsx'],
  dialogs: [
    'core/app/DialogHost.tsx',
    'home/office/ProfileEntries.tsx',
    'ui/BarMenu.tsx',
    'ui/BellPopup.tsx',
    'ui/PanelSheet.tsx',
  ],
};

/** Finds what these pages are made of; other modules come with their first use. */
function firstVisit() {
  const wanted = new Set<string>();
  const plugin: Plugin = {
    name: 'first-visit',
    generateBundle(_, bundle) {
      const queue = Object.values(bundle).flatMap(file =>
        file.type === 'chunk' && file.isEntry ? [file] : [],
      );
      for (const { fileName, imports, dynamicImports, viteMetadata } of queue) {
        if (wanted.has(fileName)) continue;
        wanted.add(fileName);
        for (const style of viteMetadata?.importedCss ?? []) wanted.add(style);
        for (const name of [...imports, ...dynamicImports]) {
          const chunk = bundle[name];
          if (chunk?.type !== 'chunk') continue;
          if (imports.includes(name) || chunk.name in FRAMES || FIRST_PAGES.test(chunk.facadeModuleId ?? ''))
            queue.push(chunk);
        }
      }
    },
  };
  return {
    plugin,
    files: wanted,
    has: (url: string) => !/^assets\/.*\.(js|css)$/.test(url) || wanted.has(url),
  };
}

/** Large, and of use with a connection only, or to few. */
const NOT_AHEAD = /^assets\/(document|PdfPages|pdf\.worker|excel\.worker)/;

/**
 * Lists for each screen the files that the first visit leaves out, with their size on the way: the application fetches
 * those of its user's screens while it rests.
 */
function screenFiles(first: ReadonlySet<string>): Plugin {
  return {
    name: 'screen-files',
    generateBundle(_, bundle) {
      const files = new Map<string, number>();
      const chunks = Object.values(bundle).filter(file => file.type === 'chunk');
      const others = Object.keys(bundle).filter(name => /\.wasm$|worker[^/]*\.js$/.test(name));
      const numberOf = (name: string) => {
        if (!files.has(name)) files.set(name, files.size);
        return files.get(name)!;
      };

      function filesOf(screen: string): number[] {
        const found = new Set([screen]);
        for (const name of found) {
          const file = bundle[name];
          if (file?.type !== 'chunk') continue;
          const styles = file.viteMetadata?.importedCss ?? [];
          // Workers and what they read are known by their address alone.
          const addressed = others.filter(other => file.code.includes(basename(other)));
          for (const part of [...file.imports, ...file.dynamicImports, ...styles, ...addressed]) {
            if (!NOT_AHEAD.test(part) && !first.has(part)) found.add(part);
          }
        }
        return [...found].filter(name => !first.has(name)).map(numberOf);
      }

      const screens: Record<string, number[]> = {};
      for (const id of this.getModuleInfo(`${import.meta.dirname}/src/routes.tsx`)?.dynamicallyImportedIds ??
        []) {
        const chunk = chunks.find(({ moduleIds }) => moduleIds.includes(id));
        if (!chunk) continue;
        for (const name of this.getModuleInfo(id)?.exports ?? []) screens[name] = filesOf(chunk.fileName);
      }
      const sizes = [...files.keys()].map(name => {
        const file = bundle[name]!;
        return [name, gzipSync(file.type === 'chunk' ? file.code : file.source).length];
      });
      this.emitFile({
        type: 'asset',
        fileName: 'screens.json',
        source: JSON.stringify({ files: sizes, screens }),
      });
    },
  };
}

/** What the application is opened with, and the screens that are drawn then. */
const OPENED = {
  '/': ['home/launcher/Launcher'],
  '/presensi': ['home/office/MainLayout', 'lessons/presensi/Presensi'],
  '/jurnal': ['home/office/MainLayout', 'lessons/jurnal/JurnalMengajar'],
};

/** Runs in the page before anything else: asks for the files of the screen that its path will need. */
const nameFiles = (files: string[], pages: Record<string, number[]>, sessionKey: string) => {
  const page = localStorage.getItem(sessionKey) ? pages[location.pathname] : undefined;
  for (const at of page ?? []) {
    const isStyle = files[at]!.endsWith('.css');
    const link = Object.assign(document.createElement('link'), {
      rel: isStyle ? 'preload' : 'modulepreload',
      as: isStyle ? 'style' : 'script',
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
const filesNamedByPath: Plugin = {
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
        const ids = screens.map(screen => `${import.meta.dirname}/src/${screen}.tsx`);
        const start = chunks.filter(({ moduleIds }) => ids.some(id => moduleIds.includes(id)));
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

const LICENSES = 'licenses.md';

/** The list of licences knows what the page's own scripts import: fonts and what only workers load are added here. */
const furtherLicenses: Plugin = {
  name: 'further-licenses',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const list = bundle[LICENSES];
      if (list?.type !== 'asset') return;
      for (const name of [
        '@cj-tech-master/excelts',
        '@e965/xlsx',
        '@fontsource-variable/inter',
        '@fontsource/tinos',
      ]) {
        const folder = `${import.meta.dirname}/node_modules/${name}`;
        const { version, license } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
        const text = readFileSync(`${folder}/LICENSE`, 'utf8').trim();
        list.source += `\n## ${name} - ${version} (${license})\n\n${text}\n`;
      }
    },
  },
};

interface Graph {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null;
}

/** What these modules need before they can run. */
function partsOf(modules: string[], graph: Graph): Set<string> {
  const parts = new Set(modules.map(name => `${import.meta.dirname}/src/${name}`));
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
const FILES = [
  // Every page loads it: in a chunk with a library, that one would come along.
  { name: 'loader', test: 'vite/preload-helper', priority: 9 },
  { ...documents, priority: 8 },
  // A new version of the application leaves the libraries on the device as they are.
  { name: 'libraries', test: /node_modules/, tags: INITIAL, priority: 7 },
  // All screens import it. Apart from the list of screens, which changes with each of them.
  { name: 'core', test: /src[\\/](core|ui)/, tags: INITIAL, priority: 6 },
  // Each would be a file of its own, smaller than the question for it.
  { name: 'icons', test: /lucide-react/, minShareCount: 3, priority: 6 },
  sharedBy('shared', 5, [
    ...Object.values(FRAMES),
    ['lessons/presensi/Presensi.tsx'],
    // The office's menu has the same icons.
    ['home/launcher/modules.ts'],
    // Asked for before any screen has been fetched.
    ['lessons/shared/taughtLessons.ts'],
  ]),
  ...Object.entries(FRAMES).map(([name, screens]) => partsIn(name, 4, ...screens)),
  // What a page is usually made of: a teacher's first one would ask for twenty files of a few lines.
  {
    ...partsIn('pieces', 3, 'lessons/presensi/Presensi.tsx'),
    test: /src[\\/](ui|core[\\/](app|lib))[\\/]/,
  },
  { name: 'library', test: /node_modules/, entriesAware: true, minSize: 20_000 },
];

/**
 * Nearly every file imports these. The page says what they are called in this version: otherwise one changed line would
 * rename them, then all that name them, and phones would fetch the application anew.
 */
const RENAMED_OFTEN = ['core', 'shared', 'pieces', ...Object.keys(FRAMES)];

/**
 * While a version is being published, or after it was taken back, a file may be missing. Neither that answer nor a page
 * in its place is kept, and the browser's own copy of it is asked for anew.
 */
const ONLY_WHOLE_FILES = {
  fetchDidSucceed: async ({ request, response }: { request: Request; response: Response }) =>
    response.ok && !response.headers.get('Content-Type')?.includes('text/html')
      ? response
      : fetch(request, { cache: 'reload' }),
  cacheWillUpdate: async ({ response }: { response: Response }) =>
    response.ok && !response.headers.get('Content-Type')?.includes('text/html') ? response : null,
};

/** What runs on this machine talks to the backend beside it, whatever project the published page is for. */
const environment = (mode: string) =>
  process.env.LOCAL_BACKEND
    ? { ...process.env, SUPABASE_URL: undefined, SUPABASE_PUBLISHABLE_KEY: undefined }
    : loadEnv(mode, import.meta.dirname, '');

export default defineConfig(({ mode }) => {
  const first = firstVisit();
  const settings = readSettings(environment(mode));
  return {
    plugins: [
      react(),
      tailwindcss(),
      installationScripts(settings),
      first.plugin,
      screenFiles(first.files),
      filesNamedByPath,
      furtherLicenses,
      VitePWA({
        // A new version waits for the user: a reload in the middle of a lesson would lose marks.
        registerType: 'prompt',
        injectRegister: null,
        manifest: false,
        workbox: {
          // Phones show a lesson's notice through this worker: a tap has to lead back into the application.
          importScripts: ['/notice-click.js', '/direct-writes.js'],
          globPatterns: ['**/*.{js,css,html}', 'assets/inter-latin-wght-*.woff2', 'pwa-*.png'],
          globIgnores: [
            'assets/document*.js',
            'installation.js',
            '*-sw.js',
            'game-backend.js',
            'notice-click.js',
            'direct-writes.js',
            'GAME/**',
            // Fetched by phones that open a PDF.
            'assets/{PdfPages,pdf.worker}*',
          ],
          manifestTransforms: [
            entries => ({ manifest: entries.filter(({ url }) => first.has(url)), warnings: [] }),
          ],
          // The very first visit is already served from the device, so that it may lose its connection.
          clientsClaim: true,
          // What isn't fetched with the first visit stays on the device from its first use on.
          runtimeCaching: [
            {
              urlPattern: /\/assets\/[^/]+$/,
              handler: 'CacheFirst',
              options: {
                cacheName: 'on-first-use',
                expiration: { maxEntries: 600 },
                plugins: [ONLY_WHOLE_FILES],
              },
            },
          ],
          navigateFallbackDenylist: [...BACKEND_PATHS, '/GAME'].map(path => new RegExp(`^${path}/`)),
        },
      }),
    ],
    define: { __SETTINGS__: JSON.stringify(settings) },
    resolve: { alias: { '@': `${import.meta.dirname}/src` } },
    worker: { format: 'es', rolldownOptions: { output: { codeSplitting: { groups: [documents] } } } },
    build: {
      target: 'es2022',
      chunkSizeWarningLimit: 900,
      chunkImportMap: true,
      license: { fileName: LICENSES },
      rolldownOptions: {
        experimental: { chunkImportMap: { include: RENAMED_OFTEN } },
        output: {
          codeSplitting: {
            groups: FILES,
          },
        },
      },
    },
    server: {
      port: 4311,
      proxy: Object.fromEntries(
        BACKEND_PATHS.map(path => [path, { target: backend, ws: path === '/realtime' }]),
      ),
    },
  };
});
