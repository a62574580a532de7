/*
 * Renders one number field per entry of HOURS and answers each edit with a complete new Hours
 * object, so the caller owns the values and nothing is kept here.
 */
import { NumberField } from '@/ui/NumberField';
import type { MonthOfWork } from './payslip';

export type Hours = Pick<MonthOfWork, 'bebanJam' | 'izin' | 'alpa'>;

/**
 * The order here is the order on screen; a key added to Hours gets no field until it is listed.
 */
export const HOURS: [key: keyof Hours, label: string][] = [
  ['bebanJam', 'Beban Jam'],
  ['izin', 'Izin'],
  ['alpa', 'Alpa'],
];

interface WorkFieldsProps {
  hours: Hours;
  onChange: (hours: Hours) => void;
  disabled?: boolean;
}

/** Teaching periods and days away, in whole numbers. */
export const WorkFields = ({ hours, onChange, disabled }: WorkFieldsProps) => (
  <div className="grid grid-cols-3 gap-3">
    {HOURS.map(([key, label]) => (
      <NumberField
        key={key}
        label={label}
        placeholder="0"
        disabled={disabled}
        whole="part"
        min={0}
        value={hours[key] || null}
        onChange={count => onChange({ ...hours, [key]: count ?? 0 })}
        className="[&_input]:text-right [&_input]:tabular-nums"
      />
    ))}
  </div>
);
