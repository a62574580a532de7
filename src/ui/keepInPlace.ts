const scrolls = (box: Element) =>
  box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);

/** For `onClickCapture`: what was tapped stays under the finger, whatever the tap closes above it. */
export function keepInPlace({ target }: { target: EventTarget }): void {
  const tapped = target as Element;
  const { top } = tapped.getBoundingClientRect();
  // The answer to a tap is drawn by then, and not seen yet.
  requestAnimationFrame(() => {
    const moved = tapped.getBoundingClientRect().top - top;
    if (!moved || !tapped.isConnected) return;
    let box = tapped.parentElement;
    while (box && !scrolls(box)) box = box.parentElement;
    (box ?? document.documentElement).scrollBy({ top: moved, behavior: 'instant' });
  });
}
