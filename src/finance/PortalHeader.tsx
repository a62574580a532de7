/*
 * Renders the head of the finance portal: a name that links to the root route, the alerts node
 * handed in by the parent, a button for the briefing and a profile menu. It keeps no state of its
 * own. Opening the briefing, the settings and the tour is left to the callbacks in the props,
 * while reloading the page and going to the root route are done here.
 */
import { ChevronDown, Compass, LayoutGrid, RotateCw, Settings, Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link, useNavigate } from 'react-router';
import { FrameHeader } from '@/core/app/FrameHeader';
import { Avatar } from '@/ui/Avatar';
import { Button } from '@/ui/Button';
import { Menu } from '@/ui/Menu';

interface PortalHeaderProps {
  /**
   * Also spoken in the label of the menu button, which therefore still names the person when a
   * narrow header hides the text beside the avatar.
   */
  namaPetugas: string;
  /** Left out for whoever may not change the settings. */
  onSettings?: () => void;
  onTour: () => void;
  /** The bell. */
  alerts: ReactNode;
  /** Opens the treasurer's briefing. */
  onBriefing: () => void;
}

/** The head of the portal: the same places as in the office, with the till's own name. */
export function PortalHeader({ namaPetugas, onSettings, onTour, alerts, onBriefing }: PortalHeaderProps) {
  // Serves the last menu entry alone. The reload entry calls location.reload() instead, which
  // starts the whole page afresh and drops what is held in memory. Without onSettings the &&
  // leaves undefined in the items array, so Menu has to accept gaps there.
  const navigate = useNavigate();
  return (
    <FrameHeader
      name={
        <Link to="/" className="min-w-28 flex-1 rounded-control">
          <span className="block truncate font-semibold text-base leading-tight">TaviNelo Pay</span>
          <span className="block truncate text-muted text-xs max-sm:hidden">Sistem Keuangan Terpadu</span>
        </Link>
      }
    >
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
          { label: 'Tutorial', icon: Compass, onSelect: onTour },
          { label: 'Keluar / Portal', icon: LayoutGrid, onSelect: () => navigate('/') },
        ]}
        trigger={
          <button
            type="button"
            id="tour-pengaturan"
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
    </FrameHeader>
  );
}
