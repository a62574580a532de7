import type { ReactNode } from 'react';
import { Avatar } from './Avatar';
import { cx } from './cx';

interface PersonProps {
  name: string;
  photo?: string | null;
  /** In place of the picture: a rank or a number in the roll. */
  lead?: ReactNode;
  /** One quiet line: "X-2 · 10234". */
  note?: ReactNode;
  /** At the right: the figure that is compared, or a state. */
  side?: ReactNode;
  /** The whole row opens the person. */
  onClick?: () => void;
  className?: string;
  /** Badges below the note. */
  children?: ReactNode;
}

/** One person, one row, the same everywhere. A long name takes two lines before it is cut: half of it may be two people's. */
export function Person({ name, photo, lead, note, side, onClick, className, children }: PersonProps) {
  const look = cx('flex w-full min-w-0 flex-wrap items-center gap-x-3 gap-y-1 text-left', className);
  const content = (
    <>
      {lead !== undefined ? (
        <span className="w-9 shrink-0 text-center font-semibold text-muted text-sm tabular-nums">{lead}</span>
      ) : (
        <Avatar name={name} src={photo} />
      )}
      {/* Where a part of the name is longer than the room beside the state, that goes below. */}
      <span className="min-w-min max-w-full flex-1">
        <span className="line-clamp-2 break-words font-medium text-sm leading-snug">{name}</span>
        {note && (
          <span className="line-clamp-2 text-muted text-xs tabular-nums max-sm:[contain:inline-size]">
            {note}
          </span>
        )}
        {children && (
          <span className="mt-1 flex flex-wrap gap-1 empty:hidden max-sm:[contain:inline-size]">
            {children}
          </span>
        )}
      </span>
      {side !== undefined && <span className="ml-auto shrink-0 text-right text-sm tabular-nums">{side}</span>}
    </>
  );
  return onClick ? (
    <button
      type="button"
      onClick={onClick}
      className={cx(look, 'min-h-control rounded-control transition-colors hover:bg-sunken')}
    >
      {content}
    </button>
  ) : (
    <div className={look}>{content}</div>
  );
}
