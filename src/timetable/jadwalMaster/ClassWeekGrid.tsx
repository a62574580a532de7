/*
 * Draws the week of one class as a grid with days as rows and periods as columns. The class's
 * lessons are picked out of all slots and indexed by place, and the cells then look up their own
 * lessons and their neighbours there. Neighbours are looked up along the row, so lessons in
 * successive periods can be shown as belonging together unless a break lies between them.
 */
import { getDayProfile, type PeriodSettings } from '../shared/periods';
import type { TimetableSlot } from '../slots';
import type { Moves } from './clashes';
import { GridFrame, RowHead } from './GridFrame';
import { breakAfter, indexSlots, loneSlot, weekPeriods } from './gridPlan';
import { SlotCell } from './SlotCell';

interface ClassWeekGridProps {
  kelas: string;
  days: readonly string[];
  slots: readonly TimetableSlot[];
  moves: Moves;
  settings: PeriodSettings;
}

/**
 * The underscores stand for spaces in Tailwind. The class name is written out whole because
 * Tailwind finds class names by scanning the source text.
 */
const SHADED = 'bg-[repeating-linear-gradient(135deg,var(--color-sunken)_0_6px,var(--color-card)_6px_12px)]';

/** The week of one class. */
export function ClassWeekGrid({ kelas, days, slots, moves, settings }: ClassWeekGridProps) {
  const own = slots.filter(slot => slot.kelas === kelas);
  // One set of columns serves all days, so it can be longer than a single day.
  const periods = weekPeriods(days, settings, own);
  const slotsIn = indexSlots(own);
  return (
    <GridFrame
      title={`Jadwal Kelas: ${kelas}`}
      note="Tampilan Grid Mingguan"
      corner="Hari"
      columns={periods.map(jamKe => `Jam ke-${jamKe}`)}
      columnWidth={100}
    >
      {days.map(hari => {
        // Length and breaks differ by day, so the profile is looked up per row.
        const profile = getDayProfile(hari, settings);
        return (
          <tr key={hari} data-row>
            <RowHead>{hari}</RowHead>
            {periods.map(jamKe => {
              const place = { hari, jam_ke: jamKe, kelas };
              // With eight columns and a day of six periods, the cells for periods 7 and 8 are
              // shaded. They still carry the data attributes of their place, which the drop
              // styling needs.
              if (jamKe > profile.maxJam) {
                // A lesson may be dropped here; the day's own grid shows it.
                return (
                  <td
                    key={jamKe}
                    data-hari={hari}
                    data-jam={jamKe}
                    data-kelas={kelas}
                    className={`${SHADED} data-drop:outline-2 data-drop:outline-accent data-[drop=clash]:outline-trouble`}
                  />
                );
              }
              // A break that follows the previous period is noted in this cell. With a break after
              // period 4, cell 5 shows the note and gets no neighbour before it, while cell 4 gets
              // none after it.
              const pause = breakAfter(profile, jamKe - 1);
              return (
                <SlotCell
                  key={jamKe}
                  across
                  withRoom
                  place={place}
                  slots={slotsIn(hari, jamKe, kelas)}
                  moves={moves}
                  before={pause ? undefined : loneSlot(slotsIn(hari, jamKe - 1, kelas))}
                  after={breakAfter(profile, jamKe) ? undefined : loneSlot(slotsIn(hari, jamKe + 1, kelas))}
                  // A line of its own in every cell of the day: the two halves of a lesson stay level.
                  breakNote={pause ? `Istirahat ${pause.durasi}m` : profile.istirahat.length > 0 && '\u00a0'}
                  className="border-line border-b"
                />
              );
            })}
          </tr>
        );
      })}
    </GridFrame>
  );
}
