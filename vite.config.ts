import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, loadEnv } from 'vite';
import { askAhead } from './build/askAhead.ts';
import { documents, FILES, RENAMED_OFTEN } from './build/chunks.ts';
import { filesNamedByPath } from './build/filesNamedByPath.ts';
import { firstVisit } from './build/firstVisit.ts';
import { furtherLicenses, LICENSES } from './build/furtherLicenses.ts';
import { installationScripts } from './build/installationScripts.ts';
import { olderBrowsers } from './build/olderBrowsers.ts';
import { screenFiles } from './build/screenFiles.ts';
import { serviceWorker } from './build/serviceWorker.ts';
import { refuseTooNew } from './build/tooNew.ts';
import { readSettings } from './src/core/settings.ts';

const port = Number(process.env.PORT ?? 4310);
const backend = `http://127.0.0.1:${port}`;
const BACKEND_PATHS = ['/rest', '/auth', '/storage', '/functions', '/api', '/realtime'];

/** What runs on this machine talks to the backend beside it, whatever project the published page is for. */
const environment = (mode: string) =>
  process.env.LOCAL_BACKEND
    ? { ...process.env, SUPABASE_URL: undefined, SUPABASE_PUBLISHABLE_KEY: undefined }
    : loadEnv(mode, import.meta.dirname, '');

export default defineConfig(({ mode }) => {
  /** The files of the first visit, known once they are written. */
  const first = new Set<string>();
  const settings = readSettings(environment(mode));
  return {
    plugins: [
      react(),
      tailwindcss(),
      installationScripts(settings),
      firstVisit(first),
      screenFiles(first),
      filesNamedByPath,
      askAhead(settings),
      olderBrowsers(),
      refuseTooNew('page'),
      furtherLicenses,
      serviceWorker(first, BACKEND_PATHS),
    ],
    define: { __SETTINGS__: JSON.stringify(settings) },
    resolve: { alias: { '@': `${import.meta.dirname}/src` } },
    worker: {
      format: 'es',
      plugins: () => [refuseTooNew('worker')],
      rolldownOptions: { output: { codeSplitting: { groups: [documents] } } },
    },
    build: {
      target: 'es2022',
      chunkSizeWarningLimit: 900,
      chunkImportMap: true,
      license: { fileName: LICENSES },
      rolldownOptions: {
        experimental: { chunkImportMap: { include: RENAMED_OFTEN } },
        output: { codeSplitting: { groups: FILES } },
      },
    },
    server: {
      port: port + 1,
      // On the next free one nobody would look for it, and another copy's page would be taken for this one's.
      strictPort: true,
      proxy: Object.fromEntries(
        BACKEND_PATHS.map(path => [path, { target: backend, ws: path === '/realtime' }]),
      ),
    },
  };
});
