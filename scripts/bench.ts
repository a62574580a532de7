/**
 * What the system takes for its heaviest work: `npm run bench` for all modules, `npm run bench -- home figures` for
 * some. Each file in `bench/` also runs alone (`npx tsx scripts/bench/home.ts`). They print; they judge nothing.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

const folder = join(import.meta.dirname, 'bench');
const modules = readdirSync(folder).flatMap(file => (file.endsWith('.ts') ? [file.slice(0, -3)] : []));
const wanted = process.argv.slice(2);
for (const name of wanted.length > 0 ? wanted : modules) {
  console.log(`\n${name}`);
  // A process of its own: what one module leaves in memory would slow the next.
  spawnSync(process.execPath, [...process.execArgv, join(folder, `${name}.ts`)], { stdio: 'inherit' });
}
