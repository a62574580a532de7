/*
 * Draws a narrow rail of links that widens over the page, by hovering where a mouse allows it and
 * by a click otherwise. One flag, `isWide`, decides the width and what the entries show; the hover
 * timer, the two toggle buttons, the backdrop and a click on an entry all change it. A single
 * pending timer is shared by entering and leaving, and a toggle cancels it first. Apart from that,
 * the list scrolls to the open entry when another one becomes open.
 */
import { ChevronRight, X } from 'lucide-react';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import { useClosableLayer } from './layers';
import { type Place, PlaceCorner, type PlaceGroup, PlaceLink, PlacePill, useIsOpen } from './places';
import { useMediaQuery } from './useMediaQuery';

/**
 * Hovering opens the menu only where all three hold; 64rem is 1024px at a root size of 16px.
 * Elsewhere, as on a tablet, it takes a click, and a backdrop covers the page while the menu is
 * wide.
 */
const HOVERS = '(width >= 64rem) and (hover: hover) and (pointer: fine)';
/** A pointer that only crosses the rail on its way should open nothing. */
const HOVER_DELAY_MS = 120;

interface SideMenuItemProps {
  place: Place;
  isWide: boolean;
  /**
   * Called at a click on the link, not at one on `aside`, which stands outside it.
   */
  onOpen: () => void;
}

/**
 * One entry, the same element in both widths: when narrow, the label only turns transparent and
 * keeps its room, so the icon doesn't jump and the link keeps its name for screen readers.
 */
function SideMenuItem({ place, isWide, onOpen }: SideMenuItemProps) {
  const isOpen = useIsOpen()(place);
  const { label, icon: IconPart, color, mark, anchor, aside } = place;
  // Narrow, the tooltip has to give the label too: label "Nilai" and mark title "3 baru" make
  // "Nilai · 3 baru". Wide, the label can be read, so only the mark's title is left.
  const link = (
    <PlaceLink
      id={anchor && `${anchor}-desktop`}
      place={place}
      isOpen={isOpen}
      onClick={onOpen}
      title={isWide ? mark?.title : [label, mark?.title].filter(Boolean).join(' · ')}
      className={cx(
        'relative flex h-10 w-full items-center gap-3.5 rounded-control px-[18px] text-left text-sm transition-colors pointer-coarse:h-11',
        isOpen
          ? 'bg-(--side-tint) font-semibold text-(--side-ink)'
          : 'font-medium text-muted hover:bg-sunken hover:text-ink',
        isWide && !!aside && 'pr-11',
      )}
    >
      {isOpen && isWide && (
        <span className="absolute inset-y-2 left-0 w-1 rounded-full bg-(--side-ink)" aria-hidden />
      )}
      <span className="relative shrink-0">
        <IconPart className={cx('size-5', !isOpen && color)} strokeWidth={isOpen ? 2.25 : 2} />
        {!isWide && <PlaceCorner mark={mark} />}
      </span>
      <span
        className={cx(
          'min-w-0 flex-1 truncate transition-opacity duration-200',
          !isWide && 'pointer-events-none opacity-0',
        )}
      >
        {label}
      </span>
      {isWide && <PlacePill mark={mark} />}
    </PlaceLink>
  );
  // `aside` is laid over the link as a sibling rather than put inside it, so a click on it doesn't
  // also follow the link. The link's wider right padding keeps the text clear of it.
  if (!aside) return link;
  return (
    <div className="relative">
      {link}
      {/* Stays while the menu is narrow: what it has opened would go with it. */}
      <span className={cx('absolute inset-y-0 right-1.5 flex items-center', !isWide && 'invisible')}>
        {aside}
      </span>
    </div>
  );
}

export interface SideMenuProps {
  /**
   * Group labels serve as React keys, so no two groups may share one; the same goes for the ids of
   * places within a group.
   */
  menu: readonly PlaceGroup[];
  /** Stands apart at the lower end, such as the settings. */
  last?: Place;
  name: string;
  logo: { src: string; alt: string };
  /** The open entry's text and background, for schools with a colour of their own. */
  colours?: { ink: string; tint: string };
}

/** The navigation of wider screens: a rail of icons that opens over the page, which stays where it is. */
export function SideMenu({ menu, last, name, logo, colours }: SideMenuProps) {
  // Starts narrow, and isn't remembered when the component is mounted anew.
  const [isWide, setWide] = useState(false);
  const hovers = useMediaQuery(HOVERS);
  const close = () => setWide(false);
  // While wide, the menu is registered as a layer with `close` as the way to shut it.
  useClosableLayer(isWide, close);

  // In a ref, so that a render neither loses the pending timer nor is caused by it.
  const hover = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Reads the ref at unmounting, not at mounting, and so stops whichever timer is pending then.
  useEffect(() => () => clearTimeout(hover.current), []);
  // Entering and leaving replace each other's timer. A pointer that enters at 0 ms and leaves at
  // 80 ms cancels the opening due at 120; the closing at 200 then changes nothing. Leaving and
  // coming back within the delay likewise keeps the menu wide.
  const follow = (next: boolean) => {
    clearTimeout(hover.current);
    if (hovers) hover.current = setTimeout(() => setWide(next), HOVER_DELAY_MS);
  };
  const toggle = () => {
    // Without this, a pending hover could undo the click: back on the wide menu for 50 ms, a click
    // closes it, and the timer would open it again 70 ms later.
    clearTimeout(hover.current);
    setWide(!isWide);
  };
  // With a mouse the menu closes as soon as it is left.
  const onOpen = () => !hovers && close();

  const list = useRef<HTMLElement>(null);
  const isOpen = useIsOpen();
  // The id of the first open place in the groups, undefined if there is none. `last` is left out
  // because it stands below the scrolling list and needs no scrolling to.
  const open = menu.flatMap(({ places }) => places).find(isOpen)?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the open entry moves with the page
  useEffect(() => {
    // Found by its `aria-current`, so the link of the open place must carry that attribute, or the
    // list stays where it is.
    const entry = list.current?.querySelector<HTMLElement>('[aria-current]');
    if (!list.current || !entry) return;
    const { scrollTop, clientHeight } = list.current;
    // The entry has to be in sight as a whole; one cut off at either edge counts as out of sight.
    // One that is fully visible leaves the scroll position alone.
    const isInSight =
      entry.offsetTop >= scrollTop && entry.offsetTop + entry.offsetHeight <= scrollTop + clientHeight;
    // Puts the entry in the middle: with an `offsetTop` of 900, a height of 40 and a list 600
    // high, `scrollTop` becomes 900 - 280 = 620.
    if (!isInSight) list.current.scrollTop = entry.offsetTop - (clientHeight - entry.offsetHeight) / 2;
  }, [open]);

  // Handed down as CSS variables on the menu, from which the open entry takes its text, background
  // and side mark.
  const { ink = 'var(--color-accent-strong)', tint = 'var(--color-accent-soft)' } = colours ?? {};
  return (
    // The rail's own room; what opens lies above the page.
    <div className="relative z-banner w-22 shrink-0 max-md:hidden print:hidden">
      {isWide && !hovers && (
        <div aria-hidden className="fixed inset-0 animate-fade bg-ink/45" onClick={close} />
      )}
      <aside
        style={{ '--side-ink': ink, '--side-tint': tint } as CSSProperties}
        onMouseEnter={() => follow(true)}
        onMouseLeave={() => follow(false)}
        className={cx(
          'absolute inset-y-0 left-0 flex flex-col border-line border-r bg-card pt-safe-top pl-safe-left transition-[width] duration-200',
          isWide ? 'w-70 shadow-panel' : 'w-22',
        )}
      >
        <div className="flex h-[70px] shrink-0 items-center gap-3 overflow-hidden px-[22px]">
          <button
            type="button"
            onClick={toggle}
            title="Toggle Menu"
            aria-expanded={isWide}
            className="grid size-11 shrink-0 place-items-center overflow-hidden rounded-xl border border-line bg-white"
          >
            {/* Phones, which never show it, don't fetch it. */}
            <img loading="lazy" {...logo} alt={logo.alt} className="size-full object-contain" />
          </button>
          {isWide && (
            <>
              <p
                title={name}
                className="line-clamp-2 min-w-0 flex-1 animate-fade text-balance font-semibold text-sm leading-tight"
              >
                {name}
              </p>
              <IconButton icon={X} label="Tutup menu" onClick={close} className="-mr-3 lg:hidden" />
            </>
          )}
        </div>
        <button
          type="button"
          onClick={toggle}
          title="Toggle Menu"
          aria-label="Toggle Menu"
          aria-expanded={isWide}
          className="absolute top-[calc(var(--safe-top)+57px)] -right-3.5 z-sticky grid size-7 place-items-center rounded-full border border-line bg-card text-muted shadow-float transition-colors hover:text-ink pointer-coarse:after:absolute pointer-coarse:after:-inset-2"
        >
          <ChevronRight className={cx('size-4 transition-transform duration-200', isWide && 'rotate-180')} />
        </button>

        <nav
          ref={list}
          aria-label="Menu utama"
          className="menu-shade relative min-h-0 flex-1 overflow-y-auto overflow-x-hidden overscroll-contain px-4 pb-4 [scrollbar-width:none]"
        >
          {menu.map(({ label, places }) => (
            <section key={label} aria-label={label} className="group/section">
              <div className="relative flex h-9 items-end pb-1.5">
                <span
                  aria-hidden
                  className={cx(
                    'absolute bottom-3.5 left-1/2 h-px w-6 -translate-x-1/2 bg-line transition-opacity group-first/section:hidden',
                    isWide && 'opacity-0',
                  )}
                />
                <h2
                  className={cx(
                    'whitespace-nowrap px-[18px] font-medium text-faint text-xs tracking-normal transition-opacity',
                    !isWide && 'opacity-0',
                  )}
                >
                  {label}
                </h2>
              </div>
              {places.map(place => (
                <SideMenuItem key={place.id} place={place} isWide={isWide} onOpen={onOpen} />
              ))}
            </section>
          ))}
        </nav>

        {last && (
          <div className="border-line border-t px-4 pt-2 pb-[calc(var(--safe-bottom)+0.5rem)]">
            <SideMenuItem place={last} isWide={isWide} onOpen={onOpen} />
          </div>
        )}
      </aside>
    </div>
  );
}
