/*
 * Builds the notices for one user from the loaded facts and shows them behind the bell, with a
 * retry line when a part is missing and an empty state when nothing waits. Two values in
 * localStorage steer it: how many notices were read, and whether the welcome was chosen. Opening
 * the bell refreshes the facts and, once the list is ready, stores its length as read. Choosing a
 * row closes the bell and then navigates, opens the announcement panel or does nothing more.
 */
import { CircleAlert, CircleCheck, Info, Rocket, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { mayOpenPath } from '@/core/app/RoleGuard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { BellMenu, type BellMenuProps } from '@/ui/BellMenu';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { RetryLine } from '@/ui/RetryLine';
import { SkeletonRows } from '@/ui/Skeleton';
import { AnnouncementPanel } from './AnnouncementPanel';
import { refreshNotices, useNoticeFacts, useNoticeUpdates } from './noticeQueries';
import { type Announcement, buildLayoutNotices, countUnread, type LayoutNotice } from './notices';

/**
 * Keyed by the notice type, so a type added to LayoutNotice does not compile until it has a look
 * here.
 */
const LOOK: Record<LayoutNotice['type'], { face: ReactNode; look: string }> = {
  danger: { face: <CircleAlert className="size-5" />, look: 'bg-trouble-soft text-trouble' },
  warning: { face: <TriangleAlert className="size-5" />, look: 'bg-attention-soft text-attention' },
  info: { face: <Info className="size-5" />, look: 'bg-info-soft text-info' },
  success: { face: <CircleCheck className="size-5" />, look: 'bg-good-soft text-good' },
  special: { face: <Rocket className="size-5" />, look: 'accent-gradient' },
};

function NoticeRow({ notice, onChoose }: { notice: LayoutNotice; onChoose?: () => void }) {
  const { face, look } = LOOK[notice.type];
  // Without an action the row is a plain div, which takes no keyboard focus. The type attribute is
  // then undefined and React leaves it out.
  const Row = onChoose ? 'button' : 'div';
  return (
    <Row
      type={onChoose && 'button'}
      onClick={onChoose}
      className={cx(
        'flex w-full gap-3 px-4 py-3 text-left outline-offset-[-3px]',
        onChoose && 'transition-colors hover:bg-sunken active:bg-sunken',
      )}
    >
      <span className={cx('grid size-9 shrink-0 place-items-center rounded-full', look)}>{face}</span>
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-sm leading-snug">{notice.title}</span>
        <span
          className={cx(
            'text-muted text-sm leading-snug',
            notice.type === 'special' ? 'block' : 'line-clamp-2',
          )}
        >
          {notice.message}
        </span>
        <span className="mt-1 block font-medium text-[11px] text-faint uppercase tracking-wide">
          {notice.time}
        </span>
      </span>
    </Row>
  );
}

/** A number or flag kept on this device, as component state. */
function useStored(key: string) {
  // The state is a bare counter whose change forces a render; the value itself is read from
  // localStorage each time. A new key therefore takes effect at once, while a write from elsewhere
  // shows only at the next render.
  const [, setVersion] = useState(0);
  const write = (value: string) => {
    // The effect in NotificationCenter writes after renders, so an equal value has to end here:
    // otherwise each write would cause a render and each render another write, without end.
    if (localStorage.getItem(key) === value) return;
    localStorage.setItem(key, value);
    setVersion(version => version + 1);
  };
  return [localStorage.getItem(key), write] as const;
}

interface NotificationCenterProps {
  record: SessionUser;
  popup: BellMenuProps['popup'];
}

/** The bell and the list of what waits for this user. */
export function NotificationCenter({ record, popup }: NotificationCenterProps) {
  const navigate = useNavigate();
  const [announcement, setAnnouncement] = useState<Announcement | null>(null);
  // The read count belongs to a user within one school, the welcome flag below to the user name
  // alone.
  const [readMarker, setReadMarker] = useStored(`tavi_notif_read_${record.id_sekolah}_${record.username}`);
  const [welcomed, setWelcomed] = useStored(`has_seen_welcome_${record.username}`);
  const { facts, isLoading, isFetching, isIncomplete } = useNoticeFacts(record);
  // Only the first reading hides the list: later ones, and new tries, leave it as it is until they have an answer.
  const [isReady, setReady] = useState(!isLoading);
  // Setting state during render makes React start over before it shows the result. It happens
  // once, as isReady never goes back to false.
  if (!isReady && !isLoading) setReady(true);
  useNoticeUpdates(record.id_sekolah);

  const notices = buildLayoutNotices(record, facts, { today: new Date(), isWelcomed: welcomed !== null });
  const total = isReady ? notices.length : 0;
  // An open bell shows its notices, so none of them counts as unread even before the effect has
  // stored the new total.
  const unread = popup.open ? 0 : countUnread(total, readMarker);

  // Without a dependency list this runs after every render, so notices that arrive while the bell
  // is open are marked as read too. The marker is a count and not a list of ids: if 5 were read
  // and a partial list has 3, storing 3 would make 2 look new when all 5 return.
  useEffect(() => {
    // A list with a part missing must not turn what was read into news once it is whole again.
    if (popup.open && isReady && (!isIncomplete || countUnread(total, readMarker) > 0)) {
      setReadMarker(String(total));
    }
  });

  // Gives back undefined for a notice that leads nowhere, which makes NoticeRow draw it without a
  // button.
  const chooser = (notice: LayoutNotice) => {
    const { link } = notice;
    // The link '#' counts as openable, so such a notice closes the bell and goes nowhere, even if
    // it carries an announcement. The panel is for announcements whose link this user may not
    // open.
    const isOpenable = link === '#' || mayOpenPath(record, link);
    if (!isOpenable && !notice.announcement) return undefined;
    return () => {
      // The write renders again, and buildLayoutNotices then receives isWelcomed as true.
      if (notice.id === 'special-welcome') setWelcomed('true');
      popup.onOpenChange(false);
      if (!isOpenable) setAnnouncement(notice.announcement ?? null);
      else if (link !== '#') navigate(link);
    };
  };

  return (
    <>
      <BellMenu
        popup={{
          ...popup,
          // Replaces the handler from the spread above it, so the order matters. Only opening
          // fetches again, and nothing waits for the result: the list at hand stays visible
          // meanwhile.
          onOpenChange: next => {
            popup.onOpenChange(next);
            if (next) void refreshNotices(true);
          },
        }}
        label={total > 0 ? `Notifikasi, ${total} belum diselesaikan` : 'Notifikasi'}
        hint={total > 0 ? `Ada ${total} tugas/info belum diselesaikan!` : undefined}
        count={total}
        unread={unread}
        most={Number.POSITIVE_INFINITY}
        title="Notifikasi"
        badge={total > 0 && <Badge tone="accent">{total} Baru</Badge>}
        closeLabel="Tutup Notifikasi"
      >
        {!isReady ? (
          <SkeletonRows rows={4} />
        ) : (
          notices.map(notice => <NoticeRow key={notice.id} notice={notice} onChoose={chooser(notice)} />)
        )}
        {isIncomplete && isReady && (
          <RetryLine
            text="Sebagian notifikasi belum bisa dimuat."
            busy={isFetching}
            onRetry={() => void refreshNotices()}
          />
        )}
        {total === 0 && isReady && !isIncomplete && (
          <EmptyState
            icon={CircleCheck}
            title="Semua Terkendali"
            text="Tidak ada notifikasi baru untuk Anda."
          />
        )}
      </BellMenu>
      <AnnouncementPanel announcement={announcement} onClose={() => setAnnouncement(null)} />
    </>
  );
}
