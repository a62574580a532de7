import { type RefObject, useEffect } from 'react';

const CHOSEN =
  '[aria-pressed="true"], [aria-current]:not([aria-current="false"]), [aria-selected="true"], label:has(:checked)';

/** Keeps the chosen one of a row that scrolls sideways in its middle; `value` says which it is. */
export function useChosenInSight(row: RefObject<HTMLElement | null>, value: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the chosen one moves with the value
  useEffect(() => {
    const chosen = row.current?.querySelector<HTMLElement>(CHOSEN);
    if (row.current && chosen)
      row.current.scrollLeft = chosen.offsetLeft - (row.current.clientWidth - chosen.offsetWidth) / 2;
  }, [value]);
}
