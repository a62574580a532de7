/*
 * Draws a native checkbox as a switch, with its text and hint beside it. The state belongs to the
 * caller: a tap only calls `onChange`, and the switch stays as it was until `checked` comes back
 * changed.
 */
import type { ReactNode } from 'react';
import { cx } from './cx';

interface SwitchProps {
  /**
   * Without it, `aria-label` has to name the switch.
   */
  label?: ReactNode;
  'aria-label'?: string;
  hint?: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  className?: string;
}

/** On or off, taking effect at once. The label stands left, the switch at the right edge. */
export function Switch({ label, hint, checked, onChange, disabled, className, ...aria }: SwitchProps) {
  // The `label` element encloses the input, so a tap on the text or the hint turns the switch too,
  // with no `id` to link them.
  return (
    <label
      className={cx(
        'flex min-h-control items-center justify-between gap-4 text-sm',
        disabled && 'opacity-55',
        className,
      )}
    >
      {(label || hint) && (
        <span className="min-w-0 py-1">
          <span className="font-medium">{label}</span>
          {hint && <span className="block text-muted">{hint}</span>}
        </span>
      )}
      <input
        {...aria}
        type="checkbox"
        role="switch"
        aria-checked={checked}
        checked={checked}
        disabled={disabled}
        onChange={event => onChange(event.target.checked)}
        className={cx(
          'relative h-6 w-10.5 shrink-0 appearance-none rounded-full bg-edge transition-colors checked:bg-accent',
          'before:absolute before:top-0.5 before:left-0.5 before:size-5 before:rounded-full before:bg-white before:shadow-[0_1px_2px_rgb(21_32_51/.3)] before:transition-transform checked:before:translate-x-4.5',
        )}
      />
    </label>
  );
}
