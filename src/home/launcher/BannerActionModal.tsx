/*
 * Answers a press on a banner with one of two panels. A banner that is announced as coming, or
 * whose link cannot be normalized, gets a plain notice; the others get a panel that opens the
 * application and, where there is a tutorial, plays or opens it. The caller mounts the modal to
 * show it and unmounts it through onClose.
 */
import { CirclePlay, ExternalLink, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { settings } from '@/core/settings';
import { isNative } from '@/core/shell/nativeShell';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import {
  type Banner,
  extractVideoId,
  hostOf,
  normalizeBannerLink,
  openOutside,
  resolveBannerTutorialLink,
} from './bannerFeed';

const PLAYER_RIGHTS =
  'accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture; web-share';

/**
 * The alt text is empty because the panel's heading already names the banner.
 */
function Picture({ banner }: { banner: Banner }) {
  return <img src={banner.imageUrl} alt="" className="aspect-3/1 w-full rounded-card object-cover" />;
}

/**
 * Title and note each have a fallback, so a banner without texts still gives a complete panel.
 */
function ComingSoon({ banner, onClose }: { banner: Banner; onClose: () => void }) {
  return (
    <Panel
      open
      onClose={onClose}
      title={banner.title || 'Segera Hadir'}
      footer={
        <Button variant="primary" onClick={onClose}>
          Mengerti, Tutup
        </Button>
      }
    >
      <Picture banner={banner} />
      <Badge tone="accent" icon={Sparkles} className="mt-4">
        Coming Soon • Segera Hadir
      </Badge>
      <p className="mt-2">
        {banner.comingSoonNote ||
          'Fitur ekosistem terbaru TaviNelo sedang dalam tahap finalisasi dan akan segera tersedia untuk seluruh sekolah mitra.'}
      </p>
      <Notice className="mt-4" title="Sedang disiapkan.">
        Otomatis aktif di portal seluruh sekolah mitra saat rilis tanpa perlu instalasi ulang.
      </Notice>
    </Panel>
  );
}

interface BannerActionModalProps {
  banner: Banner;
  /** Opens the banner's application. */
  onFollow: (link: string) => void;
  /**
   * Has to take the modal out of the tree, since both panels are always rendered open.
   */
  onClose: () => void;
}

function OpenOrWatch({ banner, link, onFollow, onClose }: BannerActionModalProps & { link: string }) {
  // Turns true only when a video id exists, so the player's address is never built without one.
  const [isPlaying, setPlaying] = useState(false);
  const tutorial = resolveBannerTutorialLink(banner);
  const videoId = extractVideoId(tutorial);
  const host = hostOf(link);
  // The first press in a browser swaps the picture for the player; a second press opens the
  // tutorial outside. In the native shell, or when no video id can be read from the link, the
  // first press already goes outside.
  const watch = () => {
    if (!tutorial) return;
    if (isNative() || !videoId || isPlaying) openOutside(tutorial);
    else setPlaying(true);
  };
  // Either the label or false; false lets the button's text fall through to the browser's wording.
  const inShell = isNative() && 'Tonton di YouTube';
  return (
    <Panel
      open
      onClose={onClose}
      title={banner.title || 'Segera Hadir'}
      footer={
        <>
          {tutorial && (
            <Button icon={CirclePlay} onClick={watch}>
              {inShell || (isPlaying ? 'Buka di YouTube' : banner.tutorialLabel || 'Tonton Tutorial')}
            </Button>
          )}
          <Button
            variant="primary"
            icon={ExternalLink}
            onClick={() => {
              // Closing comes first, so the panel is already dismissed when the link leads to
              // another page.
              onClose();
              onFollow(link);
            }}
          >
            Buka Aplikasi
          </Button>
        </>
      }
    >
      {isPlaying ? (
        <iframe
          src={`${settings.VIDEO_EMBED_URL}/${videoId}?rel=0&autoplay=1&modestbranding=1`}
          title={`Tutorial ${banner.title}`}
          allow={PLAYER_RIGHTS}
          allowFullScreen
          className="aspect-video w-full rounded-card bg-ink"
        />
      ) : (
        <Picture banner={banner} />
      )}
      <Badge className="mt-4">{host}</Badge>
      <p className="mt-2">
        {banner.subtitle ||
          `Akses langsung ${host} atau tonton panduan singkat cara penggunaannya di YouTube.`}
      </p>
    </Panel>
  );
}

/** What a banner offers: its application and a short video, or word of what is to come. */
export function BannerActionModal(props: BannerActionModalProps) {
  const { banner, onClose } = props;
  const link = normalizeBannerLink(banner.targetUrl);
  // Past this check link is a real address, which OpenOrWatch needs for its host name and its main
  // button.
  if (banner.comingSoon || !link) return <ComingSoon banner={banner} onClose={onClose} />;
  return <OpenOrWatch {...props} link={link} />;
}
