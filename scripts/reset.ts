/*
 * Deletes the sample data of the local backend, after making sure that no server is running on the
 * same folder; a failure that `adviceOn` knows ends with its advice instead of a stack.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { serverOf } from '../backend/folderLock.ts';
import { adviceOn } from '../backend/trouble.ts';

/**
 * DATA_DIR=/tmp/a with `--large` gives /tmp/a-large, the same folder that scripts/serve.ts would
 * use.
 */
const dataDir =
  (process.env.DATA_DIR ?? join(import.meta.dirname, '../.data')) +
  (process.argv.includes('--large') ? '-large' : '');

const url = await serverOf(dataDir);
if (url) {
  console.error(`TaviNelo sedang berjalan di ${url} dengan data ini. Hentikan dulu, lalu ulangi.`);
  process.exit(1);
}
try {
  // Only what the backend wrote there: the folder may be somebody's own.
  for (const name of ['database', 'files', 'keys.json'])
    rmSync(join(dataDir, name), { recursive: true, force: true });
} catch (error) {
  const advice = adviceOn(error, dataDir);
  if (!advice) throw error;
  console.error(advice);
  process.exit(1);
}
console.log(`Data di ${dataDir} dihapus; start berikutnya dengan folder itu membuat data contoh yang baru.`);
