import type { Plugin } from 'vite';
import { FRAMES, isLate } from './chunks.ts';
import { within } from './source.ts';

/** Pages that people open before they have a connection for the first time, or lose it on the way to the classroom. */
const isFirstPage = within('core', 'ui', 'home', 'lessons/presensi', 'lessons/jurnal');

/** Finds what these pages are made of; other modules come with their first use. */
export function firstVisit(found: Set<string>): Plugin {
  return {
    name: 'first-visit',
    generateBundle(_, bundle) {
      const queue = Object.values(bundle).flatMap(file =>
        file.type === 'chunk' && file.isEntry ? [file] : [],
      );
      for (const { fileName, imports, dynamicImports, viteMetadata } of queue) {
        if (found.has(fileName)) continue;
        found.add(fileName);
        for (const style of viteMetadata?.importedCss ?? []) found.add(style);
        for (const name of [...imports, ...dynamicImports]) {
          const chunk = bundle[name];
          if (chunk?.type !== 'chunk' || isLate(name)) continue;
          if (imports.includes(name) || chunk.name in FRAMES || isFirstPage(chunk.facadeModuleId ?? ''))
            queue.push(chunk);
        }
      }
    },
  };
}
