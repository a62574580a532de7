import { Popover } from '@base-ui/react/popover';
import { LayoutGrid } from 'lucide-react';
import { cx } from './cx';
import { usePopup } from './layers';
import { type Place, PlaceCorner, type PlaceGroup, PlaceLink, PlacePill, useIsOpen } from './places';

export interface BarPlace extends Place {
  /** Background class of the raised button that this place has, for what people come for most: "bg-accent". */
  raised?: string;
}

const slotClass = 'relative flex h-16 flex-1 flex-col items-center justify-center outline-offset-[-4px]';

type SlotFaceProps = Pick<BarPlace, 'icon' | 'label' | 'raised' | 'mark'> & { isOpen: boolean };

/** The label shows only on the chosen slot; the others keep its room, so that nothing moves sideways. */
function SlotFace({ icon: IconPart, label, raised, isOpen, mark }: SlotFaceProps) {
  return (
    <>
      <span
        className={cx(
          'absolute bottom-2.5 whitespace-nowrap font-semibold text-[11px] leading-none transition-opacity',
          !isOpen && 'opacity-0',
        )}
      >
        {label}
      </span>
      <span
        className={cx(
          'transition-transform',
          raised
            ? `absolute -top-4 grid size-13 place-items-center rounded-full border-4 border-page text-white ${raised}`
            : cx('relative', isOpen ? '-translate-y-2' : 'text-muted'),
        )}
      >
        <IconPart className="size-5.5" strokeWidth={isOpen ? 2.25 : 2} />
        <PlaceCorner mark={mark} />
      </span>
    </>
  );
}

/** What the closed menu has to tell: people who wait come before features that are new. */
function menuMark(groups: readonly PlaceGroup[], bar: readonly BarPlace[]) {
  const inside = groups
    .flatMap(({ places }) => places)
    .filter(({ id }) => !bar.some(slot => slot.id === id))
    .flatMap(({ mark }) => mark ?? []);
  return inside.find(({ count }) => count) ?? (inside.length > 0 ? { title: 'Ada Fitur Baru' } : undefined);
}

const vibrate = () => navigator.vibrate?.(40);

interface BottomBarProps {
  bar: readonly BarPlace[];
  /** The other places, one tap further; without any there is no such tap. */
  menu: readonly PlaceGroup[];
  menuLabel: string;
}

/** The navigation of phones: the places of every day within the thumb's reach. */
export function BottomBar({ bar, menu, menuLabel }: BottomBarProps) {
  const isOpen = useIsOpen(true);
  const popup = usePopup();
  const mark = menuMark(menu, bar);
  const leave = () => {
    vibrate();
    popup.onOpenChange(false);
  };

  return (
    <nav
      aria-label="Menu utama"
      className="frame-bar pointer-events-none absolute inset-x-0 bottom-0 z-bar px-3 pb-[calc(var(--safe-bottom)+0.75rem)] md:hidden print:hidden"
    >
      <div className="pointer-events-auto mx-auto flex max-w-md rounded-panel border border-line bg-card shadow-float">
        {bar.map(place => (
          <PlaceLink
            key={place.id}
            id={place.anchor && `${place.anchor}-mobile`}
            place={place}
            isOpen={isOpen(place)}
            // Hopping between places leaves one entry, so that the back button leads out and not through them all again.
            replace
            onClick={leave}
            title={place.mark?.title}
            className={cx(slotClass, isOpen(place) && 'text-accent-strong')}
          >
            <SlotFace {...place} isOpen={isOpen(place)} />
          </PlaceLink>
        ))}
        {menu.length > 0 && (
          <Popover.Root
            modal
            {...popup}
            onOpenChange={next => {
              vibrate();
              popup.onOpenChange(next);
            }}
          >
            <Popover.Trigger
              id="tour-lainnya-mobile"
              title={mark?.title}
              className={cx(slotClass, popup.open && 'text-accent-strong')}
            >
              <SlotFace icon={LayoutGrid} label={menuLabel} isOpen={popup.open} mark={mark} />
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
                  aria-label={menuLabel}
                  className="menu-shade max-h-[60dvh] w-72 origin-bottom-right divide-y divide-line overflow-y-auto overscroll-contain rounded-panel px-2 shadow-panel outline-none transition-[transform,opacity] duration-150 data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0"
                >
                  <Popover.Close className="sr-only">Tutup menu</Popover.Close>
                  {menu.map(({ label, places }) => (
                    <section key={label} className="py-2">
                      <h2 className="px-3 py-1.5 font-semibold text-[11px] text-faint uppercase tracking-wider">
                        {label}
                      </h2>
                      {places.map(place => (
                        <MenuEntry key={place.id} place={place} isOpen={isOpen(place)} onClick={leave} />
                      ))}
                    </section>
                  ))}
                </Popover.Popup>
              </Popover.Positioner>
            </Popover.Portal>
          </Popover.Root>
        )}
      </div>
    </nav>
  );
}

function MenuEntry({ place, isOpen, onClick }: { place: Place; isOpen: boolean; onClick: () => void }) {
  return (
    <PlaceLink
      place={place}
      isOpen={isOpen}
      replace
      onClick={onClick}
      className={cx(
        'relative flex min-h-11 w-full items-center gap-3 rounded-control px-3 text-left text-sm',
        isOpen ? 'bg-accent-soft font-semibold text-accent-strong' : 'active:bg-sunken',
      )}
    >
      {isOpen && <span className="absolute inset-y-2.5 left-0 w-1 rounded-full bg-accent" aria-hidden />}
      <place.icon className={cx('size-5 shrink-0', !isOpen && place.color)} />
      <span className="min-w-0 flex-1 truncate">{place.label}</span>
      <PlacePill mark={place.mark} />
    </PlaceLink>
  );
}
