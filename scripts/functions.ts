/** Makes the folder from which `supabase functions deploy` takes the server functions. */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { OWN_FUNCTIONS } from '../functions/routes.ts';

const folder = `${import.meta.dirname}/../supabase/functions`;
rmSync(folder, { recursive: true, force: true });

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
    outDir: `${folder}/_shared`,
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

for (const name of Object.keys(OWN_FUNCTIONS)) {
  mkdirSync(`${folder}/${name}`);
  writeFileSync(`${folder}/${name}/index.ts`, "import '../_shared/functions.js';\n");
}
console.log(`${Object.keys(OWN_FUNCTIONS).length} functions are ready in supabase/functions.`);
