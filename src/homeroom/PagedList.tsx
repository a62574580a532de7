import { type ReactNode, useState } from 'react';
import { Pager } from '@/ui/Pager';

interface PagedListProps<Item> {
  items: readonly Item[];
  pageSize?: number;
  /** What is counted; then the line also stands under a list that fits one page. */
  unit?: string;
  sizes?: readonly number[];
  /** What the list is of: another student or filter begins at the first page. */
  of?: string;
  children: (items: readonly Item[], first: number) => ReactNode;
}

/** A list by pages, which keeps its page through reloads as long as that page exists. */
export function PagedList<Item>({
  items,
  pageSize = 10,
  unit,
  sizes,
  of = '',
  children,
}: PagedListProps<Item>) {
  const [size, setSize] = useState(pageSize);
  const [at, setAt] = useState({ page: 1, of });
  const last = Math.max(1, Math.ceil(items.length / size));
  const page = at.of === of ? Math.min(at.page, last) : 1;
  const first = (page - 1) * size;
  return (
    <>
      {children(items.slice(first, first + size), first)}
      {items.length > 0 && (
        <Pager
          page={page}
          pageSize={size}
          total={items.length}
          onChange={next => setAt({ page: next, of })}
          unit={unit}
          sizes={sizes}
          // A profile's lists offer sizes, and people jump in them.
          numbered={sizes !== undefined}
          onPageSize={setSize}
          className="border-line border-t px-4 py-2 lg:px-5"
        />
      )}
    </>
  );
}
