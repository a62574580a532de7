import { basename } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Plugin } from 'vite';
import { isLate } from './chunks.ts';
import { source } from './source.ts';

/**
 * Lists for each screen the files that the first visit leaves out, with their size on the way: the application fetches
 * those of its user's screens while it rests.
 */
export function screenFiles(first: ReadonlySet<string>): Plugin {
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
            if (!isLate(part) && !first.has(part)) found.add(part);
          }
        }
        return [...found].filter(name => !first.has(name)).map(numberOf);
      }

      // Many screens scan. Browsers that read codes by themselves do without it.
      const reader = chunks.find(({ moduleIds }) =>
        moduleIds.includes(source('core/scanner/codeReader.ts')),
      )!;
      const screens: Record<string, number[]> = { codeReader: filesOf(reader.fileName) };
      for (const id of this.getModuleInfo(source('routes.tsx'))?.dynamicallyImportedIds ?? []) {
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
