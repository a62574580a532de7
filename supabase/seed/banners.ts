import { readdirSync, readFileSync } from 'node:fs';
import type { Backend } from '../../backend/server.ts';

const FOLDER = `${import.meta.dirname}/banners`;
const FEED = 'launcher-banners.json';
/** What the server answers to whatever would be stored without room for it. */
const FULL = 503;

/** Gives the home screen its banners. A feed that is there already only follows this server to another port. */
export async function uploadSampleBanners({ url, fetch, tokens }: Backend): Promise<void> {
  const storage = `${url}/storage/v1/object`;
  const known = await fetch(new Request(`${storage}/public/app-updates/banners/${FEED}`));
  const earlier = known.ok ? await known.text() : null;
  // Banners lead to whole addresses, since they may be those of other applications.
  const feed = (earlier ?? readFileSync(`${FOLDER}/${FEED}`, 'utf8')).replace(
    /\{app\}|http:\/\/(localhost|127\.0\.0\.1):\d+/g,
    process.env.APP_URL ?? url,
  );
  if (feed === earlier) return;
  // The feed last: it names the pictures.
  const pictures = earlier ? [] : readdirSync(FOLDER).filter(name => name !== FEED);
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
    // A full disk is told of already, and the school opens without them.
    if (reply.status === FULL) return;
    if (!reply.ok) throw new Error(`Banner ${name}: ${await reply.text()}`);
  }
}
