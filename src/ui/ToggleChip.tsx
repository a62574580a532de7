/*
 * Draws chips that are pressed or not, singly or as a labelled set. Neither component keeps the
 * choice: a click reports the wanted state through onChange, and the chip changes once the caller
 * passes the new value back.
 */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';
import type { Option } from './options';
import { fullOptions } from './options';

interface ToggleChipProps {
  pressed: boolean;
  /**
   * Gets the state after the click, the opposite of pressed.
   */
  onChange: (pressed: boolean) => void;
  disabled?: boolean;
  children: ReactNode;
}

/** Something that is on or off, as small as a word. */
export function ToggleChip({ pressed, onChange, disabled, children }: ToggleChipProps) {
  return (
    <button
      type="button"
      aria-pressed={pressed}
      disabled={disabled}
      onClick={() => onChange(!pressed)}
      className={cx(
        'inline-flex min-h-8 shrink-0 items-center gap-1.5 rounded-full border px-3 font-medium text-sm transition-colors disabled:opacity-50 pointer-coarse:min-h-10',
        pressed
          ? 'border-accent bg-accent-soft text-accent-strong'
          : 'border-edge/70 bg-card text-ink hover:border-edge hover:bg-sunken',
      )}
    >
      {pressed && <Check className="-ml-0.5 size-4" strokeWidth={2.5} />}
      {children}
    </button>
  );
}

interface ToggleChipsProps<T extends string> {
  /** Stands above the chips. */
  label: string;
  options: readonly Option<T>[];
  /**
   * Values that match no option show no chip and drop out at the next change.
   */
  value: readonly T[];
  /** The chosen ones, in the order of the options. */
  onChange: (value: T[]) => void;
  className?: string;
}

/** Any number of several names: classes that sit an exam, days of the week. */
export function ToggleChips<T extends string>({
  label,
  options,
  value,
  onChange,
  className,
}: ToggleChipsProps<T>) {
  const items = fullOptions(options);
  // Builds the choice anew from the options instead of adding to value, which keeps their order
  // and rules out duplicates. With options A, B, C and C chosen, pressing A gives A, C. A disabled
  // option that is already chosen stays chosen.
  const toggle = (changed: T, pressed: boolean) =>
    onChange(
      items.map(item => item.value).filter(item => (item === changed ? pressed : value.includes(item))),
    );
  return (
    <fieldset className={cx('min-w-0', className)}>
      <legend className="mb-1.5 font-medium text-sm">{label}</legend>
      <div className="flex flex-wrap gap-2">
        {items.map(item => (
          <ToggleChip
            key={item.value}
            pressed={value.includes(item.value)}
            disabled={item.disabled}
            onChange={pressed => toggle(item.value, pressed)}
          >
            {item.label}
          </ToggleChip>
        ))}
      </div>
    </fieldset>
  );
}
