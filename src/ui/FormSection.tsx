import type { ReactNode } from 'react';
import { cx } from './cx';

interface FormSectionProps {
  title: ReactNode;
  note?: ReactNode;
  /** Fields beside each other on a desktop. On phones there is one column; short pairs may share a `grid grid-cols-2`. */
  columns?: 1 | 2 | 3;
  /** A button beside the heading. */
  actions?: ReactNode;
  className?: string;
  children: ReactNode;
}

const COLUMNS = { 1: '', 2: 'sm:grid-cols-2', 3: 'sm:grid-cols-2 lg:grid-cols-3' };

/** One part of a long form. */
export function FormSection({ title, note, columns = 2, actions, className, children }: FormSectionProps) {
  return (
    <section
      className={cx('border-line border-t pt-4 pb-6 first:border-t-0 first:pt-0 last:pb-0', className)}
    >
      <header className="mb-3 flex items-start justify-between gap-3">
        <div>
          <h3 className="font-semibold text-sm">{title}</h3>
          {note && <p className="text-muted text-sm">{note}</p>}
        </div>
        {actions}
      </header>
      <div className={cx('grid gap-x-4 gap-y-4', COLUMNS[columns])}>{children}</div>
    </section>
  );
}
