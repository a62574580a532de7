// One command from a fresh copy to a running school: installs, builds and starts what is missing.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { parseEnv } from 'node:util';
import { again, bin, installPackages, isStale, LOCAL_APP, root, run } from './prepare.mjs';

const args = process.argv.slice(2);
const isDev = args.includes('--dev');

installPackages();

// Settings that name a hosted project are for the page that is published, and none of them for the school here.
const settings = join(root, '.env');
if (existsSync(settings) && !parseEnv(readFileSync(settings, 'utf8')).SUPABASE_URL)
  process.loadEnvFile(settings);

if (args.includes('--reset')) process.exit(run(bin('tsx'), ['scripts/reset.ts', ...args]) ? 0 : 1);

process.env.LOCAL_BACKEND = '1';
// The page carries it, so that visitors can try the demo: it must never be the password of anybody else.
process.env.DEMO_PASSWORD ||= 'belajar123';
// The local backend plays the game portal until the school's own is named.
process.env.GAME_PORTAL_URL ||= '/api/portal-game';

const BUILD = ['build', '--outDir', LOCAL_APP, '--emptyOutDir', '--logLevel', 'error'];
if (!isDev && isStale(LOCAL_APP)) console.log('Membangun aplikasi …');
while (!isDev && isStale(LOCAL_APP)) {
  const { status, stderr } = spawnSync(bin('vite'), BUILD, {
    cwd: root,
    encoding: 'utf8',
    stdio: ['inherit', 'inherit', 'pipe'],
  });
  if (status === 0) break;
  // What another start is building serves this one as well.
  if (!stderr?.includes('another Vite build')) {
    console.error(stderr);
    process.exit(1);
  }
  await pause(1000);
}

/** Serves the page from its sources, and tells where. */
async function servePage() {
  const { createServer } = await import('vite');
  const page = await createServer({ root, logLevel: 'warn' });
  try {
    await page.listen();
  } catch (error) {
    if (!error.message.includes('already in use')) throw error;
    const { port } = page.config.server;
    console.error(
      `Port ${port} sudah dipakai. Hentikan program itu, atau pilih port lain: ${again({ PORT: port + 9 })}`,
    );
    process.exit(1);
  }
  return page.resolvedUrls.local[0];
}

if (isDev) process.env.APP_URL = await servePage();
const server = spawn(bin('tsx'), ['scripts/serve.ts', ...args], { cwd: root, stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill('SIGTERM'));
server.on('exit', code => process.exit(code ?? 0));
