// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';
import { isMissingCode, openNewestVersion, reloadForNewCode } from './chunkRecovery';

// The table cases below all start at the same faked hour, so a reload mark left in sessionStorage
// by one would make `reloadForNewCode` refuse in the next.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  sessionStorage.clear();
});

it('reloads once for missing code, and leaves a second failure soon after to the screen', () => {
  const reload = vi.fn();
  vi.useFakeTimers({ now: Date.parse('2027-01-13T07:00:00Z') });
  expect(reloadForNewCode(reload)).toBe(true);
  vi.advanceTimersByTime(10_000);
  expect(reloadForNewCode(reload)).toBe(false);
  // The refused call does not renew the mark, so the pause still counts from the first reload: 10
  // s is inside the 15 s, 10 + 6 = 16 s is past it.
  vi.advanceTimersByTime(6_000);
  expect(reloadForNewCode(reload)).toBe(true);
  expect(reload).toHaveBeenCalledTimes(2);
});

it.each([
  ['Failed to fetch dynamically imported module: http://x/assets/Presensi-1.js', true],
  ['Unable to preload CSS for /assets/Login-1.css', true],
  ['Failed to fetch', false],
])('tells missing code from other failures: %s', (message, isMissing) => {
  expect(isMissingCode(new TypeError(message))).toBe(isMissing);
});

it.each([
  ['opens it when it is there', 'installed', true, 1],
  ['leaves a second failure to the screen when it never came', 'redundant', true, 1],
  ['lets whoever has left the screen go on typing', 'installed', false, 0],
])('a version that takes a minute to arrive: %s', async (_, end, isWanted, reloads) => {
  vi.useFakeTimers({ now: Date.parse('2027-01-14T07:00:00Z') });
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const version = (state: string) => Object.assign(new EventTarget(), { state, postMessage: vi.fn() });
  // Nobody has taken the one before it either.
  const [worker, missed] = [version('installing'), version('installed')];
  // `waiting` is set before the event goes out, because `newestVersion` reads it as soon as its
  // wait for `statechange` ends.
  const become = (state: string) => {
    worker.state = state;
    if (state === 'installed') registration.waiting = worker;
    worker.dispatchEvent(new Event('statechange'));
  };
  // Stands in for a worker that obeys SKIP_WAITING: it activates 100 ms after being asked, which
  // ends the loop in `takeOver`.
  worker.postMessage.mockImplementation(() => setTimeout(become, 100, 'activated'));
  const registration = {
    waiting: end === 'installed' ? missed : null,
    installing: worker,
    active: null,
    update: async () => undefined,
  };
  vi.stubGlobal('navigator', { onLine: true, serviceWorker: { getRegistration: async () => registration } });

  const open = () => void openNewestVersion({ isWanted: () => isWanted });
  expect(reloadForNewCode(open)).toBe(true);
  // One minute is well within the 180 s of patience for an arriving version, so nothing may reload
  // yet, even with `missed` already waiting.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reload).not.toHaveBeenCalled();
  become(end);
  await vi.advanceTimersByTimeAsync(1000);
  expect(reload).toHaveBeenCalledTimes(reloads);
  expect(missed.postMessage).not.toHaveBeenCalled();
  // `openNewestVersion` marks the time again just before it reloads. With only the first mark, now
  // 61 s old, this call would return true and the page could reload in a loop.
  if (reloads) expect(reloadForNewCode(open)).toBe(false);
});

// This worker ignores the request to take over and stays `installed`, so `takeOver` is given up
// after 20 s and the server is then tried about every 5 s.
it('goes past an earlier version that other tabs keep awake, once the server answers', async () => {
  vi.useFakeTimers({ now: Date.parse('2027-01-15T07:00:00Z') });
  const replace = vi.spyOn(location, 'replace').mockReturnValue();
  const waiting = Object.assign(new EventTarget(), { state: 'installed', postMessage: vi.fn() });
  const registration = { waiting, installing: null, update: async () => undefined };
  vi.stubGlobal('navigator', { onLine: true, serviceWorker: { getRegistration: async () => registration } });
  let isDead = true;
  vi.stubGlobal('fetch', async () =>
    isDead ? Promise.reject(new TypeError('Failed to fetch')) : new Response(),
  );
  void openNewestVersion();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(replace).not.toHaveBeenCalled();
  isDead = false;
  // The next try comes at most 5 s after the server is back, so 10 s is enough. As the worker
  // still waits, the page leaves through `replace` with the mark in its address, not through
  // `reload`.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(replace.mock.calls.map(([address]) => new URL(address).search)).toEqual(['?terbaru=']);
});
