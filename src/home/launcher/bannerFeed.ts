import { PAGES } from '@/core/app/pageTable';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { SUPABASE_URL } from '@/core/backend/address';
import { isSafeUrl } from '@/core/lib/html';
import { publicAddress } from '@/core/lib/publicAddress';
import { settings } from '@/core/settings';
import { isNative } from '@/core/shell/nativeShell';

export const BANNER_CACHE_KEY = 'tavinelo_launcher_banners_v1';
export const BANNER_FEED_URL = `${SUPABASE_URL}/storage/v1/object/public/app-updates/banners/launcher-banners.json`;

/** One banner as its editors write it, outside the system. */
export interface Banner {
  id: string | number;
  title: string;
  subtitle?: string;
  imageUrl?: string;
  desktopImageUrl?: string;
  targetUrl?: string;
  tutorialUrl?: string | null;
  tutorialLabel?: string;
  comingSoon?: boolean;
  comingSoonNote?: string;
  isActive?: boolean;
  sortOrder?: number;
}

export interface LauncherBannerFeed {
  banners: Banner[];
  seconds: number;
}

/** What is to be shown of a feed; null for anything that is no feed. */
export function readBannerFeed(feed: unknown): LauncherBannerFeed | null {
  const { banners, autoSlideSeconds } = (feed ?? {}) as { banners?: unknown; autoSlideSeconds?: unknown };
  if (!Array.isArray(banners)) return null;
  const order = (banner: Banner) => Number(banner.sortOrder) || 0;
  return {
    banners: (banners as (Banner | null)[])
      .filter((banner): banner is Banner => Boolean(banner?.isActive && banner.imageUrl))
      .sort((a, b) => order(a) - order(b)),
    seconds: Math.min(20, Math.max(2, Number(autoSlideSeconds) || 5)),
  };
}

export function normalizeBannerLink(address: string | null | undefined): string | null {
  const text = String(address ?? '').trim();
  if (!text) return null;
  const link = /^https?:\/\//i.test(text) ? text : `https://${text}`;
  return isSafeUrl(link) ? link : null;
}

export const hostOf = (link: string | null): string | null => link && new URL(link).hostname;

/** The page of this application that a link leads to; null for the addresses of others. */
export function ownPage(link: string | null): URL | null {
  const url = link ? new URL(link) : null;
  return url && [location.origin, new URL(publicAddress('/')).origin].includes(url.origin) ? url : null;
}

/** A banner for a page that turns its visitor away is no invitation. */
export function invites(record: Parameters<typeof mayOpenPath>[0], { targetUrl }: Banner): boolean {
  const page = ownPage(normalizeBannerLink(targetUrl))?.pathname;
  return !page || !(page in PAGES) || mayOpenPath(record, page);
}

interface TutorialLink {
  host: string;
  link: string;
}

function knownTutorials(): TutorialLink[] {
  try {
    return JSON.parse(settings.BANNER_TUTORIAL_LINKS) as TutorialLink[];
  } catch (error) {
    console.error('BANNER_TUTORIAL_LINKS tidak terbaca:', error);
    return [];
  }
}

/** The video about a banner's application. The banner's own word goes before the known ones, even an empty one. */
export function resolveBannerTutorialLink(banner: Banner, known = knownTutorials()): string | null {
  if (banner.comingSoon) return null;
  if ('tutorialUrl' in banner) return normalizeBannerLink(banner.tutorialUrl);
  const target = hostOf(normalizeBannerLink(banner.targetUrl));
  return known.find(({ host }) => host.toLowerCase() === target)?.link ?? null;
}

const [SHORT_HOST, ...WATCH_HOSTS] = settings.VIDEO_HOSTS.split(',').map(host => host.trim().toLowerCase());
const bareHost = (url: URL) => url.hostname.replace(/^www\./, '');

/** The video's id in any of the service's link forms. */
export function extractVideoId(link: string | null): string | null {
  const address = normalizeBannerLink(link);
  if (!address) return null;
  const url = new URL(address);
  const host = bareHost(url);
  const [first, second] = url.pathname.split('/').filter(Boolean);
  let id: string | null | undefined;
  if (host === SHORT_HOST) id = first;
  else if ([...WATCH_HOSTS, bareHost(new URL(settings.VIDEO_EMBED_URL))].includes(host)) {
    if (url.pathname === '/watch') id = url.searchParams.get('v');
    else if (first && ['embed', 'shorts', 'live'].includes(first)) id = second;
  }
  return id && /^[\w-]{11}$/.test(id) ? id : null;
}

/** Opens an address beside the application: in a new tab, or from the phone shell in the phone's own browser. */
export function openOutside(link: string): void {
  window.open(link, isNative() ? '_system' : '_blank', 'noopener,noreferrer');
}
