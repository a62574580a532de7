import { ATTENDANCE_STATUSES, ATTENDANCE_TONES } from '@/core/lib/attendance';
import { Badge } from '@/ui/Badge';
import { Progress } from '@/ui/Progress';
import type { Tally } from './marks';

interface RollSummaryProps {
  tally: Tally;
  /** Nothing is left to be filled in. */
  isRecorded: boolean;
}

/** How many have which status, and how far the teacher has come. */
export function RollSummary({ tally: { counts, filled, total }, isRecorded }: RollSummaryProps) {
  const shown = ATTENDANCE_STATUSES.filter(status => status === 'Hadir' || counts[status] > 0);
  const percent = total > 0 ? Math.round((filled / total) * 100) : 0;
  return (
    <div className="space-y-3">
      {/* In one row whatever the counts: another line would move the card away under the thumb. */}
      <div className="-mx-4 flex gap-1.5 overflow-x-auto px-4 *:shrink-0 [scrollbar-width:none]">
        {shown.map(status => (
          <Badge key={status} tone={ATTENDANCE_TONES[status]}>
            {status}: {counts[status]}
          </Badge>
        ))}
        {filled < total && <Badge>Kosong: {total - filled}</Badge>}
      </div>
      {!isRecorded && (
        <Progress
          label="Progress Pengisian"
          value={filled}
          max={total}
          figure={`${percent}% (${filled}/${total})`}
          tone={filled === total ? 'good' : 'info'}
        />
      )}
    </div>
  );
}
