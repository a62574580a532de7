import type { ComponentProps, ReactNode } from 'react';
import { AsyncView, type Loadable } from './AsyncView';
import { Badge } from './Badge';
import { Card } from './Card';
import type { Icon } from './icon';

interface ListCardProps<Item>
  extends Pick<ComponentProps<typeof Card>, 'title' | 'note' | 'actions' | 'className'> {
  /** The badge beside the title, once the number is known. */
  count?: (items: number) => ReactNode;
  query: Loadable<Item[]>;
  errorTitle: string;
  loading: ReactNode;
  icon: Icon;
  /** One line only: several of these cards stand below each other. */
  empty: string;
  children: (items: Item[]) => ReactNode;
}

/** A card with a list of its own among others on a page: a title with the list's length, and all four faces. */
export function ListCard<Item>({
  title,
  count,
  query,
  errorTitle,
  loading,
  icon: IconPart,
  empty,
  children,
  ...card
}: ListCardProps<Item>) {
  return (
    <Card
      {...card}
      flush
      title={
        <span className="flex min-h-6 items-center gap-2">
          {title}
          {count && query.data && <Badge>{count(query.data.length)}</Badge>}
        </span>
      }
    >
      <AsyncView
        query={query}
        errorTitle={errorTitle}
        loading={loading}
        empty={
          <p className="flex items-center gap-2.5 border-line border-t px-4 py-4 text-muted lg:px-5">
            <IconPart className="size-5 shrink-0 text-accent" />
            {empty}
          </p>
        }
      >
        {children}
      </AsyncView>
    </Card>
  );
}
