/*
 * Splits the day's open lessons into those of the current period and those of other periods, and
 * lists the first group on top with a highlight. Tapping a room passes its slot to the caller,
 * which decides what opens. When no room waits now, the count of unchecked classes decides between
 * a reminder and the all-clear.
 */
import { ShieldCheck } from 'lucide-react';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { formatNamaGuru, type Lesson, teacherOf } from '../shared/dutyDay';

interface EmptyClassSheetProps {
  /** All of the day. */
  lessons: readonly Lesson[];
  /** The period whose classes wait right now. */
  jam: number;
  /** Its classes of which nobody can know yet. */
  unchecked: number;
  onOpen: (slot: DaySlot) => void;
  onClose: () => void;
}

/** Just the rooms to visit, for whoever walks from one to the next; then what the day's other periods left open. */
export function EmptyClassSheet({ lessons, jam, unchecked, onOpen, onClose }: EmptyClassSheetProps) {
  // The split is by period number alone, and both halves keep the order they came in. With jam 3
  // and lessons in periods 2, 3, 3 and 5, two are waiting and two are others.
  const waiting = lessons.filter(({ slot }) => slot.jam_ke === jam);
  const others = lessons.filter(({ slot }) => slot.jam_ke !== jam);
  // unchecked matters just when nothing is waiting: the all-clear needs both counts at zero,
  // because a class not yet checked may still turn out to be empty. The other periods are listed
  // in any of these cases.
  return (
    <Panel
      open
      onClose={onClose}
      title={`Kelas Butuh Tindakan Piket (${waiting.length})`}
      note="Klik kelas untuk membuka jadwal dan mengisi guru inval."
      flush
      footer={
        <>
          <span className="mr-auto self-center text-muted text-sm">
            {waiting.length} kelas butuh penanganan
          </span>
          <Button onClick={onClose}>Tutup</Button>
        </>
      }
    >
      {waiting.length > 0 ? (
        <Rooms lessons={waiting} isNow onOpen={onOpen} />
      ) : unchecked > 0 ? (
        <EmptyState title={`${unchecked} kelas belum dicek pada jam ke-${jam}`} />
      ) : (
        <EmptyState
          icon={ShieldCheck}
          title="Semua Kelas Terkendali"
          text="Nihil kelas kosong yang butuh tindakan piket saat ini."
        />
      )}
      {others.length > 0 && (
        <>
          <h3 className="border-line border-t px-4 pt-5 pb-2 text-sm sm:px-6">
            Jam lain hari ini ({others.length})
          </h3>
          <Rooms lessons={others} onOpen={onOpen} />
        </>
      )}
    </Panel>
  );
}

interface RoomsProps {
  lessons: readonly Lesson[];
  /**
   * Marks the current period with a tinted row and a pulsing dot; left out for the other periods.
   */
  isNow?: boolean;
  onOpen: (slot: DaySlot) => void;
}

/**
 * The whole row is the button, so it can be hit while walking. Keys are slot ids, so a slot may
 * appear once per list.
 */
const Rooms = ({ lessons, isNow, onOpen }: RoomsProps) => (
  <ul className="divide-y divide-line border-line border-t">
    {lessons.map(({ slot }) => (
      <li key={slot.id}>
        <button
          type="button"
          onClick={() => onOpen(slot)}
          className={cx(
            'flex min-h-14 w-full items-center gap-3 px-4 py-2 text-left text-sm hover:bg-sunken sm:px-6',
            isNow && 'bg-trouble-soft',
          )}
        >
          <span className="w-14 shrink-0 text-muted tabular-nums">Jam {slot.jam_ke}</span>
          <span className="min-w-0 flex-1">
            <b className="font-semibold text-base">{slot.kelas}</b>
            <span className="block truncate text-muted">
              {slot.mapel} • {formatNamaGuru(teacherOf(slot))}
            </span>
          </span>
          {isNow && <span className="size-2.5 shrink-0 animate-pulse rounded-full bg-trouble" />}
        </button>
      </li>
    ))}
  </ul>
);
