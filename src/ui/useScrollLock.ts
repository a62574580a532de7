import { useEffect } from 'react';

let locks = 0;

/**
 * Keeps the page behind a full-screen layer still. Locks may end in any order; a Panel brings its own.
 * Works through an attribute, so no style that was on the page is overwritten.
 */
export function useScrollLock(locked: boolean) {
  useEffect(() => {
    if (!locked) return;
    locks += 1;
    document.documentElement.toggleAttribute('data-scroll-locked', true);
    return () => {
      locks -= 1;
      document.documentElement.toggleAttribute('data-scroll-locked', locks > 0);
    };
  }, [locked]);
}
