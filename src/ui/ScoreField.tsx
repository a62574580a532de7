import type { KeyboardEvent } from 'react';
import { useLayoutEffect, useRef } from 'react';
import type { CellKind, CellText } from './cellText';
import { refreshField, showCell, typeCell } from './cellText';
import { cx } from './cx';

interface ScoreFieldProps {
  /** Whose value it is: "Nilai Aditya Nugroho". */
  label: string;
  value: string | number | null;
  /** Called at every keystroke that says something; a cleared field is an empty text. */
  onChange: (value: CellText) => void;
  kind?: Exclude<CellKind, 'letter'>;
  /** A ring while the value isn't saved. */
  changed?: boolean;
  tone?: 'good' | 'trouble';
  error?: string;
  disabled?: boolean;
  placeholder?: string;
  className?: string;
}

/** The next field of the same list; Enter goes from one to the next without the keypad closing. */
function neighbour(field: HTMLInputElement, step: number): HTMLInputElement | undefined {
  const list = field.closest('ul, ol, table, form') ?? document.body;
  const fields = [...list.querySelectorAll<HTMLInputElement>('input[data-score]:enabled')];
  return fields[fields.indexOf(field) + step];
}

/** A value in each row of a list, written down the column: a cell of `Matrix` that stands alone. */
export function ScoreField({
  label,
  value,
  onChange,
  kind = 'number',
  changed,
  tone,
  error,
  disabled,
  placeholder = '-',
  className,
}: ScoreFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  const before = useRef({ entered: '', typed: '' });
  const text = showCell(kind, value);
  useLayoutEffect(() => refreshField(field.current!, text), [text]);

  function type(edit?: string) {
    const typed = typeCell(field.current!, { kind, before: before.current.typed, edit });
    before.current.typed = field.current!.value;
    if (typed) onChange(typed);
  }

  function press(event: KeyboardEvent<HTMLInputElement>) {
    const { key, shiftKey, currentTarget } = event;
    if (event.nativeEvent.isComposing) return;
    if (key === 'Enter' || key === 'ArrowDown') neighbour(currentTarget, shiftKey ? -1 : 1)?.focus();
    else if (key === 'ArrowUp') neighbour(currentTarget, -1)?.focus();
    else if (key === 'Escape') {
      // Takes back what was typed, never the window around it.
      if (currentTarget.value !== before.current.entered) {
        currentTarget.value = before.current.entered;
        type();
      }
      currentTarget.select();
    } else return;
    event.preventDefault();
  }

  return (
    <input
      ref={field}
      data-score=""
      aria-label={label}
      aria-invalid={error ? true : undefined}
      aria-description={error || (changed ? 'Belum disimpan' : undefined)}
      title={error}
      defaultValue={text}
      disabled={disabled}
      placeholder={placeholder}
      autoComplete="off"
      enterKeyHint="next"
      inputMode={kind === 'number' ? 'decimal' : kind === 'amount' ? 'numeric' : undefined}
      onInput={event => type((event.nativeEvent as InputEvent).inputType)}
      onKeyDown={press}
      onFocus={({ currentTarget }) => {
        before.current = { entered: currentTarget.value, typed: currentTarget.value };
        currentTarget.select();
        // The row in hand stays in the middle, clear of the keypad.
        if (matchMedia('(pointer: coarse)').matches) currentTarget.scrollIntoView({ block: 'center' });
      }}
      onBlur={({ currentTarget }) => refreshField(currentTarget, text)}
      className={cx(
        'h-control rounded-control border border-edge/70 bg-card px-2.5 text-base tabular-nums placeholder:text-faint/70 hover:border-edge sm:text-sm',
        'focus-visible:border-accent focus-visible:outline-none focus-visible:ring-3 focus-visible:ring-accent/20',
        'disabled:border-line disabled:bg-sunken disabled:text-muted',
        kind === 'text' ? 'text-left' : 'text-right',
        tone === 'good' && 'text-good',
        tone === 'trouble' && 'bg-trouble-soft font-semibold text-trouble',
        changed && 'border-unsaved ring-1 ring-unsaved',
        error && 'border-trouble text-trouble ring-1 ring-trouble',
        className ?? (kind === 'amount' ? 'w-32' : 'w-20'),
      )}
    />
  );
}
