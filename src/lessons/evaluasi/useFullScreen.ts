import { type RefObject, useSyncExternalStore } from 'react';

function subscribe(changed: () => void) {
  document.addEventListener('fullscreenchange', changed);
  return () => document.removeEventListener('fullscreenchange', changed);
}

const isFull = () => Boolean(document.fullscreenElement);

/** Whether the page is in full-screen mode, however it got there, and what turns it for one element. */
export function useFullScreen(element: RefObject<HTMLElement | null>) {
  const isFullScreen = useSyncExternalStore(subscribe, isFull);
  /** Where the platform offers none, nothing happens. */
  async function turn() {
    try {
      if (isFull()) await document.exitFullscreen();
      else await element.current?.requestFullscreen?.();
    } catch (error) {
      console.warn('Layar penuh ditolak:', error);
    }
  }
  return { isFullScreen, turn };
}
