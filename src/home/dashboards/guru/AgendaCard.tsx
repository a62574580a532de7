/*
 * Draws the calendar card of the teacher's dashboard from a query the caller runs, so it holds no
 * state and fetches nothing. The query goes to ListCard together with the texts and skeleton for
 * its other states, and the function inside turns the loaded events into rows.
 */
import { CalendarDays } from 'lucide-react';
import { Link } from 'react-router';
import type { Loadable } from '@/ui/AsyncView';
import { cx } from '@/ui/cx';
import { ListCard } from '@/ui/ListCard';
import { SkeletonRows } from '@/ui/Skeleton';
import { type CalendarEvent, formatAgendaRange } from '../../kalender/agenda';

/** What comes next in the school's calendar; a tap anywhere opens it. */
export function AgendaCard({ query }: { query: Loadable<Omit<CalendarEvent, 'id_sekolah'>[]> }) {
  // `relative` makes the card the frame for the title link's `after:inset-0`; without it the tap
  // area would stretch over some outer element. The stretch waits for query.data, so until then
  // just the title's words are a link.
  return (
    <ListCard
      className="relative transition-colors hover:border-edge"
      title={
        <Link to="/kalender" className={cx(query.data && 'after:absolute after:inset-0 after:rounded-card')}>
          Kalender Akademik
        </Link>
      }
      count={events => `${events} agenda`}
      query={query}
      errorTitle="Agenda belum bisa dimuat"
      loading={<SkeletonRows rows={4} picture={false} />}
      icon={CalendarDays}
      empty="Belum ada agenda. (2 bulan)"
    >
      {events => (
        <ul className="grid sm:max-lg:grid-cols-2">
          {events.map(event => (
            <li
              key={event.id}
              className="border-line border-t px-4 py-2.5 lg:px-5 sm:max-lg:last:odd:col-span-2"
            >
              <p className="font-medium">{event.nama}</p>
              <p className="text-muted text-xs">
                {formatAgendaRange(event)} • {event.jenis}
              </p>
            </li>
          ))}
        </ul>
      )}
    </ListCard>
  );
}
