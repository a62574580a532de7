import { useState } from 'react';

/** What somebody has ticked off, by its text: a new day or lens brings new items, and old ticks fall away. */
export interface Marks {
  has: (item: string) => boolean;
  toggle: (item: string) => void;
}

export function useMarks(): Marks {
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  return {
    has: item => marked.has(item),
    toggle: item =>
      setMarked(before => {
        const next = new Set(before);
        if (!next.delete(item)) next.add(item);
        return next;
      }),
  };
}
