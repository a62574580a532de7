import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, loadEnv, type Plugin } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { readSettings } from './src/core/settings.ts';

const backend = process.env.BACKEND_URL ?? 'http://127.0.0.1:4310';
const BACKEND_PATHS = ['/rest', '/auth', '/storage', '/functions', '/api', '/realtime'];

/** The page's settings for scripts outside the application: the notification worker and the static games. */
function installationScript(settings: object): Plugin {
  const source = `self.INSTALLATION = ${JSON.stringify(settings)};\n`;
  return {
    name: 'installation-script',
    configureServer(server) {
      server.middlewares.use('/installation.js', (_, response) => {
        response.setHeader('Content-Type', 'text/javascript').end(source);
      });
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'installation.js', source });
    },
  };
}

export default defineConfig(({ mode }) => {
  const settings = readSettings(loadEnv(mode, import.meta.dirname, ''));
  return {
    plugins: [
      react(),
      tailwindcss(),
      installationScript(settings),
      VitePWA({
        // A new version waits for the user: a reload in the middle of a lesson would lose marks.
        registerType: 'prompt',
        injectRegister: null,
        manifest: false,
        workbox: {
          globPatterns: ['**/*.{js,css,html,wasm}', 'assets/inter-latin-wght-*.woff2', 'pwa-*.png'],
          globIgnores: [
            'installation.js',
            '*-sw.js',
            'game-backend.js',
            'notice-click.js',
            'GAME/**',
            // Fetched by phones that open a PDF.
            'assets/{PdfPages,pdf.worker}*',
          ],
          // The very first visit is already served from the device, so that it may lose its connection.
          clientsClaim: true,
          maximumFileSizeToCacheInBytes: 6_000_000,
          navigateFallbackDenylist: [...BACKEND_PATHS, '/GAME'].map(path => new RegExp(`^${path}/`)),
        },
      }),
    ],
    define: { __SETTINGS__: JSON.stringify(settings) },
    resolve: { alias: { '@': `${import.meta.dirname}/src` } },
    worker: { format: 'es' },
    build: { target: 'es2022', chunkSizeWarningLimit: 900 },
    server: {
      port: 4311,
      proxy: Object.fromEntries(
        BACKEND_PATHS.map(path => [path, { target: backend, ws: path === '/realtime' }]),
      ),
    },
  };
});
