import { Popover } from '@base-ui/react/popover';
import { Bell, CircleAlert, CircleCheck, Info, Rocket, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { CountMark, Dot } from '@/ui/CountMark';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { usePopup } from '@/ui/layers';
import { RetryLine } from '@/ui/RetryLine';
import { SkeletonRows } from '@/ui/Skeleton';
import { AnnouncementPanel } from './AnnouncementPanel';
import { type Announcement, buildLayoutNotices, countUnread, type LayoutNotice } from './notices';
import { mayOpenPath } from './officeMenu';
import { refreshNotices, useNoticeFacts, useNoticeUpdates } from './queries';

const LOOK: Record<LayoutNotice['type'], { face: ReactNode; look: string }> = {
  danger: { face: <CircleAlert className="size-5" />, look: 'bg-trouble-soft text-trouble' },
  warning: { face: <TriangleAlert className="size-5" />, look: 'bg-attention-soft text-attention' },
  info: { face: <Info className="size-5" />, look: 'bg-info-soft text-info' },
  success: { face: <CircleCheck className="size-5" />, look: 'bg-good-soft text-good' },
  special: { face: <Rocket className="size-5" />, look: 'accent-gradient' },
};

function NoticeRow({ notice, onChoose }: { notice: LayoutNotice; onChoose?: () => void }) {
  const { face, look } = LOOK[notice.type];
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
  const [, setVersion] = useState(0);
  const write = (value: string) => {
    if (localStorage.getItem(key) === value) return;
    localStorage.setItem(key, value);
    setVersion(version => version + 1);
  };
  return [localStorage.getItem(key), write] as const;
}

/** The bell and the list of what waits for this user. */
export function NotificationCenter({ record }: { record: SessionUser }) {
  const popup = usePopup();
  const navigate = useNavigate();
  const [announcement, setAnnouncement] = useState<Announcement | null>(null);
  const [readMarker, setReadMarker] = useStored(`tavi_notif_read_${record.id_sekolah}_${record.username}`);
  const [welcomed, setWelcomed] = useStored(`has_seen_welcome_${record.username}`);
  const { facts, isLoading, isFetching, isIncomplete } = useNoticeFacts(record);
  // Only the first reading hides the list: later ones, and new tries, leave it as it is until they have an answer.
  const [isReady, setReady] = useState(!isLoading);
  if (!isReady && !isLoading) setReady(true);
  useNoticeUpdates(record.id_sekolah);

  const notices = buildLayoutNotices(record, facts, { today: new Date(), isWelcomed: welcomed !== null });
  const total = isReady ? notices.length : 0;
  const unread = popup.open ? 0 : countUnread(total, readMarker);

  useEffect(() => {
    // A list with a part missing must not turn what was read into news once it is whole again.
    if (popup.open && isReady && (!isIncomplete || countUnread(total, readMarker) > 0)) {
      setReadMarker(String(total));
    }
  });

  const chooser = (notice: LayoutNotice) => {
    const { link } = notice;
    const isOpenable = link === '#' || mayOpenPath(record, link);
    if (!isOpenable && !notice.announcement) return undefined;
    return () => {
      if (notice.id === 'special-welcome') setWelcomed('true');
      popup.onOpenChange(false);
      if (!isOpenable) setAnnouncement(notice.announcement ?? null);
      else if (link !== '#') navigate(link);
    };
  };

  return (
    <>
      <Popover.Root
        modal
        {...popup}
        onOpenChange={next => {
          popup.onOpenChange(next);
          if (next) void refreshNotices(true);
        }}
      >
        <Popover.Trigger
          aria-label={total > 0 ? `Notifikasi, ${total} belum diselesaikan` : 'Notifikasi'}
          title={total > 0 ? `Ada ${total} tugas/info belum diselesaikan!` : undefined}
          className="relative grid size-control shrink-0 place-items-center rounded-control text-muted transition-colors hover:bg-ink/6 hover:text-ink data-popup-open:bg-ink/6"
        >
          {/* A new key for each new count rings the bell again. */}
          <span key={unread} className={cx('relative', unread > 0 && 'office-bell')}>
            <Bell className="size-5.5" />
            {unread === 0 && total > 0 && <Dot />}
            <CountMark count={unread} most={Number.POSITIVE_INFINITY} className="-top-2 -right-2.5" />
          </span>
        </Popover.Trigger>
        <Popover.Portal>
          <Popover.Backdrop className="fixed inset-0 z-panel" />
          <Popover.Positioner
            align="end"
            sideOffset={18}
            collisionPadding={12}
            className="z-panel outline-none"
          >
            <Popover.Popup className="flex w-[calc(100vw-1.5rem)] origin-top-right flex-col overflow-hidden rounded-panel border border-line bg-card shadow-panel outline-none transition-[transform,opacity] duration-150 data-ending-style:scale-[.98] data-starting-style:scale-[.98] data-ending-style:opacity-0 data-starting-style:opacity-0 sm:w-96">
              <div className="flex items-center gap-2 px-4 py-3.5">
                <Bell className="size-5 text-accent" />
                <Popover.Title className="flex-1 text-base">Notifikasi</Popover.Title>
                {total > 0 && <Badge tone="accent">{total} Baru</Badge>}
              </div>
              <div className="max-h-[60dvh] divide-y divide-line overflow-y-auto overscroll-contain border-line border-y">
                {!isReady ? (
                  <SkeletonRows rows={4} />
                ) : (
                  notices.map(notice => (
                    <NoticeRow key={notice.id} notice={notice} onChoose={chooser(notice)} />
                  ))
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
              </div>
              <Popover.Close className="min-h-11 font-medium text-muted text-sm outline-offset-[-3px] transition-colors hover:bg-sunken hover:text-ink">
                Tutup Notifikasi
              </Popover.Close>
            </Popover.Popup>
          </Popover.Positioner>
        </Popover.Portal>
      </Popover.Root>
      <AnnouncementPanel announcement={announcement} onClose={() => setAnnouncement(null)} />
    </>
  );
}
