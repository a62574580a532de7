/*
 * Draws the popover behind the bell: a title row, the list and a close button. `BellMenu` loads it
 * on demand and owns the open state, which arrives in `popup` and goes to the popover's root.
 */
import { Popover } from '@base-ui/react/popover';
import { Bell } from 'lucide-react';
import type { BellMenuProps } from './BellMenu';
import type { PopupTrigger } from './LatePopup';

/**
 * The props are picked from `BellMenuProps`, so both stay in step. That import is for types only
 * and disappears at run time, which keeps this part separate from the module that loads it.
 */
interface BellPopupProps
  extends Pick<BellMenuProps, 'popup' | 'title' | 'badge' | 'closeLabel' | 'children'> {
  /**
   * The bell button itself, rendered here as the popover's own trigger.
   */
  trigger: PopupTrigger;
}

/** The list behind the bell. */
export function BellPopup({ popup, trigger, title, badge, closeLabel, children }: BellPopupProps) {
  // Only the middle block scrolls, at no more than 60% of the screen height, so title and close
  // button stay in view.
  return (
    <Popover.Root modal {...popup}>
      <Popover.Trigger render={trigger} />
      <Popover.Portal>
        <Popover.Backdrop className="fixed inset-0 z-panel" />
        <Popover.Positioner
          align="end"
          sideOffset={18}
          collisionPadding={12}
          className="z-panel outline-none"
        >
          <Popover.Popup className="flex w-[calc(100vw-1.5rem)] origin-top-right flex-col overflow-hidden rounded-panel border border-line bg-card shadow-panel outline-none transition-[transform,opacity] duration-150 data-ending-style:scale-[.98] data-starting-style:scale-[.98] data-ending-style:opacity-0 data-starting-style:opacity-0 sm:w-100">
            <div className="flex items-center gap-2 px-4 py-3.5">
              <Bell className="size-5 text-accent" />
              <Popover.Title className="flex-1 text-base">{title}</Popover.Title>
              {badge}
            </div>
            <div className="max-h-[60dvh] divide-y divide-line overflow-y-auto overscroll-contain border-line border-y">
              {children}
            </div>
            <Popover.Close className="min-h-11 font-medium text-muted text-sm outline-offset-[-3px] transition-colors hover:bg-sunken hover:text-ink">
              {closeLabel}
            </Popover.Close>
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}
