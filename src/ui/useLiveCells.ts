import type { RefObject } from 'react';
import { startTransition, useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/** The rows and columns whose cells are fields; further off, cells are plain text of the same look. */
export interface LiveCells {
  top: number;
  bottom: number;
  left: number;
  right: number;
  /** The cell that somebody is writing in stays a field wherever the table is scrolled to. */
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

export const isSameCells = (a: LiveCells, b: LiveCells) =>
  a.top === b.top &&
  a.bottom === b.bottom &&
  a.left === b.left &&
  a.right === b.right &&
  a.here?.x === b.here?.x &&
  a.here?.y === b.here?.y;

/**
 * Follows the view through a large table, 60 ms after it stops moving and in steps of six cells, so that scrolling redraws
 * little. It counts on rows of one height and on the columns' own widths. `wake` turns one more cell into a field at once,
 * for keys and taps that come first.
 */
export function useLiveCells(
  frame: RefObject<HTMLDivElement | null>,
  placeOf: (inside: Element) => { x: number; y: number },
  { rows, open, widths, held }: Measures,
) {
  const isLarge = rows * open > MANY_FIELDS;
  const [live, setLive] = useState(START);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the measures matter
  const look = useCallback((): LiveCells => {
    const body = frame.current!.querySelector('tbody')!.getBoundingClientRect();
    const view = frame.current!.getBoundingClientRect();
    const line = body.height / rows;
    const columnAt = (x: number) => {
      let at = 0;
      for (let sum = widths[0] ?? 0; sum <= x && at < widths.length; at++) sum += widths[at + 1] ?? 0;
      return at;
    };
    const field = document.activeElement;
    return {
      top: before((Math.max(view.top, 0) - body.top) / line),
      bottom: after((Math.min(view.bottom, innerHeight) - body.top) / line),
      left: before(columnAt(view.left - body.left + held.left)),
      right: after(columnAt(view.right - body.left - held.right)),
      here: field?.matches('[data-cell]') && frame.current!.contains(field) ? placeOf(field) : undefined,
    };
  }, [rows, widths, held.left, held.right]);

  useEffect(() => {
    if (!isLarge) return;
    let timer = 0;
    const update = () => {
      const next = look();
      startTransition(() => setLive(old => (isSameCells(old, next) ? old : next)));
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

  const wake = (cell: Element) => {
    const here = placeOf(cell);
    flushSync(() => setLive(old => ({ ...old, here })));
  };
  return { live: isLarge ? live : ALL, wake };
}
