/*
 * Draws a group of checkboxes as tiles and lets the keyboard walk through those not yet done. The
 * caller owns which keys are picked; the only state kept here is the tile that last had the focus.
 * From the tiles that aren't done follows a single Tab stop, and an arrow key moves the focus to a
 * neighbour, whose focus event then makes it the new stop. Ticking goes back through `onPick` and
 * shows once the caller passes a changed set.
 */
import { Check } from 'lucide-react';
import type { KeyboardEvent, ReactNode } from 'react';
import { useRef, useState } from 'react';
import { cx } from './cx';

export interface PickTile {
  /**
   * Must be unique among the tiles: it is the React key, the checkbox's name by which the arrows
   * find it, and what `picked` holds.
   */
  key: string;
  label: string;
  /** What it costs or holds. */
  value?: ReactNode;
  /** Settled already: sunken, ticked, not to be picked. */
  done?: boolean;
  /** Not due yet: muted, but can be picked. */
  later?: boolean;
  /** The part that is settled, from 0 to 1; fills the tile's lower edge. */
  part?: number;
}

interface PickTilesProps {
  label: string;
  tiles: readonly PickTile[];
  /**
   * A done tile shows as ticked whether or not its key is in here.
   */
  picked: ReadonlySet<string>;
  onPick: (key: string, picked: boolean) => void;
  /** Enter on a tile: on to what comes after picking. */
  onGoOn?: () => void;
  /** Columns and width: "grid-cols-2 sm:grid-cols-6". */
  className?: string;
}

/**
 * Up and down go one tile back or on, not one row, so the order is the same at any number of
 * columns.
 */
const STEP: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** Tiles that are ticked. The group is one stop for Tab; arrows move within it, Space picks, Enter goes on. */
export function PickTiles({ label, tiles, picked, onPick, onGoOn, className }: PickTilesProps) {
  const group = useRef<HTMLFieldSetElement>(null);
  const open = tiles.filter(tile => !tile.done);
  const [last, setLast] = useState<string>();
  // The last focused tile stays the stop until it is done or gone. Otherwise it is the first that
  // is due: with A done, B later and C plain, C gets the stop. If all open tiles are later, the
  // first of them does.
  const stop = open.some(({ key }) => key === last)
    ? last
    : (open.find(({ later }) => !later) ?? open[0])?.key;

  function move(event: KeyboardEvent<HTMLInputElement>, key: string) {
    if (event.key === 'Enter') {
      // Keeps Enter from submitting a form around the tiles; a key held down goes on only once.
      event.preventDefault();
      if (!event.repeat) onGoOn?.();
      return;
    }
    const step = STEP[event.key];
    // Other keys, such as Tab and Space, keep what the browser does with them.
    if (!step) return;
    event.preventDefault();
    // Beyond either end this is undefined and the focus stays. Done tiles are skipped, as they
    // aren't in `open`.
    const next = open[open.findIndex(tile => tile.key === key) + step];
    // Escaped, because a quote or backslash in a key would break the selector.
    if (next) group.current?.querySelector<HTMLElement>(`[name="${CSS.escape(next.key)}"]`)?.focus();
  }

  return (
    <fieldset ref={group} className={cx('relative grid gap-2', className ?? 'grid-cols-2 sm:grid-cols-4')}>
      <legend className="sr-only">{label}</legend>
      {tiles.map(tile => (
        <label
          key={tile.key}
          className={cx(
            'relative flex min-h-16 min-w-0 flex-col justify-center overflow-hidden rounded-control border px-[12px] py-2 text-sm transition-colors',
            tile.done
              ? 'border-line bg-sunken text-muted'
              : 'border-edge/70 bg-card hover:border-edge has-checked:border-accent has-checked:bg-accent-soft has-checked:ring-1 has-checked:ring-accent',
            tile.later && 'text-muted',
            'has-focus-visible:outline-2 has-focus-visible:outline-accent has-focus-visible:outline-offset-1',
          )}
        >
          <input
            type="checkbox"
            name={tile.key}
            className="absolute inset-0 size-full appearance-none opacity-0"
            checked={tile.done || picked.has(tile.key)}
            disabled={tile.done}
            tabIndex={tile.key === stop ? 0 : -1}
            onFocus={() => setLast(tile.key)}
            onChange={event => onPick(tile.key, event.target.checked)}
            onKeyDown={event => move(event, tile.key)}
          />
          <span className="flex items-center justify-between gap-1 font-medium">
            <span className="min-w-0 truncate">{tile.label}</span>
            {(tile.done || picked.has(tile.key)) && (
              <Check className={cx('size-[16px] shrink-0', !tile.done && 'text-accent')} strokeWidth={2.5} />
            )}
          </span>
          {tile.value !== undefined && <span className="tabular-nums">{tile.value}</span>}
          {!!tile.part && !tile.done && (
            <span
              aria-hidden="true"
              className="absolute bottom-0 left-0 h-1 bg-good"
              style={{ width: `${Math.min(1, tile.part) * 100}%` }}
            />
          )}
        </label>
      ))}
    </fieldset>
  );
}
