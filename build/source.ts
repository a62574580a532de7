import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { normalizePath } from 'vite';

/** The full name of a file or folder in `src/`. One that has moved would otherwise lose its place without a word. */
export function source(name: string): string {
  const path = join(import.meta.dirname, '../src', name);
  if (!existsSync(path)) throw new Error(`A file in build/ names src/${name}, which isn't there.`);
  return normalizePath(path);
}

/** Tells whether a module lies in one of these folders. */
export function within(...folders: string[]): (id: string) => boolean {
  const starts = folders.map(folder => `${source(folder)}/`);
  return id => starts.some(start => id.startsWith(start));
}
