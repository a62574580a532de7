import { useMemo, useState } from 'react';
import { usePeriodHold } from '@/core/lib/usePeriod';

export type Edits<Value> = ReadonlyMap<string, Value>;

const NONE: Edits<never> = new Map<string, never>();

const copyKey = (scope: string) => `belum_disimpan ${scope}`;

function readCopy<Value>(scope: string): Edits<Value> {
  try {
    const edits: unknown = JSON.parse(sessionStorage.getItem(copyKey(scope)) ?? 'null');
    return Array.isArray(edits) ? new Map(edits as [string, Value][]) : NONE;
  } catch {
    return NONE;
  }
}

function writeCopy(scope: string, edits: Edits<unknown>): void {
  try {
    if (edits.size > 0) sessionStorage.setItem(copyKey(scope), JSON.stringify([...edits]));
    else sessionStorage.removeItem(copyKey(scope));
  } catch {
    // Without storage the edits still hold until the page closes.
  }
}

/**
 * What was typed into a table and not saved yet. It belongs to what the table showed at that time (`scope`): another
 * class begins with a clean table, and coming back shows the edits again. With `isKept` they also outlast a reload.
 */
export function usePendingEdits<Value>(scope: string, isKept = false) {
  const [held, setHeld] = useState<Readonly<Record<string, Edits<Value>>>>({});
  const before = useMemo(() => (isKept ? readCopy<Value>(scope) : NONE), [scope, isKept]);
  const change = (next: (edits: Edits<Value>) => Edits<Value>) =>
    setHeld(all => {
      const changed = next(all[scope] ?? before);
      if (isKept) writeCopy(scope, changed);
      return { ...all, [scope]: changed };
    });
  const edits = held[scope] ?? before;
  usePeriodHold(edits.size > 0);
  return {
    edits,
    /** Null takes an edit back. */
    put: (changes: Iterable<readonly [key: string, value: Value | null]>) =>
      change(before => {
        const after = new Map(before);
        for (const [key, value] of changes) {
          if (value === null) after.delete(key);
          else after.set(key, value);
        }
        return after;
      }),
    /** Forgets what was saved; a cell that was written again meanwhile keeps its newer edit. */
    settle: (saved: Edits<Value>) =>
      change(before => new Map([...before].filter(([key, value]) => saved.get(key) !== value))),
  };
}

export const emptyKey = (nis: string, column: string): string => `${nis}\n${column}`;

/**
 * A stored cell is known by its row; an empty one by its student and column, also once a colleague has filled it: what was
 * typed there holds until a save is refused.
 */
export function cellKey(
  edits: Edits<unknown>,
  stored: { id: string } | null | undefined,
  nis: string,
  column: string,
): string {
  const empty = emptyKey(nis, column);
  return stored && !edits.has(empty) ? stored.id : empty;
}

/** Takes back, for `put`, what was typed into cells that turned out to be filled: by student and column. */
export const filledCells = (book: ReadonlyMap<string, ReadonlyMap<string, unknown>>) =>
  [...book].flatMap(([nis, cells]) =>
    [...cells].flatMap(([column, stored]) => (stored ? [[emptyKey(nis, column), null] as const] : [])),
  );
