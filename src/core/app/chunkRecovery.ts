const RELOADED_AT = 'tavinelo_chunk_reload';
const RELOAD_PAUSE_MS = 15_000;

let reloading = false;

/** The page is about to go: what fails now is not worth telling. */
export const isReloading = (): boolean => reloading;

/**
 * After a new version was published, the files that an open page still knows are gone: one reload brings the new
 * ones. A second failure soon after is left to the error boundary, else the page would reload for ever.
 */
export function armChunkRecovery(reload = () => location.reload()): void {
  window.addEventListener('vite:preloadError', event => {
    // Without a connection a reload would lose the page that still works.
    if (!navigator.onLine) return;
    const last = Number(sessionStorage.getItem(RELOADED_AT) ?? 0);
    if (Date.now() - last <= RELOAD_PAUSE_MS) return;
    event.preventDefault();
    sessionStorage.setItem(RELOADED_AT, String(Date.now()));
    reloading = true;
    reload();
  });
}
