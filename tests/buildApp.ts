import { readdirSync, renameSync, rmSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { build, type Plugin } from 'vite';
import { isStale } from '../scripts/prepare.mjs';

const FOLDER = '.cache/app';

/** Fetched like screens, the pages for single pieces add nothing to what the application loads first. */
const pagesLikeScreens: Plugin = {
  name: 'pages-like-screens',
  transformIndexHtml: {
    order: 'pre',
    handler: (html, { path }) =>
      path.startsWith('/tests/')
        ? html.replace(
            /<script type="module" src="(.+?)"><\/script>/,
            '<script type="module">import("$1")</script>',
          )
        : html,
  },
};

/** The application as users get it, built once for all journeys, with the pages that show the kit's pieces alone. */
export default async function buildApp() {
  process.env.LOCAL_BACKEND = '1';
  process.env.DEMO_PASSWORD ||= 'belajar123';
  while (isStale(FOLDER, 'tests/pages')) {
    // A run that started earlier goes on with its own files until the new ones are whole.
    const outDir = `${FOLDER}-${process.pid}`;
    try {
      const pages = readdirSync('tests/pages').filter(name => name.endsWith('.html'));
      const input = ['index.html', ...pages.map(name => `tests/pages/${name}`)];
      await build({
        logLevel: 'error',
        plugins: [pagesLikeScreens],
        build: { outDir, emptyOutDir: true, rolldownOptions: { input } },
      });
      rmSync(FOLDER, { recursive: true, force: true });
      renameSync(outDir, FOLDER);
    } catch (error) {
      if (!String(error).includes('another Vite build')) throw error;
      await pause(1000);
    }
  }
}
