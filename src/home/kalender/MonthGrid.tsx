/*
 * Lays out one month as a grid of seven columns, starting on Sunday, with each day's items in its
 * cell. Days without items are plain cells, the others are buttons. On a phone a tap hands the day
 * to the parent; elsewhere all days share a single popover, which receives the day as its payload.
 * Items are picked from the given list at every render, so the cells and the open card follow a
 * refreshed calendar.
 */
import { Popover } from '@base-ui/react/popover';
import { useState } from 'react';
import { parseDay, WEEKDAYS } from '@/core/lib/dates';
import { isHariLiburEvent } from '@/teacher-attendance/shared/recapRules';
import { cx } from '@/ui/cx';
import { useClosableLayer } from '@/ui/layers';
import { popupClass } from '@/ui/popup';
import { useIsPhone } from '@/ui/useMediaQuery';
import { AgendaItem } from './AgendaItem';
import { type CalendarEvent, eventsOfDay, formatAgendaRange, type MonthKey, monthDays } from './agenda';

/**
 * The most items a cell names; the rest are summed up. Five items give three names and "+2 agenda
 * lain", or on a narrow grid three dots and a grey one.
 */
const SHOWN = 3;
const CELL = 'flex min-h-13 flex-col items-center gap-0.5 bg-card p-1 @lg:min-h-20 @lg:items-start';

/**
 * A null end makes formatAgendaRange write a single day, such as "5 Agustus 2026".
 */
const dayLabel = (day: string) => formatAgendaRange({ tanggal: day, tanggal_akhir: null });

interface DayFaceProps {
  day: string;
  events: CalendarEvent[];
  isToday: boolean;
}

/** The number, and beneath it the names of the day's items; where it is narrow only a dot for each. */
function DayFace({ day, events, isToday }: DayFaceProps) {
  // Sunday is 0 and counts as a day off even without items.
  const isDayOff = parseDay(day).getDay() === 0 || events.some(isHariLiburEvent);
  // Zero or negative when everything fits, hence the checks for more than zero below.
  const more = events.length - SHOWN;
  // Both the dots and the names are rendered, and the container's width hides one of them. The
  // characters from the ninth on are the day: "2026-08-05" shows 5.
  return (
    <>
      <span
        className={cx(
          'grid size-7 place-items-center rounded-full text-sm tabular-nums',
          isToday ? 'bg-accent font-semibold text-white' : isDayOff ? 'text-trouble' : undefined,
          events.length > 0 && 'font-semibold',
        )}
      >
        {Number(day.slice(8))}
      </span>
      <span className="flex h-1.5 gap-0.5 @lg:hidden">
        {events.slice(0, SHOWN).map(event => (
          <span
            key={event.id}
            className={cx('size-1.5 rounded-full', isHariLiburEvent(event) ? 'bg-trouble' : 'bg-accent')}
          />
        ))}
        {more > 0 && <span className="size-1.5 rounded-full bg-edge" />}
      </span>
      <span className="flex w-full flex-col gap-0.5 text-left text-xs @max-lg:hidden">
        {events.slice(0, SHOWN).map(event => (
          <span
            key={event.id}
            className={cx(
              'rounded px-1.5 py-px',
              events.length === 1 ? 'line-clamp-2' : 'truncate',
              isHariLiburEvent(event) ? 'bg-trouble-soft text-trouble' : 'bg-accent-soft text-accent-strong',
            )}
          >
            {event.nama}
          </span>
        ))}
        {more > 0 && <span className="px-1.5 text-muted">+{more} agenda lain</span>}
      </span>
    </>
  );
}

/** The part of a week that belongs to another month. */
const Gap = ({ columns }: { columns: number }) =>
  columns > 0 && <div className="bg-card" style={{ gridColumn: `span ${columns}` }} />;

interface MonthGridProps {
  month: MonthKey;
  today: string;
  events: readonly CalendarEvent[];
  /** A day with items was tapped on a phone, where nothing can float beside it. */
  onOpenDay: (day: string) => void;
}

/** The month at a glance; a day with items tells them whole when it is pointed at or tapped. */
export function MonthGrid({ month, today, events, onOpenDay }: MonthGridProps) {
  const isPhone = useIsPhone();
  // Made once and kept, because this handle is what ties the triggers in the cells to the one
  // popover at the end.
  const [card] = useState(() => Popover.createHandle<string>());
  // Mirrors the popover's own state, so that useClosableLayer knows when there is something to
  // close.
  const [isCardOpen, setCardOpen] = useState(false);
  useClosableLayer(isCardOpen, () => card.close());
  // Gaps fill the first and last week. August 2026 begins on a Saturday (6) and has 31 days: six
  // columns before, and (42 - 6 - 31) % 7 = 5 after. February 2026 begins on a Sunday and has 28
  // days, so 14 % 7 = 0 and neither gap is drawn.
  const { firstWeekday, days } = monthDays(month);

  return (
    <>
      <div className="@container grid grid-cols-7 gap-px border-line border-t bg-line">
        {WEEKDAYS.map((name, index) => (
          <div
            key={name}
            className={cx(
              'bg-card py-2 text-center font-semibold text-xs uppercase',
              index === 0 ? 'text-trouble' : 'text-muted',
            )}
          >
            <span className="@lg:hidden">{name.slice(0, 3)}</span>
            <span className="@max-lg:hidden">{name}</span>
          </div>
        ))}
        <Gap columns={firstWeekday} />
        {days.map(day => {
          const items = eventsOfDay(events, day);
          const face = { day, events: items, isToday: day === today };
          // Nothing can be opened here, so the cell is no button and takes no keyboard focus.
          if (items.length === 0) {
            return (
              <div key={day} className={CELL}>
                <DayFace {...face} />
              </div>
            );
          }
          // The face may cut names short or show only dots, so the label spells out the date and
          // every name.
          const button = {
            'aria-label': `${dayLabel(day)}: ${items.map(({ nama }) => nama).join(', ')}`,
            className: cx(CELL, 'transition-colors hover:bg-sunken focus-visible:-outline-offset-2'),
          };
          return isPhone ? (
            <button key={day} type="button" {...button} onClick={() => onOpenDay(day)}>
              <DayFace {...face} />
            </button>
          ) : (
            <Popover.Trigger key={day} {...button} handle={card} payload={day} openOnHover delay={150}>
              <DayFace {...face} />
            </Popover.Trigger>
          );
        })}
        <Gap columns={(42 - firstWeekday - days.length) % 7} />
      </div>
      <Popover.Root handle={card} onOpenChange={setCardOpen}>
        {({ payload: day = today }) => {
          // Before a trigger has handed over a day, the payload falls back to today. The items get
          // no onDelete here, so the card is for reading only.
          const items = eventsOfDay(events, day);
          return (
            <Popover.Portal>
              <Popover.Positioner side="right" sideOffset={6} collisionPadding={12} className="z-popup">
                <Popover.Popup className={cx(popupClass, 'w-72 p-4')}>
                  <Popover.Title className="text-base">{dayLabel(day)}</Popover.Title>
                  <p className="text-muted text-sm">{items.length} Agenda</p>
                  <ul className="mt-3 space-y-3">
                    {items.map(event => (
                      <AgendaItem key={event.id} event={event} />
                    ))}
                  </ul>
                </Popover.Popup>
              </Popover.Positioner>
            </Popover.Portal>
          );
        }}
      </Popover.Root>
    </>
  );
}
