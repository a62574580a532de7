import { CalendarDays } from 'lucide-react';
import { Link } from 'react-router';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { SkeletonRows } from '@/ui/Skeleton';
import { type CalendarEvent, formatAgendaRange } from '../../kalender/agenda';
import { QuietLine } from '../QuietLine';

interface AgendaCardProps {
  query: {
    data: Omit<CalendarEvent, 'id_sekolah'>[] | undefined;
    isError: boolean;
    isFetching: boolean;
    refetch: () => unknown;
  };
}

/** What comes next in the school's calendar; a tap anywhere opens it. */
export function AgendaCard({ query }: AgendaCardProps) {
  return (
    <Card
      flush
      className="relative transition-colors hover:border-edge"
      title={
        <>
          <Link
            to="/kalender"
            className={cx(query.data && 'after:absolute after:inset-0 after:rounded-card')}
          >
            Kalender Akademik
          </Link>{' '}
          {query.data && <Badge className="ml-1">{query.data.length} agenda</Badge>}
        </>
      }
    >
      <AsyncView
        query={query}
        errorTitle="Agenda belum bisa dimuat"
        loading={<SkeletonRows rows={4} picture={false} />}
        empty={<QuietLine icon={CalendarDays}>Belum ada agenda. (2 bulan)</QuietLine>}
      >
        {events => (
          <ul className="divide-y divide-line border-line border-t">
            {events.map(event => (
              <li key={event.id} className="px-4 py-2.5 lg:px-5">
                <p className="font-medium">{event.nama}</p>
                <p className="text-muted text-xs">
                  {formatAgendaRange(event)} • {event.jenis}
                </p>
              </li>
            ))}
          </ul>
        )}
      </AsyncView>
    </Card>
  );
}
