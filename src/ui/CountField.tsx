import { type ComponentProps, useState } from 'react';
import { NumberField } from './NumberField';

interface CountFieldProps extends Omit<ComponentProps<typeof NumberField>, 'value' | 'onChange' | 'min'> {
  value: number;
  /** Called with whole numbers within the limits only. */
  onChange: (value: number) => void;
  min: number;
  /** What an emptied field counts as, though it stays empty until it is left; the least by default. */
  empty?: number;
}

/**
 * A whole number that others hang on, so that there always is one. What lies outside its limits, as the 3 on the way to 30
 * may, stands in the field as it was typed, and changes nothing.
 */
export function CountField({ value, onChange, min, max, empty = min, onBlur, ...rest }: CountFieldProps) {
  const [typed, setTyped] = useState<{ number: number | null; over: number }>();
  return (
    <NumberField
      whole="part"
      {...rest}
      min={min}
      max={max}
      // A number that was chosen elsewhere meanwhile takes its place.
      value={typed?.over === value ? typed.number : value}
      onChange={number => {
        const next = number ?? empty;
        const isWithin = next >= min && next <= (max ?? next);
        setTyped(isWithin && number !== null ? undefined : { number, over: isWithin ? next : value });
        if (isWithin && next !== value) onChange(next);
      }}
      onBlur={event => {
        if (event.currentTarget.value === '') setTyped(undefined);
        onBlur?.(event);
      }}
    />
  );
}
