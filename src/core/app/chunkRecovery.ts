const RELOADED_AT = 'tavinelo_chunk_reload';
const RELOAD_PAUSE_MS = 15_000;

const MISSING_CODE =
  /Failed to fetch dynamically imported module|error loading dynamically imported module|Importing a module script failed|Unable to preload CSS/;

/** Whether a screen failed because its code has not arrived. */
export const isMissingCode = (error: Error | null): boolean =>
  error?.name === 'ChunkLoadError' || MISSING_CODE.test(error?.message ?? '');

/**
 * After a new version was published, the files that an open page still knows are gone: one reload brings the new
 * ones. Only for a screen that the user is opening: code that was fetched ahead or for a button fails in its own way,
 * and what somebody has typed stays. A second failure soon after is left to the screen, else the page would reload for
 * ever. Tells whether the page is about to go.
 */
export function reloadForNewCode(reload = () => location.reload()): boolean {
  // Without a connection a reload would lose the page that still works.
  if (!navigator.onLine) return false;
  const last = Number(sessionStorage.getItem(RELOADED_AT) ?? 0);
  if (Date.now() - last <= RELOAD_PAUSE_MS) return false;
  sessionStorage.setItem(RELOADED_AT, String(Date.now()));
  reload();
  return true;
}
