/*
 * Shows the staff announcements as a board of cards and opens one in a panel when it is clicked.
 * The caller passes the query in; ListCard receives it together with the placeholder, the empty
 * text and the function that draws the loaded list. The only state is the announcement being read,
 * which BoardItem sets through its callback and the panel clears on closing.
 */
import { Megaphone, Paperclip } from 'lucide-react';
import { useState } from 'react';
import { formatShortDate } from '@/core/lib/dates';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { ListCard } from '@/ui/ListCard';
import { Skeleton } from '@/ui/Skeleton';
import { AnnouncementPanel } from '../office/AnnouncementPanel';
import { announcementLevel } from '../pengumuman/announcement';
import type { readStaffAnnouncements } from './queries';

/**
 * Derived from what the query returns, so a change to its columns shows up here as a type error.
 * The import is for types only and adds no code at run time.
 */
type StaffAnnouncement = Awaited<ReturnType<typeof readStaffAnnouncements>>[number];

/**
 * Keyed by the tone that announcementLevel returns; a new tone there needs a row here.
 */
const LOOK = {
  trouble: 'bg-trouble-soft text-trouble',
  attention: 'bg-attention-soft text-attention',
  info: 'bg-info-soft text-info',
};

/** Side by side where there is room for it. */
const BOARD = 'divide-y divide-line border-line border-t lg:grid lg:grid-cols-3 lg:divide-x lg:divide-y-0';
/**
 * Shared by the real items and the placeholders, so that both keep the same padding and gaps.
 */
const ITEM = 'flex items-start gap-3 px-4 py-3 lg:px-5';

/**
 * The whole card is one button, which is why its inner parts are spans: HTML allows no block
 * elements such as div or p inside a button.
 */
function BoardItem({ announcement, onOpen }: { announcement: StaffAnnouncement; onOpen: () => void }) {
  const { judul, isi, target_level, link_url, created_at } = announcement;
  const { tone, tag } = announcementLevel(target_level);
  return (
    <button
      type="button"
      onClick={onOpen}
      className={cx(ITEM, 'size-full text-left transition-colors hover:bg-sunken')}
    >
      <span className={cx('mt-0.5 grid size-9 shrink-0 place-items-center rounded-control', LOOK[tone])}>
        <Megaphone className="size-4.5" aria-hidden />
      </span>
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-medium">{judul}</span>
        <span className="mt-0.5 flex items-center gap-2 text-muted text-xs">
          {tag && <Badge tone={tone}>{tag}</Badge>}
          {formatShortDate(new Date(created_at))}
          {link_url && <Paperclip className="size-3.5" aria-label="Dengan lampiran" />}
        </span>
        <span className="mt-1 line-clamp-2 text-muted text-sm">{isi}</span>
      </span>
    </button>
  );
}

/**
 * Imitates the icon, title, date and two lines of text of a real item, with a minimum height, so
 * the board moves little when the data arrives. Three of them fill the three columns of a wide
 * screen.
 */
function WaitingItem() {
  return (
    <div className={cx(ITEM, 'min-h-29')}>
      <Skeleton className="size-9 shrink-0" />
      <div className="flex-1 space-y-2.5 pt-1">
        <Skeleton className="h-3.5 w-3/5" />
        <Skeleton className="h-3 w-1/3" />
        <Skeleton className="h-3" />
        <Skeleton className="h-3 w-4/5" />
      </div>
    </div>
  );
}

interface AnnouncementBoardProps {
  query: Loadable<StaffAnnouncement[]>;
  note?: string;
}

export function AnnouncementBoard({ query, note }: AnnouncementBoardProps) {
  // Holds the announcement itself rather than its id, so the panel keeps its content even if the
  // query later delivers a list without it. Null means that nothing is open.
  const [opened, setOpened] = useState<StaffAnnouncement | null>(null);
  return (
    <>
      <ListCard
        title="Mading Pengumuman"
        count={announcements => `${announcements} info`}
        note={note}
        query={query}
        errorTitle="Pengumuman belum bisa dimuat"
        loading={
          <div className={BOARD}>
            <WaitingItem />
            <WaitingItem />
            <WaitingItem />
          </div>
        }
        icon={Megaphone}
        empty="Belum ada pengumuman saat ini."
      >
        {announcements => (
          <ul className={BOARD}>
            {announcements.map(announcement => (
              <li key={announcement.id}>
                <BoardItem announcement={announcement} onOpen={() => setOpened(announcement)} />
              </li>
            ))}
          </ul>
        )}
      </ListCard>
      <AnnouncementPanel announcement={opened} onClose={() => setOpened(null)} asTyped />
    </>
  );
}
