/*
 * Draws a choice as a wide button with a title, a line of text and, if given, an icon and a badge.
 */
import { Badge } from '@/ui/Badge';
import type { Icon } from '@/ui/icon';

interface OptionCardProps {
  icon?: Icon;
  title: string;
  text: string;
  /**
   * Stands at the far end of the title row and wraps below the title where space is short.
   */
  badge?: string;
  onClick: () => void;
}

/** One of a few ways to go on; a tap takes it. */
export function OptionCard({ icon: IconPart, title, text, badge, onClick }: OptionCardProps) {
  // The explicit button type keeps a card placed inside a form from submitting it.
  return (
    <button
      type="button"
      onClick={onClick}
      className="mt-2 flex w-full items-start gap-3 rounded-card border border-line bg-card p-3.5 text-left text-sm transition-colors hover:border-accent hover:bg-accent-soft"
    >
      {IconPart && <IconPart className="mt-0.5 size-5 shrink-0 text-accent" />}
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1 font-semibold text-ink">
          {title}
          {badge && <Badge tone="accent">{badge}</Badge>}
        </span>
        <span className="mt-0.5 block text-muted">{text}</span>
      </span>
    </button>
  );
}
