import { ExternalLink } from 'lucide-react';
import { useState } from 'react';
import { formatLongDate } from '@/core/lib/dates';
import { isSafeUrl, sanitizeHtml } from '@/core/lib/html';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import type { Announcement } from './notices';

interface AnnouncementPanelProps {
  announcement: Announcement | null;
  onClose: () => void;
}

/** One announcement, whole. */
export function AnnouncementPanel({ announcement, onClose }: AnnouncementPanelProps) {
  // The text stays while the closed panel leaves the screen.
  const [shown, setShown] = useState(announcement);
  if (announcement && announcement !== shown) setShown(announcement);
  const link = isSafeUrl(shown?.link_url) ? shown?.link_url : null;
  return (
    <Panel
      open={announcement !== null}
      onClose={onClose}
      title={shown?.judul}
      note={shown && formatLongDate(new Date(shown.created_at))}
      footer={
        link && (
          <Button icon={ExternalLink} onClick={() => window.open(link, '_blank', 'noopener,noreferrer')}>
            Buka Lampiran
          </Button>
        )
      }
    >
      <div
        className="whitespace-pre-line text-sm leading-relaxed [&_a]:text-accent-strong [&_a]:underline"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: rebuilt from the allow-list first
        dangerouslySetInnerHTML={{ __html: sanitizeHtml(shown?.isi) }}
      />
    </Panel>
  );
}
