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
  className?: string;
}

/** A state for each row with one tap: attendance, prayers, marks of a project. */
export function StatusButtons<T extends string>({
  label,
  options,
  value,
  onChange,
  disabled,
  className,
}: StatusButtonsProps<T>) {
  return (
    <fieldset
      disabled={disabled}
      className={cx('grid auto-cols-fr grid-flow-col gap-1.5 disabled:opacity-60', className)}
    >
      <legend className="sr-only">{label}</legend>
      {options.map(option => (
        <button
          key={option.value}
          type="button"
          aria-label={option.name}
          aria-pressed={option.value === value}
          onClick={() => onChange(option.value)}
          className={cx(
            'min-h-control rounded-control border px-1 font-semibold text-xs transition-colors',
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
