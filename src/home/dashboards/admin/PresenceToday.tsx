import { cx } from '@/ui/cx';
import { Skeleton } from '@/ui/Skeleton';

interface PresenceTodayProps {
  presence: { hadir: number; kelas: readonly string[] } | undefined;
  students: number | undefined;
  /** Classes that nobody has taken attendance of, or why nobody has to. */
  missing: string | false | null | undefined;
  loading: boolean;
  className?: string;
}

const RADIUS = 42;
const ROUND = 2 * Math.PI * RADIUS;

/** The first thing a principal wants to know in the morning. */
export function PresenceToday({ presence, students, missing, loading, className }: PresenceTodayProps) {
  // Before the first class has been marked, early or on a day off, nobody is missing, and whoever was late at the gate is
  // no share of the school.
  const isUnderway = presence && presence.kelas.length > 0;
  const share = isUnderway && students ? presence.hadir / students : null;
  return (
    <section
      className={cx(
        'flex items-center gap-4 rounded-card border border-line bg-card p-4 lg:gap-5',
        className,
      )}
    >
      <div className="relative grid size-28 shrink-0 place-items-center">
        <svg viewBox="0 0 100 100" className="absolute inset-0 -rotate-90" aria-hidden="true">
          <circle cx="50" cy="50" r={RADIUS} fill="none" strokeWidth="9" className="stroke-ink/8" />
          <circle
            cx="50"
            cy="50"
            r={RADIUS}
            fill="none"
            strokeWidth="9"
            strokeLinecap="round"
            strokeDasharray={`${ROUND * Math.min(1, share ?? 0)} ${ROUND}`}
            className={cx('stroke-good transition-[stroke-dasharray] duration-200', !share && 'opacity-0')}
          />
        </svg>
        <span className="font-semibold text-2xl tabular-nums tracking-tight">
          {loading ? <Skeleton className="h-6 w-12" /> : isUnderway ? presence.hadir : '—'}
        </span>
      </div>
      <div className="min-w-0 flex-1">
        <h2 className="text-base">Hadir Hari Ini</h2>
        <p className="text-muted text-sm">
          {loading ? (
            <Skeleton className="my-1 h-3.5 w-24" />
          ) : share === null ? (
            'Belum ada data'
          ) : (
            `${Math.round(share * 100)}% kehadiran`
          )}
        </p>
        {missing && (
          <p className={cx('mt-1.5 text-pretty text-xs', isUnderway ? 'text-trouble' : 'text-muted')}>
            {isUnderway && (
              <span className="mr-1.5 inline-block size-2 animate-pulse rounded-full bg-trouble" />
            )}
            {missing}
          </p>
        )}
      </div>
    </section>
  );
}
