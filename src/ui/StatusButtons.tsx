import type { KeyboardEvent } from 'react';
import type { Tone } from './Badge';
import { cx } from './cx';

export interface StatusOption<T extends string> {
  value: T;
  /** On the button, one short word or letter. */
  label: string;
  /** The whole word where the label is short; read aloud. */
  name?: string;
  tone: Tone;
}

const CHOSEN: Record<Tone, string> = {
  neutral: 'border-muted bg-muted',
  good: 'border-good bg-good',
  attention: 'border-attention bg-attention',
  trouble: 'border-trouble bg-trouble',
  info: 'border-info bg-info',
  care: 'border-care bg-care',
  accent: 'border-accent bg-accent',
};

interface StatusButtonsProps<T extends string> {
  /** Whose state this is; read aloud. */
  label: string;
  options: readonly StatusOption<T>[];
  value: T | null | undefined;
  onChange: (value: T) => void;
  disabled?: boolean;
  /** For tables at a desk: smaller. */
  compact?: boolean;
  className?: string;
}

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

function moveInside(event: KeyboardEvent<HTMLFieldSetElement>): void {
  const buttons = [...event.currentTarget.querySelectorAll('button')];
  const at = buttons.indexOf(event.target as HTMLButtonElement);
  const next = buttons[at + (STEPS[event.key] ?? 0)];
  if (!(event.key in STEPS) || !next) return;
  event.preventDefault();
  next.focus();
}

/**
 * A state for each row with one tap: attendance, prayers, marks of a project. It is one step of the Tab key; arrows move
 * inside it, and moving alone never chooses.
 */
export function StatusButtons<T extends string>({
  label,
  options,
  value,
  onChange,
  disabled,
  compact,
  className,
}: StatusButtonsProps<T>) {
  const entry = options.some(option => option.value === value) ? value : options[0]?.value;
  return (
    <fieldset
      disabled={disabled}
      onKeyDown={moveInside}
      className={cx(
        'relative grid auto-cols-fr grid-flow-col disabled:opacity-60',
        compact ? 'gap-1' : 'gap-1.5',
        className,
      )}
    >
      <legend className="sr-only">{label}</legend>
      {options.map(option => (
        <button
          key={option.value}
          type="button"
          aria-label={option.name}
          aria-pressed={option.value === value}
          tabIndex={option.value === entry ? undefined : -1}
          onClick={() => onChange(option.value)}
          className={cx(
            'rounded-control border font-semibold text-xs transition-colors',
            compact ? 'min-h-8' : 'min-h-control px-1',
            option.value === value
              ? cx(CHOSEN[option.tone], 'text-white')
              : 'border-line bg-card text-muted hover:border-edge hover:text-ink',
          )}
        >
          {option.label}
        </button>
      ))}
    </fieldset>
  );
}
