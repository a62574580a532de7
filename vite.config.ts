import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, loadEnv } from 'vite';
import { readSettings } from './src/core/settings.ts';

const backend = process.env.BACKEND_URL ?? 'http://127.0.0.1:4310';

export default defineConfig(({ mode }) => ({
  plugins: [react(), tailwindcss()],
  define: { __SETTINGS__: JSON.stringify(readSettings(loadEnv(mode, import.meta.dirname, ''))) },
  resolve: { alias: { '@': `${import.meta.dirname}/src` } },
  build: { target: 'es2022', chunkSizeWarningLimit: 900 },
  server: {
    port: 4311,
    proxy: Object.fromEntries(
      ['/rest', '/auth', '/storage', '/functions', '/api', '/realtime'].map(path => [
        path,
        { target: backend, ws: path === '/realtime' },
      ]),
    ),
  },
}));
