import { useState } from 'react';
import { readNumber, readWhole, readWholePart, showNumber } from './numbers';
import type { TextFieldProps } from './TextField';
import { TextField } from './TextField';

interface NumberFieldProps extends Omit<TextFieldProps, 'value' | 'onChange' | 'type' | 'min' | 'max'> {
  value: number | null;
  /** Null while the field holds no number. */
  onChange: (value: number | null) => void;
  min?: number;
  max?: number;
  /**
   * Only whole numbers: in these a point groups the thousands, and decimals are refused. A field that always has its value
   * takes the `'part'` before the comma instead.
   */
  whole?: boolean | 'part';
}

/** A number such as a grade or a quantity. Keeps what is typed as it is typed and says when it is out of range. */
export function NumberField({ value, onChange, min, max, whole, error, onBlur, ...rest }: NumberFieldProps) {
  const read = whole === 'part' ? readWholePart : whole ? readWhole : readNumber;
  const [text, setText] = useState(showNumber(value));
  const [isUnread, setUnread] = useState(false);
  // The value also changes from outside; "8," and "8" are the same number and must not be rewritten under the user.
  const shown = read(text) === value ? text : showNumber(value);
  const outside =
    value !== null && ((min !== undefined && value < min) || (max !== undefined && value > max));
  const isNone = shown !== '' && read(shown) === null;
  return (
    <TextField
      data-refused={outside || isNone || undefined}
      inputMode={whole ? 'numeric' : min !== undefined && min >= 0 ? 'decimal' : undefined}
      autoComplete="off"
      preset
      {...rest}
      value={shown}
      onChange={next => {
        const clean = next.replace(/[^\d.,-]/g, '');
        setText(clean);
        setUnread(false);
        onChange(read(clean));
      }}
      onBlur={event => {
        // What is no number stays to be put right.
        if (value === null) setUnread(shown !== '');
        else setText(showNumber(value));
        onBlur?.(event);
      }}
      error={
        error ||
        (outside && rangeText(min, max)) ||
        (isUnread && isNone && (whole ? 'Isi bilangan bulat, tanpa koma.' : 'Isi angka, misalnya 82,5.'))
      }
    />
  );
}

function rangeText(min?: number, max?: number): string {
  if (min === undefined) return `Paling banyak ${showNumber(max ?? null)}.`;
  if (max === undefined) return `Paling sedikit ${showNumber(min)}.`;
  return `Isi antara ${showNumber(min)} dan ${showNumber(max)}.`;
}
