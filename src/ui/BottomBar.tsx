import { LayoutGrid } from 'lucide-react';
import { cx } from './cx';
import { LatePopup } from './LatePopup';
import { latePart } from './latePart';
import { usePopup } from './layers';
import { type Place, PlaceCorner, type PlaceGroup, PlaceLink, useIsOpen } from './places';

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

/** What the closed menu has to tell: people who wait for an answer first, then features that are new, then the rest. */
export function menuMark(groups: readonly PlaceGroup[], bar: readonly Pick<BarPlace, 'id'>[]) {
  const inside = groups
    .flatMap(({ places }) => places)
    .filter(({ id }) => !bar.some(slot => slot.id === id))
    .flatMap(({ mark }) => mark ?? []);
  const isNew = inside.some(({ count }) => !count);
  return inside.find(({ isUrgent }) => isUrgent) ?? (isNew ? { title: 'Ada Fitur Baru' } : inside[0]);
}

const Menu = latePart(() => import('./BarMenu'), 'BarMenu');

const vibrate = () => navigator.vibrate?.(40);

interface BottomBarProps {
  bar: readonly BarPlace[];
  /** The other places, one tap further; without any there is no such tap. */
  menu: readonly PlaceGroup[];
  menuLabel: string;
  /** Leaves the corner to a round button. */
  isShort?: boolean;
}

/** The navigation of phones: the places of every day within the thumb's reach. */
export function BottomBar({ bar, menu, menuLabel, isShort }: BottomBarProps) {
  const isOpen = useIsOpen(true);
  const popup = usePopup();
  const mark = menuMark(menu, bar);
  const leave = () => {
    vibrate();
    popup.onOpenChange(false);
  };

  const menuPopup = {
    ...popup,
    onOpenChange: (next: boolean) => {
      vibrate();
      popup.onOpenChange(next);
    },
  };
  const trigger = (
    <button
      type="button"
      id="tour-lainnya-mobile"
      title={mark?.title}
      className={cx(slotClass, popup.open && 'text-accent-strong')}
    >
      <SlotFace icon={LayoutGrid} label={menuLabel} isOpen={popup.open} mark={mark} />
    </button>
  );

  return (
    <nav
      aria-label="Menu utama"
      className={cx(
        'frame-bar pointer-events-none absolute inset-x-0 bottom-0 z-bar px-3 pb-[calc(var(--safe-bottom)+0.75rem)] md:hidden print:hidden',
        isShort && 'pr-19',
      )}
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
          <LatePopup popup={menuPopup} trigger={trigger} part={Menu}>
            <Menu
              popup={menuPopup}
              trigger={trigger}
              menu={menu}
              label={menuLabel}
              isOpen={isOpen}
              onLeave={leave}
            />
          </LatePopup>
        )}
      </div>
    </nav>
  );
}
