const RELOADED_AT = 'tavinelo_chunk_reload';
const RELOAD_PAUSE_MS = 15_000;
const TAKE_OVER_MS = 20_000;
const LOOK_AGAIN_MS = 5000;
/** A version's first files come one by one: a slow line takes a minute for them. */
const ARRIVAL_MS = 180_000;
const HAND_OVER_MS = 5000;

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

/** An address with this is answered by the server, past any worker: see `public/direct-requests.js`. */
const FROM_SERVER = 'terbaru';

function withoutMark(): void {
  const address = new URL(location.href);
  address.searchParams.delete(FROM_SERVER);
  history.replaceState(history.state, '', address);
}
if (globalThis.location?.search?.includes(FROM_SERVER)) withoutMark();

const next = (target: EventTarget, event: string) =>
  new Promise(resolve => target.addEventListener(event, resolve, { once: true }));

const within = <T>(ms: number, work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work.catch(() => undefined), new Promise<undefined>(resolve => setTimeout(resolve, ms))]);

/** The version that waits, or is found now, once its first files are on the device. */
async function newestVersion(registration: ServiceWorkerRegistration): Promise<ServiceWorker | null> {
  // Also beside one that waits: the school may have got yet another since. A line that is there and carries nothing would
  // never answer.
  await within(registration.waiting ? LOOK_AGAIN_MS : TAKE_OVER_MS, registration.update());
  const { installing } = registration;
  while (installing?.state === 'installing') await next(installing, 'statechange');
  return registration.waiting;
}

/** Says to all tabs and to the earlier version's worker that the next one is to take over: see `public/hand-over.js`. */
export const HAND_OVER = 'hand-over';

/** Lets a version serve the pages from here on: one that is opened before it does is the old one again, or never comes. */
async function takeOver(worker: ServiceWorker): Promise<void> {
  const earlier = new BroadcastChannel(HAND_OVER);
  while (worker.state !== 'activated' && worker.state !== 'redundant') {
    if (worker.state === 'installed') {
      earlier.postMessage(null);
      worker.postMessage({ type: 'SKIP_WAITING' });
    }
    // Another tab may ask the earlier version for a file at any moment, and it would fetch that first.
    await within(HAND_OVER_MS, next(worker, 'statechange'));
  }
}

/** This page as the server has it. */
function addressFromServer(): URL {
  const address = new URL(location.href);
  address.searchParams.set(FROM_SERVER, '');
  return address;
}

/** Waits for the version to take over, or for a server that answers: on a dead line the page would be left for an empty one. */
async function untilReachable(worker: ServiceWorker): Promise<void> {
  while (worker.state === 'installed' && !(await within(LOOK_AGAIN_MS, fetch(addressFromServer())))?.ok)
    await within(HAND_OVER_MS, next(worker, 'statechange'));
}

/**
 * Opens the page again with the newest version there is. A plain reload would bring the one that the device keeps.
 * Other tabs stay as they are: somebody may be typing there, and so may whoever has left the screen that `isWanted` for.
 * `isHurried`: the earlier version would do as well.
 */
export async function openNewestVersion({
  isWanted = (): boolean => true,
  isHurried = false,
} = {}): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined);
  const patience = isHurried ? TAKE_OVER_MS : ARRIVAL_MS;
  const worker = registration && (await within(patience, newestVersion(registration)));
  if (!isWanted()) return;
  if (worker) {
    await within(TAKE_OVER_MS, takeOver(worker));
    await untilReachable(worker);
  }
  if (!isWanted()) return;
  // From here on: the wait may have outlasted the pause, and the page would come back for ever.
  sessionStorage.setItem(RELOADED_AT, String(Date.now()));
  // Other tabs can keep the earlier version awake. It would bring the old page again, or none at all.
  if (worker?.state === 'installed') location.replace(addressFromServer());
  else location.reload();
}

/**
 * After a new version was published, or taken back, the files that an open page still knows are gone: one reload brings
 * the new ones. Only for a screen that the user is opening: code that was fetched ahead or for a button fails in its own
 * way, and what somebody has typed stays. A second failure soon after is left to the screen, else the page would reload
 * for ever. Tells whether the page is about to go.
 */
export function reloadForNewCode(open: () => void): boolean {
  // Without a connection a reload would lose the page that still works.
  if (!navigator.onLine) return false;
  const last = Number(sessionStorage.getItem(RELOADED_AT) ?? 0);
  if (Date.now() - last <= RELOAD_PAUSE_MS) return false;
  sessionStorage.setItem(RELOADED_AT, String(Date.now()));
  open();
  return true;
}
