/*
 * Draws entries as an ordered list with a dot for each and a line joining it to the next. Timeline
 * chooses a button or a plain box around an entry, and Entry fills it with the dot, the texts and
 * the side part.
 */
import type { Key, ReactNode } from 'react';
import type { Tone } from './Badge';
import { cx } from './cx';
import { FILL_TONE } from './tones';

export interface TimelineEntry {
  /**
   * Must be unique within the list. Timeline takes it out before spreading the entry, as React
   * doesn't pass a key on as a prop.
   */
  key: Key;
  /** "07.12" or "4 Januari 2027". */
  time: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  /** At the right: points, an amount. */
  side?: ReactNode;
  /** Colours the entry's dot; the usual has none. */
  tone?: Tone;
  /**
   * When given, the whole entry becomes a button.
   */
  onClick?: () => void;
}

interface TimelineProps {
  label: string;
  entries: readonly TimelineEntry[];
  className?: string;
}

/** What happened, entry by entry, in the order given. */
export function Timeline({ label, entries, className }: TimelineProps) {
  return (
    <ol aria-label={label} className={className}>
      {entries.map(({ key, onClick, ...entry }, index) => {
        // The last entry gets no line, as there is no dot below to lead to.
        const isLast = index === entries.length - 1;
        // Relative, because Entry's joining line is placed against this box.
        const look = 'relative flex w-full gap-3 pb-4 text-left text-sm';
        const content = <Entry {...entry} isLast={isLast} />;
        return (
          // Hundreds of entries: those out of sight aren't laid out.
          <li key={key} className="[contain-intrinsic-size:auto_4rem] [content-visibility:auto]">
            {onClick ? (
              <button type="button" onClick={onClick} className={cx(look, 'group hover:text-accent-strong')}>
                {content}
              </button>
            ) : (
              <div className={look}>{content}</div>
            )}
          </li>
        );
      })}
    </ol>
  );
}

function Entry({
  time,
  title,
  detail,
  side,
  tone,
  isLast,
}: Omit<TimelineEntry, 'key' | 'onClick'> & { isLast: boolean }) {
  // Spans throughout, since this may stand inside a button, where block elements aren't allowed.
  return (
    <>
      {!isLast && <span aria-hidden="true" className="absolute top-4 bottom-0 left-1 w-px bg-line" />}
      <span
        aria-hidden="true"
        className={cx('mt-1.5 size-2.25 shrink-0 rounded-full', tone ? FILL_TONE[tone] : 'bg-edge')}
      />
      <span className="min-w-0 flex-1">
        <span className="block text-muted text-xs tabular-nums">{time}</span>
        <span className="block font-medium">{title}</span>
        {detail && <span className="block text-muted">{detail}</span>}
      </span>
      {side !== undefined && <span className="shrink-0 pt-4 font-semibold tabular-nums">{side}</span>}
    </>
  );
}
