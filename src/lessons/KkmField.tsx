import type { ReactNode } from 'react';
import { NumberField } from '@/ui/NumberField';

interface KkmFieldProps {
  label?: ReactNode;
  'aria-label'?: string;
  /** Null while the field is being cleared; that counts as 0. */
  value: number | null;
  onChange: (value: number | null) => void;
  className?: string;
}

/** A pass mark to try out: whole, between 0 and 100, stored nowhere. */
export function KkmField({ value, onChange, ...rest }: KkmFieldProps) {
  return (
    <NumberField
      {...rest}
      whole="part"
      min={0}
      value={value}
      onChange={next => onChange(next === null ? null : Math.min(100, Math.max(0, next)))}
      onBlur={() => onChange(value ?? 0)}
    />
  );
}
