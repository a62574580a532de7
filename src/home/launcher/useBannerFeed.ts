import { useEffect, useState } from 'react';
import { BANNER_CACHE_KEY, BANNER_FEED_URL, type LauncherBannerFeed, readBannerFeed } from './bannerFeed';

const NO_FEED: LauncherBannerFeed = { banners: [], seconds: 5 };

function readCache(): LauncherBannerFeed {
  try {
    return readBannerFeed(JSON.parse(localStorage.getItem(BANNER_CACHE_KEY) ?? 'null')) ?? NO_FEED;
  } catch {
    return NO_FEED;
  }
}

function writeCache(feed: unknown): void {
  try {
    localStorage.setItem(BANNER_CACHE_KEY, JSON.stringify(feed));
  } catch {
    // The banners show all the same.
  }
}

/** Whether there turned out to be nothing to show: coming home again must not make room for it once more. */
let isKnownEmpty = false;

/** The last known banners at once, the present ones soon after the page has been drawn. */
export function useBannerFeed(): LauncherBannerFeed & { isLoaded: boolean } {
  const [feed, setFeed] = useState(readCache);
  const [isLoaded, setLoaded] = useState(isKnownEmpty);

  // biome-ignore lint/correctness/useExhaustiveDependencies: one request for each opening
  useEffect(() => {
    const request = new AbortController();
    const refresh = async () => {
      try {
        const reply = await fetch(`${BANNER_FEED_URL}?t=${Date.now()}`, {
          cache: 'no-store',
          signal: request.signal,
        });
        const body: unknown = reply.ok ? await reply.json() : null;
        const fresh = readBannerFeed(body);
        if (fresh) {
          writeCache(body);
          setFeed(fresh);
        }
        isKnownEmpty = !(fresh ?? feed).banners.length;
      } catch {
        // Without an answer the last known banners stay.
      }
      if (!request.signal.aborted) setLoaded(true);
    };
    const timer = setTimeout(refresh, feed.banners.length > 0 ? 400 : 250);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, []);

  return { ...feed, isLoaded };
}
