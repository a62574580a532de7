import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

export const LICENSES = 'licenses.md';

/** The list of licences knows what the page's own scripts import: fonts and what only workers load are added here. */
export const furtherLicenses: Plugin = {
  name: 'further-licenses',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const list = bundle[LICENSES];
      if (list?.type !== 'asset') return;
      for (const name of [
        '@cj-tech-master/excelts',
        '@e965/xlsx',
        '@fontsource-variable/inter',
        '@fontsource/tinos',
      ]) {
        const folder = `${import.meta.dirname}/../node_modules/${name}`;
        const { version, license } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
        const text = readFileSync(`${folder}/LICENSE`, 'utf8').trim();
        list.source += `\n## ${name} - ${version} (${license})\n\n${text}\n`;
      }
    },
  },
};
