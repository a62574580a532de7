/*
 * Shows the chosen month on a button and opens a popup with a year stepper above twelve month
 * buttons. `MonthField` supplies the label, hint and error, and `MonthControl`, rendered inside
 * `Field`, does the rest. The chosen month belongs to the caller: it comes in as `value` and a
 * click sends the new one out through `onChange`. Only the year being leafed through is state
 * here, so stepping through years reports nothing.
 */
import { Popover } from '@base-ui/react/popover';
import { CalendarDays, ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { cx } from './cx';
import type { FieldProps } from './Field';
import { controlClass, Field, useFieldLink } from './Field';
import { IconButton } from './IconButton';
import { usePopup } from './layers';
import { popupClass } from './popup';

interface MonthFieldProps extends FieldProps {
  /** As in `2025-07`; empty text for none. */
  value: string;
  onChange?: (month: string) => void;
  placeholder?: string;
}

const whole = new Intl.DateTimeFormat('id', { month: 'long', year: 'numeric' });
const short = new Intl.DateTimeFormat('id', { month: 'short' });
/**
 * Indonesian short names, January first. The dates are built and formatted in local time, so index
 * 0 is 1 January 2000 in any time zone.
 */
const MONTHS = Array.from({ length: 12 }, (_, month) => short.format(new Date(2000, month)));

/** One month of a year, chosen. Several browsers have no month field of their own and would take any text. */
export function MonthField({ label, hint, error, className, ...control }: MonthFieldProps) {
  return (
    <Field label={label} hint={hint} error={error} required={control.required} className={className}>
      <MonthControl {...control} name={typeof label === 'string' ? label : control['aria-label']} />
    </Field>
  );
}

function MonthControl({
  value,
  onChange,
  name,
  placeholder = 'Pilih bulan',
  disabled,
}: MonthFieldProps & { name?: string }) {
  const link = useFieldLink();
  const popup = usePopup();
  const isChosen = /^\d{4}-\d{2}$/.test(value);
  // The time makes the text parse as local. A bare `2025-07-01` would be read as UTC midnight,
  // which is still 30 June west of Greenwich, and the button would name the wrong month.
  const text = isChosen ? whole.format(new Date(`${value}-01T00:00`)) : placeholder;
  const chosenYear = isChosen ? Number(value.slice(0, 4)) : new Date().getFullYear();
  const [year, setYear] = useState(chosenYear);
  const open = (next: boolean) => {
    // `useState` takes its initial value only once. Setting the year at each opening follows a
    // `value` that changed since, and forgets a year that was leafed to without choosing.
    if (next) setYear(chosenYear);
    popup.onOpenChange(next);
  };
  return (
    <Popover.Root open={popup.open} onOpenChange={open}>
      <Popover.Trigger
        {...link}
        disabled={disabled}
        // The label alone would be read in place of the month.
        aria-label={name && `${name}: ${text}`}
        className={cx(controlClass, 'flex h-control items-center justify-between gap-2 text-left')}
      >
        <span className={cx('truncate', !isChosen && 'text-faint')}>{text}</span>
        <CalendarDays aria-hidden="true" className="-mr-1 size-4.5 shrink-0 text-muted" />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Positioner sideOffset={4} align="start" className="z-popup outline-none">
          <Popover.Popup aria-label={name ?? placeholder} className={cx(popupClass, 'w-64 p-2')}>
            <div className="flex items-center">
              <IconButton icon={ChevronLeft} label="Tahun sebelumnya" onClick={() => setYear(year - 1)} />
              <span className="flex-1 text-center font-semibold tabular-nums" aria-live="polite">
                {year}
              </span>
              <IconButton icon={ChevronRight} label="Tahun berikutnya" onClick={() => setYear(year + 1)} />
            </div>
            <div className="mt-1 grid grid-cols-3 gap-1">
              {MONTHS.map((month, at) => {
                // Must have exactly the form of `value`, since the pressed state compares the two
                // as text: in 2025, index 6 gives `2025-07`. Without the padding it would be
                // `2025-7`, which `isChosen` rejects.
                const key = `${year}-${String(at + 1).padStart(2, '0')}`;
                return (
                  <button
                    key={key}
                    type="button"
                    aria-pressed={key === value}
                    onClick={() => {
                      onChange?.(key);
                      open(false);
                    }}
                    className={cx(
                      'h-10 rounded-control text-sm pointer-coarse:h-11',
                      key === value ? 'bg-accent font-semibold text-white' : 'hover:bg-accent-soft',
                    )}
                  >
                    {month}
                  </button>
                );
              })}
            </div>
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}
