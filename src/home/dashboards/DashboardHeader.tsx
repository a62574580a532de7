/*
 * Builds the greeting at the top of a dashboard. OfficeGreeting reads the clock and the session
 * record and passes both to DashboardHeader, which picks the icon for the time of day and adds the
 * school year. Other dashboards can use the header directly with a title, a time and chips of
 * their own.
 */
import { CalendarDays, Clock, GraduationCap, Hand, Moon, Sun, Sunrise, Sunset } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockWithColon } from '@/core/lib/dates';
import { firstName, greetingAt } from '@/core/lib/greeting';
import { useClock } from '@/core/lib/useClock';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Icon } from '@/ui/icon';
import { PageHeader } from '@/ui/PageHeader';

/**
 * Keyed by the greeting text itself, so the keys must match what greetingAt returns; for any other
 * text the lookup gives undefined and the header has no icon.
 */
const SKY: Record<string, Icon> = {
  'Selamat Pagi': Sunrise,
  'Selamat Siang': Sun,
  'Selamat Sore': Sunset,
  'Selamat Malam': Moon,
};

export function Chip({ icon: IconPart, children }: { icon: Icon; children: ReactNode }) {
  return (
    <span className="inline-flex items-center gap-1.5 font-medium text-xs tabular-nums lg:rounded-full lg:bg-ink/25 lg:px-2.5 lg:py-1">
      <IconPart className="size-3.5 shrink-0" />
      {children}
    </span>
  );
}

interface DashboardHeaderProps {
  title: string;
  note: string;
  period: Pick<SessionUser, 'tahun_ajaran' | 'semester'>;
  now: Date;
  /** More chips, in front of the period's. */
  children?: ReactNode;
}

/**
 * The period chip depends on tahun_ajaran: '2026/2027' with 'Ganjil' reads 'TA 2026/2027 •
 * Ganjil', a missing semester leaves out the dot, and a semester alone shows nothing.
 */
export function DashboardHeader({ title, note, period, now, children }: DashboardHeaderProps) {
  return (
    <PageHeader
      module={SKY[greetingAt(now)]}
      title={
        <>
          {title} <Hand className="-mt-1 inline size-[1.05em] rotate-14" aria-hidden />
        </>
      }
      note={note}
      actions={
        <div className="flex flex-wrap gap-x-3 gap-y-1.5 lg:gap-2">
          {children}
          {period.tahun_ajaran && (
            <Chip icon={GraduationCap}>
              TA {[period.tahun_ajaran, period.semester].filter(Boolean).join(' • ')}
            </Chip>
          )}
        </div>
      }
    />
  );
}

/**
 * Made once for the module, because building an Intl formatter costs far more than using it.
 */
const shortDate = new Intl.DateTimeFormat('id-ID', {
  weekday: 'long',
  day: 'numeric',
  month: 'short',
  year: 'numeric',
});

/** How the office greets its leaders and its staff. */
export function OfficeGreeting({ record, note }: { record: SessionUser; note: string }) {
  // One reading serves greeting, icon, date and time, so they can't disagree around midnight.
  const now = useClock();
  return (
    <DashboardHeader
      title={`${greetingAt(now)}, ${firstName(record.nama)}!`}
      note={note}
      period={record}
      now={now}
    >
      <Chip icon={CalendarDays}>{shortDate.format(now)}</Chip>
      <Chip icon={Clock}>{clockWithColon(now)}</Chip>
    </DashboardHeader>
  );
}
