import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react';

function watchPage(changed: () => void) {
  document.addEventListener('visibilitychange', changed);
  return () => document.removeEventListener('visibilitychange', changed);
}

/** Whether an element is there to be seen: not on a kept tab that is hidden, nor on a page in the background. */
export function useIsShown(element: RefObject<HTMLElement | null>): boolean {
  const [hasRoom, setHasRoom] = useState(true);
  useEffect(() => {
    const watcher = new ResizeObserver(([entry]) => setHasRoom(entry!.contentRect.width > 0));
    watcher.observe(element.current!);
    return () => watcher.disconnect();
  }, [element]);
  const isPageShown = useSyncExternalStore(watchPage, () => document.visibilityState === 'visible');
  return hasRoom && isPageShown;
}

/** Keeps the display from going dark in the hand of somebody who only holds it. */
export function useAwakeScreen(isOn: boolean): void {
  useEffect(() => {
    if (!isOn || !('wakeLock' in navigator)) return;
    // Refused when the battery is low: the camera works all the same.
    const lock = navigator.wakeLock.request('screen').catch(() => null);
    return () => void lock.then(held => held?.release());
  }, [isOn]);
}
