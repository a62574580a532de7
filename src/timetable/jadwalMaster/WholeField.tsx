import { type ComponentProps, useState } from 'react';
import { NumberField } from '@/ui/NumberField';

type WholeFieldProps = Omit<ComponentProps<typeof NumberField>, 'value' | 'onChange' | 'min'> & {
  value: number;
  onChange: (value: number) => void;
};

/** A whole number from 1 on. An emptied field counts as 1, but stays empty until it is left, so that one can type anew. */
export function WholeField({ value, onChange, max, ...rest }: WholeFieldProps) {
  const [isEmpty, setEmpty] = useState(false);
  return (
    <NumberField
      whole="part"
      {...rest}
      value={isEmpty ? null : value}
      onChange={next => {
        setEmpty(next === null);
        onChange(Math.min(max ?? Number.POSITIVE_INFINITY, Math.max(1, next ?? 1)));
      }}
      onBlur={() => setEmpty(false)}
    />
  );
}

/** The same for a number that other things hang on: it counts once the field is left. */
export function SettledField({ value, onChange, max, ...rest }: WholeFieldProps) {
  const [typed, setTyped] = useState<number | null>();
  return (
    <NumberField
      whole
      {...rest}
      value={typed === undefined ? value : typed}
      onChange={setTyped}
      onKeyDown={event => {
        if (event.key !== 'Enter') return;
        event.preventDefault();
        event.currentTarget.blur();
      }}
      onBlur={() => {
        setTyped(undefined);
        const isFine = typed && Number.isInteger(typed) && typed >= 1 && typed <= (max ?? typed);
        if (isFine && typed !== value) onChange(typed);
      }}
    />
  );
}
