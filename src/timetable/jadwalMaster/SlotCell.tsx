/*
 * Renders one table cell: its lessons as coloured buttons, each with a small delete button, or an
 * add button when it is empty. It has no handlers; its data attributes tell the surrounding
 * SlotBoard what was pressed and where. Neighbouring periods with the same lesson lose the gap and
 * border between them and so look like one block. Lessons with a pending move get a ring.
 */
import { Plus, X } from 'lucide-react';
import { cx } from '@/ui/cx';
import type { SlotPlace, TimetableSlot } from '../slots';
import type { Moves } from './clashes';
import { teacherOf } from './gridPlan';
import { subjectColor } from './subjectColor';

/**
 * Compares subject, teacher and class, but not the room, so a double period that changes rooms
 * still joins. With no neighbour, the first test sets a string or null against undefined and
 * fails, and b isn't read any further.
 */
const isSameLesson = (a: TimetableSlot, b: TimetableSlot | undefined) =>
  a.mapel === b?.mapel && a.username_guru === b.username_guru && a.kelas === b.kelas;

interface SlotCellProps {
  place: SlotPlace;
  slots: readonly TimetableSlot[];
  /**
   * Looked up by lesson id, only to mark lessons whose move isn't saved yet.
   */
  moves: Moves;
  /** The lessons of the periods before and after, where no break lies between: a double period is one block. */
  before?: TimetableSlot;
  /**
   * Left undefined, the block ends at this cell. This component can't see breaks itself, so the
   * caller has to withhold a neighbour that lies beyond one.
   */
  after?: TimetableSlot;
  /** Periods run from left to right in a week, from top to bottom in a day. */
  across?: boolean;
  withRoom?: boolean;
  /** Above the lesson. */
  breakNote?: string | false;
  className?: string;
}

/** The lessons of one class in one period, or the place for one. */
export function SlotCell({
  place,
  slots,
  moves,
  before,
  after,
  across,
  withRoom,
  breakNote,
  className,
}: SlotCellProps) {
  // A cell with several lessons joins neither side: its cards are stacked, so no single one could
  // run on into the next period.
  const isSingle = slots.length === 1;
  // Take the same lesson in periods 3 and 4 of a day column: cell 3 joins after and drops its
  // bottom padding, border and rounding, cell 4 joins before and drops the same at its top. With
  // across set, these are the right and left sides. In a run of three, the middle cell drops both.
  const joinsBefore = isSingle && isSameLesson(slots[0]!, before);
  const joinsAfter = isSingle && isSameLesson(slots[0]!, after);
  // The names data-hari, data-jam and data-kelas, and data-slot, data-delete and data-add on the
  // buttons, are read by SlotBoard; renaming one here alone would silently stop its clicks. The
  // data-home and data-drop styles answer to attributes that aren't rendered here but have to be
  // set on the cell from outside. Each button starts with tabIndex -1, so the grid doesn't put
  // every lesson into the tab order; SlotBoard calls keepOneTabStop when one gets the focus.
  return (
    <td
      data-hari={place.hari}
      data-jam={place.jam_ke}
      data-kelas={place.kelas}
      className={cx(
        'h-13.5 p-0.5 align-top',
        joinsBefore && (across ? 'pl-0' : 'pt-0'),
        joinsAfter && (across ? 'pr-0' : 'pb-0'),
        'data-home:opacity-45 data-[drop=clash]:outline-trouble data-drop:rounded-control data-drop:outline-2 data-drop:outline-accent data-drop:-outline-offset-1',
        className,
      )}
    >
      {/* A cell's height is the least that it takes; its content has to fill it. */}
      <div className="flex h-full min-h-12.5 flex-col gap-0.5">
        {breakNote && (
          <span className="truncate px-0.5 text-[11px] text-muted italic leading-none">{breakNote}</span>
        )}
        {slots.map(slot => (
          <div key={slot.id} className="group/card relative flex min-h-12.5 flex-1">
            <button
              type="button"
              data-slot={slot.id}
              tabIndex={-1}
              title={`${slot.mapel ?? ''}\n${teacherOf(slot)}`}
              className={cx(
                'relative flex w-full select-none flex-col justify-center overflow-hidden rounded-control border px-1.5 py-1 text-left leading-tight [-webkit-touch-callout:none]',
                'focus-visible:outline-offset-0 group-data-carrying/board:cursor-grabbing',
                subjectColor(slot.mapel),
                joinsBefore && (across ? 'rounded-l-none border-l-0' : 'rounded-t-none border-t-0'),
                joinsAfter && (across ? 'rounded-r-none border-r-0' : 'rounded-b-none border-b-0'),
                moves.has(slot.id) && 'ring-2 ring-unsaved ring-inset',
              )}
            >
              <span className="line-clamp-2 font-semibold text-xs leading-[1.2]">{slot.mapel || '-'}</span>
              <span className="line-clamp-2 w-full text-[11px] text-ink/75 leading-[1.2]">
                {teacherOf(slot)}
              </span>
              {withRoom && slot.ruang && (
                <span className="w-full truncate text-[11px] text-ink/75">[{slot.ruang}]</span>
              )}
            </button>
            <button
              type="button"
              data-delete={slot.id}
              tabIndex={-1}
              title="Hapus"
              aria-label={`Hapus ${slot.mapel ?? ''} ${place.kelas}, ${place.hari} jam ke-${place.jam_ke}`}
              className="absolute top-0 right-0 grid size-5 place-items-center rounded-control bg-card/80 text-muted opacity-0 hover:text-trouble group-hover/card:opacity-100 pointer-coarse:size-6 pointer-coarse:bg-transparent pointer-coarse:opacity-45"
            >
              <X className="size-3.5" />
            </button>
          </div>
        ))}
        {slots.length === 0 && (
          <button
            type="button"
            data-add
            tabIndex={-1}
            aria-label={`Tambah pelajaran ${place.kelas}, ${place.hari} jam ke-${place.jam_ke}`}
            className={cx(
              'grid min-h-12.5 w-full flex-1 place-items-center rounded-control border border-transparent border-dashed text-edge/60',
              'hover:border-edge hover:text-muted focus-visible:border-edge focus-visible:text-muted',
              'group-data-carrying/board:border-accent-line group-data-carrying/board:bg-accent-soft',
            )}
          >
            <Plus className="size-4" />
          </button>
        )}
      </div>
    </td>
  );
}
