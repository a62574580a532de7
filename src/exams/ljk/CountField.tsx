import { type ComponentProps, useState } from 'react';
import { NumberField } from '@/ui/NumberField';
import { clamp } from '../engine/layout';

interface CountFieldProps
  extends Omit<ComponentProps<typeof NumberField>, 'value' | 'onChange' | 'min' | 'max'> {
  value: number;
  /** Always a whole number within the limits. */
  onChange: (value: number) => void;
  min: number;
  max: number;
  /** What an empty field counts as; the least by default. */
  empty?: number;
}

/**
 * A whole number within limits, which holds at once. What is typed stands until the field is left: on the way to "30"
 * there is a 3.
 */
export function CountField({ value, onChange, min, max, empty = min, ...rest }: CountFieldProps) {
  const [typed, setTyped] = useState<number | null>();
  return (
    <NumberField
      whole
      {...rest}
      min={min}
      max={max}
      value={typed === undefined ? value : typed}
      onChange={next => {
        setTyped(next);
        onChange(clamp(Math.round(next || empty), min, max));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
