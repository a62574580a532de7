import { TextField } from '@/ui/TextField';
import type { MonthOfWork } from './payslip';

export type Hours = Pick<MonthOfWork, 'bebanJam' | 'izin' | 'alpa'>;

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
      <TextField
        key={key}
        label={label}
        inputMode="numeric"
        autoComplete="off"
        placeholder="0"
        disabled={disabled}
        value={hours[key] ? String(hours[key]) : ''}
        onChange={text => onChange({ ...hours, [key]: Number.parseInt(text.replace(/^\D+/, ''), 10) || 0 })}
        className="[&_input]:text-right [&_input]:tabular-nums"
      />
    ))}
  </div>
);
