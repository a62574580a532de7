import { useState } from 'react';
import { fullYear } from './numbers';
import type { TextFieldProps } from './TextField';
import { TextField } from './TextField';

type Kind = 'date' | 'time' | 'datetime-local';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'icon' | 'start' | 'end' | 'value'> {
  /** Values are the browser's: `2025-07-14`, `07:15`, `2025-07-14T07:15`; empty text for none. */
  kind?: Kind;
  value: string;
}

const day = { day: 'numeric', month: 'short', year: 'numeric' } as const;
const time = { hour: '2-digit', minute: '2-digit' } as const;
const TEXT: Record<Kind, { format: Intl.DateTimeFormat; none: string }> = {
  date: { format: new Intl.DateTimeFormat('id', day), none: 'Pilih tanggal' },
  time: { format: new Intl.DateTimeFormat('id', time), none: 'Pilih jam' },
  'datetime-local': { format: new Intl.DateTimeFormat('id', { ...day, ...time }), none: 'Pilih waktu' },
};

function shown(kind: Kind, value: string): string {
  const local = { date: `${value}T00:00`, time: `2000-01-01T${value}` };
  const moment = new Date(kind === 'datetime-local' ? value : local[kind]);
  return Number.isNaN(moment.getTime()) ? TEXT[kind].none : TEXT[kind].format.format(moment);
}

/**
 * A day or time, picked with the device's own calendar or clock. Browsers write the date in the order of their
 * own language, and 07/08 can be two days; so the field shows it in words until it is being edited.
 */
export function DateField({ kind = 'date', value, placeholder, onChange, ...rest }: DateFieldProps) {
  /** A day whose year is still being typed: it runs through the first centuries, of which no form should hear. */
  const [early, setEarly] = useState('');
  function settle() {
    // "05-01-27" is meant for 2027.
    if (early.startsWith('00')) onChange?.(early.replace(/^00(\d\d)/, (_, year) => fullYear(year)));
    setEarly('');
  }
  return (
    <TextField
      {...rest}
      type={kind}
      value={early || value}
      onChange={next => {
        const isEarly = /^0\d{3}-/.test(next);
        setEarly(isEarly ? next : '');
        if (!isEarly) onChange?.(next);
      }}
      onBlur={settle}
      onKeyDown={({ key }) => key === 'Enter' && settle()}
      cover={value || !placeholder ? shown(kind, value) : placeholder}
    />
  );
}
