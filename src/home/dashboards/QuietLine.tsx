import type { ReactNode } from 'react';
import type { Icon } from '@/ui/icon';

/** A card with nothing to tell says so in one line: several of them stand below each other. */
export function QuietLine({ icon: IconPart, children }: { icon: Icon; children: ReactNode }) {
  return (
    <p className="flex items-center gap-2.5 border-line border-t px-4 py-4 text-muted lg:px-5">
      <IconPart className="size-5 shrink-0 text-accent" />
      {children}
    </p>
  );
}
