import { useRef, useState } from 'react';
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

const UNREAD = 'Belum lengkap, atau tidak ada di kalender.';

/** Browsers take six digits for a year unless the last day has four. */
const LAST: Record<Kind, string | undefined> = {
  date: '9999-12-31',
  time: undefined,
  'datetime-local': '9999-12-31T23:59',
};

/** A year runs through the first centuries while it is typed, and through later ones with a digit too many. */
const isHalfYear = (value: string) => /^(0\d|1[0-8])\d\d-|^\d{5}/.test(value);

/**
 * A day or time, picked with the device's own calendar or clock. Browsers write the date in the order of their
 * own language, and 07/08 can be two days; so the field shows it in words until it is being edited.
 */
export function DateField({ kind = 'date', value, placeholder, onChange, ...rest }: DateFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  /**
   * What the browser reports of a date that is still being typed: an early year, or nothing, as of 31 November on the
   * way from 31 December to the 30th. No form should hear of it: one that answers with the old date would write that
   * between the keys.
   */
  const [half, setHalf] = useState<string | null>(null);
  /** It was left without a day that exists; what was typed stays there to be put right. */
  const [isUnread, setUnread] = useState(false);
  function settle() {
    setHalf(null);
    setUnread(field.current!.validity.badInput);
    if (half === '') onChange?.('');
    // "05-01-27" is meant for 2027.
    else if (half?.startsWith('00')) onChange?.(half.replace(/^00(\d\d)/, (_, year) => fullYear(year)));
  }
  return (
    <TextField
      max={LAST[kind]}
      {...rest}
      {...(isUnread && !value && { error: UNREAD, 'data-refused': true })}
      ref={field}
      type={kind}
      value={half ?? value}
      onChange={next => {
        const isHalf = next ? isHalfYear(next) : field.current!.validity.badInput;
        setHalf(isHalf ? next : null);
        setUnread(false);
        if (!isHalf) onChange?.(next);
      }}
      onBlur={settle}
      onKeyDown={({ key }) => key === 'Enter' && settle()}
      cover={value || !placeholder ? shown(kind, value) : placeholder}
    />
  );
}
