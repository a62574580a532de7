import { Popover } from '@base-ui/react/popover';
import { Bell } from 'lucide-react';
import type { ReactNode } from 'react';
import './bellMenu.css';
import { CountMark, Dot } from './CountMark';
import { cx } from './cx';
import type { usePopup } from './layers';

interface BellMenuProps {
  popup: ReturnType<typeof usePopup>;
  /** Name of the bell, which should tell how much waits. */
  label: string;
  hint?: string;
  /** How much waits, and how much of it is news. */
  count: number;
  unread: number;
  /** The largest number of news that is written out. */
  most?: number;
  title: string;
  /** Beside the title. */
  badge?: ReactNode;
  closeLabel: string;
  children: ReactNode;
}

/** The bell of a frame, and the list of what waits behind it. */
export function BellMenu(props: BellMenuProps) {
  const { popup, label, hint, count, unread, most, title, badge, closeLabel, children } = props;
  return (
    <Popover.Root modal {...popup}>
      <Popover.Trigger
        aria-label={label}
        title={hint}
        className="relative grid size-control shrink-0 place-items-center rounded-control text-muted transition-colors hover:bg-ink/6 hover:text-ink data-popup-open:bg-ink/6"
      >
        {/* A new key for each new count rings the bell again. */}
        <span key={unread} className={cx('relative', unread > 0 && 'ringing-bell')}>
          <Bell className="size-5.5" />
          {unread === 0 && count > 0 && <Dot />}
          <CountMark count={unread} most={most} className="-top-2 -right-2.5" />
        </span>
      </Popover.Trigger>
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
