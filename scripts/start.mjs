// One command from a fresh copy to a running school: installs, builds and starts what is missing.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { parseEnv } from 'node:util';
import { bin, installPackages, isStale, LOCAL_APP, root, run } from './prepare.mjs';

const wants = flag => process.argv.includes(flag);

const size = wants('--large') ? ['--large'] : [];

installPackages();

if (wants('--reset')) process.exit(run(bin('tsx'), ['scripts/reset.ts', ...size]) ? 0 : 1);

// Settings that name a hosted project are for the page that is published, and none of them for the school here.
const settings = join(root, '.env');
if (existsSync(settings) && !parseEnv(readFileSync(settings, 'utf8')).SUPABASE_URL)
  process.loadEnvFile(settings);
process.env.LOCAL_BACKEND = '1';
// The page carries it, so that visitors can try the demo: it must never be the password of anybody else.
process.env.DEMO_PASSWORD ||= 'belajar123';
// The local backend plays the game portal until the school's own is named.
process.env.GAME_PORTAL_URL ||= '/api/portal-game';

const BUILD = ['build', '--outDir', LOCAL_APP, '--emptyOutDir', '--logLevel', 'error'];
if (!wants('--dev') && isStale(LOCAL_APP)) console.log('Membangun aplikasi …');
while (!wants('--dev') && isStale(LOCAL_APP)) {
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

const DEV_URL = 'http://localhost:4311';
const options = { cwd: root, stdio: 'inherit' };
const env = { ...process.env, ...(wants('--dev') && { APP_URL: DEV_URL }) };
const children = [spawn(bin('tsx'), ['scripts/serve.ts', ...size], { ...options, env })];
if (wants('--dev')) children.push(spawn(bin('vite'), ['--logLevel', 'warn'], options));

const stop = () => {
  for (const child of children) child.kill('SIGTERM');
};
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop);
for (const child of children) {
  child.on('exit', code => {
    stop();
    process.exitCode ??= code ?? 0;
  });
}
