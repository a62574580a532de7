/*
 * Shows an announcement in a panel, with its level and date under the title and a button for its
 * attachment. The caller controls it through one prop: an announcement opens the panel and null
 * closes it. The body is either plain text or sanitized HTML, depending on asTyped.
 */
import { ExternalLink } from 'lucide-react';
import { formatLongDate } from '@/core/lib/dates';
import { isSafeUrl, sanitizeHtml } from '@/core/lib/html';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import { announcementLevel } from '../pengumuman/announcement';
import type { Announcement } from './notices';

interface AnnouncementPanelProps {
  announcement: Pick<Announcement, 'judul' | 'isi' | 'created_at' | 'target_level' | 'link_url'> | null;
  onClose: () => void;
  /** Shows the text exactly as it was typed, with its markup, in place of rich text. */
  asTyped?: boolean;
}

/**
 * Used by both forms of the body; pre-line keeps the typed line breaks.
 */
const TEXT = 'whitespace-pre-line text-sm leading-relaxed';

/** One announcement, whole. */
export function AnnouncementPanel({ announcement, onClose, asTyped }: AnnouncementPanelProps) {
  // The contents come from shown, but open is taken from announcement itself, so null closes the
  // panel whatever shown still holds.
  const shown = useLast(announcement);
  // An address that isSafeUrl refuses becomes null, and the footer button is then left out.
  const link = isSafeUrl(shown?.link_url) ? shown?.link_url : null;
  const { tone, tag } = announcementLevel(shown?.target_level);
  return (
    <Panel
      open={announcement !== null}
      onClose={onClose}
      title={shown?.judul}
      note={
        shown && (
          <span className="mt-1 flex items-center gap-2">
            {tag && <Badge tone={tone}>{tag}</Badge>}
            {formatLongDate(new Date(shown.created_at))}
          </span>
        )
      }
      footer={
        link && (
          <Button icon={ExternalLink} onClick={() => window.open(link, '_blank', 'noopener,noreferrer')}>
            Buka Lampiran
          </Button>
        )
      }
    >
      {asTyped ? (
        <p className={TEXT}>{shown?.isi}</p>
      ) : (
        <div
          className={`${TEXT} [&_a]:text-accent-strong [&_a]:underline`}
          // biome-ignore lint/security/noDangerouslySetInnerHtml: rebuilt from the allow-list first
          dangerouslySetInnerHTML={{ __html: sanitizeHtml(shown?.isi) }}
        />
      )}
    </Panel>
  );
}
