import type { ReactNode } from 'react';
import { useEffect, useRef } from 'react';
import { cx } from './cx';

interface ScrollStripProps {
  /** Read aloud as the name of the row. */
  label: string;
  /** Changes when another child is the chosen one (`aria-pressed`, `aria-current` or `aria-selected`), which then comes into sight. */
  current?: string | number | null;
  className?: string;
  children: ReactNode;
}

/** A row that scrolls sideways and shows by a fading edge that it goes on. */
export function ScrollStrip({ label, current, className, children }: ScrollStripProps) {
  const row = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the chosen child moves with it
  useEffect(() => {
    const chosen = row.current?.querySelector<HTMLElement>(
      '[aria-pressed="true"], [aria-current]:not([aria-current="false"]), [aria-selected="true"]',
    );
    if (row.current && chosen)
      row.current.scrollLeft = chosen.offsetLeft - (row.current.clientWidth - chosen.offsetWidth) / 2;
  }, [current]);
  return (
    <section
      ref={row}
      aria-label={label}
      className={cx(
        'relative flex gap-2 overflow-x-auto overscroll-x-contain py-0.5 [scrollbar-width:none] *:shrink-0',
        'max-sm:-mx-4 max-sm:px-4 max-sm:[mask-image:linear-gradient(90deg,transparent,black_1rem,black_calc(100%-1.5rem),transparent)]',
        className,
      )}
    >
      {children}
    </section>
  );
}
