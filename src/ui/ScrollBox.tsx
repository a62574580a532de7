import type { ReactNode } from 'react';
import { cx } from './cx';

interface ScrollBoxProps {
  /** What it holds; read aloud. */
  label: string;
  /** Gives it its height. */
  className: string;
  children: ReactNode;
}

/** A list to read that scrolls by itself, also for those who only have keys: nothing in it takes the focus. */
export function ScrollBox({ label, className, children }: ScrollBoxProps) {
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
      tabIndex={0}
      className={cx('overflow-y-auto focus-visible:-outline-offset-2', className)}
    >
      {children}
    </section>
  );
}
