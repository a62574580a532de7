/*
 * Shows the title of the open tab and, for managers, one button for each count that waits. It
 * fetches nothing: the counts come from the dashboard, and a click only hands a tab id back
 * through `onOpen`. On narrow screens a fixed module name replaces the subtitle, and a back button
 * appears.
 */
import { ArrowLeft, HandHelping, TriangleAlert } from 'lucide-react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Avatar } from '@/ui/Avatar';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import type { TabId } from './tabs';

interface InventoryHeaderProps {
  user: SessionUser;
  title: string;
  subtitle: string;
  isManager: boolean;
  /** Undefined while they aren't known. */
  loans: number | undefined;
  /**
   * Matters for managers only: for others the dashboard doesn't ask for it, and no button shows
   * it.
   */
  damages: number | undefined;
  onOpen: (tab: TabId) => void;
  onLeave: () => void;
}

/** Which tab is open, and for those who manage the inventory what waits for them. */
export function InventoryHeader(props: InventoryHeaderProps) {
  const { user, title, subtitle, isManager, loans, damages, onOpen, onLeave } = props;
  // An empty `nama` falls back to the username too, not only a missing one.
  const name = user.nama || user.username;
  // `as const` keeps the tab ids as literals, which `onOpen` needs: as plain strings they wouldn't
  // fit `TabId`.
  const waiting = [
    { tab: 'peminjaman', count: loans, icon: HandHelping, word: 'Pinjam Aktif', title: 'Pinjam aktif' },
    {
      tab: 'laporan_kerusakan',
      count: damages,
      icon: TriangleAlert,
      word: 'Laporan Baru',
      title: 'Laporan rusak baru',
    },
  ] as const;
  // An unknown count and zero differ: undefined shows "–" and keeps its button on phones, 0 hides
  // the button there. A damage count of 3 also gets the dot on wider screens.
  return (
    <header className="z-bar flex h-[calc(70px+var(--safe-top))] shrink-0 items-center gap-2 border-line border-b bg-card pt-safe-top pr-3 pl-2 md:px-6 print:hidden">
      <IconButton icon={ArrowLeft} label="Kembali" onClick={onLeave} className="md:hidden" />
      <div className="min-w-0 flex-1">
        <h1 className="truncate font-semibold text-base leading-tight md:text-lg">{title}</h1>
        <p className="truncate text-muted text-xs md:text-sm">
          <span className="md:hidden">Inventaris Sarpras</span>
          <span className="max-md:hidden">{subtitle}</span>
        </p>
      </div>
      {isManager &&
        waiting.map(({ tab, count, icon, word, title: hint }) => (
          <Button
            key={tab}
            size="sm"
            icon={icon}
            title={hint}
            onClick={() => onOpen(tab)}
            className={cx('tabular-nums', count === 0 && 'max-md:hidden')}
          >
            {count ?? '–'}
            <span className="max-md:sr-only">{word}</span>
            {tab === 'laporan_kerusakan' && Boolean(count) && (
              <span aria-hidden className="size-2 rounded-full bg-trouble max-md:hidden" />
            )}
          </Button>
        ))}
      <div className="ml-2 flex items-center gap-2.5 max-lg:hidden">
        <span className="min-w-0 text-right leading-tight">
          <span className="block max-w-52 truncate font-semibold text-sm">{name}</span>
          <span className="block text-muted text-xs">
            {isManager ? 'Pengelola Sarpras' : 'Akses Pengguna'}
          </span>
        </span>
        <Avatar name={name} />
      </div>
    </header>
  );
}
