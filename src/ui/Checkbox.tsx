/*
 * Draws a checkbox with an optional label and hint, all inside one `<label>`, so that a click on
 * the text toggles it too. It keeps no state: `checked` and `mixed` come from the parent, which
 * must answer `onChange` with a new value for the box to change.
 */
import type { ReactNode } from 'react';
import { cx } from './cx';

interface CheckboxProps {
  label?: ReactNode;
  'aria-label'?: string;
  hint?: ReactNode;
  checked: boolean;
  /** Some of several are chosen. */
  mixed?: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  className?: string;
}

/**
 * `appearance-none` removes the browser's own mark, so tick and dash are background images, with
 * their white written into the SVG.
 */
const TICK = `url("data:image/svg+xml,%3Csvg viewBox='0 0 16 16' fill='none' stroke='white' stroke-width='2.5' stroke-linecap='round' stroke-linejoin='round' xmlns='http://www.w3.org/2000/svg'%3E%3Cpath d='m3.5 8.5 3 3 6-7'/%3E%3C/svg%3E")`;
const DASH = `url("data:image/svg+xml,%3Csvg viewBox='0 0 16 16' stroke='white' stroke-width='2.5' stroke-linecap='round' xmlns='http://www.w3.org/2000/svg'%3E%3Cpath d='M4 8h8'/%3E%3C/svg%3E")`;

/** A choice that counts when the form is saved; for what takes effect at once use Switch. */
export function Checkbox({
  label,
  hint,
  checked,
  mixed,
  onChange,
  disabled,
  className,
  ...aria
}: CheckboxProps) {
  // Mixed outranks checked: with both set, the box is filled and shows the dash.
  const on = checked || mixed;
  return (
    <label
      className={cx(
        'flex min-h-control min-w-5 items-start gap-2.5 py-[calc((var(--spacing-control)-1.375rem)/2)] text-sm',
        disabled && 'opacity-55',
        className,
      )}
    >
      <input
        {...aria}
        type="checkbox"
        ref={input => {
          // `indeterminate` has no HTML attribute, so it is set on the element. This inline ref is
          // new at each render, so React runs it again and the property follows `mixed`.
          if (input) input.indeterminate = !!mixed;
        }}
        checked={checked}
        disabled={disabled}
        onChange={event => onChange(event.target.checked)}
        style={on ? { backgroundImage: mixed ? DASH : TICK } : undefined}
        className={cx(
          'mt-px size-5 shrink-0 appearance-none rounded-[5px] border transition-colors',
          on ? 'border-accent bg-accent' : 'border-edge bg-card hover:border-muted',
        )}
      />
      {(label || hint) && (
        <span className="min-w-0">
          {label}
          {hint && <span className="block text-muted">{hint}</span>}
        </span>
      )}
    </label>
  );
}
