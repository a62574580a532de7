import type { ComponentProps, ReactNode } from 'react';
import { cx } from './cx';

interface CardProps extends Omit<ComponentProps<'section'>, 'title'> {
  title?: ReactNode;
  /** One quiet line under the title. */
  note?: ReactNode;
  /** Buttons or a badge beside the title. */
  actions?: ReactNode;
  /** No room inside: for tables and lists that reach the edges. */
  flush?: boolean;
}

/** A white surface for things that belong together. */
export function Card({ title, note, actions, flush, className, children, ...rest }: CardProps) {
  const head = title || actions;
  return (
    <section
      {...rest}
      className={cx(
        'min-w-0 rounded-card border border-line bg-card',
        flush ? 'overflow-hidden' : 'p-4 lg:p-5',
        className,
      )}
    >
      {head && (
        <header className={cx('flex flex-wrap items-start gap-3', flush ? 'px-4 py-3 lg:px-5' : 'mb-3')}>
          {/* Large text on a small phone: the buttons move below before the title is broken into syllables. */}
          <div className="min-w-24 flex-1 empty:min-w-0">
            {title && <h2 className="text-base">{title}</h2>}
            {note && <p className="text-muted text-sm">{note}</p>}
          </div>
          {actions && <div className="-my-1 flex min-h-8 shrink-0 items-center gap-1">{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}
