/*
 * Shows a moment as a button that opens a calendar panel, and hands each pick to the parent at
 * once as text. The chosen moment isn't kept here: it is parsed from the value on every render, so
 * a pick is highlighted only after the parent passes the new text back. Two pieces of state stand
 * beside it, the last moment seen, which supplies the time of day while the field is empty, and
 * the month on view. Picks of a day, a time or a shortcut all end in emit, which moves the view
 * and calls onChange.
 */
import { Dialog } from '@base-ui/react/dialog';
import { CalendarClock, Check, ChevronDown, ChevronLeft, ChevronRight, Clock, X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { controlClass, Field, useFieldLink } from '@/ui/Field';
import { IconButton } from '@/ui/IconButton';
import { useClosableLayer } from '@/ui/layers';
import { localDate, MONTHS, WEEKDAYS } from '../lib/dates';
import { monthCells, readMoment, writeMoment } from './moment';

/**
 * Label, hour and minute. The label also serves as the React key, so no two may be alike.
 */
const PRESETS = [
  ['07:00 Pagi', 7, 0],
  ['12:00 Siang', 12, 0],
  ['15:00 Sore', 15, 0],
  ['23:59 Malam', 23, 59],
] as const;
/**
 * Label and number of days from today. The hour in the label is only text: quickPick sets 7
 * itself, so the two have to be changed together.
 */
const QUICK_PICKS = [
  ['⚡ Besok 07.00', 1],
  ['⚡ Lusa 07.00', 2],
  ['⚡ 1 Pekan', 7],
] as const;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);
/**
 * Steps of five from 0 to 55, then 59, so that the 23:59 preset has an entry in the list.
 */
const MINUTES = [...Array.from({ length: 12 }, (_, step) => step * 5), 59];
const two = (value: number) => String(value).padStart(2, '0');

interface CustomDateTimePickerProps {
  value?: string | null;
  /** Called at every choice; the empty text clears. */
  onChange: (value: string) => void;
  /**
   * Also becomes the panel's title and the first part of the trigger's spoken name.
   */
  label?: string;
  placeholder?: string;
  /**
   * When false, the shortcuts, presets and time lists are gone, and picking a day closes the
   * panel.
   */
  showTime?: boolean;
  required?: boolean;
  disabled?: boolean;
  className?: string;
}

function display(value: string, date: Date, showTime: boolean): string {
  // The formatter prints just the fields it is given, so leaving out hour and minute yields the
  // day alone.
  const time = showTime ? ({ hour: '2-digit', minute: '2-digit' } as const) : {};
  try {
    return date.toLocaleString('id-ID', {
      weekday: 'short',
      day: 'numeric',
      month: 'short',
      year: 'numeric',
      ...time,
    });
  } catch {
    return value;
  }
}

interface TriggerProps {
  label?: string;
  /** The chosen moment in words. */
  text?: string;
  placeholder: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * The arrow gives way when there is a text and the field is enabled, because the parent lays its
 * clear button over that same right-hand end. Both conditions have to stay opposites, or the two
 * icons overlap or both vanish.
 */
function Trigger({ label, text, placeholder, disabled, onClick }: TriggerProps) {
  return (
    <button
      {...useFieldLink()}
      type="button"
      disabled={disabled}
      // The label alone would be read in place of the value.
      aria-label={label && `${label}: ${text ?? placeholder}`}
      aria-haspopup="dialog"
      onClick={onClick}
      className={cx(controlClass, 'flex h-control items-center gap-2.5 text-left')}
    >
      <CalendarClock className="size-4.5 shrink-0 text-accent" aria-hidden />
      <span className={cx('min-w-0 flex-1 truncate', !text && 'text-faint')}>{text ?? placeholder}</span>
      {(!text || disabled) && <ChevronDown className="size-4.5 text-muted" aria-hidden />}
    </button>
  );
}

interface TimeListProps {
  caption: string;
  values: readonly number[];
  chosen: number;
  text: (value: number) => string;
  onChoose: (value: number) => void;
}

/**
 * A moment need not fall on a listed value: with 13:42 chosen, 42 is missing from the minutes, so
 * it gets an extra option at the top. Without it the select would have no option matching its
 * value. The DOM hands back strings, hence the Number before onChoose.
 */
function TimeList({ caption, values, chosen, text, onChoose }: TimeListProps) {
  return (
    <label className="flex flex-1 items-center gap-2 text-muted text-sm">
      {caption}
      <select
        className={cx(controlClass, 'h-control tabular-nums')}
        value={chosen}
        onChange={event => onChoose(Number(event.target.value))}
      >
        {!values.includes(chosen) && <option value={chosen}>{text(chosen)}</option>}
        {values.map(value => (
          <option key={value} value={value}>
            {text(value)}
          </option>
        ))}
      </select>
    </label>
  );
}

/** A day and, unless told otherwise, a time of day; its panel lies above dialogs, so that dialogs can hold it. */
export function CustomDateTimePicker({
  value,
  onChange,
  label,
  placeholder = 'Pilih tanggal & waktu...',
  showTime = true,
  required,
  disabled,
  className,
}: CustomDateTimePickerProps) {
  const date = readMoment(value);
  const [isOpen, setOpen] = useState(false);
  // An emptied field keeps the time that it had.
  const [last, setLast] = useState(() => date ?? new Date(new Date().setHours(7, 0)));
  // Only the year and month are read from this, so the day and time it carries don't matter.
  const [view, setView] = useState(last);
  // Follows a value changed from outside as well as by a pick. Setting state during render makes
  // React render again at once, and the next pass finds equal times and stops. The times are
  // compared because two Date objects are never equal by reference, which would repeat this
  // without end. An emptied value skips the block, so the last moment survives.
  if (date && date.getTime() !== last.getTime()) {
    setLast(date);
    setView(date);
  }
  // Read from the last moment, not from the current one, which may be absent. After 15:30 has been
  // cleared, picking another day gives that day at 15:30; a field that began empty starts from
  // 07:00.
  const [hour, minute] = [last.getHours(), last.getMinutes()];
  const close = () => setOpen(false);
  useClosableLayer(isOpen, close);

  // Leaves the last moment alone: it catches up when the parent returns the new value. The view
  // moves right away, so a pick among the neighbouring month's days turns the calendar to that
  // month.
  const emit = (next: Date) => {
    setView(next);
    onChange(writeMoment(next, showTime));
  };
  // Builds the moment from local parts, which also drops seconds and milliseconds.
  const at = (day: Date, hours: number, minutes: number) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes);
  // A time picked in an empty field needs a day, so it takes today: the 15:00 preset gives today
  // at 15:00.
  const chooseTime = (hours: number, minutes: number) => emit(at(date ?? new Date(), hours, minutes));
  const chooseDay = (day: Date) => {
    emit(at(day, hour, minute));
    // Without a time there is nothing more to choose; with one, the panel stays open for it.
    if (!showTime) close();
  };
  const quickPick = (days: number) => {
    const today = new Date();
    // The constructor carries surplus days into the next month: 30 January plus 7 is day 37, which
    // becomes 6 February. The omitted minutes are 0.
    emit(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, 7));
  };
  // Going to day 1 keeps short months from being skipped: 31 January moved by one month would be
  // 31 February, which rolls over into March. Month -1 likewise becomes December of the year
  // before.
  const shiftView = (months: number) => setView(new Date(view.getFullYear(), view.getMonth() + months, 1));
  const today = localDate();
  // Days are compared as text, so the time of day plays no part. Without a date this is empty and
  // no cell is marked.
  const chosenDay = date && localDate(date);

  return (
    <Field
      label={
        label && (
          <>
            {showTime && (
              <span className="float-right flex items-center gap-1 font-normal text-muted text-xs leading-5">
                <Clock className="size-3.5" aria-hidden />
                format 24 jam
              </span>
            )}
            {label}
          </>
        )
      }
      required={required}
      className={className}
    >
      <div className="relative">
        <Trigger
          label={label}
          text={date ? display(value ?? '', date, showTime) : undefined}
          placeholder={placeholder}
          disabled={disabled}
          onClick={() => setOpen(true)}
        />
        {date && !disabled && (
          <IconButton
            icon={X}
            label="Hapus tanggal"
            onClick={() => onChange('')}
            className="absolute inset-y-0 right-0"
          />
        )}
      </div>
      <Dialog.Root
        open={isOpen}
        onOpenChange={(next, details) => {
          // Escape doesn't close the panel through this handler: the dialog's own change is
          // cancelled and the key event is let through to listeners further out. Closings for
          // other reasons, such as a press outside, set the state directly.
          if (details.reason === 'escape-key') {
            details.cancel();
            details.allowPropagation();
          } else setOpen(next);
        }}
      >
        <Dialog.Portal>
          <Dialog.Backdrop forceRender className="fixed inset-0 z-popup animate-fade bg-ink/45" />
          <Dialog.Viewport className="fixed inset-0 z-popup grid place-items-center overflow-y-auto p-3">
            <Dialog.Popup className="w-full max-w-90 animate-rise rounded-panel bg-card p-4 shadow-panel outline-none">
              <header className="flex items-start gap-2">
                <div className="min-w-0 flex-1">
                  <Dialog.Title className="text-base">{label || 'Pilih Batas Waktu'}</Dialog.Title>
                  <Dialog.Description className="text-muted text-xs">
                    Tentukan tanggal & jam pengumpulan
                  </Dialog.Description>
                </div>
                <IconButton icon={X} label="Tutup" onClick={close} className="-mt-1.5 -mr-1.5" />
              </header>
              {showTime && (
                <div className="mt-2 flex gap-1.5 *:flex-1">
                  {QUICK_PICKS.map(([text, days]) => (
                    <Button key={text} size="sm" className="px-1! text-xs!" onClick={() => quickPick(days)}>
                      {text}
                    </Button>
                  ))}
                </div>
              )}
              <div className="mt-2 flex items-center">
                <IconButton icon={ChevronLeft} label="Bulan sebelumnya" onClick={() => shiftView(-1)} />
                <span className="flex-1 text-center font-semibold" aria-live="polite">
                  {MONTHS[view.getMonth()]} {view.getFullYear()}
                </span>
                <IconButton icon={ChevronRight} label="Bulan berikutnya" onClick={() => shiftView(1)} />
              </div>
              <div className="grid grid-cols-7 text-center text-sm tabular-nums">
                {WEEKDAYS.map(day => (
                  <span key={day} className="py-1 text-muted text-xs">
                    {day.slice(0, 3)}
                  </span>
                ))}
                {monthCells(view.getFullYear(), view.getMonth()).map(({ date: day, isInMonth }) => {
                  // Serves as React key and for both comparisons, with the chosen day and with
                  // today. The dot for today is left out when that day is chosen, as the filled
                  // cell already marks it.
                  const key = localDate(day);
                  const isChosen = key === chosenDay;
                  return (
                    <button
                      key={key}
                      type="button"
                      aria-pressed={isChosen}
                      onClick={() => chooseDay(day)}
                      className={cx(
                        'relative grid h-9 place-items-center rounded-control hover:bg-accent-soft',
                        isChosen && 'bg-accent font-semibold text-white hover:bg-accent-strong',
                        !isInMonth && !isChosen && 'text-faint',
                      )}
                    >
                      {day.getDate()}
                      {key === today && !isChosen && (
                        <span className="absolute bottom-1 size-1 rounded-full bg-accent" aria-hidden />
                      )}
                    </button>
                  );
                })}
              </div>
              {showTime && (
                <section className="mt-2 border-line border-t pt-3">
                  <h3 className="flex items-center justify-between text-sm">
                    Jam Pengumpulan
                    <span className="rounded-full bg-accent-soft px-2 py-0.5 text-accent-strong text-xs tabular-nums">
                      {two(hour)}:{two(minute)} WIB
                    </span>
                  </h3>
                  <div className="mt-2 flex gap-1.5 *:flex-auto">
                    {PRESETS.map(([text, hours, minutes]) => (
                      <Button
                        key={text}
                        size="sm"
                        aria-pressed={hours === hour && minutes === minute}
                        variant={hours === hour && minutes === minute ? 'primary' : 'quiet'}
                        className="px-1! text-xs!"
                        onClick={() => chooseTime(hours, minutes)}
                      >
                        {text}
                      </Button>
                    ))}
                  </div>
                  <div className="mt-2 flex gap-3">
                    <TimeList
                      caption="Jam:"
                      values={HOURS}
                      chosen={hour}
                      text={value => `${two(value)}:00`}
                      onChoose={hours => chooseTime(hours, minute)}
                    />
                    <TimeList
                      caption="Menit:"
                      values={MINUTES}
                      chosen={minute}
                      text={two}
                      onChoose={minutes => chooseTime(hour, minutes)}
                    />
                  </div>
                </section>
              )}
              <footer className="mt-4 flex items-center gap-2">
                <Button variant="ghost" className="mr-auto" onClick={() => emit(new Date())}>
                  Hari Ini
                </Button>
                <Button onClick={close}>Batal</Button>
                <Button variant="primary" icon={Check} onClick={close}>
                  Simpan
                </Button>
              </footer>
            </Dialog.Popup>
          </Dialog.Viewport>
        </Dialog.Portal>
      </Dialog.Root>
    </Field>
  );
}
