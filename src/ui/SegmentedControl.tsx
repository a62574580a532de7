/*
 * Shows options as a row of native radio buttons stretched invisibly over their labels, so the
 * browser itself handles arrows, Tab and the exclusive choice. The chosen value lives with the
 * caller: a change reports the option's value, and the new `value` that comes back moves the mark.
 */
import { useId, useRef } from 'react';
import { cx } from './cx';
import type { Option } from './options';
import { fullOptions } from './options';
import { useChosenInSight } from './useChosenInSight';

interface SegmentedControlProps<T extends string> {
  /** What is being chosen; read aloud. */
  label: string;
  options: readonly Option<T>[];
  /**
   * With null, or a value that no option has, nothing is marked.
   */
  value: T | null;
  onChange: (value: T) => void;
  /**
   * Fills the width there is, shared equally among the options.
   */
  wide?: boolean;
  /**
   * Blocks the whole row through the fieldset; a single option can also be disabled by itself.
   */
  disabled?: boolean;
  className?: string;
}

/** Two to five short choices side by side, such as "Harian | Mingguan | Bulanan". */
export function SegmentedControl<T extends string>({
  label,
  options,
  value,
  onChange,
  wide,
  disabled,
  className,
}: SegmentedControlProps<T>) {
  // One name makes the radios a group. It is unique to this instance, so two controls on a page
  // don't clear each other's choice.
  const name = useId();
  const row = useRef<HTMLFieldSetElement>(null);
  // The row scrolls sideways when the options outgrow it, so the hook gets the scrolling element
  // itself, and the value that decides which option is chosen.
  useChosenInSight(row, value);
  return (
    <fieldset
      ref={row}
      disabled={disabled}
      className={cx(
        'relative inline-flex min-w-0 max-w-full gap-0.5 overflow-x-auto rounded-control bg-ink/7 p-0.5 disabled:opacity-50',
        wide && 'w-full',
        className,
      )}
    >
      <legend className="sr-only">{label}</legend>
      {fullOptions(options).map(option => (
        <label
          key={option.value}
          className={cx(
            'relative flex min-h-[calc(var(--spacing-control)-0.25rem)] items-center justify-center whitespace-nowrap rounded-[6px] px-3 font-medium text-muted text-sm transition-colors hover:text-ink',
            'has-checked:bg-card has-checked:text-ink has-checked:shadow-[0_1px_2px_rgb(21_32_51/.18)]',
            'has-focus-visible:outline-2 has-focus-visible:outline-accent',
            wide && 'flex-1',
          )}
        >
          <input
            type="radio"
            name={name}
            className="absolute inset-0 size-full appearance-none opacity-0"
            checked={option.value === value}
            disabled={option.disabled}
            onChange={() => onChange(option.value)}
          />
          {option.label}
        </label>
      ))}
    </fieldset>
  );
}
