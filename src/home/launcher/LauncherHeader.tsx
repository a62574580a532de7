/*
 * Draws the launcher's top bar from the branding, the session record and a count of announcements.
 * It holds no state: the bell reports to the caller, the account button looks after its own
 * dialog, and signing out is handed to confirmSignOut along with the way to leave.
 */
import { Bell, LogOut } from 'lucide-react';
import { useNavigate } from 'react-router';
import { useBranding } from '@/core/branding/BrandingProvider';
import { roleNames } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { confirmSignOut } from '@/core/session/signOut';
import { Button } from '@/ui/Button';
import { CountMark } from '@/ui/CountMark';
import { cx } from '@/ui/cx';
import { AccountButton } from './AccountButton';

interface LauncherHeaderProps {
  record: SessionUser;
  /**
   * At 0 the bell stays still and its spoken label leaves the number out.
   */
  announcements: number;
  onOpenInformation: () => void;
}

export function LauncherHeader({ record, announcements, onOpenInformation }: LauncherHeaderProps) {
  // An empty logoUrl makes the header fall back to the app's own icon, while confirmSignOut
  // receives the value as it is.
  const { appName, appTagline, logoUrl } = useBranding();
  const navigate = useNavigate();
  // Handed over as a callback, not called here. Replacing the history entry keeps the Back button
  // from returning to the launcher after signing out, and the state travels with the navigation
  // for the login page to read.
  const leave = () => void navigate('/login', { replace: true, state: { fromLogoutSplash: true } });
  return (
    <header className="launcher-header flex items-center gap-0.5 sm:gap-3">
      <img
        src={logoUrl || '/pwa-192x192.png'}
        alt=""
        className="size-[40px] shrink-0 object-contain max-sm:mr-2"
      />
      <div className="min-w-0 flex-1 leading-tight">
        <p className="font-bold text-base">{appName}</p>
        <p className="text-muted text-xs">{appTagline}</p>
      </div>
      <button
        type="button"
        onClick={onOpenInformation}
        aria-label={announcements > 0 ? `Pusat Informasi, ${announcements} pengumuman` : 'Pusat Informasi'}
        title="Pusat Informasi"
        className="relative grid size-11 place-items-center rounded-control text-muted transition-colors hover:bg-ink/6 hover:text-ink"
      >
        <Bell className={cx('size-5.5', announcements > 0 && 'origin-top animate-ring')} />
        <CountMark count={announcements} className="top-1 right-0.5" />
      </button>
      <div className="max-w-56 text-right leading-tight max-lg:hidden">
        <p className="truncate font-semibold text-sm">{record.nama}</p>
        <p className="truncate text-muted text-xs capitalize">{roleNames(record.role) || 'Pengguna'}</p>
      </div>
      <AccountButton record={record} />
      <Button
        variant="ghost"
        icon={LogOut}
        aria-label="Keluar"
        title="Keluar"
        onClick={() => void confirmSignOut(logoUrl, leave)}
        className="-mr-2.5 min-h-11 sm:-mr-3.5"
      >
        <span className="max-sm:hidden">Keluar</span>
      </Button>
    </header>
  );
}
