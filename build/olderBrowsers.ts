import { appendFileSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const STAND_INS = 'older-browsers';
const FILE_NAMES = 'file-names.js';

/** Runs in the service worker: leads to the files of its own version, not to those of one that waits. */
const answerNames = (answers: Record<string, string>) =>
  self.addEventListener('fetch', event => {
    const { request } = event as unknown as { request: Request };
    const path = new URL(request.url).pathname;
    if (!(path in answers)) return;
    event.stopImmediatePropagation();
    const headers = { 'Content-Type': path.endsWith('.css') ? 'text/css' : 'text/javascript' };
    (event as unknown as { respondWith(reply: Response): void }).respondWith(
      new Response(answers[path], { headers }),
    );
  });

/**
 * Lets in browsers that know no import map and lack some of what the code uses. Under each name that the map translates
 * they find a file that leads on to the right one; others never ask for it.
 */
export function olderBrowsers(): Plugin {
  const answers: Record<string, string> = {};
  return {
    name: 'older-browsers',
    apply: 'build',
    buildStart() {
      const source = readFileSync(`${import.meta.dirname}/${STAND_INS}.js`);
      this.emitFile({ type: 'asset', name: `${STAND_INS}.js`, source });
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle, path }) {
        if (path !== '/index.html') return;
        const file = Object.keys(bundle!).find(name => name.includes(STAND_INS));
        const isNew = "[].toSorted&&HTMLScriptElement.supports('importmap')";
        const script = `<script>${isNew}||document.write('<script src="/${file}"><\\/script>')</script>`;
        return html.replace('</title>', `</title>\n    ${script}`);
      },
    },
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const text = (name: string) => String((bundle[name] as { source: string | Uint8Array }).source);
        const { imports } = JSON.parse(text('importmap.json')) as { imports: Record<string, string> };
        for (const [name, path] of Object.entries(imports)) {
          const file = bundle[path.slice(1)];
          // The page itself brings its style. Asked for again, that would overrule what came later.
          if (file?.type !== 'chunk')
            answers[name] = text('index.html').includes(`href="${path}"`) ? '' : `@import"${path}";`;
          else {
            const also = file.exports.includes('default') ? `export{default}from"${path}";` : '';
            answers[name] = `export*from"${path}";${also}`;
          }
          this.emitFile({ type: 'asset', fileName: name.slice(1), source: answers[name] });
        }
        const source = `(${answerNames})(${JSON.stringify(answers)});\n`;
        this.emitFile({ type: 'asset', fileName: FILE_NAMES, source });
      },
    },
    writeBundle({ dir }) {
      // What lies beside them never changes under its name.
      const rules = [`/${FILE_NAMES}`, ...Object.keys(answers)].map(
        name => `${name}\n  Cache-Control: no-cache\n`,
      );
      appendFileSync(`${dir}/_headers`, rules.join(''));
    },
  };
}
