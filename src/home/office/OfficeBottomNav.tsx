/*
 * Draws the bottom bar of small screens: a button for each slot of this user and a last one that
 * opens a popover with menu groups. The slots come from the record, and the groups from the menu
 * together with those slots. Both kinds of button go through the same function, which vibrates,
 * closes the popover and navigates. Marks are looked up by path, and those hidden inside the
 * closed popover are summed up in one mark on its button.
 */
import { Popover } from '@base-ui/react/popover';
import { LayoutGrid } from 'lucide-react';
import { useLocation, useNavigate } from 'react-router';
import type { MenuGroup } from '@/core/app/menu';
import type { SessionUser } from '@/core/session/sessionRecord';
import { cx } from '@/ui/cx';
import { usePopup } from '@/ui/layers';
import { MenuCorner, type MenuMark, type MenuMarks, MenuPill } from './menuMarks';
import { type BarSlot, barMenu, barSlots } from './officeMenu';

/**
 * Pages below a slot's path count as well, so '/a/3' keeps the slot for '/a' chosen while a detail
 * page is open.
 */
const isUnder = (pathname: string, path: string) => pathname.startsWith(path);

/**
 * Each slot takes a fifth of the bar and the menu button uses the same class, so four slots and
 * the button fill it exactly.
 */
const slotClass = 'relative flex h-16 w-1/5 flex-col items-center justify-center outline-offset-[-4px]';

/**
 * The path is left out because the face only draws: the button around it handles the choice and
 * passes on whether it is active.
 */
interface SlotFaceProps extends Omit<BarSlot, 'path'> {
  isActive: boolean;
  mark?: MenuMark;
}

/** The label shows only on the chosen slot; the others keep its room, so that nothing moves sideways. */
function SlotFace({ icon: IconPart, label, raised, isActive, mark }: SlotFaceProps) {
  // The label lies at the bottom by absolute position, so a plain icon moves up by 0.5rem when
  // chosen to make room. A raised icon already stands above the bar and stays put; its value is
  // itself a class string, added to the circle.
  return (
    <>
      <span
        className={cx(
          'absolute bottom-2.5 whitespace-nowrap font-semibold text-[11px] leading-none transition-opacity',
          !isActive && 'opacity-0',
        )}
      >
        {label}
      </span>
      <span
        className={cx(
          'transition-transform',
          raised
            ? `absolute -top-4 grid size-13 place-items-center rounded-full border-4 border-page text-white ${raised}`
            : cx('relative', isActive ? '-translate-y-2' : 'text-muted'),
        )}
      >
        <IconPart className="size-5.5" strokeWidth={isActive ? 2.25 : 2} />
        <MenuCorner mark={mark} />
      </span>
    </>
  );
}

/** What the closed menu has to tell: people who wait come before features that are new. */
function menuMark(groups: readonly MenuGroup[], slots: readonly BarSlot[], marks: MenuMarks) {
  // Paths with a slot of their own are dropped, as their mark already shows on the bar. The empty
  // array makes flatMap skip paths without a mark, so what remains are marks alone.
  const inside = groups
    .flatMap(({ items }) => items)
    .filter(({ path }) => !slots.some(slot => slot.path === path))
    .flatMap(({ path }) => marks[path] ?? []);
  // A count of 0 is falsy and does not win. With one mark that has only a title and another with
  // count 3, the second is returned whole; with only the first, a new mark with the general title
  // and no count; with none, undefined.
  return inside.find(({ count }) => count) ?? (inside.length > 0 ? { title: 'Ada Fitur Baru' } : undefined);
}

interface OfficeBottomNavProps {
  record: SessionUser;
  menu: readonly MenuGroup[];
  marks: MenuMarks;
}

/** The navigation of phones: the pages of every day within the thumb's reach, the others one tap further. */
export function OfficeBottomNav({ record, menu, marks }: OfficeBottomNavProps) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const popup = usePopup();
  // The same slots serve three times: as the buttons, as input for the groups of the popover, and
  // to leave their marks out of the menu's own mark. Passing different lists would show a mark
  // twice or lose it.
  const slots = barSlots(record);
  const groups = barMenu(menu, slots);

  const mark = menuMark(groups, slots, marks);

  // Some browsers lack navigator.vibrate, and the optional call then does nothing. The 40 is in
  // milliseconds.
  const vibrate = () => navigator.vibrate?.(40);
  // The slots use this as well, with the popover usually closed already. It calls
  // popup.onOpenChange directly and not the handler given to Popover.Root, so a choice in the menu
  // vibrates once and not twice.
  const open = (path: string) => {
    vibrate();
    popup.onOpenChange(false);
    // Hopping between pages leaves one entry, so that the back button leads out and not through them all again.
    navigate(path, { replace: true });
  };

  return (
    <nav
      aria-label="Menu utama"
      className="office-bar pointer-events-none absolute inset-x-0 bottom-0 z-bar px-3 pb-[calc(var(--safe-bottom)+0.75rem)] md:hidden print:hidden"
    >
      <div className="pointer-events-auto mx-auto flex max-w-md justify-between rounded-panel border border-line bg-card shadow-float">
        {slots.map(({ path, ...face }) => {
          // The path has been taken out of the slot by destructuring, so the face that is spread
          // below holds just what SlotFace accepts.
          const isActive = isUnder(pathname, path);
          return (
            <button
              key={path}
              type="button"
              onClick={() => open(path)}
              title={marks[path]?.title}
              aria-current={isActive ? 'page' : undefined}
              className={cx(slotClass, isActive && 'text-accent-strong')}
            >
              <SlotFace {...face} isActive={isActive} mark={marks[path]} />
            </button>
          );
        })}
        <Popover.Root
          modal
          {...popup}
          onOpenChange={next => {
            // Stands after the spread of popup and so replaces its handler. Opening with the
            // button and closing by a tap outside or the Escape key come through here, and each
            // gives a short vibration.
            vibrate();
            popup.onOpenChange(next);
          }}
        >
          <Popover.Trigger title={mark?.title} className={cx(slotClass, popup.open && 'text-accent-strong')}>
            <SlotFace icon={LayoutGrid} label="Menu" isActive={popup.open} mark={mark} />
          </Popover.Trigger>
          <Popover.Portal>
            <Popover.Backdrop className="fixed inset-0 z-panel bg-ink/45 transition-opacity duration-150 data-ending-style:opacity-0 data-starting-style:opacity-0 md:hidden" />
            <Popover.Positioner
              side="top"
              align="end"
              sideOffset={16}
              collisionPadding={12}
              className="z-panel outline-none md:hidden"
            >
              <Popover.Popup
                aria-label="Menu"
                className="office-menu max-h-[60dvh] w-72 origin-bottom-right divide-y divide-line overflow-y-auto overscroll-contain rounded-panel px-2 shadow-panel outline-none transition-[transform,opacity] duration-150 data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0"
              >
                <Popover.Close className="sr-only">Tutup menu</Popover.Close>
                {groups.map(group => (
                  <section key={group.groupName} className="py-2">
                    <h2 className="px-3 py-1.5 font-semibold text-[11px] text-faint uppercase tracking-wider">
                      {group.groupName}
                    </h2>
                    {group.items.map(item => {
                      // Tested by the same prefix rule as the slots. An active entry drops its own
                      // icon colour, so that the icon takes the accent colour of the button's
                      // text.
                      const isActive = isUnder(pathname, item.path);
                      return (
                        <button
                          key={item.id}
                          type="button"
                          onClick={() => open(item.path)}
                          aria-current={isActive ? 'page' : undefined}
                          className={cx(
                            'relative flex min-h-11 w-full items-center gap-3 rounded-control px-3 text-left text-sm',
                            isActive ? 'bg-accent-soft font-semibold text-accent-strong' : 'active:bg-sunken',
                          )}
                        >
                          {isActive && (
                            <span
                              className="absolute inset-y-2.5 left-0 w-1 rounded-full bg-accent"
                              aria-hidden
                            />
                          )}
                          <item.icon className={cx('size-5 shrink-0', !isActive && item.color)} />
                          <span className="min-w-0 flex-1 truncate">{item.label}</span>
                          <MenuPill mark={marks[item.path]} />
                        </button>
                      );
                    })}
                  </section>
                ))}
              </Popover.Popup>
            </Popover.Positioner>
          </Popover.Portal>
        </Popover.Root>
      </div>
    </nav>
  );
}
