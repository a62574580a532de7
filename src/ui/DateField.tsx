import type { TextFieldProps } from './TextField';
import { TextField } from './TextField';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'icon' | 'end' | 'placeholder'> {
  /** Values are the browser's: `2025-07-14`, `2025-07`, `07:15`, `2025-07-14T07:15`; empty text for none. */
  kind?: 'date' | 'month' | 'time' | 'datetime-local';
}

/** A day, month or time, picked with the device's own calendar or clock. */
export function DateField({ kind = 'date', ...rest }: DateFieldProps) {
  return <TextField {...rest} type={kind} />;
}
