/*
 * Draws the bar at the top of the page, with the time, the date and the signed-in user. The left
 * side belongs to the caller, and a link home fills it when the caller passes nothing. The bar is
 * left out of printed pages.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { clockWithColon } from '@/core/lib/dates';
import { useClock } from '@/core/lib/useClock';
import { roleNames } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Avatar } from '@/ui/Avatar';

/**
 * Built once at module level, because the header formats the date again on each render and
 * creating an Intl formatter is comparatively costly.
 */
const DAY = new Intl.DateTimeFormat('id-ID', {
  weekday: 'long',
  day: 'numeric',
  month: 'short',
  year: 'numeric',
});

/**
 * Any falsy children, such as null or false, bring the home link back, so a caller can pass a
 * condition directly.
 */
interface EraportHeaderProps {
  user: SessionUser;
  /** What the page shows, where there is room for it. */
  children?: ReactNode;
}

export function EraportHeader({ user, children }: EraportHeaderProps) {
  // One reading serves both the time and the date, so the two lines cannot disagree around
  // midnight.
  const now = useClock();
  // The || also replaces an empty name. The same fallback feeds the avatar and the visible text,
  // so they match; an empty role text is handled likewise with 'Wali Kelas'.
  const nama = user.nama || 'Guru';
  return (
    <header className="z-bar flex h-[calc(70px+var(--safe-top))] shrink-0 items-center gap-3 border-line border-b bg-card px-4 pt-safe-top md:px-6 print:hidden">
      {children || (
        <Link to="/" className="min-w-0 flex-1 rounded-control">
          <span className="block truncate font-semibold text-base leading-tight">E-Raport</span>
          <span className="block truncate text-muted text-xs">Enterprise System</span>
        </Link>
      )}
      <div className="shrink-0 text-right text-xs leading-tight">
        <span className="block font-semibold text-sm tabular-nums">{clockWithColon(now)} WIB</span>
        <span className="block text-muted">{DAY.format(now)}</span>
      </div>
      <div className="flex shrink-0 items-center gap-2.5">
        <Avatar name={nama} />
        <span className="min-w-0 leading-tight max-xl:hidden">
          <span className="block max-w-44 truncate font-semibold text-sm">{nama}</span>
          <span className="block max-w-44 truncate text-muted text-xs capitalize">
            {roleNames(user.role) || 'Wali Kelas'}
          </span>
        </span>
      </div>
    </header>
  );
}
