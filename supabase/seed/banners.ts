import { readdirSync, readFileSync } from 'node:fs';
import type { Backend } from '../../backend/server.ts';

const FOLDER = `${import.meta.dirname}/banners`;
const FEED = 'launcher-banners.json';

/** Gives the home screen its banners. A feed that is there already stays as it is. */
export async function uploadSampleBanners({ url, fetch, tokens }: Backend): Promise<void> {
  const storage = `${url}/storage/v1/object`;
  const known = await fetch(new Request(`${storage}/public/app-updates/banners/${FEED}`));
  if (known.ok) return;
  // Banners lead to whole addresses, since they may be those of other applications.
  const feed = readFileSync(`${FOLDER}/${FEED}`, 'utf8').replaceAll('{app}', process.env.APP_URL ?? url);
  // The feed last: it names the pictures.
  const pictures = readdirSync(FOLDER).filter(name => name !== FEED);
  for (const name of [...pictures, FEED]) {
    const reply = await fetch(
      new Request(`${storage}/app-updates/banners/${name}`, {
        method: 'PUT',
        headers: {
          apikey: tokens.keys.service,
          'Content-Type': name === FEED ? 'application/json' : 'image/webp',
          'Cache-Control': name === FEED ? 'no-cache' : 'max-age=31536000',
        },
        body: name === FEED ? feed : readFileSync(`${FOLDER}/${name}`),
      }),
    );
    if (!reply.ok) throw new Error(`Banner ${name}: ${await reply.text()}`);
  }
}
