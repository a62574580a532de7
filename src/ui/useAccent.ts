import { useLayoutEffect } from 'react';

export type Accent =
  'emerald' | 'blue' | 'fuchsia' | 'rose' | 'sky' | 'teal' | 'cyan' | 'orange' | 'slate' | 'indigo';

/** Gives the whole page, with its panels and menus, a module's colour while the caller is mounted. */
export function useAccent(accent: Accent) {
  useLayoutEffect(() => {
    const root = document.documentElement;
    const before = root.dataset.accent;
    root.dataset.accent = accent;
    return () => {
      if (before === undefined) delete root.dataset.accent;
      else root.dataset.accent = before;
    };
  }, [accent]);
}
