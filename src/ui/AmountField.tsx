import { useLayoutEffect, useRef, useState } from 'react';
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
  const input = useRef<HTMLInputElement>(null);
  const digitsRight = useRef<number | null>(null);
  const [cents, setCents] = useState('');
  const shown = value === null ? '' : showAmount(value) + cents;

  useLayoutEffect(() => {
    if (digitsRight.current === null || !input.current) return;
    const caret = caretBefore(input.current.value, digitsRight.current);
    digitsRight.current = null;
    input.current.setSelectionRange(caret, caret);
  });

  return (
    <TextField
      inputMode="numeric"
      autoComplete="off"
      start="Rp"
      preset
      {...rest}
      ref={input}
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
        digitsRight.current = edit.digitsRight;
        setCents(edit.cents);
        onChange(edit.value);
      }}
    />
  );
}
