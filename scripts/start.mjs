// One command from a fresh copy to a running school: installs, builds and starts what is missing.
import { spawn } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { bin, installPackages, isStale, root, run } from './prepare.mjs';

const wants = flag => process.argv.includes(flag);

if (wants('--reset')) {
  const dataDir = (process.env.DATA_DIR ?? join(root, '.data')) + (wants('--large') ? '-large' : '');
  // Only what the backend wrote there: the folder may be somebody's own.
  for (const name of ['database', 'files', 'keys.json'])
    rmSync(join(dataDir, name), { recursive: true, force: true });
  console.log('Data contoh dihapus; `npm start` membuatnya kembali.');
  process.exit(0);
}

installPackages();

if (existsSync(join(root, '.env'))) process.loadEnvFile(join(root, '.env'));
// The page carries it, so that visitors can try the demo: it must never be the password of anybody else.
process.env.DEMO_PASSWORD ||= 'belajar123';
// The local backend plays the game portal until the school's own is named.
process.env.GAME_PORTAL_URL ||= '/api/portal-game';

if (!wants('--dev') && isStale('dist') && !run(bin('vite'), ['build', '--logLevel', 'warn'])) process.exit(1);

const DEV_URL = 'http://localhost:4311';
const options = { cwd: root, stdio: 'inherit' };
const env = { ...process.env, ...(wants('--dev') && { APP_URL: DEV_URL }) };
const size = wants('--large') ? ['--large'] : [];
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
