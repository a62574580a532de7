/*
 * Fetches the recent activity for the given account and lists it in a card, one row for each
 * entry. The query goes to ListCard whole, along with what to show while it loads, fails or finds
 * nothing, and the card hands the entries to the function that draws the rows. Title and actions
 * come from the caller, so that dashboards can head the same list differently.
 */
import { useQuery } from '@tanstack/react-query';
import { History } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockWithPoint, formatMoment, localDate } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { ListCard } from '@/ui/ListCard';
import { SkeletonRows } from '@/ui/Skeleton';
import { recentActivity } from './queries';

interface RecentActivityProps {
  record: SessionUser;
  title: ReactNode;
  actions?: ReactNode;
}

/** The time alone would move what happened last week to this morning. */
const timeOf = (moment: Date) =>
  localDate(moment) === localDate() ? clockWithPoint(moment) : formatMoment(moment);

/**
 * An entry of today shows the clock alone, an older one whatever formatMoment makes of it. The
 * stored action is made readable by turning its underscores into spaces: "a_b_c" is shown as "a b
 * c".
 */
export function RecentActivity({ record, title, actions }: RecentActivityProps) {
  return (
    <ListCard
      title={title}
      actions={actions}
      query={useQuery(recentActivity(record))}
      errorTitle="Aktivitas belum bisa dimuat"
      loading={<SkeletonRows rows={6} picture={false} />}
      icon={History}
      empty="Belum ada log aktivitas."
    >
      {entries => (
        <ul className="divide-y divide-line border-line border-t">
          {entries.map(({ id, username, action, details, created_at }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-0.5 px-4 py-2.5 lg:px-5">
              <p className="min-w-0 flex-1 basis-64">
                <span className="font-medium">@{username}</span> {details}
              </p>
              <p className="flex items-center gap-2 text-muted text-xs tabular-nums">
                {timeOf(new Date(created_at))}
                <Badge>{action.replaceAll('_', ' ')}</Badge>
              </p>
            </li>
          ))}
        </ul>
      )}
    </ListCard>
  );
}
