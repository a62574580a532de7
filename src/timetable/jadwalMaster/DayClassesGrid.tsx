/*
 * Draws one day as a grid with periods as rows and classes as columns, or an empty state when
 * there are no classes. The slots are indexed by day, period and class; each cell gets its own
 * lessons and those directly above and below. A break becomes a row of its own across all classes
 * and cuts the link between the lessons on either side. The component is memoized, so it skips a
 * redraw as long as its props keep their identity.
 */
import { School } from 'lucide-react';
import { Fragment, memo } from 'react';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { computePeriodTime, getDayProfile, type PeriodSettings } from '../shared/periods';
import type { TimetableSlot } from '../slots';
import type { Moves } from './clashes';
import { GridFrame, RowHead } from './GridFrame';
import { breakAfter, dayPeriods, indexSlots, loneSlot } from './gridPlan';
import { SlotCell } from './SlotCell';

interface DayClassesGridProps {
  hari: string;
  /** The day's own. */
  slots: readonly TimetableSlot[];
  /**
   * Handed on to the cells as it is. A new map redraws the whole day, so callers should keep the
   * same one while nothing has moved.
   */
  moves: Moves;
  /**
   * Serves as the column heads, in the given order, and as the key for looking up the lessons
   * below them.
   */
  classes: readonly string[];
  settings: PeriodSettings;
}

/** One day, all classes side by side. */
export const DayClassesGrid = memo(function DayClassesGrid({
  hari,
  slots,
  moves,
  classes,
  settings,
}: DayClassesGridProps) {
  // Comes before the frame, since a table without columns would show nothing but the periods.
  if (classes.length === 0) {
    return (
      <Card>
        <EmptyState
          icon={School}
          title="Belum ada kelas yang terdaftar."
          text="Import atau tambah jadwal terlebih dahulu."
        />
      </Card>
    );
  }
  const profile = getDayProfile(hari, settings);
  // Built once per render and then asked up to three times for a cell: for the place itself, the
  // period before and the period after.
  const slotsIn = indexSlots(slots);
  return (
    <GridFrame
      title={hari}
      note="Geser untuk melihat semua kelas"
      corner="Jam Ke"
      columns={classes}
      columnWidth={89}
    >
      {dayPeriods(profile, slots).map(jamKe => {
        // The break after this period is drawn below the row. With a break after period 4, row 4
        // is followed by the break row and passes no neighbour after it.
        const pause = breakAfter(profile, jamKe);
        // The same break seen from the next row: row 5 finds it here and passes no neighbour
        // before it, so both sides agree that the lessons are separate.
        const pauseBefore = breakAfter(profile, jamKe - 1);
        return (
          <Fragment key={jamKe}>
            <tr data-row>
              <RowHead>
                {jamKe}
                <span className="block font-normal text-[11px] text-muted tabular-nums">
                  {computePeriodTime(jamKe, hari, settings)}
                </span>
              </RowHead>
              {classes.map(kelas => (
                <SlotCell
                  key={kelas}
                  place={{ hari, jam_ke: jamKe, kelas }}
                  slots={slotsIn(hari, jamKe, kelas)}
                  moves={moves}
                  before={pauseBefore ? undefined : loneSlot(slotsIn(hari, jamKe - 1, kelas))}
                  after={pause ? undefined : loneSlot(slotsIn(hari, jamKe + 1, kelas))}
                />
              ))}
            </tr>
            {pause && (
              <tr className="text-muted text-xs">
                <th
                  scope="row"
                  className="sticky left-0 z-1 border-line border-y border-r bg-sunken py-1 font-medium"
                >
                  Break
                </th>
                <td colSpan={classes.length} className="border-line border-y bg-sunken py-1">
                  <span className="sticky left-20 px-2">☕ ISTIRAHAT {pause.durasi} Menit</span>
                </td>
              </tr>
            )}
          </Fragment>
        );
      })}
    </GridFrame>
  );
});
