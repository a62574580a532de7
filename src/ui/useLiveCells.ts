import type { RefObject } from 'react';
import { startTransition, useCallback, useEffect, useState } from 'react';

/** The rows and columns whose cells are fields; further off, cells are plain text of the same look. */
export interface LiveCells {
  top: number;
  bottom: number;
  left: number;
  right: number;
  /** The cell entered last stays a field wherever the table is scrolled to. */
  here?: { x: number; y: number };
}

const ALL: LiveCells = { top: 0, bottom: Infinity, left: 0, right: Infinity };
const START: LiveCells = { top: 0, bottom: 24, left: 0, right: 15 };
/** A browser needs some 20 µs for each field whenever anything on the page changes. */
const MANY_FIELDS = 400;

const AHEAD = 2;
const STEP = 6;
const before = (at: number) => Math.max(0, Math.floor((at - AHEAD) / STEP) * STEP);
const after = (at: number) => Math.ceil((at + AHEAD) / STEP) * STEP;

interface Measures {
  rows: number;
  /** Number of columns with fields. */
  open: number;
  widths: readonly number[];
  /** Width of what is held at either side and covers the rest. */
  held: { left: number; right: number };
}

const isSameView = (a: LiveCells, b: LiveCells) =>
  a.top === b.top && a.bottom === b.bottom && a.left === b.left && a.right === b.right;

/**
 * Follows the view through a large table, 60 ms after it stops moving and in steps of six cells, so that scrolling redraws
 * little. It counts on rows of one height and on the columns' own widths. `hold` makes and keeps one more cell a field: a
 * slow phone follows late, and must not take away what has been entered meanwhile.
 */
export function useLiveCells(
  frame: RefObject<HTMLDivElement | null>,
  placeOf: (inside: Element) => { x: number; y: number },
  { rows, open, widths, held }: Measures,
) {
  const isLarge = rows * open > MANY_FIELDS;
  const [view, setView] = useState(START);
  const [here, setHere] = useState<LiveCells['here']>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the measures matter
  const look = useCallback((): LiveCells => {
    const body = frame.current!.querySelector('tbody')!.getBoundingClientRect();
    const box = frame.current!.getBoundingClientRect();
    const line = body.height / rows;
    const columnAt = (x: number) => {
      let at = 0;
      for (let sum = widths[0] ?? 0; sum <= x && at < widths.length; at++) sum += widths[at + 1] ?? 0;
      return at;
    };
    return {
      top: before((Math.max(box.top, 0) - body.top) / line),
      bottom: after((Math.min(box.bottom, innerHeight) - body.top) / line),
      left: before(columnAt(box.left - body.left + held.left)),
      right: after(columnAt(box.right - body.left - held.right)),
    };
  }, [rows, widths, held.left, held.right]);

  useEffect(() => {
    if (!isLarge) return;
    let timer = 0;
    const update = () => {
      const next = look();
      startTransition(() => setView(old => (isSameView(old, next) ? old : next)));
    };
    const later = () => {
      clearTimeout(timer);
      timer = window.setTimeout(update, 60);
    };
    update();
    // The table, a panel or the page may scroll; capturing hears them all.
    document.addEventListener('scroll', later, { capture: true, passive: true });
    window.addEventListener('resize', later);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('scroll', later, { capture: true });
      window.removeEventListener('resize', later);
    };
  }, [isLarge, look]);

  const hold = (cell: Element) => {
    const next = placeOf(cell);
    setHere(old => (old?.x === next.x && old.y === next.y ? old : next));
  };
  return { live: isLarge ? { ...view, here } : ALL, hold };
}
