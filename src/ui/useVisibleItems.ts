import {
  elementScroll,
  observeElementOffset,
  observeElementRect,
  observeWindowOffset,
  observeWindowRect,
  type Range,
  useVirtualizer,
  windowScroll,
} from '@tanstack/react-virtual';
import type { Key, RefObject } from 'react';
import { useLayoutEffect, useState } from 'react';

/** Up to here all items are drawn: the browser's own search finds them, and nothing can go wrong. */
const FEW = 100;

/** What scrolls a list: a panel, a frame with a height of its own, or the page. */
function scrollerOf(element: Element): HTMLElement | Window {
  for (let at = element.parentElement; at && at !== document.body; at = at.parentElement) {
    const { overflowY } = getComputedStyle(at);
    if ((overflowY === 'auto' || overflowY === 'scroll') && at.scrollHeight > at.clientHeight) return at;
  }
  return window;
}

const topOf = (list: Element, scroller: HTMLElement | Window) =>
  list.getBoundingClientRect().top +
  (scroller instanceof Window ? scrollY : scroller.scrollTop - scroller.getBoundingClientRect().top);

interface VisibleItems {
  /** Around the items; where they begin. */
  list: RefObject<HTMLElement | null>;
  count: number;
  keyOf: (index: number) => Key;
  /** Height of an item in pixels before it is drawn; true heights are measured. */
  estimate: (index: number) => number;
  /** Pixels at the scroller's upper edge that something else covers, such as a search field that stays. */
  covered?: number;
  /** Items drawn beside those in view, such as the head of the group that is passing. */
  also?: (range: Range) => number[];
}

/** Which items of a long list lie near the view, wherever the list is scrolled. */
export function useVisibleItems({ list, count, keyOf, estimate, covered = 0, also }: VisibleItems) {
  const [place, setPlace] = useState<{ scroller: HTMLElement | Window; top: number } | null>(null);

  useLayoutEffect(() => {
    const look = () => {
      if (!list.current) return;
      const scroller = scrollerOf(list.current);
      const top = Math.round(topOf(list.current, scroller));
      setPlace(old => (old?.scroller === scroller && old.top === top ? old : { scroller, top }));
    };
    look();
    // Filters that unfold above the list push it down.
    const sizes = new ResizeObserver(look);
    for (let at = list.current; at; at = at.parentElement) sizes.observe(at);
    return () => sizes.disconnect();
  }, [list]);

  const isWindow = !place || place.scroller instanceof Window;
  return useVirtualizer({
    count,
    getItemKey: index => keyOf(index) as string,
    estimateSize: estimate,
    scrollMargin: (place?.top ?? 0) - covered,
    overscan: 6,
    rangeExtractor: range => {
      const from = count <= FEW ? 0 : Math.max(0, range.startIndex - range.overscan);
      const to = count <= FEW ? count - 1 : Math.min(count - 1, range.endIndex + range.overscan);
      const near = Array.from({ length: to - from + 1 }, (_, at) => from + at);
      return also ? [...new Set([...also(range), ...near])].sort((a, b) => a - b) : near;
    },
    initialRect: { width: innerWidth, height: innerHeight },
    // The library has a set of functions for elements and one for the window, and asks to choose before anything is drawn.
    getScrollElement: () => (place?.scroller ?? null) as HTMLElement | null,
    observeElementRect: (isWindow ? observeWindowRect : observeElementRect) as typeof observeElementRect,
    observeElementOffset: (isWindow
      ? observeWindowOffset
      : observeElementOffset) as typeof observeElementOffset,
    scrollToFn: (isWindow ? windowScroll : elementScroll) as typeof elementScroll,
  });
}
