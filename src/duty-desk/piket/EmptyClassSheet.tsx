import { ShieldCheck } from 'lucide-react';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { formatNamaGuru, type Lesson, teacherOf } from '../shared/dutyDay';

interface EmptyClassSheetProps {
  lessons: readonly Lesson[];
  running: number | null;
  onOpen: (slot: DaySlot) => void;
  onClose: () => void;
}

/** Just the rooms to visit, for whoever walks from one to the next. */
export function EmptyClassSheet({ lessons, running, onOpen, onClose }: EmptyClassSheetProps) {
  return (
    <Panel
      open
      onClose={onClose}
      title={`Kelas Butuh Tindakan Piket (${lessons.length})`}
      note="Klik kelas untuk membuka jadwal dan mengisi guru inval."
      flush
      footer={
        <>
          <span className="mr-auto self-center text-muted text-sm">
            {lessons.length} kelas butuh penanganan
          </span>
          <Button onClick={onClose}>Tutup</Button>
        </>
      }
    >
      {lessons.length === 0 ? (
        <EmptyState
          icon={ShieldCheck}
          title="Semua Kelas Terkendali"
          text="Nihil kelas kosong yang butuh tindakan piket saat ini."
        />
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {lessons.map(({ slot }) => {
            const isNow = slot.jam_ke === running;
            return (
              <li
                key={slot.id}
                // The rooms that wait right now are in sight first; the list keeps its order.
                ref={
                  isNow && slot === lessons.find(other => other.slot.jam_ke === running)?.slot
                    ? intoView
                    : null
                }
              >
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
            );
          })}
        </ul>
      )}
    </Panel>
  );
}

const intoView = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'start' });
