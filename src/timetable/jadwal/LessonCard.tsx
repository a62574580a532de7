/*
 * Draws one block of lessons as a card that leads to attendance and to the journal, with the
 * reminders of its class below. It keeps no state: ticks come in from the parent and go back
 * through the toggle. Reminders still open colour the border, and the first of them travels to the
 * journal as its agenda.
 */
import { ClipboardCheck, NotebookPen } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Link } from 'react-router';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { cx } from '@/ui/cx';
import type { TimetableBlock } from '../shared/lessonBlocks';
import { openReminders, type TeacherReminder } from './lessonNotices';

interface LessonCardProps {
  block: TimetableBlock;
  isCurrent: boolean;
  /** Of the lesson's class, ticked ones included. */
  reminders: readonly TeacherReminder[];
  /**
   * Ids of ticked reminders; those of other classes may be among them.
   */
  done: readonly string[];
  onToggle: (id: string) => void;
}

/**
 * "07:00:00" and "08:30:00" give "07:00 - 08:30". Without an end the start stands alone; without a
 * start there is a dash, even if an end is known.
 */
function timeLabel({ jam_mulai, jam_selesai_end }: TimetableBlock): string {
  if (!jam_mulai) return '—';
  return [jam_mulai, jam_selesai_end].flatMap(time => (time ? [time.slice(0, 5)] : [])).join(' - ');
}

/** One lesson of the day, on the way to its attendance and its journal. */
export function LessonCard({ block, isCurrent, reminders, done, onToggle }: LessonCardProps) {
  const { kelas, mapel, jam_ke, jam_ke_end } = block;
  // Blank or "-" counts as no room, and the card then names the class instead.
  const room = block.ruang?.trim();
  const open = openReminders(reminders, done, kelas);
  // Handed over as router state, not in the address: a page opened by its bare address gets none
  // of it.
  const lesson = { selectedClass: kelas, selectedMapel: mapel };
  const card = useRef<HTMLLIElement>(null);
  // In the corridor the lesson that runs is the one that is looked for.
  useEffect(() => {
    // Runs when the card appears or the flag changes, not on each tick of the clock, which would
    // pull the page back while somebody scrolls.
    if (isCurrent) card.current?.scrollIntoView({ block: 'center' });
  }, [isCurrent]);

  // The title's link is stretched over the whole article. Buttons and reminders are positioned too
  // and come later, so they lie above it; without "relative" a tap on them would open attendance.
  // For the border, a running lesson outranks open reminders.
  return (
    <li ref={card} aria-current={isCurrent ? 'time' : undefined} className="flex gap-3">
      <div className="w-16 shrink-0 pt-3 text-center">
        <span
          className={cx(
            'inline-grid h-9 min-w-9 place-items-center rounded-full px-2 font-semibold tabular-nums',
            isCurrent ? 'bg-accent text-white' : 'bg-ink/7',
          )}
        >
          {jam_ke === jam_ke_end ? jam_ke : `${jam_ke}-${jam_ke_end}`}
        </span>
        <span className="mt-1 block text-muted text-xs tabular-nums">{timeLabel(block)}</span>
      </div>
      <article
        className={cx(
          'relative min-w-0 flex-1 rounded-card border bg-card p-4',
          isCurrent ? 'border-accent ring-1 ring-accent' : open.length > 0 ? 'border-unsaved' : 'border-line',
        )}
      >
        <p className="flex items-center gap-2">
          <Badge tone="accent">KELAS {kelas}</Badge>
          {isCurrent && (
            <span className="size-2.5 animate-pulse rounded-full bg-accent">
              <span className="sr-only">Sedang berlangsung</span>
            </span>
          )}
        </p>
        <h3 className="mt-1.5 text-base">
          <Link to="/presensi" state={lesson} className="after:absolute after:inset-0">
            {mapel}
          </Link>
        </h3>
        <p className="text-muted text-sm">Ruang {room && room !== '-' ? room : kelas}</p>
        <div className="relative mt-3 flex flex-wrap gap-2 *:flex-1">
          <ButtonLink
            to="/jurnal"
            icon={NotebookPen}
            state={{ ...lesson, autofillAgenda: open[0]?.teks ?? null }}
          >
            Jurnal
          </ButtonLink>
          <ButtonLink
            to="/presensi"
            icon={ClipboardCheck}
            state={lesson}
            variant={isCurrent ? 'primary' : 'quiet'}
          >
            Absen
          </ButtonLink>
        </div>
        {reminders.length > 0 && (
          <ul className="relative mt-3 border-line border-t pt-1">
            {reminders.map(({ id, teks }) => {
              // Ticked reminders stay in the list, struck through, so that a tick can be taken
              // back.
              const isDone = done.includes(id);
              return (
                <li key={id}>
                  <Checkbox
                    checked={isDone}
                    onChange={() => onToggle(id)}
                    label={<span className={cx(isDone && 'text-faint line-through')}>{teks}</span>}
                  />
                </li>
              );
            })}
          </ul>
        )}
      </article>
    </li>
  );
}
