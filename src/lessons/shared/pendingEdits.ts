import { useState } from 'react';
import { usePeriodHold } from '@/core/lib/usePeriod';

export type Edits<Value> = ReadonlyMap<string, Value>;

const NONE: Edits<never> = new Map<string, never>();

/**
 * What was typed into a table and not saved yet. It belongs to what the table showed at that time (`scope`): another
 * class begins with a clean table, and coming back shows the edits again. Null takes an edit back.
 */
export function usePendingEdits<Value>(scope: string) {
  const [held, setHeld] = useState<Readonly<Record<string, Edits<Value>>>>({});
  const put = (changes: Iterable<readonly [key: string, value: Value | null]>) =>
    setHeld(all => {
      const next = new Map(all[scope]);
      for (const [key, value] of changes) {
        if (value === null) next.delete(key);
        else next.set(key, value);
      }
      return { ...all, [scope]: next };
    });
  const edits = held[scope] ?? (NONE as Edits<Value>);
  usePeriodHold(edits.size > 0);
  return {
    edits,
    put,
    /** Forgets what was saved; a cell that was written again meanwhile keeps its newer edit. */
    settle: (saved: Edits<Value>) =>
      setHeld(all => {
        const left = [...(all[scope] ?? [])].filter(([key, value]) => saved.get(key) !== value);
        return { ...all, [scope]: new Map(left) };
      }),
  };
}

/** A stored cell is known by its row; an empty one by its student and column. */
export const cellKey = (stored: { id: string } | undefined, nis: string, column: string): string =>
  stored?.id ?? `${nis}\n${column}`;
