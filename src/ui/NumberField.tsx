import { useState } from 'react';
import { readNumber, showNumber } from './numbers';
import type { TextFieldProps } from './TextField';
import { TextField } from './TextField';

interface NumberFieldProps extends Omit<TextFieldProps, 'value' | 'onChange' | 'type' | 'min' | 'max'> {
  value: number | null;
  /** Null while the field holds no number. */
  onChange: (value: number | null) => void;
  min?: number;
  max?: number;
}

/** A number such as a grade or a quantity. Keeps what is typed as it is typed and says when it is out of range. */
export function NumberField({ value, onChange, min, max, error, onBlur, ...rest }: NumberFieldProps) {
  const [text, setText] = useState(showNumber(value));
  // The value also changes from outside; "8," and "8" are the same number and must not be rewritten under the user.
  const shown = readNumber(text) === value ? text : showNumber(value);
  const outside =
    value !== null && ((min !== undefined && value < min) || (max !== undefined && value > max));
  return (
    <TextField
      inputMode={min !== undefined && min >= 0 ? 'decimal' : undefined}
      autoComplete="off"
      {...rest}
      value={shown}
      onChange={next => {
        const clean = next.replace(/[^\d.,-]/g, '');
        setText(clean);
        onChange(readNumber(clean));
      }}
      onBlur={event => {
        setText(showNumber(value));
        onBlur?.(event);
      }}
      error={error || (outside && rangeText(min, max))}
    />
  );
}

function rangeText(min?: number, max?: number): string {
  if (min === undefined) return `Paling banyak ${showNumber(max ?? null)}.`;
  if (max === undefined) return `Paling sedikit ${showNumber(min)}.`;
  return `Isi antara ${showNumber(min)} dan ${showNumber(max)}.`;
}
