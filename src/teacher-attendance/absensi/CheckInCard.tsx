/*
 * Shows today's times, a line on whether checking in is possible, and the button to hold. It
 * decides nothing about the rules itself: the same facts go to statusLine, buttonCaption and
 * isBlocked, so text and button rest on one state. A completed hold is handed up through onHeld.
 */
import { CircleCheck, Satellite, TriangleAlert } from 'lucide-react';
import { clockWithPoint } from '@/core/lib/dates';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { TEXT_TONE } from '@/ui/tones';
import { buttonCaption, type CheckInFacts, isBlocked, statusLine } from './checkInView';
import { isLeave } from './dayRules';
import { HoldButton } from './HoldButton';
import type { AttendanceDay } from './queries';

/**
 * A null, undefined or empty moment gives dashes of the same shape as a time.
 */
export const timeOf = (moment: string | null | undefined): string =>
  moment ? clockWithPoint(new Date(moment)) : '--:--';

function TodayTimes({ row, state }: { row: AttendanceDay | null; state: CheckInFacts['state'] }) {
  // On leave this is the status text without its waiting mark, so "Pending - Izin" reads "Izin".
  // It then stands in both figures instead of the times; otherwise it is falsy and the times show
  // through.
  const leave = isLeave(state) && row?.status?.replace('Pending - ', '');
  return (
    <Figures
      label="Kehadiran hari ini"
      figures={[
        {
          key: 'masuk',
          label: 'Masuk',
          value: leave || timeOf(row?.jam_masuk),
          tone: leave ? 'attention' : row ? 'good' : undefined,
        },
        {
          key: 'pulang',
          label: 'Pulang',
          value: leave || timeOf(row?.jam_pulang),
          tone: leave ? 'attention' : state === 'out' ? 'good' : undefined,
        },
      ]}
    />
  );
}

/**
 * Attention and trouble share a sign and differ in colour alone.
 */
const ICONS = { neutral: Satellite, good: CircleCheck, attention: TriangleAlert, trouble: TriangleAlert };

/** Keeps the room of its longest text: the button below must not move when the satellites answer. */
function Status({ facts }: { facts: CheckInFacts }) {
  // There may be nothing to say; the box is then drawn empty, at its full height.
  const line = statusLine(facts);
  const IconPart = line && ICONS[line.tone];
  return (
    <div
      role="status"
      className="my-3 flex min-h-21 items-center justify-center gap-2.5 text-sm leading-snug"
    >
      {line && IconPart && (
        <>
          <IconPart className={cx('size-5 shrink-0', TEXT_TONE[line.tone])} aria-hidden />
          <div>
            <p className={cx('font-semibold', TEXT_TONE[line.tone])}>{line.text}</p>
            {line.notes?.map(note => (
              <p key={note}>{note}</p>
            ))}
          </div>
        </>
      )}
    </div>
  );
}

interface CheckInCardProps {
  row: AttendanceDay | null;
  facts: CheckInFacts;
  onHeld: () => void;
}

/** Today's times, why one may check in or not, and the button. */
export function CheckInCard({ row, facts, onHeld }: CheckInCardProps) {
  // The second part may be missing; the button then shows the caption alone.
  const [caption, below] = buttonCaption(facts);
  return (
    <Card>
      <TodayTimes row={row} state={facts.state} />
      <Status facts={facts} />
      <HoldButton
        caption={caption}
        below={below}
        isLeaving={facts.state === 'in'}
        disabled={isBlocked(facts) || facts.isSending}
        busy={facts.isSending}
        onHeld={onHeld}
      />
    </Card>
  );
}
