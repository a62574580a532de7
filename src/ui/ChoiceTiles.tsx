/*
 * Shows a group of radio buttons as tiles, the choice being held by the parent. Each tile is a
 * label with an invisible native radio stretched over it, so the browser itself provides clicks,
 * arrow keys and focus, and the `has-*` classes draw the state of that radio.
 */
import { CircleCheck } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { cx } from './cx';

interface ChoiceTilesProps<T extends string> {
  /** What is being chosen; read aloud. */
  label: string;
  /**
   * Each `value` must be unique, as it is also the React key; with a repeated one, two tiles would
   * claim to be chosen.
   */
  options: readonly { value: T; label: string; text?: ReactNode }[];
  value: T;
  onChange: (value: T) => void;
  className?: string;
}

/** Two or three choices that each need a sentence of explanation, or a line of their own. */
export function ChoiceTiles<T extends string>({
  label,
  options,
  value,
  onChange,
  className,
}: ChoiceTilesProps<T>) {
  // Radios with the same name exclude each other. A name of its own for each instance keeps two
  // groups on one page from unchecking one another.
  const name = useId();
  return (
    <fieldset className={cx('relative grid gap-3 sm:grid-cols-2', className)}>
      <legend className="sr-only">{label}</legend>
      {options.map(option => (
        <label
          key={option.value}
          className={cx(
            'relative block rounded-card border border-line p-4 pr-10 transition-colors hover:border-edge',
            'has-checked:border-accent has-checked:bg-accent-soft has-checked:ring-1 has-checked:ring-accent',
            'has-focus-visible:outline-2 has-focus-visible:outline-accent has-focus-visible:outline-offset-2',
          )}
        >
          <input
            type="radio"
            name={name}
            className="absolute inset-0 size-full appearance-none opacity-0"
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
          <span className="block font-semibold text-sm">{option.label}</span>
          {option.text && <span className="mt-1 block text-muted text-sm">{option.text}</span>}
          {option.value === value && (
            <CircleCheck aria-hidden className="absolute top-4 right-3 size-5 text-accent" />
          )}
        </label>
      ))}
    </fieldset>
  );
}
