import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/** What the oldest browsers that the README names don't know, and `older-browsers.js` doesn't bring. */
const LACKING = [
  /\b(?:Response\.json|URL\.(?:canParse|parse)|AbortSignal\.any|(?:Object|Map)\.groupBy|Array\.fromAsync)\(/,
  /\b(?:Promise\.(?:withResolvers|try)|RegExp\.escape|Iterator\.from|Uint8Array\.from(?:Base64|Hex))\(/,
  /\bnew (?:CSSStyleSheet|URLPattern|Intl\.DurationFormat)\b/,
  /\.(?:isSubsetOf|isSupersetOf|isDisjointFrom|symmetricDifference)\(/,
  /\.(?:values|keys|entries)\(\)\s*\.(?:map|filter|flatMap|find|some|every|reduce|forEach|take|drop|toArray)\(/,
  // Looking behind, flags for a part, a class's own block.
  /\(\?<[=!]|\(\?[ims]+:|\bstatic \{/,
];

/** Workers start without `older-browsers.js`. */
const BROUGHT = /\.(?:toSorted|toReversed|toSpliced)\(|\bAbortSignal\.timeout\(/;

/** Libraries have functions of their own with these names. */
const OF_SETS = /\.(?:union|intersection|difference)\(/;

/** Brings its own stand-ins, and a PDF has a button to open it where it can't start. */
const isPrepared = (id: string) => id.includes('/node_modules/pdfjs-dist/');

/** Refuses to build what would shut the oldest browsers out. */
export function refuseTooNew(where: 'page' | 'worker'): Plugin {
  const either = (patterns: RegExp[]) => new RegExp(patterns.map(({ source }) => source).join('|'));
  const lacking = either(where === 'worker' ? [...LACKING, BROUGHT] : LACKING);
  const lackingHere = either([lacking, OF_SETS]);
  let scripts: [name: string, code: string][] = [];
  return {
    name: 'refuse-too-new',
    apply: 'build',
    configResolved({ publicDir }) {
      if (where === 'worker') return;
      const names = readdirSync(publicDir).filter(name => name.endsWith('.js'));
      scripts = names.map(name => [`public/${name}`, readFileSync(`${publicDir}/${name}`, 'utf8')]);
    },
    generateBundle(_, bundle) {
      const modules = Object.values(bundle).flatMap(file =>
        file.type === 'chunk' ? Object.entries(file.modules) : [],
      );
      for (const [id, code] of [...scripts, ...modules.map(([id, { code }]) => [id, code ?? ''] as const)]) {
        const found = (id.includes('/node_modules/') ? lacking : lackingHere).exec(code);
        if (found && !isPrepared(id))
          this.error(`"${found[0]}" in ${id} is too new for the oldest browsers that the README names.`);
      }
    },
  };
}
