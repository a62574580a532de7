import { useState } from 'react';
import { caretBefore, editAmount, showAmount } from './numbers';
import type { TextFieldProps } from './TextField';
import { TextField } from './TextField';

interface AmountFieldProps extends Omit<TextFieldProps, 'value' | 'onChange' | 'type' | 'icon'> {
  value: number | null;
  /** Whole Rupiah; null when empty. */
  onChange: (value: number | null) => void;
}

/** An amount in Rupiah, grouped while it is typed. */
export function AmountField({ value, onChange, ...rest }: AmountFieldProps) {
  const [cents, setCents] = useState('');
  const shown = value === null ? '' : showAmount(value) + cents;

  return (
    <TextField
      inputMode="numeric"
      autoComplete="off"
      start="Rp"
      preset
      {...rest}
      value={shown}
      onBlur={() => setCents('')}
      onInput={event => {
        const field = event.currentTarget;
        const edit = editAmount({
          text: field.value,
          caret: field.selectionStart ?? field.value.length,
          before: shown,
          kind: (event.nativeEvent as InputEvent).inputType,
        });
        setCents(edit.cents);
        onChange(edit.value);
        // Once the amount is written anew, also when it is the same as before.
        queueMicrotask(() => {
          const caret = caretBefore(field.value, edit.digitsRight);
          field.setSelectionRange(caret, caret);
        });
      }}
    />
  );
}
