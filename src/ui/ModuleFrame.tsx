import type { ReactNode } from 'react';
import { type BarPlace, BottomBar } from './BottomBar';
import { cx } from './cx';
import './moduleFrame.css';
import { Page } from './Page';
import {
  type PlaceChoice,
  PlaceChoiceContext,
  type PlaceGroup,
  PlaceLink,
  PlacePill,
  useIsOpen,
} from './places';
import { SideMenu, type SideMenuProps } from './SideMenu';

interface ModuleFrameProps extends PlaceChoice {
  /** All places. At a desk they stand in the menu at the side. */
  menu: readonly PlaceGroup[];
  /** Up to four of them, which phones have at their lower edge. */
  bar: readonly BarPlace[];
  /** What phones list behind the bar's last button, when it is more or less than the places that the bar lacks. */
  barMenu?: readonly PlaceGroup[];
  /** The name of that button. */
  menuLabel?: string;
  /** The head of the side menu. A module of up to four places may do without: its header gets them as tabs. */
  side?: Omit<SideMenuProps, 'menu'>;
  /** Stays in sight above the page; with tabs it scrolls away on phones, where it has none. */
  header: ReactNode | ((tabs: ReactNode) => ReactNode);
  /** A round button in the lower right corner. Phones' bar and the pages of wide screens end beside it. */
  corner?: ReactNode;
  children: ReactNode;
}

/**
 * The frame around a module's places: it stays while the page inside changes. Fills its parent, so that a notice can
 * stand above it.
 */
export function ModuleFrame({
  menu,
  bar,
  barMenu = withoutPlaces(menu, bar),
  menuLabel = 'Menu',
  side,
  header,
  corner,
  chosen,
  onChoose,
  children,
}: ModuleFrameProps) {
  const isTabbed = typeof header === 'function';
  return (
    <PlaceChoiceContext value={{ chosen, onChoose }}>
      <div className="module-frame flex h-full overflow-hidden print:block print:h-auto print:overflow-visible">
        {/* The menu lies before the page; this saves the keyboard some twenty steps. */}
        <button
          type="button"
          onClick={() => document.getElementById('main-scroll-container')?.focus()}
          className="fixed top-2 left-2 z-popup rounded-control bg-card px-4 py-2 font-medium text-accent-strong text-sm shadow-float not-focus-visible:sr-only print:hidden"
        >
          Langsung ke isi
        </button>
        {side && <SideMenu menu={menu} {...side} />}
        <div className="relative flex min-w-0 flex-1 flex-col print:block">
          {!isTabbed && header}
          <main
            id="main-scroll-container"
            tabIndex={-1}
            className={cx(
              'relative min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 pt-4 scroll-pb-(--page-end) pb-(--page-end) outline-none [--page-end:calc(6rem+var(--safe-bottom)+var(--notices-room,0px))] in-data-demo:max-md:pt-14 md:px-6 md:pt-6 md:[--page-end:1.5rem] print:overflow-visible print:p-0',
              corner ? 'md:pr-20' : undefined,
            )}
          >
            {isTabbed ? (
              <div className="mx-auto max-w-308">
                <Page>
                  <div className="pt-safe-top">{header(<PlaceTabs menu={menu} />)}</div>
                  {children}
                </Page>
              </div>
            ) : (
              children
            )}
          </main>
          <BottomBar bar={bar} menu={barMenu} menuLabel={menuLabel} isShort={!!corner} />
          {corner && <div className="frame-bar [--corner-room:1.125rem]">{corner}</div>}
        </div>
      </div>
    </PlaceChoiceContext>
  );
}

function withoutPlaces(menu: readonly PlaceGroup[], bar: readonly BarPlace[]): PlaceGroup[] {
  return menu
    .map(group => ({
      ...group,
      places: group.places.filter(({ id }) => !bar.some(place => place.id === id)),
    }))
    .filter(({ places }) => places.length > 0);
}

/** On a white header as on a module's coloured one. */
function PlaceTabs({ menu }: { menu: readonly PlaceGroup[] }) {
  const isOpen = useIsOpen(true);
  return (
    <nav aria-label="Menu utama" className="flex gap-1 max-md:hidden">
      {menu.flatMap(({ places }) =>
        places.map(place => (
          <PlaceLink
            key={place.id}
            place={place}
            isOpen={isOpen(place)}
            title={place.mark?.title}
            className={cx(
              'flex min-h-control items-center gap-2 rounded-control px-3.5 font-medium text-sm transition-colors',
              isOpen(place)
                ? 'bg-accent-soft text-accent-strong in-[.accent-gradient]:bg-white'
                : 'text-muted hover:bg-ink/6 in-[.accent-gradient]:text-white in-[.accent-gradient]:hover:bg-white/15',
            )}
          >
            <place.icon className="size-4.5" />
            {place.label}
            <PlacePill mark={place.mark} />
          </PlaceLink>
        )),
      )}
    </nav>
  );
}
