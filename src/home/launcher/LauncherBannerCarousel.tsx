/*
 * Lays the banners a user may see side by side and moves them by one shared position, which the
 * timer, swipes, arrows and dots all change. Sliding rests while a mouse is over the strip, during
 * a touch and shortly after it, and while a dialog is open. A press either follows the banner's
 * link at once or selects the banner, which brings up the modal; both ways end in the same follow
 * function.
 */
import { ChevronLeft, ChevronRight, Sparkles } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { SessionUser } from '@/core/session/sessionRecord';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Skeleton } from '@/ui/Skeleton';
import { BannerActionModal } from './BannerActionModal';
import {
  type Banner,
  invites,
  normalizeBannerLink,
  openOutside,
  ownPage,
  resolveBannerTutorialLink,
} from './bannerFeed';
import { useBannerFeed } from './useBannerFeed';

/**
 * A finger has to travel farther than this; exactly 36 px still counts as no swipe.
 */
const SWIPE_PX = 36;
const REST_AFTER_TOUCH_MS = 1200;

const frameClass = 'aspect-3/1 w-full rounded-card md:aspect-6/1';

function Mark({ banner }: { banner: Banner }) {
  // A banner with neither a target nor an announcement carries no mark. Where several apply,
  // 'Coming Soon' wins over the tutorial wording.
  if (!banner.comingSoon && !banner.targetUrl) return null;
  const hasTutorial = resolveBannerTutorialLink(banner) !== null;
  return (
    <span className="absolute top-2 right-2 inline-flex items-center gap-1 rounded-full bg-ink/65 px-2.5 py-1 font-medium text-white text-xs">
      {banner.comingSoon && <Sparkles className="size-3.5" aria-hidden />}
      {banner.comingSoon ? 'Coming Soon' : hasTutorial ? 'Tutorial • Buka' : 'Buka'}
    </span>
  );
}

interface BannerCarouselProps {
  record: SessionUser;
  liteMode?: boolean;
}

/** The applications around the school's own: a strip of banners that slides by itself and follows swipes. */
export function LauncherBannerCarousel({ record, liteMode = false }: BannerCarouselProps) {
  const { banners: all, seconds, isLoaded } = useBannerFeed();
  // Position and count refer to this filtered list, not to the whole feed.
  const banners = all.filter(banner => invites(record, banner));
  const navigate = useNavigate();
  const [position, setPosition] = useState(0);
  // Set by mouse and touch alike. The pointer handlers react to a mouse only, because touches
  // raise pointer events too and would otherwise end the pause without the wait after a touch.
  const [isPaused, setPaused] = useState(false);
  const [selected, setSelected] = useState<Banner | null>(null);
  // A ref, since remembering where the finger landed needs no new render.
  const touchStart = useRef(0);
  const resume = useRef<ReturnType<typeof setTimeout>>(undefined);
  const count = banners.length;
  // The remainder keeps the index valid when the list shrinks: position 4 with 3 banners left
  // shows index 1. With no banners it is 0, not NaN. Each banner is shifted by its distance from
  // this index, so at 1 the first lies at -100% and the third at 100%; those out of view are
  // inert.
  const current = count && position % count;
  // Adding count before the remainder keeps a backward step from going negative: with 3 banners,
  // -1 from 0 gives 2, and +1 from 2 gives 0.
  const move = (step: number) => setPosition(from => ((from % count) + step + count) % count);

  // A single banner has nowhere to slide to, so no timer is started for it.
  const isSliding = count > 1 && !isPaused && !selected;
  useEffect(() => {
    if (!isSliding) return;
    // The updater form reads the latest position, so the timer need not be restarted whenever the
    // strip moves.
    const timer = setInterval(() => setPosition(from => (from + 1) % count), seconds * 1000);
    return () => clearInterval(timer);
  }, [isSliding, count, seconds]);
  // Leaving the launcher within the rest after a touch must not leave a timer behind.
  useEffect(() => () => clearTimeout(resume.current), []);
  const resumeSoon = () => {
    resume.current = setTimeout(() => setPaused(false), REST_AFTER_TOUCH_MS);
  };

  // Has to stand below all the hooks, which must run at every render. The skeleton shows only
  // while the feed is still loading and has given nothing; a feed in which no banner is meant for
  // this user takes up no room.
  if (count === 0) return isLoaded || all.length > 0 ? null : <Skeleton className={frameClass} />;

  function follow(link: string) {
    // A link to one of the app's own pages goes through the router, with its query and hash kept;
    // others open outside.
    const page = ownPage(link);
    if (page) navigate(page.pathname + page.search + page.hash);
    else openOutside(link);
  }
  function open(banner: Banner) {
    const link = normalizeBannerLink(banner.targetUrl);
    // Only a banner with a usable link and no tutorial skips the dialog, as there is nothing to
    // choose.
    if (banner.comingSoon || !link || resolveBannerTutorialLink(banner)) setSelected(banner);
    else follow(link);
  }

  return (
    <>
      <section
        aria-label="Banner Ekosistem TaviNelo"
        className={cx('group relative touch-pan-y overflow-hidden bg-sunken', frameClass)}
        onPointerEnter={event => event.pointerType === 'mouse' && setPaused(true)}
        onPointerLeave={event => event.pointerType === 'mouse' && setPaused(false)}
        onTouchStart={event => {
          // Cancels the restart pending from an earlier touch, which would otherwise set the strip
          // moving under the finger.
          clearTimeout(resume.current);
          setPaused(true);
          touchStart.current = event.touches[0]!.clientX;
        }}
        onTouchEnd={event => {
          const travel = event.changedTouches[0]!.clientX - touchStart.current;
          // A finger going left brings the next banner: from x 200 to 150 the travel is -50,
          // beyond the threshold, so the step is 1.
          if (Math.abs(travel) > SWIPE_PX) move(travel < 0 ? 1 : -1);
          resumeSoon();
        }}
        onTouchCancel={resumeSoon}
      >
        {banners.map((banner, index) => (
          <button
            key={banner.id}
            type="button"
            inert={index !== current}
            onClick={() => open(banner)}
            className={cx(
              'absolute inset-0 overflow-hidden -outline-offset-4',
              !liteMode && 'transition-transform duration-500 ease-out',
            )}
            style={{ transform: `translateX(${(index - current) * 100}%)` }}
          >
            <picture>
              <source media="(width >= 48rem)" srcSet={banner.desktopImageUrl || banner.imageUrl} />
              <img
                src={banner.imageUrl}
                alt={banner.title}
                draggable={false}
                className={cx(
                  'size-full object-cover',
                  !liteMode && 'transition-transform duration-700 group-hover:scale-[1.015]',
                )}
              />
            </picture>
            <Mark banner={banner} />
          </button>
        ))}
        {count > 1 && (
          <>
            {[
              { step: -1, icon: ChevronLeft, label: 'Banner sebelumnya', side: 'left-3' },
              { step: 1, icon: ChevronRight, label: 'Banner berikutnya', side: 'right-3' },
            ].map(({ step, icon, label, side }) => (
              <IconButton
                key={label}
                icon={icon}
                label={label}
                onClick={() => move(step)}
                className={cx(
                  '-translate-y-1/2 absolute top-1/2 rounded-full bg-card text-ink opacity-0 shadow-float focus-visible:opacity-100 group-hover:opacity-100 max-sm:hidden',
                  side,
                )}
              />
            ))}
            <div className="absolute right-2 bottom-0 flex">
              {banners.map((banner, index) => (
                <button
                  key={banner.id}
                  type="button"
                  aria-label={`Pilih banner ${index + 1}: ${banner.title}`}
                  aria-current={index === current || undefined}
                  onClick={() => setPosition(index)}
                  className="group/dot grid h-7 min-w-6 place-items-center px-1"
                >
                  <span
                    className={cx(
                      'block h-1.5 rounded-full ring-1 ring-ink/25 transition-[width]',
                      index === current ? 'w-5 bg-white' : 'w-1.5 bg-white/60 group-hover/dot:bg-white',
                    )}
                  />
                </button>
              ))}
            </div>
          </>
        )}
      </section>
      {/* Beside the strip, which would take touches in the dialog for swipes. */}
      {selected && (
        <BannerActionModal banner={selected} onFollow={follow} onClose={() => setSelected(null)} />
      )}
    </>
  );
}
