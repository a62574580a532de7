/*
 * Draws this month's attendance as a list with one line for each day: weekday, date, what
 * happened, and the stored status in a coloured badge. The parent reads the rows and passes them
 * in; this code keeps no state and draws them in the order given. Two small functions turn a row
 * into the badge's tone and the line's words.
 */
import { CalendarClock } from 'lucide-react';
import { parseDay, weekdayName } from '@/core/lib/dates';
import { Badge, type Tone } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { SkeletonList } from '@/ui/Skeleton';
import { timeOf } from './CheckInCard';
import { dayState } from './dayRules';
import type { AttendanceDay } from './queries';

/**
 * Null and any status not named here end as 'care', so a new status word still gets a badge colour
 * without a change here.
 */
function toneOf({ status }: AttendanceDay): Tone {
  // A prefix test, because the kind of leave follows the word: 'Pending - Sakit' gets 'attention'
  // just as 'Telat' does.
  if (status === 'Telat' || status?.startsWith('Pending')) return 'attention';
  if (status === 'Alpha') return 'trouble';
  return status === 'Tepat' || status === 'Hadir' ? 'good' : 'care';
}

/**
 * An arrival time wins over the status. Without one, dayState tells a request still waiting from
 * the rest, so a row with 'Alpha' reads 'Tidak Hadir'.
 */
function whatHappened(day: AttendanceDay): string {
  if (day.jam_masuk) return `Masuk: ${timeOf(day.jam_masuk)}`;
  return dayState(day) === 'pending' ? 'Mengajukan Izin' : 'Tidak Hadir';
}

interface MonthHistoryProps {
  /** Null when they could not be read. */
  days: readonly AttendanceDay[] | null;
  isLoading: boolean;
  /**
   * Reaches only the error state, as its busy flag; a new read behind a list already shown changes
   * nothing on screen.
   */
  isFetching: boolean;
  onRetry: () => void;
}

/**
 * The order of the branches matters: null days while loading must not look like a failed read, and
 * null must be caught before the length is read. An empty array means the read worked and the
 * month has no rows.
 */
export function MonthHistory({ days, isLoading, isFetching, onRetry }: MonthHistoryProps) {
  return (
    <Card title="Riwayat Bulan Ini" flush>
      {isLoading ? (
        <div className="px-4 pb-4">
          <SkeletonList rows={4} />
        </div>
      ) : !days ? (
        <ErrorState title="Riwayat belum bisa dimuat" busy={isFetching} onRetry={onRetry} />
      ) : days.length === 0 ? (
        <EmptyState icon={CalendarClock} title="Belum Ada Riwayat Absensi Bulan Ini" />
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {days.map(day => (
            <li key={day.tanggal} className="flex min-h-14 items-center gap-3 px-4 py-1.5 lg:px-5">
              <span className="w-9 text-center leading-tight">
                <span className="block text-muted text-xs">
                  {weekdayName(parseDay(day.tanggal)).slice(0, 3)}
                </span>
                <span className="block font-semibold text-base tabular-nums">
                  {parseDay(day.tanggal).getDate()}
                </span>
              </span>
              <span className="flex min-w-0 flex-1 flex-wrap gap-x-4 text-sm tabular-nums">
                <span>{whatHappened(day)}</span>
                {day.jam_pulang && <span>Pulang: {timeOf(day.jam_pulang)}</span>}
              </span>
              <Badge tone={toneOf(day)}>{day.status}</Badge>
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}
