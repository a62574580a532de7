import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Sheet } from '@/core/documents/PaperView';
import { A4, MM, PAGE_MARGIN } from '@/core/documents/paper';

/** Printers set lines a little wider apart than screens. */
const SPARE = 2 * MM;
const ROOM = (A4.height - 2 * PAGE_MARGIN) * MM - SPARE;

/** The first part of each page: a page takes as many as fit, and at least one. */
function pageStarts(heights: readonly number[], room: number): number[] {
  const starts = [0];
  let taken = 0;
  for (const [part, height] of heights.entries()) {
    if (part > starts.at(-1)! && taken + height > room) {
      starts.push(part);
      taken = 0;
    }
    taken += height;
  }
  return starts;
}

interface PagedSheetProps {
  className?: string;
  /** None of them is cut. */
  parts: readonly ReactNode[];
  footer: (page: number, pages: number) => ReactNode;
}

/** A paper whose pages are sheets of their own, each with its footer: browsers number no pages of a part of a document. */
export function PagedSheet({ className, parts, footer }: PagedSheetProps) {
  const box = useRef<HTMLDivElement>(null);
  const [starts, setStarts] = useState([0]);
  // Parts that move to another page are drawn anew.
  useLayoutEffect(() => {
    const drawn = box.current!.querySelectorAll<HTMLElement>('[data-part]');
    const measure = () => {
      const below = box.current!.querySelector('footer')!.offsetHeight;
      const next = pageStarts(
        Array.from(drawn, part => part.offsetHeight),
        ROOM - below,
      );
      setStarts(current => (next.join() === current.join() ? current : next));
    };
    const watcher = new ResizeObserver(measure);
    for (const part of drawn) watcher.observe(part);
    measure();
    return () => watcher.disconnect();
  });
  return (
    <div ref={box} className="contents">
      {starts.map((start, page) => (
        <Sheet key={start} className={className}>
          {parts.slice(start, starts[page + 1]).map((part, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place
            <div key={start + at} data-part className="flow-root">
              {part}
            </div>
          ))}
          <footer className="mt-auto">{footer(page + 1, starts.length)}</footer>
        </Sheet>
      ))}
    </div>
  );
}
