import { ATTENDANCE_STATUSES, ATTENDANCE_TONES } from '@/core/lib/attendance';
import { Badge } from '@/ui/Badge';
import { Progress } from '@/ui/Progress';
import type { Tally } from './marks';

/** How many have which status, and how far the teacher has come. */
export function RollSummary({ tally: { counts, filled, total } }: { tally: Tally }) {
  const shown = ATTENDANCE_STATUSES.filter(status => status === 'Hadir' || counts[status] > 0);
  const percent = total > 0 ? Math.round((filled / total) * 100) : 0;
  return (
    <div className="space-y-3">
      <div className="flex flex-wrap gap-1.5">
        {shown.map(status => (
          <Badge key={status} tone={ATTENDANCE_TONES[status]}>
            {status}: {counts[status]}
          </Badge>
        ))}
        {filled < total && <Badge>Kosong: {total - filled}</Badge>}
      </div>
      <Progress
        label="Progress Pengisian"
        value={filled}
        max={total}
        figure={`${percent}% (${filled}/${total})`}
        tone={filled === total ? 'good' : 'info'}
      />
    </div>
  );
}
