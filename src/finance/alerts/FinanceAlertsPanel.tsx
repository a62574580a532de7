/*
 * Shows the bell with its urgent matters and remembers how many of them the user has seen. The
 * facts come from a query, financeAlerts turns them into rows, and the length of that list feeds
 * the label, the badge and the unread number. Opening the popup with facts at hand stores the
 * count in localStorage, and later counts are compared with it. Choosing a row closes the popup
 * and moves the portal to the tab of that alert.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleAlert, CircleCheck, Siren, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { parseDay } from '@/core/lib/dates';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { BellMenu } from '@/ui/BellMenu';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { isUnread } from '@/ui/isUnread';
import { usePopup } from '@/ui/layers';
import { RetryLine } from '@/ui/RetryLine';
import { showLedger } from '../cashbook/ledgerPlace';
import { type FinanceAlert, financeAlerts, isWhole, unreadAlerts } from './alerts';
import { alertFacts } from './queries';

/**
 * The icon and classes for each severity. The names are one step apart from the colours: critical
 * takes trouble, danger takes attention and warning takes info. The Record type makes a new
 * severity fail to compile until it has a look.
 */
const LOOK: Record<FinanceAlert['type'], [face: ReactNode, look: string]> = {
  critical: [<Siren key="critical" className="size-5" />, 'bg-trouble-soft text-trouble'],
  danger: [<TriangleAlert key="danger" className="size-5" />, 'bg-attention-soft text-attention'],
  warning: [<CircleAlert key="warning" className="size-5" />, 'bg-info-soft text-info'],
};

interface FinanceAlertsPanelProps {
  user: SessionUser;
  onNavigate: (tab: string) => void;
}

/** The bell of the portal, and the urgent matters behind it. */
export function FinanceAlertsPanel({ user, onNavigate }: FinanceAlertsPanelProps) {
  const popup = usePopup();
  const today = useToday();
  const facts = useQuery(alertFacts(user.id_sekolah));
  // Until facts arrive the list is empty, even on days when the tax deadline, which needs only the
  // date, would give a row.
  const alerts = facts.data ? financeAlerts(facts.data, parseDay(today)) : [];
  const count = alerts.length;

  // The office's bell counts under the same key.
  const key = `tavi_notif_read_${user.id_sekolah}_${user.username}`;
  // A copy of the stored marker in state, because writing to localStorage doesn't render this
  // component again.
  const [marker, setMarker] = useState(() => localStorage.getItem(key));
  // Opening the popup before the facts have loaded must not count as reading, or a marker of 0
  // would replace the stored one.
  const isRead = popup.open && Boolean(facts.data);
  // Runs again when the count changes while the popup is open, so alerts that arrive under the
  // user's eyes are marked as read too.
  useEffect(() => {
    if (!isRead) return;
    localStorage.setItem(key, String(count));
    setMarker(String(count));
  }, [isRead, key, count]);
  // With a marker of 2 and 3 alerts, the closed bell shows 1 as unread.
  const unread = popup.open ? 0 : unreadAlerts(count, marker);

  return (
    <BellMenu
      popup={popup}
      label={count > 0 ? `Pusat Komando Keuangan, ${count} peringatan` : 'Pusat Komando Keuangan'}
      count={count}
      unread={unread}
      title="Pusat Komando Keuangan"
      badge={<Badge tone={count > 0 ? 'trouble' : 'neutral'}>{facts.data ? count : '...'} Urgent</Badge>}
      closeLabel="Tutup"
    >
      {alerts.map(alert => (
        <AlertRow
          key={alert.id}
          alert={alert}
          onChoose={() => {
            popup.onOpenChange(false);
            // Only the approval alert names a ledger, 'APPROVAL'; the other cash book alerts fall
            // back to 'BKU'.
            if (alert.targetTab === 'bku') showLedger(alert.ledger ?? 'BKU');
            onNavigate(alert.targetTab);
          }}
        />
      ))}
      {facts.isPending && !isUnread(facts) && (
        <p className="px-4 py-10 text-center text-muted text-sm">Menghitung Data Keuangan...</p>
      )}
      {(facts.isError || isUnread(facts) || (facts.data && !isWhole(facts.data))) && (
        <RetryLine
          text={
            facts.data ? 'Sebagian data keuangan belum bisa dihitung.' : 'Data keuangan belum bisa dihitung.'
          }
          busy={facts.isFetching}
          onRetry={() => void facts.refetch()}
        />
      )}
      {facts.data && isWhole(facts.data) && count === 0 && (
        <EmptyState icon={CircleCheck} title="Semua Terkendali!" text="Tidak ada krisis keuangan saat ini." />
      )}
    </BellMenu>
  );
}

function AlertRow({ alert, onChoose }: { alert: FinanceAlert; onChoose: () => void }) {
  const [face, look] = LOOK[alert.type];
  return (
    <button
      type="button"
      onClick={onChoose}
      className="flex w-full gap-3 px-4 py-3 text-left text-sm outline-offset-[-3px] transition-colors hover:bg-sunken"
    >
      <span className={cx('grid size-9 shrink-0 place-items-center rounded-control', look)}>{face}</span>
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline justify-between gap-2">
          <span className="font-semibold">{alert.title}</span>
          <span className="shrink-0 text-muted text-xs">{alert.time}</span>
        </span>
        <span className="block text-muted leading-snug">{alert.message}</span>
      </span>
    </button>
  );
}
