/*
 * Lists the announcements in a panel whose open state belongs to the caller. The query is handed
 * on whole to AsyncView, which covers the failed and the empty case and passes the loaded list to
 * the function that draws the cards. Each card takes its colours and tag from the announcement's
 * level.
 */
import { ArrowUpRight, CalendarDays, Megaphone } from 'lucide-react';
import { firstName } from '@/core/lib/greeting';
import { isSafeUrl, sanitizeHtml } from '@/core/lib/html';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { lazily } from '@/ui/lazily';
import { Panel } from '@/ui/Panel';
import { announcementLevel } from '../pengumuman/announcement';
import type { LauncherAnnouncement, useAnnouncements } from './queries';

/**
 * Gives day and short month without the year, such as '5 Jan', in the time zone of the device.
 */
const dayAndMonth = lazily(() => new Intl.DateTimeFormat('id-ID', { day: 'numeric', month: 'short' }));

/**
 * The keys have to cover the tones that announcementLevel returns, because the card looks its
 * frame up by tone.
 */
const FRAME = {
  trouble: 'border-trouble-line bg-trouble-soft/60',
  attention: 'border-attention-line bg-attention-soft/60',
  info: 'border-line bg-card',
};

/**
 * The body is inserted as HTML, so it has to pass through sanitizeHtml first; line breaks in its
 * text stay visible through whitespace-pre-line. The attachment link appears only if isSafeUrl
 * accepts it, otherwise the card simply ends after the body.
 */
function AnnouncementCard({ announcement }: { announcement: LauncherAnnouncement }) {
  const { judul, isi, target_level, link_url, pembuat_nama, created_at } = announcement;
  // A level without a tag gets no badge, but its tone still picks the frame.
  const { tone, tag } = announcementLevel(target_level);
  // When this comes out empty, the bullet before the name is dropped as well.
  const author = firstName(pembuat_nama, '');
  return (
    <article className={cx('rounded-card border p-4', FRAME[tone])}>
      <p className="flex items-center gap-2 text-muted text-xs">
        {tag && <Badge tone={tone}>{tag}</Badge>}
        <time dateTime={created_at}>{dayAndMonth().format(new Date(created_at))}</time>
        {author && <span>• {author}</span>}
      </p>
      <h3 className="mt-1.5 text-base">{judul}</h3>
      <div
        className="mt-1 whitespace-pre-line text-sm leading-relaxed [&_a]:text-accent-strong [&_a]:underline"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: rebuilt from the allow-list first
        dangerouslySetInnerHTML={{ __html: sanitizeHtml(isi) }}
      />
      {link_url && isSafeUrl(link_url) && (
        <a
          href={link_url}
          target="_blank"
          rel="noopener noreferrer"
          className="mt-2 inline-flex min-h-11 items-center gap-1 font-semibold text-accent-strong text-sm hover:underline"
        >
          Buka Tautan Lampiran
          <ArrowUpRight className="size-4" aria-hidden />
        </a>
      )}
    </article>
  );
}

interface InformationCenterProps {
  /**
   * The query object, not just its data: AsyncView needs its state to tell a failure from an empty
   * list.
   */
  query: ReturnType<typeof useAnnouncements>;
  open: boolean;
  onClose: () => void;
}

export function InformationCenter({ query, open, onClose }: InformationCenterProps) {
  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Pusat Informasi"
      note="Pengumuman & Notifikasi Terbaru"
      footer={
        <ButtonLink to="/kalender" icon={CalendarDays}>
          Kalender Akademik
        </ButtonLink>
      }
    >
      <AsyncView
        query={query}
        errorTitle="Pengumuman belum bisa dimuat"
        empty={<EmptyState icon={Megaphone} title="Belum ada pengumuman terbaru." />}
      >
        {announcements => (
          <div className="space-y-3">
            {announcements.map(announcement => (
              <AnnouncementCard key={announcement.id} announcement={announcement} />
            ))}
          </div>
        )}
      </AsyncView>
    </Panel>
  );
}
