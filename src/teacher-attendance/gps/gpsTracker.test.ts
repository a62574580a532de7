// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type GpsPosition, trackPosition } from './gpsTracker';
import type { Fix } from './location';

/**
 * Vitest lifts vi.mock above the imports, so the state its factory uses has to be lifted as well.
 */
const shell = vi.hoisted(() => ({
  first: null as Fix | null,
  isAllowed: true,
  watches: [] as { onFix: (fix: Fix) => void; onFailure: () => void; isOver: boolean }[],
}));

vi.mock('./location', () => ({
  mayLocate: async () => shell.isAllowed,
  // With no first position set, the quick request fails as a timeout would, and the tracker has to
  // rely on its watch.
  currentFix: async () => shell.first ?? Promise.reject(new Error('timeout')),
  watchFixes: async (_: unknown, onFix: (fix: Fix) => void, onFailure: () => void) => {
    const watch = { onFix, onFailure, isOver: false };
    shell.watches.push(watch);
    // An ended watch stays in the list and is only marked, so the tests can count those still
    // running.
    return () => {
      watch.isOver = true;
    };
  },
}));
vi.mock('@/core/app/dialogService', () => ({ dialogService: { fire: vi.fn(async () => ({})) } }));

const GATE = { lat: -6.5898, lng: 106.8062, accuracy: 12 };
let shown: GpsPosition[];

const track = (isRetry = false) =>
  trackPosition({
    highAccuracy: true,
    isRetry,
    show: position => shown.push(position),
    suspect: () => undefined,
  });
/**
 * A timer runs after the promise callbacks already queued, which gives the tracker's chain of
 * awaits time to finish.
 */
const settled = () => new Promise(resolve => setTimeout(resolve));

beforeEach(() => {
  shown = [];
  Object.assign(shell, { first: null, isAllowed: true, watches: [] });
});
let stop = () => {};
// Ends the tracker even when a test fails, or its listener on the document would still answer
// events sent by a later test.
afterEach(() => stop());

it('shows the rough position at once and a better one later, and keeps it when the signal goes', async () => {
  shell.first = { ...GATE, accuracy: 80 };
  stop = track();
  await settled();
  expect(shown.at(-1)).toEqual({ coordinates: shell.first, error: null, isLoading: false });
  // Accuracy 12 beats the 80 held so far, so this position replaces the first.
  shell.watches[0]!.onFix(GATE);
  shell.watches[0]!.onFailure();
  expect(shown.at(-1)).toEqual({ coordinates: GATE, error: null, isLoading: false });
});

it('says why there is no position', async () => {
  stop = track();
  await settled();
  shell.watches[0]!.onFailure();
  expect(shown.at(-1)?.error).toContain('GPS dinonaktifkan');
  stop();
  shell.isAllowed = false;
  // A retry asks for the permission outside the phone shell too, which a first start doesn't.
  stop = track(true);
  await settled();
  expect(shown.at(-1)?.error).toContain('Akses lokasi diblokir');
  // The one watch is from the first tracker: a blocked start gives up before it opens another.
  expect(shell.watches).toHaveLength(1);
});

it('leaves no watch behind when the page closes while it starts, nor when one comes back to it', async () => {
  // Ends the tracker in the same breath as it starts, while its first request is still pending.
  track()();
  await settled();
  expect(shell.watches.filter(({ isOver }) => !isOver)).toEqual([]);
  stop = track();
  await settled();
  // Coming back starts anew, and the old watch must be ended before the new one opens.
  document.dispatchEvent(new Event('visibilitychange'));
  await settled();
  expect(shell.watches.filter(({ isOver }) => !isOver)).toHaveLength(1);
});
