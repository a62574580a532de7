// A new version may take over while there is no connection. It brings along the files of each screen that the device has
// whole, and counts as installed only with them.
const MODULES = 'modules';
const MOST_FILES = 600;

async function bringAlong() {
  const modules = await caches.open(MODULES);
  const isKept = async name => Boolean(await caches.match(`/${name}`));
  const reply = await fetch('/screens.json', { cache: 'no-cache' });
  const next = await reply.clone().json();
  const earlier = (await (await modules.match('/screens.json'))?.json()) ?? { screens: {} };
  const wanted = new Set();
  for (const [screen, places] of Object.entries(earlier.screens)) {
    const kept = await Promise.all(places.map(at => isKept(earlier.files[at][0])));
    if (!kept.includes(false)) for (const at of next.screens[screen] ?? []) wanted.add(next.files[at][0]);
  }
  for (const old of (await modules.keys()).slice(0, -MOST_FILES)) await modules.delete(old);
  // A device without room takes the new version all the same.
  const keep = (name, file) => modules.put(`/${name}`, file).catch(() => undefined);
  for (const name of wanted) {
    if (await isKept(name)) continue;
    const file = await fetch(`/${name}`, { cache: 'no-cache' });
    // While a version is being published, a page may stand in for a file.
    if (!file.ok || file.headers.get('Content-Type')?.includes('text/html'))
      throw new Error(`No ${name} yet`);
    await keep(name, new Response(await file.blob(), file));
  }
  await keep('screens.json', reply);
}

self.addEventListener('install', event => event.waitUntil(bringAlong()));
