/*
 * Makes two small scripts out of the settings; the development server answers with them and the
 * build emits them, under the same names.
 */
import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/** Scripts outside the application that need its settings: the notification worker's, and the static games'. */
export function installationScripts(settings: object): Plugin {
  const text = JSON.stringify(settings);
  // Read once, when the plugin is made.
  const games = readFileSync(`${import.meta.dirname}/game-backend.js`, 'utf8');
  // The games' script is wrapped in a function, which keeps its constants out of the page's global
  // scope.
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
        // A fixed `fileName` gets no hash.
        this.emitFile({ type: 'asset', fileName, source });
      }
    },
  };
}
