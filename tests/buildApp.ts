import { setTimeout as pause } from 'node:timers/promises';
import { build } from 'vite';
import { isStale } from '../scripts/prepare.mjs';

const FOLDER = '.cache/app';

/** The application as users get it, built once for all journeys. */
export default async function buildApp() {
  process.env.DEMO_PASSWORD ||= 'belajar123';
  while (isStale(FOLDER)) {
    try {
      await build({
        logLevel: 'error',
        build: {
          outDir: FOLDER,
          emptyOutDir: true,
          rolldownOptions: { input: ['index.html', 'tests/pages/widgets.html'] },
        },
      });
    } catch (error) {
      // Two builds of one folder would mix their files; the other one may be just what is wanted.
      if (!String(error).includes('another Vite build')) throw error;
      await pause(1000);
    }
  }
}
