import { Bell } from 'lucide-react';
import type { ReactNode } from 'react';
import './bellMenu.css';
import { CountMark, Dot } from './CountMark';
import { cx } from './cx';
import { LatePopup } from './LatePopup';
import { latePart } from './latePart';
import type { usePopup } from './layers';

interface BellButton {
  /** Should tell how much waits. */
  label: string;
  hint?: string;
  /** How much waits, and how much of it is news. */
  count?: number;
  unread?: number;
  /** The largest number of news that is written out. */
  most?: number;
}

export interface BellMenuProps extends BellButton {
  popup: ReturnType<typeof usePopup>;
  title: string;
  /** Beside the title. */
  badge?: ReactNode;
  closeLabel: string;
  children: ReactNode;
}

const Popup = latePart(() => import('./BellPopup'), 'BellPopup');

export const bellButton = ({ label, hint, count = 0, unread = 0, most }: BellButton) => (
  <button
    type="button"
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
  </button>
);

/** The bell of a frame, and the list of what waits behind it. */
export function BellMenu({ popup, title, badge, closeLabel, children, ...bell }: BellMenuProps) {
  const trigger = bellButton(bell);
  return (
    <LatePopup popup={popup} trigger={trigger} part={Popup}>
      <Popup popup={popup} trigger={trigger} title={title} badge={badge} closeLabel={closeLabel}>
        {children}
      </Popup>
    </LatePopup>
  );
}
