import { Collapsible } from '@base-ui/react/collapsible';
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';

interface DisclosureProps {
  title: ReactNode;
  note?: ReactNode;
  /** Beside the arrow: a count or a sum that is worth knowing while it is closed. */
  side?: ReactNode;
  /** Open at first; or give `open` with `onToggle` to hold the state yourself. */
  startsOpen?: boolean;
  open?: boolean;
  onToggle?: (open: boolean) => void;
  className?: string;
  children: ReactNode;
}

/** A part of a page that folds. What is typed inside stays while it is closed. */
export function Disclosure({
  title,
  note,
  side,
  startsOpen,
  open,
  onToggle,
  className,
  children,
}: DisclosureProps) {
  return (
    <Collapsible.Root
      defaultOpen={startsOpen}
      open={open}
      onOpenChange={next => onToggle?.(next)}
      className={cx('min-w-0 rounded-card border border-line bg-card', className)}
    >
      <Collapsible.Trigger className="group flex min-h-12 w-full items-center gap-3 rounded-card px-4 py-2.5 text-left focus-visible:-outline-offset-2">
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-sm">{title}</span>
          {note && <span className="block text-muted text-sm">{note}</span>}
        </span>
        {side}
        <ChevronDown className="size-5 shrink-0 text-muted transition-transform group-data-panel-open:rotate-180" />
      </Collapsible.Trigger>
      <Collapsible.Panel keepMounted className="border-line border-t px-4 py-3 [&[hidden]]:hidden">
        {children}
      </Collapsible.Panel>
    </Collapsible.Root>
  );
}
