import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/ui/IconButton';
import { openPalette } from './usePalette';

const keyCap = 'rounded border border-line bg-card px-1.5 font-sans text-[11px] leading-5 max-lg:hidden';

interface FrameHeaderProps {
  /** What the frame is called, at the left. */
  name: ReactNode;
  /** Behind the search: the bell and the user's own menu. */
  children: ReactNode;
}

/** The head of a frame that has a search over all its places. */
export const FrameHeader = ({ name, children }: FrameHeaderProps) => (
  <header className="@container z-bar flex h-[calc(70px+var(--safe-top))] shrink-0 items-center gap-1 border-line border-b bg-card pt-safe-top pr-2 pl-4 md:gap-2 md:px-6 print:hidden">
    {name}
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
    {children}
  </header>
);
