/*
 * Follows the device's position and reports each change of state through show. A start checks the
 * permission where needed, takes a quick rough position and then opens a watch, whose positions
 * pass through the rules of gpsRules before they are shown. Returning to the page runs the same
 * start again. All state lives in the closure of one trackPosition call, and isAlive guards it,
 * since awaited work may finish after the tracker has ended.
 */
import { messageOf } from '@/core/lib/text';
import { isNative, onResume } from '@/core/shell/nativeShell';
import { accuracyAfter, SAMPLES, suspicionOf } from './gpsRules';
import { currentFix, type Fix, mayLocate, watchFixes } from './location';
import { offerToSwitchOn, resetGpsOffer, tellBlocked } from './locationHelp';

export interface GpsPosition {
  coordinates: Fix | null;
  /** Why there is no position, in the user's words. */
  error: string | null;
  isLoading: boolean;
}

export const SEARCHING: GpsPosition = { coordinates: null, error: null, isLoading: true };

const BLOCKED = 'Akses lokasi diblokir permanen. Buka Pengaturan untuk mengizinkan.';
const SWITCHED_OFF = 'GPS dinonaktifkan atau sulit mendeteksi lokasi. Pastikan GPS aktif.';
const BROKEN = 'Terjadi kesalahan sistem saat memuat GPS.';

interface TrackerOptions {
  highAccuracy: boolean;
  /** The user has asked for another try: the permission is requested again. */
  isRetry: boolean;
  show: (position: GpsPosition) => void;
  suspect: (reason: string) => void;
}

/** Returns to the page: its clock has stood still, and the phone may be elsewhere. */
function whenBack(back: () => void): () => void {
  if (isNative()) return onResume(back);
  // The event also fires when the page is hidden, which must not start anything.
  const seen = () => document.visibilityState === 'visible' && back();
  document.addEventListener('visibilitychange', seen);
  return () => document.removeEventListener('visibilitychange', seen);
}

/** Keeps the best believable position of the device up to date. Returns what ends it. */
export function trackPosition({ highAccuracy, isRetry, show, suspect }: TrackerOptions): () => void {
  let position = SEARCHING;
  let best = Number.POSITIVE_INFINITY;
  let acceptedAt = 0;
  let samples: Fix[] = [];
  let isAlive = true;
  let isStarting = false;
  let stopWatch = () => {};

  // Every report passes through here, so nothing is shown once the tracker has ended. Fields left
  // out of the change keep their value.
  function update(change: Partial<GpsPosition>) {
    if (!isAlive) return;
    position = { ...position, ...change };
    show(position);
  }
  const fail = (error: string) => update({ coordinates: null, error, isLoading: false });

  function accept(fix: Fix, accuracy: number) {
    best = accuracy;
    acceptedAt = Date.now();
    update({ coordinates: fix, error: null, isLoading: false });
  }

  function onFix(fix: Fix) {
    if (!isAlive) return;
    // Dropped positions count as samples too: a suspicion is judged on what the device reports,
    // not on what is shown.
    samples = [...samples, fix].slice(-SAMPLES);
    const reason = suspicionOf(samples);
    if (reason) suspect(reason);
    const accuracy = accuracyAfter(fix, { shown: position.coordinates, best, acceptedAt }, Date.now());
    if (accuracy !== null) accept(fix, accuracy);
  }

  function onFailure() {
    if (!isAlive) return;
    // A position already shown outlives a lost signal; the error appears only when there is none.
    if (!position.coordinates) update({ error: SWITCHED_OFF, isLoading: false });
    offerToSwitchOn();
  }

  async function locate() {
    stopWatch();
    stopWatch = () => {};
    // On a first try in a browser this step is skipped, as asking for the position itself brings
    // up the browser's question.
    if ((isNative() || isRetry) && !(await mayLocate(isRetry))) {
      if (isAlive) tellBlocked();
      return fail(BLOCKED);
    }
    // Forgets the old best, so the next position is taken whatever its accuracy: 80 is below
    // infinity and becomes the new best. Otherwise a sharp position from before the pause could
    // keep out newer ones.
    best = Number.POSITIVE_INFINITY;
    acceptedAt = Date.now();
    // A rough position within three seconds; the satellites refine it.
    const rough = { enableHighAccuracy: false, timeout: 3000, maximumAge: 10_000 };
    // Failing here is no error yet, as the watch may still find a position.
    const first = await currentFix(rough).catch(() => null);
    if (first) accept(first, first.accuracy);
    if (!isAlive) return;
    const precise = { enableHighAccuracy: highAccuracy, timeout: 8000, maximumAge: 0 };
    const stop = await watchFixes(precise, onFix, onFailure);
    // The tracker may have ended while the watch was being opened. Its stopWatch has already run
    // by then, so the new watch has to be ended here.
    if (isAlive) stopWatch = stop;
    else stop();
  }

  async function start() {
    // Two starts at once would each open a watch, and stopWatch could end only the later one.
    if (isStarting) return;
    isStarting = true;
    // Coordinates already shown stay while the new search runs.
    update({ isLoading: true });
    try {
      await locate();
    } catch (error) {
      fail(messageOf(error) || BROKEN);
    } finally {
      isStarting = false;
    }
  }

  void start();
  const stopListening = whenBack(() => {
    resetGpsOffer();
    void start();
  });
  return () => {
    isAlive = false;
    stopListening();
    stopWatch();
  };
}
