import { Search } from 'lucide-react';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { SessionUser } from '@/core/session/sessionRecord';
import { IconButton } from '@/ui/IconButton';
import { NotificationCenter } from './NotificationCenter';
import { ProfileMenu } from './ProfileMenu';

const openPalette = () => document.dispatchEvent(new Event('open-command-palette'));

const keyCap = 'rounded border border-line bg-card px-1.5 font-sans text-[11px] leading-5 max-lg:hidden';

export function OfficeHeader({ record }: { record: SessionUser }) {
  const { appName, appTagline, logoUrl } = useBranding();
  return (
    <header className="@container z-bar flex h-[calc(70px+var(--safe-top))] shrink-0 items-center gap-1 border-line border-b bg-card pt-safe-top pr-2 pl-4 md:gap-2 md:px-6 print:hidden">
      {/* On wider screens the sidebar beside it holds the logo. */}
      {logoUrl && (
        <img
          src={logoUrl}
          alt=""
          className="mr-2 size-10 rounded-control border border-line bg-white object-contain p-0.5 max-sm:hidden md:hidden"
        />
      )}
      <div className="min-w-28 flex-1">
        <p className="truncate font-semibold text-base leading-tight">{appName}</p>
        <p className="truncate text-muted text-xs">{appTagline}</p>
      </div>
      <button
        type="button"
        onClick={openPalette}
        className="flex h-control w-56 items-center gap-2 rounded-control border border-line bg-page pr-1.5 pl-3 text-faint text-sm transition-colors hover:border-edge max-md:hidden lg:w-80"
      >
        <Search className="size-4.5 shrink-0" />
        <span className="flex-1 truncate text-left">Cari sesuatu...</span>
        <kbd className={keyCap}>Ctrl</kbd>
        <kbd className={keyCap}>K</kbd>
      </button>
      <IconButton icon={Search} label="Cari sesuatu..." onClick={openPalette} className="md:hidden" />
      <NotificationCenter record={record} />
      <ProfileMenu record={record} />
    </header>
  );
}
