import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { cx } from '@/ui/cx';

/**
 * Covers the whole page while the session begins or ends. The cover stands outside the application's tree, whose
 * screens change beneath it; the returned function lets it fade, `fadeMs` long.
 */
export function coverPage(content: ReactNode, look: string, fadeMs: number): () => void {
  const cover = document.createElement('div');
  cover.className = cx('fixed inset-0 z-curtain grid place-items-center transition-opacity', look);
  cover.style.transitionDuration = `${fadeMs}ms`;
  document.body.append(cover);
  const root = createRoot(cover);
  root.render(content);
  return () => {
    cover.style.opacity = '0';
    cover.style.pointerEvents = 'none';
    setTimeout(() => {
      root.unmount();
      cover.remove();
    }, fadeMs);
  };
}
