import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';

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

export interface FolderLock {
  key: string;
  release(): void;
}

/** Whether the server that wrote the lock still runs. A process number would not tell: others get it later. */
async function isHeld({ url, key }: { url: string; key: string }): Promise<boolean> {
  try {
    const answer = await fetch(url + LOCK_PATH, { signal: AbortSignal.timeout(ANSWER_WITHIN_MS) });
    return (await answer.text()) === key;
  } catch (error) {
    // Somebody is there, and busy.
    return (error as Error).name === 'TimeoutError';
  }
}

/**
 * The database's files take one server alone: two of them would overwrite what the other has acknowledged. Gives the
 * key to answer with, and the way to let go; what a killed server left behind holds nobody up.
 */
export async function lockFolder(folder: string, servedAt: string): Promise<FolderLock> {
  const file = `${folder}/server.json`;
  const key = randomUUID();
  // A server on all addresses is asked on this machine's own.
  const url = servedAt.replace('//0.0.0.0:', '//127.0.0.1:').replace('//[::]:', '//[::1]:');
  const lock = JSON.stringify({ url, key });
  for (;;) {
    try {
      writeFileSync(file, lock, { flag: 'wx', mode: 0o600 });
      return { key, release: () => rmSync(file, { force: true }) };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
    const found = readFileSync(file, 'utf8');
    const holder = /^\{.*\}$/s.test(found) ? (JSON.parse(found) as { url: string; key: string }) : undefined;
    if (holder && (await isHeld(holder))) throw new FolderInUse(folder, holder.url);
    rmSync(file, { force: true });
  }
}
