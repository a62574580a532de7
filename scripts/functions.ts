/** Makes the folder from which `supabase functions deploy` takes the server functions. */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { OWN_FUNCTIONS } from '../functions/routes.ts';

const folder = `${import.meta.dirname}/../supabase/functions`;
const names = Object.keys(OWN_FUNCTIONS);
const code = '_tavinelo';
// A school's own functions, such as `create-payment`, lie beside these.
for (const name of [code, ...names]) rmSync(`${folder}/${name}`, { recursive: true, force: true });

await build({
  configFile: false,
  publicDir: false,
  logLevel: 'warn',
  resolve: { alias: { '@': `${import.meta.dirname}/../src` } },
  ssr: { noExternal: true },
  plugins: [
    {
      // The hosted runtime knows Node's own modules only by their full names.
      name: 'full-names',
      enforce: 'pre',
      resolveId: id => (builtinModules.includes(id) ? { id: `node:${id}`, external: true } : undefined),
    },
  ],
  build: {
    ssr: fileURLToPath(new URL('../functions/hosted.ts', import.meta.url)),
    outDir: `${folder}/${code}`,
    target: 'es2022',
    rolldownOptions: {
      output: {
        entryFileNames: 'functions.js',
        codeSplitting: false,
        banner: "import { Buffer } from 'node:buffer';",
      },
    },
  },
});

const write = (file: string, text: string) => writeFileSync(`${folder}/${file}`, text);
write(`${code}/.gitignore`, '*\n');
for (const name of names) {
  mkdirSync(`${folder}/${name}`);
  write(`${name}/index.ts`, `import '../${code}/functions.js';\n`);
  write(`${name}/.gitignore`, '*\n');
}
console.log(`${names.length} functions are ready in supabase/functions.`);
