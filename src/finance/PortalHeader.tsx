import { ChevronDown, LayoutGrid, RotateCw, Search, Settings, Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link, useNavigate } from 'react-router';
import { Avatar } from '@/ui/Avatar';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { Menu } from '@/ui/Menu';

const openPalette = () => document.dispatchEvent(new Event('open-command-palette'));

const keyCap = 'rounded border border-line bg-card px-1.5 font-sans text-[11px] leading-5 max-lg:hidden';

interface PortalHeaderProps {
  namaPetugas: string;
  /** Left out for whoever may not change the settings. */
  onSettings?: () => void;
  /** The bell. */
  alerts: ReactNode;
  /** Opens the treasurer's briefing. */
  onBriefing: () => void;
}

/** The head of the portal: the same places as in the office, with the till's own name. */
export function PortalHeader({ namaPetugas, onSettings, alerts, onBriefing }: PortalHeaderProps) {
  const navigate = useNavigate();
  return (
    <header className="@container z-bar flex h-[calc(70px+var(--safe-top))] shrink-0 items-center gap-1 border-line border-b bg-card pt-safe-top pr-2 pl-4 md:gap-2 md:px-6 print:hidden">
      <Link to="/" className="min-w-28 flex-1 rounded-control">
        <span className="block truncate font-semibold text-base leading-tight">TaviNelo Pay</span>
        <span className="block truncate text-muted text-xs max-sm:hidden">Sistem Keuangan Terpadu</span>
      </Link>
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
      {alerts}
      <Button
        variant="ghost"
        icon={Sparkles}
        title="Buka Akuntan Pribadi Nelo AI (Briefing Finansial, Audit Likuiditas & Arus Kas)"
        aria-label="Akuntan Nelo"
        onClick={onBriefing}
        className="max-lg:size-control max-lg:px-0"
      >
        <span className="max-lg:hidden">Akuntan Nelo</span>
      </Button>
      <Menu
        items={[
          { label: 'Muat Ulang Data', icon: RotateCw, onSelect: () => location.reload() },
          onSettings && { label: 'Pengaturan', icon: Settings, onSelect: onSettings },
          { label: 'Keluar / Portal', icon: LayoutGrid, onSelect: () => navigate('/') },
        ]}
        trigger={
          <button
            type="button"
            aria-label={`Profil ${namaPetugas}`}
            className="group flex min-h-11 min-w-0 items-center gap-2.5 rounded-control px-1.5 transition-colors hover:bg-ink/6 data-popup-open:bg-ink/6 max-sm:hidden sm:pl-3"
          >
            <span className="min-w-0 text-right leading-tight @max-xl:hidden">
              <span className="block text-muted text-xs">Kasir Aktif</span>
              <span className="block max-w-44 truncate font-semibold text-sm lg:max-w-60">{namaPetugas}</span>
            </span>
            <Avatar name={namaPetugas} />
            <ChevronDown className="size-4 shrink-0 text-muted transition-transform group-data-popup-open:rotate-180 @max-xl:hidden" />
          </button>
        }
      />
    </header>
  );
}
