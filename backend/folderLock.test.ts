/*
 * Races six calls of lockFolder for one temporary folder, forty times over, each round starting
 * from a lock file that a dead server might have left. One small HTTP server answers for every
 * address a lock can name, so its replies decide which locks count as held. A round must end with
 * one winner, five refusals and an empty folder.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { FolderInUse, LOCK_PATH, lockFolder } from './folderLock.ts';

it('goes to one of several starts at once, whatever a killed server has left', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lock-'));
  // Each start answers with its own key, the killed one with none.
  const server = createServer((request, response) => {
    const key = request.url!.slice(1, -LOCK_PATH.length);
    setTimeout(() => response.end(key === 'mati' ? '' : key), Math.random() * 5);
  });
  await new Promise<void>(ready => server.listen(0, '127.0.0.1', ready));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  for (let round = 0; round < 40; round++) {
    // Remainder 0 gives an empty file, 1 text that is no JSON, and 2 a readable lock whose address
    // answers with the wrong key.
    const left = ['', 'rusak', JSON.stringify({ url: `${url}/mati`, key: 'mati' })][round % 3]!;
    writeFileSync(join(folder, 'server.json'), left);
    const starts = await Promise.allSettled(
      Array.from({ length: 6 }, async (_, n) => {
        const key = `${round}-${n}`;
        await new Promise(resolve => setTimeout(resolve, Math.random() * 10));
        return lockFolder(folder, `${url}/${key}`, key);
      }),
    );
    const won = starts.filter(start => start.status === 'fulfilled');
    const lost = starts.filter(start => start.status === 'rejected');
    expect(won).toHaveLength(1);
    expect(lost.every(({ reason }) => reason instanceof FolderInUse)).toBe(true);
    won[0]!.value();
    expect(readdirSync(folder)).toEqual([]);
  }
  server.close();
  rmSync(folder, { recursive: true });
});
