// Installs what is missing. Plain Node: it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

export const root = join(import.meta.dirname, '..');

/** The application for this machine: `dist` holds the one that is published. */
export const LOCAL_APP = '.cache/local';

export function run(command, args, options = {}) {
  return spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options }).status === 0;
}

/** The command that was typed, with other settings: what it was told before still holds. */
export function again(settings) {
  const given = Object.entries({ DATA_DIR: process.env.DATA_DIR, ...settings });
  const command = process.argv.includes('--dev') ? 'npm run dev' : 'npm start';
  return [
    ...given.flatMap(([name, value]) => (value ? `${name}=${value}` : [])),
    command,
    ...(process.argv.includes('--large') ? ['-- --large'] : []),
  ].join(' ');
}

export const bin = name => join(root, 'node_modules', '.bin', name);

const readPackages = file => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;

/** Whether the installed packages are those of the list, whoever installed them, and when. */
function isInstalled() {
  if (!existsSync(join(root, 'node_modules/.package-lock.json'))) return false;
  const found = readPackages('node_modules/.package-lock.json');
  // What is optional is installed only on the platforms that it is for.
  return Object.entries(readPackages('package-lock.json')).every(
    ([name, wanted]) => !name || wanted.optional || found[name]?.version === wanted.version,
  );
}

export function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (!(major >= 24 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19))) {
    console.error(
      `Dibutuhkan Node.js 20.19, 22.12, atau mulai dari 24; yang terpasang ${process.versions.node}.`,
    );
    process.exit(1);
  }
  if (isInstalled()) return;
  console.log('Memasang pustaka …');
  if (
    !run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
      shell: process.platform === 'win32',
    })
  )
    process.exit(1);
}

function newest(path) {
  const info = statSync(join(root, path), { throwIfNoEntry: false });
  if (!info?.isDirectory()) return info?.mtimeMs ?? 0;
  return Math.max(info.mtimeMs, ...readdirSync(join(root, path)).map(name => newest(join(path, name))));
}

const SOURCES = ['src', 'public', 'index.html', 'build', 'vite.config.ts', 'package-lock.json', '.env'];

/** Whether the application built into this folder is older than what it was made of. */
export const isStale = (folder, ...further) =>
  Math.max(...[...SOURCES, ...further].map(newest)) > newest(join(folder, 'index.html'));

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

function findOnPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      try {
        accessSync(join(folder, name), constants.X_OK);
        return join(folder, name);
      } catch {
        // Not here.
      }
    }
  }
}

/** The browser for the journeys: the one named in CHROMIUM, one on the PATH, or one from the system's packages. */
export function findBrowser() {
  const found = process.env.CHROMIUM || findOnPath(BROWSERS);
  if (found) return found;
  if (process.getuid?.() === 0 && findOnPath(['apt-get'])) {
    console.log('Memasang Chromium …');
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    };
    run('apt-get', ['update', '-qq'], quiet);
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], quiet);
  }
  return findOnPath(BROWSERS);
}
