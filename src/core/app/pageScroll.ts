import { useLiteModeStore } from './stores';

const PAGE = 'main-scroll-container';

/** A height this far below the frame's header. */
export const belowHeader = (distance: number): number =>
  (document.getElementById(PAGE)?.getBoundingClientRect().top ?? 0) + distance;

/** Moves the office page so that the element stands this far below the top of the window. */
export function scrollToHeight(element: Element | null, top: number): void {
  if (!element) return;
  // Only the page's own scroll area: the browser's "into view" would also push the frame out of the window.
  document.getElementById(PAGE)?.scrollBy({
    top: element.getBoundingClientRect().top - top,
    behavior: useLiteModeStore.getState().liteMode ? 'instant' : 'smooth',
  });
}
