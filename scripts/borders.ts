/**
 * Keeps the parts of the system apart: who may import whom, no circles, no unused files or packages.
 * Type-only imports count for the borders, not for the circles.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, normalize, relative } from 'node:path';

const root = join(import.meta.dirname, '..');
const SOURCE = /\.(ts|tsx|css|js|mjs|html)$/;
const FOLDERS = ['src', 'functions', 'backend', 'supabase', 'tests', 'scripts'];

interface Import {
  target: string;
  typeOnly: boolean;
}

const files = FOLDERS.flatMap(folder =>
  readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map(name => join(folder, name)),
).filter(name => SOURCE.test(name) && !name.startsWith('supabase/functions/'));
files.push('vite.config.ts', 'vitest.config.ts', 'playwright.config.ts', 'index.html');
const known = new Set(files);

const STATEMENT = /(?:^|[;\n}])\s*(import|export)\s+(type\s+)?(?:[\w*{][^'"`;]*?\sfrom\s*)?['"]([^'"]+)['"]/g;
const DYNAMIC = /\b(?:import|new URL)\(\s*['"]([^'"]+)['"]/g;
const STYLE = /(?:@import\s+|url\()['"]([^'"]+)['"]/g;
const SCRIPT = /<script[^>]*src=['"]([^'"]+)['"]/g;

/** The file behind an import, or the bare name of a package. */
function resolve(from: string, target: string): string {
  const [path = ''] = target.split('?');
  let base: string;
  if (path.startsWith('@/')) base = join('src', path.slice(2));
  else if (path.startsWith('.')) base = normalize(join(dirname(from), path));
  else if (path.startsWith('/')) base = path.slice(1);
  else return path;
  return ['', '.ts', '.tsx', '.css'].map(ending => base + ending).find(name => known.has(name)) ?? base;
}

const imports = new Map<string, Import[]>();
const mentioned = new Set<string>();
for (const file of files) {
  if (!statSync(join(root, file), { throwIfNoEntry: false })) continue;
  const text = readFileSync(join(root, file), 'utf8');
  const found: Import[] = [];
  const add = (target: string, typeOnly = false) => found.push({ target: resolve(file, target), typeOnly });
  for (const [, , type, target] of text.matchAll(STATEMENT)) add(target!, Boolean(type));
  for (const [, target] of text.matchAll(DYNAMIC)) add(target!);
  if (file.endsWith('.css')) for (const [, target] of text.matchAll(STYLE)) add(target!);
  if (file.endsWith('.html')) for (const [, target] of text.matchAll(SCRIPT)) add(target!);
  for (const [, name] of text.matchAll(/['"](?:\.\/)?((?:scripts|tests|backend|supabase)\/[\w./-]+)['"]/g))
    mentioned.add(name!);
  imports.set(file, found);
}

const problems: string[] = [];

/** The room a file lives in: ui, core, a module's name, or the composition at the top of src. */
function room(file: string): string {
  const parts = file.split('/');
  return parts[0] !== 'src' ? parts[0]! : parts.length > 2 ? parts[1]! : 'top';
}

const PLAIN_RULES = [
  'src/core/lib/',
  'src/core/session/roles.ts',
  'src/core/settings.ts',
  'src/core/backend/database.types.ts',
];
const isRule = (file: string) =>
  PLAIN_RULES.some(prefix => file.startsWith(prefix)) || /(^|\/)(rules|shared)\//.test(file);

function mayImport(from: string, to: string): boolean {
  const [here, there] = [room(from), room(to)];
  if (here === there || !known.has(to)) return true;
  if (/\.test\.tsx?$/.test(from)) return true;
  if (here === 'ui') return false;
  if (here === 'core') return there === 'ui';
  if (here === 'top') return there !== 'backend' && there !== 'functions';
  // They are deployed, and the local stand-in isn't.
  if (here === 'functions') return isRule(to);
  if (here === 'backend' || here === 'supabase')
    return ['backend', 'functions', 'supabase'].includes(there) || isRule(to);
  if (here === 'tests' || here === 'scripts' || !from.includes('/')) return true;
  return there === 'core' || there === 'ui' || to.startsWith(`src/${there}/shared/`);
}

for (const [file, found] of imports) {
  for (const { target } of found)
    if (!mayImport(file, target)) problems.push(`${file} may not import ${target}`);
}

const state = new Map<string, 'open' | 'done'>();
function visit(file: string, trail: string[]): void {
  if (state.get(file) === 'done') return;
  if (state.get(file) === 'open') {
    problems.push(`import circle: ${[...trail.slice(trail.indexOf(file)), file].join(' → ')}`);
    return;
  }
  state.set(file, 'open');
  for (const { target, typeOnly } of imports.get(file) ?? [])
    if (!typeOnly && known.has(target)) visit(target, [...trail, file]);
  state.set(file, 'done');
}
for (const file of files) visit(file, []);

const manifest = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as {
  scripts: Record<string, string>;
  dependencies: Record<string, string>;
  devDependencies: Record<string, string>;
};
const commands = Object.values(manifest.scripts).join(' ');

/** Stands ready for modules still to come. The line of a file or package goes when its first reader arrives. */
const OFFERED: string[] = [];

// Tests count as readers of a file only when they are its own: a file that nothing but its test uses is dead.
const used = new Set<string>();
const isEntry = (file: string) =>
  /\.test\.tsx?$|\.config\.ts$|\.spec\.ts$|\.html$|^scripts\//.test(file) ||
  commands.includes(file) ||
  mentioned.has(file);

function spreadFrom(entries: string[]): void {
  const queue = [...entries];
  while (queue.length > 0) {
    const file = queue.pop()!;
    if (used.has(file)) continue;
    used.add(file);
    const isTest = /\.test\.tsx?$/.test(file);
    for (const { target } of imports.get(file) ?? [])
      if (known.has(target) && !(isTest && target.startsWith('src/'))) queue.push(target);
  }
}

spreadFrom(files.filter(isEntry));
for (const file of OFFERED)
  if (used.has(file)) problems.push(`${file} has a reader now: take it off the list`);
spreadFrom(OFFERED);
for (const file of files) if (!used.has(file)) problems.push(`unused file: ${relative('.', file)}`);

const packages = new Set([...imports.values()].flat().map(({ target }) => target));
const isImported = (name: string) =>
  [...packages].some(target => target === name || target.startsWith(`${name}/`));
/** Packages that nothing imports: commands, and what a test names in its first line. */
const TOOLS = ['@biomejs/biome', 'typescript', 'tsx', 'happy-dom'];
for (const name of Object.keys({ ...manifest.dependencies, ...manifest.devDependencies })) {
  if (!isImported(name) && ![...TOOLS, ...OFFERED].includes(name) && !name.startsWith('@types/'))
    problems.push(`unused package: ${name}`);
}

for (const problem of problems) console.error(problem);
process.exit(problems.length > 0 ? 1 : 0);
