import type { RefCallback } from 'react';

/**
 * The `ref` of a bar that sticks to the lower edge, over what scrolls behind it: whatever gets the focus or is typed into
 * stops above the bar.
 */
export const leaveRoom: RefCallback<HTMLElement> = ref => {
  const bar = ref!;
  let box = bar.parentElement;
  while (box && !/auto|scroll/.test(getComputedStyle(box).overflowY)) box = box.parentElement;
  const { style } = box ?? document.documentElement;
  const observer = new ResizeObserver(() => {
    style.scrollPaddingBottom = `calc(var(--page-end, 0px) + ${bar.offsetHeight}px)`;
  });
  observer.observe(bar);
  return () => {
    observer.disconnect();
    style.scrollPaddingBottom = '';
  };
};
