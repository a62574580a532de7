import type { Key, ReactNode } from 'react';
import { Person } from '@/ui/Person';
import { VirtualList } from '@/ui/VirtualList';

export interface ListedPerson {
  key: Key;
  name: string;
  lead?: ReactNode;
  note?: ReactNode;
  side?: ReactNode;
}

/** A list of people with what is to be said of each at the right. */
export function PeopleList({ label, people }: { label: string; people: readonly ListedPerson[] }) {
  return (
    <VirtualList label={label} items={people} itemKey={({ key }) => key} estimate={56}>
      {({ key, ...person }) => (
        <Person {...person} className="min-h-14 border-line border-t px-4 py-2 sm:px-6" />
      )}
    </VirtualList>
  );
}
