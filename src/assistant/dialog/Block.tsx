import type { ReactNode } from 'react';
import type { Icon } from '@/ui/icon';

interface BlockProps {
  icon: Icon;
  title: string;
  /** At the title's right: a count, a way on. */
  side?: ReactNode;
  children: ReactNode;
}

/** One part of the briefing, set off by a thin line. */
export function Block({ icon: IconPart, title, side, children }: BlockProps) {
  return (
    <section aria-label={title} className="border-line border-t pt-4">
      <div className="mb-2 flex items-center gap-2">
        <IconPart className="size-4.5 shrink-0 text-accent" />
        <h3 className="min-w-0 flex-1 font-semibold text-sm">{title}</h3>
        {side}
      </div>
      {children}
    </section>
  );
}
