import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './Button';
import { cx } from './cx';
import type { Icon } from './icon';

interface QueryBarProps {
  /** What the button says, such as "Tarik Data". */
  action: string;
  icon?: Icon;
  /** The page doesn't show yet what the choices say; only then is the button filled. */
  isStale: boolean;
  busy?: boolean;
  onFetch: () => void;
  className?: string;
  /** Selects and date fields, each with its label. */
  children: ReactNode;
}

/** What a page shows (class, subject, period) and the one button that fetches it. */
export function QueryBar({
  action,
  icon = Search,
  isStale,
  busy,
  onFetch,
  className,
  children,
}: QueryBarProps) {
  return (
    <form
      noValidate
      onSubmit={event => {
        event.preventDefault();
        event.stopPropagation();
        if (!busy) onFetch();
      }}
      className={cx(
        'grid grid-cols-2 items-end gap-2 sm:flex sm:flex-wrap sm:gap-3 sm:*:min-w-36 sm:*:max-w-64 sm:*:flex-1',
        className,
      )}
    >
      {children}
      {/* The last cell on phones, and the whole last row where the choices fill theirs. */}
      <Button
        type="submit"
        variant={isStale ? 'primary' : 'quiet'}
        icon={icon}
        busy={busy}
        className="odd:last:col-span-2 sm:flex-none!"
      >
        {action}
      </Button>
    </form>
  );
}
