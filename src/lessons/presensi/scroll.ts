import { useLiteModeStore } from '@/core/app/stores';

/** Moves the office page so that the element stands this far below the top of the window. */
export function scrollToHeight(element: Element | null, top: number): void {
  if (!element) return;
  // Only the page's own scroll area: the browser's "into view" would also push the frame out of the window.
  document.getElementById('main-scroll-container')?.scrollBy({
    top: element.getBoundingClientRect().top - top,
    behavior: useLiteModeStore.getState().liteMode ? 'instant' : 'smooth',
  });
}
