import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

/** Where a running server answers with the key of its lock. */
export const LOCK_PATH = '/api/data-folder';

const ANSWER_WITHIN_MS = 15_000;

export class FolderInUse extends Error {
  constructor(
    readonly folder: string,
    readonly url: string,
  ) {
    super(`The data in ${folder} belongs to the server that runs at ${url}`);
  }
}

interface Lock {
  url: string;
  key: string;
}

/** Whether the server that wrote the lock still runs. A process number would not tell: others get it later. */
async function isHeld({ url, key }: Lock): Promise<boolean> {
  try {
    const answer = await fetch(url + LOCK_PATH, { signal: AbortSignal.timeout(ANSWER_WITHIN_MS) });
    return (await answer.text()) === key;
  } catch (error) {
    // Somebody is there, and busy.
    return (error as Error).name === 'TimeoutError';
  }
}

const fileIn = (folder: string) => `${folder}/server.json`;

function textOf(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
}

function parseLock(text: string): Lock | undefined {
  try {
    return JSON.parse(text) as Lock;
  } catch {
    return undefined;
  }
}

/** Where the server runs that has this folder; undefined when none does. */
export async function serverOf(folder: string): Promise<string | undefined> {
  const lock = parseLock(textOf(fileIn(folder)) ?? '');
  return lock && (await isHeld(lock)) ? lock.url : undefined;
}

/** Gives the file `own` the further name `file`, unless that is held by a server which still runs. */
async function take(file: string, own: string, folder: string): Promise<void> {
  for (;;) {
    try {
      // With its content in one step: there is never half a lock.
      linkSync(own, file);
      return;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
    const found = textOf(file);
    if (found === undefined) continue;
    const lock = parseLock(found);
    if (lock && (await isHeld(lock))) throw new FolderInUse(folder, lock.url);
    // Several starts may find what a killed server has left. One at a time removes it, and only if it still lies there:
    // by now it may be the lock of another start.
    const removal = `${file}.${lock?.key ?? 'rusak'}`;
    await take(removal, own, folder);
    if (textOf(file) === found) rmSync(file);
    rmSync(removal);
  }
}

/**
 * The database's files take one server alone: two of them would overwrite what the other has acknowledged. Resolves to
 * the way to let go. By then the server must answer with the key already; what a killed one left holds nobody up.
 */
export async function lockFolder(folder: string, servedAt: string, key: string): Promise<() => void> {
  const file = fileIn(folder);
  const own = `${file}.${key}`;
  // A server on all addresses is asked on this machine's own.
  const url = servedAt.replace('//0.0.0.0:', '//127.0.0.1:').replace('//[::]:', '//[::1]:');
  writeFileSync(own, JSON.stringify({ url, key }), { mode: 0o600 });
  try {
    await take(file, own, folder);
  } finally {
    rmSync(own);
  }
  return () => rmSync(file, { force: true });
}
