import { createHmac } from 'node:crypto';
import { join } from 'node:path';
import { keepInitialPassword } from '../backend/auth.ts';
import { FolderInUse } from '../backend/folderLock.ts';
import { startBackend } from '../backend/server.ts';
import { adviceOn } from '../backend/trouble.ts';
import { todayWib } from '../src/core/lib/dates.ts';
import { uploadSampleBanners } from '../supabase/seed/banners.ts';
import { SAMPLE_ACCOUNTS, sampleSchools, topUpSampleSchools } from '../supabase/seed/sampleSchools.ts';
import { again, LOCAL_APP } from './prepare.mjs';

const root = join(import.meta.dirname, '..');
const today = todayWib();
const port = Number(process.env.PORT ?? 4310);
const size = process.argv.includes('--large') ? 'large' : 'full';
const dataDir = process.env.DATA_DIR ?? join(root, '.data');
const sample = sampleSchools(today, size);
// The ordinary sample stays as it is beside the large one.
const folder = size === 'large' ? `${dataDir}-large` : dataDir;

/** Ends the start with a sentence that says what to do; a fault of the program itself is thrown on. */
function giveUp(error: Error & { code?: string }): never {
  let advice = adviceOn(error, folder);
  if (error instanceof FolderInUse)
    advice = `TaviNelo sudah berjalan di ${error.url} dengan data yang sama. Hentikan dulu, atau pilih folder data lain: ${again({ DATA_DIR: '.data-2', PORT: port })}`;
  if (error.code === 'EADDRINUSE')
    advice = `Port ${port} sudah dipakai. Hentikan program itu, atau pilih port lain: ${again({ PORT: port + 10 })}`;
  if (!advice) throw error;
  console.error(advice);
  process.exit(1);
}

const backend = await startBackend({
  dataDir: folder,
  host: process.env.HOST ?? '127.0.0.1',
  port,
  staticDir: process.env.STATIC_DIR ?? join(root, LOCAL_APP),
  prepare: {
    ...sample,
    run: pg => {
      console.log(
        `Membuat sekolah contoh${sample.isLarge ? '; yang besar perlu satu atau dua menit' : ''} …`,
      );
      return sample.run(pg);
    },
  },
}).catch(giveUp);
// The keys of payment gateways are sealed with a secret that this installation already keeps beside its data.
process.env.PAYMENT_ENCRYPTION_KEY ??= backend.tokens.keys.signing;
// The game portal gets one of its own, from which the other can't be guessed.
process.env.GAME_PORTAL_SIGNING_SECRET ??= createHmac('sha256', backend.tokens.keys.signing)
  .update('game portal')
  .digest('base64url');
// The schools go on living: the days since the last start are filled in, and nothing written meanwhile is touched.
await topUpSampleSchools(backend.db.pg, { today })
  .then(() => uploadSampleBanners(backend))
  .then(() => keepInitialPassword(backend.db, process.env.INITIAL_PASSWORD))
  .catch(giveUp);

const rows = SAMPLE_ACCOUNTS.filter(
  (account, index) => SAMPLE_ACCOUNTS.findIndex(other => other.peran === account.peran) === index,
);
const width = Math.max(...rows.map(({ username }) => username.length));
console.log(
  `\nTaviNelo berjalan di ${process.env.APP_URL ?? backend.url}\n\nAkun contoh (kata sandi: ${rows[0]?.password})`,
);
for (const { username, nama, peran } of rows) console.log(`  ${username.padEnd(width)}  ${nama} · ${peran}`);
console.log();

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => void backend.close().finally(() => process.exit(0)));
}
