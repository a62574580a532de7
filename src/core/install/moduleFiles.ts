interface Listing {
  /** Each with its size on the way, in bytes. */
  files: [name: string, bytes: number][];
  /** By screen, the places of its files in the list above. */
  screens: Record<string, number[]>;
}

const isKept = async (name: string): Promise<boolean> => Boolean(await caches.match(`/${name}`));

/** The files of these screens that the device would miss without a connection. */
export async function missingFiles(screens: readonly string[]): Promise<Listing['files']> {
  const reply = await fetch('/screens.json', { cache: 'no-cache' });
  const listing = (await reply.json()) as Listing;
  const wanted = new Set(screens.flatMap(screen => listing.screens[screen] ?? []));
  const files = listing.files.filter((_, place) => wanted.has(place));
  const kept = await Promise.all(files.map(([name]) => isKept(name)));
  return files.filter((_, place) => !kept[place]);
}

/** The service worker stores a file only after it has handed it over. */
const STORING_MS = 1000;

/** Fetches files one by one, behind everything that the user asks for. Fails unless the service worker has kept them all. */
export async function fetchFiles(files: Listing['files'], signal: AbortSignal): Promise<void> {
  for (const [name] of files) {
    const reply = await fetch(`/${name}`, { priority: 'low', signal });
    if (!reply.ok) throw new Error(`${name}: ${reply.status}`);
    await reply.arrayBuffer();
  }
  if (files.length > 0) await new Promise(resolve => setTimeout(resolve, STORING_MS));
  const kept = await Promise.all(files.map(([name]) => isKept(name)));
  if (kept.includes(false)) throw new Error('The device has no room left');
}

/** Whether the user pays for what is fetched, or has asked to save it. Not every browser tells. */
export function isLineMetered(): boolean {
  const { connection } = navigator as { connection?: { saveData?: boolean; type?: string } };
  return connection?.saveData === true || connection?.type === 'cellular';
}
