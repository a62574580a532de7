const RELOADED_AT = 'tavinelo_chunk_reload';
const RELOAD_PAUSE_MS = 15_000;
/** Longer than a phone needs to fetch a version's first files. */
const TAKE_OVER_MS = 20_000;

const MISSING_CODE =
  /Failed to fetch dynamically imported module|error loading dynamically imported module|Importing a module script failed|Unable to preload CSS/;

/** Whether a screen failed because its code has not arrived. */
export const isMissingCode = (error: Error | null): boolean =>
  error?.name === 'ChunkLoadError' || MISSING_CODE.test(error?.message ?? '');

const JUST_NOW_MS = 1000;
let missedAt = Number.NEGATIVE_INFINITY;
globalThis.addEventListener?.('vite:preloadError', () => {
  missedAt = performance.now();
});

/** Whether the failure that is being told now is one of missing code: a button knows only that its work has failed. */
export const hasMissedCode = (): boolean => navigator.onLine && performance.now() - missedAt < JUST_NOW_MS;

const next = (target: EventTarget, event: string) =>
  new Promise(resolve => target.addEventListener(event, resolve, { once: true }));

/** Lets the version that waits, or is found now, serve the pages from here on. */
async function takeOver(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration) return;
  if (!registration.waiting) await registration.update();
  const worker = registration.waiting ?? registration.installing;
  if (!worker) return;
  const isTaken = next(navigator.serviceWorker, 'controllerchange');
  while (worker.state === 'installing') await next(worker, 'statechange');
  if (worker.state === 'redundant') return;
  worker.postMessage({ type: 'SKIP_WAITING' });
  await isTaken;
}

/**
 * Opens the page again with the newest version there is. A plain reload would bring the one that the device keeps.
 * Other tabs stay as they are: somebody may be typing there.
 */
export async function openNewestVersion(reload = () => location.reload()): Promise<void> {
  const limit = new Promise(resolve => setTimeout(resolve, TAKE_OVER_MS));
  await Promise.race([takeOver().catch(() => undefined), limit]);
  reload();
}

/**
 * After a new version was published, or taken back, the files that an open page still knows are gone: one reload brings
 * the new ones. Only for a screen that the user is opening: code that was fetched ahead or for a button fails in its own
 * way, and what somebody has typed stays. A second failure soon after is left to the screen, else the page would reload
 * for ever. Tells whether the page is about to go.
 */
export function reloadForNewCode(open: () => void = openNewestVersion): boolean {
  // Without a connection a reload would lose the page that still works.
  if (!navigator.onLine) return false;
  const last = Number(sessionStorage.getItem(RELOADED_AT) ?? 0);
  if (Date.now() - last <= RELOAD_PAUSE_MS) return false;
  sessionStorage.setItem(RELOADED_AT, String(Date.now()));
  open();
  return true;
}
