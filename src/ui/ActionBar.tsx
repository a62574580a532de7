import type { ReactNode } from 'react';
import { leaveRoom } from './leaveRoom';

/**
 * The page's main button, always within the thumb's reach; the page scrolls behind it. Stands last on the page. The
 * frame says in `--page-end` how much room it leaves below.
 */
export function ActionBar({ children }: { children: ReactNode }) {
  return (
    <div
      ref={leaveRoom}
      className="-mx-4 pointer-events-none sticky bottom-0 z-sticky bg-linear-to-t from-65% from-page to-transparent px-4 pt-5 in-[.bg-card]:from-card *:pointer-events-auto after:absolute after:inset-x-0 after:top-full after:h-[var(--page-end,0px)] after:bg-page in-[.bg-card]:after:bg-card md:mx-0 md:flex md:justify-end md:px-0 md:*:w-72 **:scroll-mt-32 **:-scroll-mb-32"
    >
      {children}
    </div>
  );
}
