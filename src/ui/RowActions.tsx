import { cx } from './cx';
import { IconButton } from './IconButton';
import type { Icon } from './icon';

export interface RowAction {
  label: string;
  icon: Icon;
  onClick: () => void;
  /** Red under the pointer; stands last, and the action itself must still ask. */
  danger?: boolean;
  disabled?: boolean;
  busy?: boolean;
}

interface RowActionsProps {
  /** Falsy entries are left out, so that rights can decide in place. */
  actions: readonly (RowAction | false | null | undefined)[];
  /** Equal columns, as far as each word has room, with the icon above it: the last line of a card on phones. */
  labelled?: boolean;
  className?: string;
}

/** What can be done with one row: always there, and quiet however often it repeats. */
export function RowActions({ actions, labelled, className }: RowActionsProps) {
  const shown = actions.filter(action => !!action);
  if (shown.length === 0) return null;
  if (!labelled) {
    return (
      <span className={cx('inline-flex items-center justify-end gap-0.5', className)}>
        {shown.map(({ danger, ...action }) => (
          <IconButton key={action.label} {...action} variant={danger ? 'danger' : 'ghost'} />
        ))}
      </span>
    );
  }
  return (
    <div className={cx('flex divide-x divide-line border-line border-t', className)}>
      {shown.map(({ label, icon: ActionIcon, danger, disabled, busy, onClick }) => (
        <button
          key={label}
          type="button"
          disabled={disabled || busy}
          aria-busy={busy || undefined}
          onClick={onClick}
          className={cx(
            'flex min-h-12 min-w-min flex-1 flex-col items-center justify-center gap-0.5 px-1 py-1.5 text-muted text-xs transition-colors',
            'hover:bg-sunken focus-visible:-outline-offset-2 disabled:opacity-50',
            danger ? 'hover:text-trouble' : 'hover:text-ink',
          )}
        >
          <ActionIcon className="size-5" />
          <span className="line-clamp-2 max-w-full leading-tight">{label}</span>
        </button>
      ))}
    </div>
  );
}
