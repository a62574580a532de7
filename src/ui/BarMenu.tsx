/*
 * Shows groups of places in a popover that opens above its trigger, one section for each group and
 * one link for each place. The open state is not kept here: it comes in with `popup`, and a tap on
 * an entry reports back through `onLeave`. `BottomBar` loads this part late and gives it the same
 * trigger it hands to `LatePopup`.
 */
import { Popover } from '@base-ui/react/popover';
import { cx } from './cx';
import type { PopupTrigger } from './LatePopup';
import type { usePopup } from './layers';
import { type Place, type PlaceGroup, PlaceLink, PlacePill } from './places';

interface BarMenuProps {
  /**
   * Spread into the popover's root, so the caller's state decides whether the menu is open.
   */
  popup: ReturnType<typeof usePopup>;
  trigger: PopupTrigger;
  menu: readonly PlaceGroup[];
  label: string;
  /**
   * Tells whether a place is the one being shown, not whether the popover is open.
   */
  isOpen: (place: Place) => boolean;
  /**
   * Runs on a tap on any entry, also the current one. The caller has to close the popup here, as
   * `leave` in `BottomBar` does.
   */
  onLeave: () => void;
}

/** What a phone's bar has no room for. */
export function BarMenu({ popup, trigger, menu, label: name, isOpen, onLeave }: BarMenuProps) {
  // Backdrop and positioner both carry `md:hidden`, so a menu left open disappears when the window
  // grows to the width at which the bar itself is hidden. The close button is there for screen
  // readers only.
  return (
    <Popover.Root modal {...popup}>
      <Popover.Trigger render={trigger} />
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
            aria-label={name}
            className="menu-shade max-h-[60dvh] w-72 max-w-(--available-width) origin-bottom-right divide-y divide-line overflow-y-auto overscroll-contain rounded-panel px-2 shadow-panel outline-none transition-[transform,opacity] duration-150 data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0"
          >
            <Popover.Close className="sr-only">Tutup menu</Popover.Close>
            {menu.map(({ label, places }) => (
              <section key={label} className="py-2">
                <h2 className="px-3 py-1.5 font-semibold text-[11px] text-faint uppercase tracking-wider">
                  {label}
                </h2>
                {places.map(place => (
                  <MenuEntry key={place.id} place={place} isOpen={isOpen(place)} onClick={onLeave} />
                ))}
              </section>
            ))}
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}

function MenuEntry({ place, isOpen, onClick }: { place: Place; isOpen: boolean; onClick: () => void }) {
  // The current place gets a bar at its left edge, and its icon drops its own colour to take on
  // the accent colour of the text.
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
