const KEPT_AS = 'TaviNelo_clockAhead';
/** Answers take a moment, and name whole seconds. */
const TOLERANCE_MS = 5000;

const kept = () => Number(globalThis.localStorage?.getItem(KEPT_AS)) || 0;

/** By how much this device's clock is ahead of the server's. Known from the last answer, also after a night offline. */
let ahead: number | undefined;

export function learnServerClock({ headers }: Response): void {
  const now = Date.parse(headers.get('date') ?? '');
  if (!now) return;
  ahead ??= kept();
  const measured = Date.now() - now;
  if (Math.abs(measured - ahead) < TOLERANCE_MS) return;
  // It stays the same for as long as the clock does: what was made in order is sent in order.
  ahead = Math.abs(measured) < TOLERANCE_MS ? 0 : measured;
  try {
    localStorage.setItem(KEPT_AS, String(ahead));
  } catch {
    // Known until the page is closed.
  }
}

/**
 * A moment of this device as the server's clock tells it. Where the newer entry holds, a phone whose clock is off would
 * otherwise lose to everybody, or to nobody.
 */
export function serverTime(moment: number | string = Date.now()): Date {
  ahead ??= kept();
  return new Date(new Date(moment).getTime() - ahead);
}
