import { type ComponentProps, useState } from 'react';
import { NumberField } from '@/ui/NumberField';
import { clamp } from '../engine/layout';

interface CountFieldProps
  extends Omit<ComponentProps<typeof NumberField>, 'value' | 'onChange' | 'min' | 'max'> {
  value: number;
  /** Called with whole numbers within the limits only. */
  onChange: (value: number) => void;
  min: number;
  max: number;
  /** What an empty field counts as; the least by default. */
  empty?: number;
}

/**
 * A whole number within limits, which holds at once. On the way to "30" there is a 3: what lies outside them stands as
 * typed, and counts as the nearest limit when the field is left.
 */
export function CountField({ value, onChange, min, max, empty = min, ...rest }: CountFieldProps) {
  const [typed, setTyped] = useState<number | null>();

  function settle() {
    setTyped(undefined);
    const number = clamp(Math.round(typed || empty), min, max);
    if (typed !== undefined && number !== value) onChange(number);
  }

  return (
    <NumberField
      whole
      {...rest}
      min={min}
      max={max}
      value={typed === undefined ? value : typed}
      onChange={next => {
        setTyped(next);
        const number = Math.round(next ?? 0);
        if (number >= min && number <= max) onChange(number);
      }}
      onBlur={settle}
      onKeyDown={event => event.key === 'Enter' && settle()}
    />
  );
}
