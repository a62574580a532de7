import type { ReactNode } from 'react';
import { cx } from './cx';

const WIDTH = {
  /** Forms and timelines: lines stay short enough to read. */
  text: 'max-w-5xl',
  /** As much as a desk's screen shows beside the menu. */
  page: 'max-w-308',
  /** Grids and rankings, which need every column that fits. */
  full: '',
};

interface PageProps {
  width?: keyof typeof WIDTH;
  children: ReactNode;
}

/**
 * A screen's content, from its header to its last card, with one distance between its parts. In a module's frame all
 * begin at the same edge, however wide they are: the title stays where it is from page to page.
 */
export function Page({ width = 'page', children }: PageProps) {
  return (
    <div className={cx('mx-auto space-y-4 in-[.module-frame]:mx-0 lg:space-y-5', WIDTH[width])}>
      {children}
    </div>
  );
}
