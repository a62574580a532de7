import { useCallback, useEffect, useState } from 'react';

export const openPalette = (): void => void document.dispatchEvent(new Event('open-command-palette'));

/** Open state of a frame's search: its buttons and Ctrl or Cmd with K open it, the keys close it too. */
export function usePalette() {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const open = () => setOpen(true);
    const toggle = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || event.key !== 'k') return;
      event.preventDefault();
      setOpen(isShown => !isShown);
    };
    document.addEventListener('open-command-palette', open);
    window.addEventListener('keydown', toggle);
    return () => {
      document.removeEventListener('open-command-palette', open);
      window.removeEventListener('keydown', toggle);
    };
  }, []);
  return { isOpen, close: useCallback(() => setOpen(false), []) };
}
