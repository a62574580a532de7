import { Bell } from 'lucide-react';
import type { ReactNode } from 'react';
import './bellMenu.css';
import { CountMark, Dot } from './CountMark';
import { cx } from './cx';
import { LatePopup } from './LatePopup';
import { latePart } from './latePart';
import type { usePopup } from './layers';

export interface BellMenuProps {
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

const Popup = latePart(() => import('./BellPopup'), 'BellPopup');

/** The bell of a frame, and the list of what waits behind it. */
export function BellMenu({ label, hint, count, unread, most, ...list }: BellMenuProps) {
  const trigger = (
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
  return (
    <LatePopup popup={list.popup} trigger={trigger} part={Popup}>
      <Popup trigger={trigger} {...list} />
    </LatePopup>
  );
}
