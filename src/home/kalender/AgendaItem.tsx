import { Trash2 } from 'lucide-react';
import { isHariLiburEvent } from '@/teacher-attendance/shared/recapRules';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { type CalendarEvent, formatAgendaRange, isTyped } from './agenda';

interface AgendaItemProps {
  event: CalendarEvent;
  /** Says when it is; left out where the day stands above. */
  dated?: boolean;
  /** For those who may; pulled holidays stay. */
  onDelete?: (event: CalendarEvent) => void;
}

/** One calendar item with its name and kind. */
export function AgendaItem({ event, dated, onDelete }: AgendaItemProps) {
  const holiday = isHariLiburEvent(event);
  return (
    <li className="flex gap-3">
      <span aria-hidden className={cx('w-1 shrink-0 rounded-full', holiday ? 'bg-trouble' : 'bg-accent')} />
      <div className="min-w-0 flex-1 py-0.5">
        {dated && <p className="text-muted text-xs tabular-nums">{formatAgendaRange(event)}</p>}
        <p className="font-medium text-sm leading-snug">{event.nama}</p>
        {event.jenis && (
          <p className={cx('text-xs', holiday ? 'text-trouble' : 'text-accent-strong')}>{event.jenis}</p>
        )}
      </div>
      {onDelete && isTyped(event) && (
        <IconButton
          icon={Trash2}
          label={`Hapus ${event.nama}`}
          variant="danger"
          onClick={() => onDelete(event)}
        />
      )}
    </li>
  );
}
