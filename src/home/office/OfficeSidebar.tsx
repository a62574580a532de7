/*
 * Draws the side navigation, either as a narrow rail of icons or opened with labels. Whether it is
 * open belongs to the parent; the hover timer, both toggle buttons, the close button, the backdrop
 * and the choice of a page all end in setOpen. Hover acts only on wide screens with a mouse, while
 * a choice closes the sidebar only below that width. Colours travel to the items as CSS variables,
 * and the settings entry at the foot is for global admins.
 */
import { ChevronRight, Settings, X } from 'lucide-react';
import { type CSSProperties, useEffect, useRef } from 'react';
import { Link, useLocation } from 'react-router';
import type { MenuGroup } from '@/core/app/menu';
import { useBranding } from '@/core/branding/BrandingProvider';
import { DEFAULT_BRANDING, legibleColour } from '@/core/branding/brandingConfig';
import { isUserGlobalAdmin } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import type { Icon } from '@/ui/icon';
import { MenuCorner, type MenuMark, type MenuMarks, MenuPill } from './menuMarks';

/**
 * At the usual root size of 16px, 64rem is 1024px. It decides whether choosing a page leaves the
 * sidebar open.
 */
const WIDE = '(width >= 64rem)';
/**
 * Touch screens send mouse events after a tap too, so width alone would let a tap on the rail open
 * it as if hovered.
 */
const HOVERS = `${WIDE} and (hover: hover) and (pointer: fine)`;
/** A pointer that only crosses the rail on its way should not move the whole page. */
const HOVER_DELAY_MS = 120;

interface SidebarItemProps {
  path: string;
  label: string;
  icon: Icon;
  /** Text colour class of the icon. */
  color: string;
  isOpen: boolean;
  /**
   * Runs on the same click that the Link turns into navigation; it need not navigate itself.
   */
  onChoose: () => void;
  mark?: MenuMark;
}

/**
 * When closed, the label turns transparent but stays in the document, so the link keeps its name
 * for screen readers. The mark moves with the state: a pill at the end when open, a corner on the
 * icon when closed.
 */
function SidebarItem({ path, label, icon: IconPart, color, isOpen, onChoose, mark }: SidebarItemProps) {
  // Only the exact path counts here: on '/a/3' the entry for '/a' is not highlighted, unlike in
  // the bottom bar.
  const isActive = useLocation().pathname === path;
  // With the label faded out, the tooltip has to name the page. A label 'A' with mark title 'B'
  // gives 'A · B'; without a mark title, the filter drops the gap and leaves 'A'.
  return (
    <Link
      to={path}
      onClick={onChoose}
      title={isOpen ? mark?.title : [label, mark?.title].filter(Boolean).join(' · ')}
      aria-current={isActive ? 'page' : undefined}
      className={cx(
        'relative flex h-10 items-center gap-3.5 rounded-control px-[18px] text-sm transition-colors pointer-coarse:h-11',
        isActive
          ? 'bg-(--side-tint) font-semibold text-(--side-ink)'
          : 'font-medium text-muted hover:bg-sunken hover:text-ink',
      )}
    >
      {isActive && isOpen && (
        <span className="absolute inset-y-2 left-0 w-1 rounded-full bg-(--side-ink)" aria-hidden />
      )}
      <span className="relative shrink-0">
        <IconPart className={cx('size-5', !isActive && color)} strokeWidth={isActive ? 2.25 : 2} />
        {!isOpen && <MenuCorner mark={mark} />}
      </span>
      <span
        className={cx(
          'min-w-0 flex-1 truncate transition-opacity duration-200',
          !isOpen && 'pointer-events-none opacity-0',
        )}
      >
        {label}
      </span>
      {isOpen && <MenuPill mark={mark} />}
    </Link>
  );
}

interface OfficeSidebarProps {
  record: SessionUser;
  menu: readonly MenuGroup[];
  schoolName: string | null;
  marks: MenuMarks;
  /**
   * The parent keeps this state, so a change asked for here shows only once the parent passes the
   * new value back.
   */
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
}

/** The navigation of wider screens: a rail of icons that widens on demand. */
export function OfficeSidebar({ record, menu, schoolName, marks, isOpen, setOpen }: OfficeSidebarProps) {
  const { appName, logoUrl, primaryColor } = useBranding();
  // Both null and an empty school name fall back to the app's name.
  const name = schoolName || appName;
  const hasOwnColour = primaryColor.toLowerCase() !== DEFAULT_BRANDING.primaryColor;
  // Set on the aside and inherited by each SidebarItem, which therefore needs no colour props. The
  // appended 1A is an alpha of 26/255, about 10%, and needs a six-digit hex colour. React's style
  // type does not know custom properties, hence the cast.
  const colours = {
    '--side-ink': hasOwnColour ? legibleColour(primaryColor) : 'var(--color-accent-strong)',
    '--side-tint': hasOwnColour ? `${primaryColor}1A` : 'var(--color-accent-soft)',
  } as CSSProperties;

  // A ref, since a new timer must not cause a render and has to outlive the renders in between.
  const hover = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Cancels a timer still pending when the sidebar goes away, so that setOpen is not called for a
  // sidebar that is gone.
  useEffect(() => () => clearTimeout(hover.current), []);
  // Entering and leaving share one timer, and the latest event wins. If the pointer enters at 0 ms
  // and leaves at 80 ms, the opening due at 120 ms is cancelled and a closing at 200 ms takes its
  // place, which changes nothing on a closed rail.
  const openSoon = (next: boolean) => {
    clearTimeout(hover.current);
    // The query is asked at each event, so a resized window or a newly attached mouse counts
    // without a listener. Where it fails, the old timer is still cleared but no new one starts.
    if (matchMedia(HOVERS).matches) hover.current = setTimeout(() => setOpen(next), HOVER_DELAY_MS);
  };
  const toggle = () => {
    // A click has to beat a pending hover. If the pointer enters an open sidebar and clicks within
    // 120 ms, the timer would otherwise open again what the click has just closed.
    clearTimeout(hover.current);
    setOpen(!isOpen);
  };
  // On narrower screens the open sidebar takes room from the page or covers it, so it gives way
  // after a choice. On wide ones it stays as it was.
  const choose = () => {
    if (!matchMedia(WIDE).matches) setOpen(false);
  };

  return (
    <>
      {isOpen && (
        <div
          aria-hidden
          className="fixed inset-0 z-panel animate-fade bg-ink/45 md:hidden print:hidden"
          onClick={() => setOpen(false)}
        />
      )}
      <aside
        style={colours}
        onMouseEnter={() => openSoon(true)}
        onMouseLeave={() => openSoon(false)}
        className={cx(
          'relative z-banner flex shrink-0 flex-col border-line border-r bg-card pt-safe-top pl-safe-left transition-[width] duration-300 print:hidden',
          'max-md:fixed max-md:inset-y-0 max-md:left-0 max-md:z-panel',
          isOpen ? 'w-70' : 'w-22 max-md:hidden',
        )}
      >
        <div className="flex h-[70px] shrink-0 items-center gap-3 overflow-hidden px-[22px]">
          <button
            type="button"
            onClick={toggle}
            title="Toggle Menu"
            aria-expanded={isOpen}
            className="grid size-11 shrink-0 place-items-center overflow-hidden rounded-xl border border-line bg-white"
          >
            <img
              src={logoUrl || '/pwa-512x512.png'}
              alt={`${appName} Logo`}
              className="size-full object-contain"
            />
          </button>
          {isOpen && (
            <>
              <p
                title={name}
                className="line-clamp-2 min-w-0 flex-1 animate-fade text-balance font-semibold text-sm leading-tight"
              >
                {name}
              </p>
              <IconButton
                icon={X}
                label="Tutup menu"
                onClick={() => setOpen(false)}
                className="-mr-3 lg:hidden"
              />
            </>
          )}
        </div>
        <button
          type="button"
          onClick={toggle}
          title="Toggle Menu"
          aria-label="Toggle Menu"
          aria-expanded={isOpen}
          className="absolute top-[calc(var(--safe-top)+57px)] -right-3.5 grid size-7 place-items-center rounded-full border border-line bg-card text-muted shadow-float transition-colors hover:text-ink max-md:hidden pointer-coarse:after:absolute pointer-coarse:after:-inset-2"
        >
          <ChevronRight className={cx('size-4 transition-transform duration-300', isOpen && 'rotate-180')} />
        </button>

        <nav
          aria-label="Menu utama"
          className="office-menu min-h-0 flex-1 overflow-y-auto overflow-x-hidden overscroll-contain px-4 pb-4 [scrollbar-width:none]"
        >
          {menu.map(group => (
            <section key={group.groupName} aria-label={group.groupName} className="group/section">
              <div className="relative flex h-9 items-end pb-1.5">
                <span
                  aria-hidden
                  className={cx(
                    'absolute bottom-3.5 left-1/2 h-px w-6 -translate-x-1/2 bg-line transition-opacity group-first/section:hidden',
                    isOpen && 'opacity-0',
                  )}
                />
                <h2
                  className={cx(
                    'whitespace-nowrap px-[18px] font-medium text-faint text-xs tracking-normal transition-opacity',
                    !isOpen && 'opacity-0',
                  )}
                >
                  {group.groupName}
                </h2>
              </div>
              {group.items.map(item => (
                <SidebarItem
                  key={item.id}
                  {...item}
                  isOpen={isOpen}
                  onChoose={choose}
                  mark={marks[item.path]}
                />
              ))}
            </section>
          ))}
        </nav>

        {isUserGlobalAdmin(record.role) && (
          <div className="border-line border-t px-4 pt-2 pb-[calc(var(--safe-bottom)+0.5rem)]">
            <SidebarItem
              path="/pengaturan"
              label="Pengaturan"
              icon={Settings}
              color="text-slate-600"
              isOpen={isOpen}
              onChoose={choose}
            />
          </div>
        )}
      </aside>
    </>
  );
}
