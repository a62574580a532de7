import { Inbox } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';
import type { Icon } from './icon';

interface EmptyStateProps {
  icon?: Icon;
  /** What is empty: "Belum ada catatan". */
  title: ReactNode;
  /** What will stand here, or how to begin. */
  text?: ReactNode;
  /** The button that begins it. */
  action?: ReactNode;
  /** It is all that the page shows: the title is its heading. */
  alone?: boolean;
  className?: string;
}

/** A list with nothing in it yet, or nothing that fits the filter. */
export function EmptyState({ icon: IconPart = Inbox, alone, ...props }: EmptyStateProps) {
  const { title, text, action, className } = props;
  const Title = alone ? 'h1' : 'p';
  return (
    <div className={cx('card-alone flex flex-col items-center px-6 py-10 text-center', className)}>
      <span className="mb-3 grid size-12 place-items-center rounded-full bg-accent-soft text-accent">
        <IconPart className="size-6" strokeWidth={1.75} />
      </span>
      <Title className="font-semibold text-base">{title}</Title>
      {text && <p className="mt-1 max-w-sm text-balance text-muted text-sm">{text}</p>}
      {action && <div className="mt-4">{action}</div>}
    </div>
  );
}
