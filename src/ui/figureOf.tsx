import type { ReactNode } from 'react';
import type { Loadable } from './AsyncView';
import { isUnread } from './isUnread';
import { Skeleton } from './Skeleton';

/** A figure that may still be on its way, or could not be read: it is never shown as zero. */
export function figureOf<Data>(query: Loadable<Data>, show: (data: Data) => ReactNode) {
  if (query.data !== undefined) return show(query.data);
  if (isUnread(query)) return <span title="Belum bisa dimuat">—</span>;
  return <Skeleton className="my-1 h-5 w-12" />;
}
