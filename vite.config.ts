import { readFileSync } from 'node:fs';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, loadEnv, type Plugin } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { readSettings } from './src/core/settings.ts';

const backend = process.env.BACKEND_URL ?? 'http://127.0.0.1:4310';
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
  test: /node_modules[\\/](@cj-tech-master|@e965|canvg|docxtemplater|dompurify|html2canvas(-pro)?|jspdf|jspdf-autotable|pdfjs-dist|pizzip)[\\/]/,
  entriesAware: true,
  priority: 2,
};

/** Pages that people open before they have a connection for the first time, or lose it on the way to the classroom. */
const FIRST_PAGES = /src[\\/](core|ui|home|lessons[\\/](presensi|jurnal))[\\/]/;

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
          if (imports.includes(name) || FIRST_PAGES.test(chunk.facadeModuleId ?? '')) queue.push(chunk);
        }
      }
    },
  };
  return { plugin, has: (url: string) => !/^assets\/.*\.(js|css)$/.test(url) || wanted.has(url) };
}

export default defineConfig(({ mode }) => {
  const first = firstVisit();
  const settings = readSettings(loadEnv(mode, import.meta.dirname, ''));
  return {
    plugins: [
      react(),
      tailwindcss(),
      installationScripts(settings),
      first.plugin,
      VitePWA({
        // A new version waits for the user: a reload in the middle of a lesson would lose marks.
        registerType: 'prompt',
        injectRegister: null,
        manifest: false,
        workbox: {
          // Phones show a lesson's notice through this worker: a tap has to lead back into the application.
          importScripts: ['/notice-click.js'],
          globPatterns: ['**/*.{js,css,html}', 'assets/inter-latin-wght-*.woff2', 'pwa-*.png'],
          globIgnores: [
            'assets/document*.js',
            'installation.js',
            '*-sw.js',
            'game-backend.js',
            'notice-click.js',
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
              options: { cacheName: 'on-first-use', expiration: { maxEntries: 400 } },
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
      rolldownOptions: {
        output: {
          codeSplitting: {
            groups: [
              // Every page loads it: in a chunk with a library, that one would come along.
              documents,
              { name: 'loader', test: 'vite/preload-helper', priority: 3 },
              // A new version of the application leaves the libraries on the device as they are.
              { name: 'libraries', test: /node_modules/, tags: ['$initial'], priority: 1 },
              { name: 'library', test: /node_modules/, entriesAware: true, minSize: 20_000 },
              // All screens import it. Apart from the list of screens, which changes with each of them.
              { name: 'core', test: /src[\\/](core|ui)/, tags: ['$initial'] },
              // A few hundred bytes each: one file instead of twenty on a page's first opening.
              { name: 'icons', test: /lucide-react/, minShareCount: 6, priority: 1 },
            ],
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
