/*
 * Draws the bar at the top of the attendance page: the way back, a greeting, today's date and, for
 * roles that may open it, a link to the settings. It keeps no state; the user and the day come
 * from the page, the app's name from the branding.
 */
import { ArrowLeft, Settings } from 'lucide-react';
import { Link } from 'react-router';
import { PAGES } from '@/core/app/pageTable';
import { mayOpen } from '@/core/app/RoleGuard';
import { useBranding } from '@/core/branding/BrandingProvider';
import { MONTHS, parseDay } from '@/core/lib/dates';
import { firstName } from '@/core/lib/greeting';
import type { SessionUser } from '@/core/session/sessionRecord';

/**
 * Serves both as the link's target and as the key into PAGES, so the path must have an entry
 * there: its roles decide who sees the link.
 */
export const SETTINGS = '/absensi/pengaturan';
const linkClass =
  'inline-flex size-11 shrink-0 items-center justify-center rounded-control hover:bg-white/15 focus-visible:outline-white';

/** Low, so that the button below is within the thumb's reach on small phones too. */
export function AttendanceHeader({ user, today }: { user: SessionUser; today: string }) {
  const { appName } = useBranding();
  // The tile needs a Date for its parts, while the time element takes the string itself. For 5
  // January getDate() gives 5 and getMonth() gives 0, which picks the first month name, cut to
  // three letters.
  const day = parseDay(today);
  return (
    <header className="accent-gradient ruled flex items-center gap-1 rounded-panel py-2 pr-3 pl-1 sm:pl-2">
      <Link to="/" aria-label="Kembali" className={linkClass}>
        <ArrowLeft className="size-5" />
      </Link>
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-1.5 text-xs">
          <span className="size-2 animate-pulse rounded-full bg-white" />
          Live GPS
        </p>
        <h1 className="truncate text-lg leading-snug">Halo, {firstName(user.nama)}</h1>
        <p className="truncate text-white/90 text-xs">
          {user.username} · {appName} Presensi
        </p>
      </div>
      {mayOpen(user, PAGES[SETTINGS].roles) && (
        <Link to={SETTINGS} aria-label="Pengaturan Absensi" title="Pengaturan Absensi" className={linkClass}>
          <Settings className="size-5" />
        </Link>
      )}
      <time dateTime={today} className="rounded-control bg-white/16 px-2.5 py-1 text-center leading-tight">
        <span className="block font-semibold text-lg tabular-nums leading-none">{day.getDate()}</span>
        <span className="text-xs">{MONTHS[day.getMonth()]?.slice(0, 3)}</span>
      </time>
    </header>
  );
}
