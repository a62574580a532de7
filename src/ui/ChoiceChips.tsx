import type { ReactNode } from 'react';
import { useEffect, useRef } from 'react';
import { cx } from './cx';

interface ChoiceChipsProps {
  /** Stands above the chips. */
  label: string;
  options: readonly string[];
  value: string | null;
  onChange: (value: string) => void;
  /** Stands in place of the chips when there are none. */
  empty?: ReactNode;
  className?: string;
}

/** One of several names, all in sight: classes, subjects. On phones they stand in one row that scrolls. */
export function ChoiceChips({ label, options, value, onChange, empty, className }: ChoiceChipsProps) {
  const row = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the chosen chip moves with them
  useEffect(() => {
    const chip = row.current?.querySelector<HTMLElement>('[aria-pressed="true"]');
    if (row.current && chip) {
      row.current.scrollLeft = chip.offsetLeft - (row.current.clientWidth - chip.offsetWidth) / 2;
    }
  }, [value, options]);
  return (
    <fieldset className={cx('min-w-0', className)}>
      <legend className="mb-2 font-semibold text-muted text-xs tracking-wide">{label}</legend>
      {options.length === 0 && <p className="text-muted text-sm">{empty}</p>}
      <div
        ref={row}
        className="relative flex gap-2 overflow-x-auto [scrollbar-width:none] max-sm:-mx-4 max-sm:px-4 sm:flex-wrap"
      >
        {options.map(option => (
          <button
            key={option}
            type="button"
            aria-pressed={option === value}
            onClick={() => onChange(option)}
            className={cx(
              'min-h-control shrink-0 rounded-full border px-4 font-medium text-sm transition-colors focus-visible:-outline-offset-2',
              option === value
                ? 'border-accent bg-accent text-white'
                : 'border-edge/70 bg-card hover:border-edge hover:bg-sunken',
            )}
          >
            {option}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
