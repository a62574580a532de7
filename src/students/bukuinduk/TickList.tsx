/*
 * Draws a titled list of checkboxes with one button for all of them. It keeps no state: the caller
 * holds the chosen keys and gets a set back on each change.
 */
import type { Key } from 'react';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { toggled } from '@/ui/ticks';

interface TickListProps {
  title: string;
  items: readonly { key: Key; label: string; hint: string }[];
  /**
   * Shown in place of the boxes when there are no items.
   */
  empty: string;
  chosen: ReadonlySet<Key>;
  onChange: (chosen: ReadonlySet<Key>) => void;
}

/** Ticks one by one, or all at once. */
export function TickList({ title, items, empty, chosen, onChange }: TickListProps) {
  // Compares sizes, not keys, so `chosen` must hold only keys from `items`. With 3 of 3 chosen the
  // button clears; with 2 of 3 it selects all.
  const isAll = chosen.size === items.length;
  return (
    <fieldset>
      <div className="flex items-center justify-between gap-3 pb-1">
        <legend className="font-medium text-sm">
          {title} ({chosen.size}/{items.length})
        </legend>
        <Button size="sm" onClick={() => onChange(new Set(isAll ? [] : items.map(({ key }) => key)))}>
          {isAll ? 'Deselect All' : 'Select All'}
        </Button>
      </div>
      <div className="divide-y divide-line rounded-control border border-line">
        {items.length === 0 && <p className="px-3 py-4 text-muted text-sm">{empty}</p>}
        {items.map(({ key, label, hint }) => (
          <Checkbox
            key={key}
            className="px-3"
            checked={chosen.has(key)}
            onChange={() => onChange(toggled(chosen, key))}
            label={label}
            hint={hint}
          />
        ))}
      </div>
    </fieldset>
  );
}
