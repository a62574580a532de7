import type { Key, ReactNode } from 'react';
import { useMemo, useRef } from 'react';
import { cx } from './cx';
import { useVisibleItems } from './useVisibleItems';

interface VirtualListProps<Item> {
  label: string;
  /** In the order of their groups. */
  items: readonly Item[];
  itemKey: (item: Item) => Key;
  /** Height of an item in pixels, roughly; true heights are measured. */
  estimate: number;
  /** The group that an item stands in; its head stays in sight while its items pass. */
  group?: (item: Item) => string;
  groupHead?: (group: string, items: readonly Item[]) => ReactNode;
  /**
   * Pixels at the scroller's upper edge that something else covers, such as a search field that stays. `--list-top`
   * says where the heads of groups stop below it.
   */
  covered?: number;
  /** Cards beside each other. */
  columns?: number;
  /** Room between items in pixels. */
  gap?: number;
  className?: string;
  children: (item: Item) => ReactNode;
}

type Line<Item> = { group: string; all: readonly Item[] } | { items: readonly Item[]; first: number };

function linesOf<Item>({
  items,
  group,
  columns = 1,
}: Pick<VirtualListProps<Item>, 'items' | 'group' | 'columns'>) {
  const lines: Line<Item>[] = [];
  for (let from = 0; from < items.length; ) {
    const name = group?.(items[from]!);
    let to = from;
    while (to < items.length && (!group || group(items[to]!) === name)) to++;
    if (name !== undefined) lines.push({ group: name, all: items.slice(from, to) });
    for (let at = from; at < to; at += columns)
      lines.push({ items: items.slice(at, Math.min(at + columns, to)), first: at });
    from = to;
  }
  return lines;
}

/** Cards or rows by the hundred, of which only those near the view are drawn. Scrolls with whatever scrolls around it. */
export function VirtualList<Item>({
  label,
  items,
  itemKey,
  estimate,
  group,
  groupHead = name => name,
  covered,
  columns = 1,
  gap = 0,
  className,
  children,
}: VirtualListProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a group is read from the item alone
  const lines = useMemo(() => linesOf({ items, group, columns }), [items, columns]);
  const heads = useMemo(() => lines.flatMap((line, at) => ('group' in line ? [at] : [])), [lines]);
  const headAbove = (index: number) => heads.findLast(at => at <= index);
  const view = useVisibleItems({
    list,
    count: lines.length,
    keyOf: index => {
      const line = lines[index]!;
      return 'group' in line ? `group ${line.group}` : itemKey(line.items[0]!);
    },
    estimate: index => ('group' in lines[index]! ? 40 : estimate + gap),
    covered,
    also: ({ startIndex }) => {
      const head = headAbove(startIndex);
      return head === undefined ? [] : [head];
    },
  });
  const top = view.options.scrollMargin;
  const passing = headAbove(view.range?.startIndex ?? 0);
  return (
    <ul
      ref={list}
      aria-label={label}
      className={cx('relative', className)}
      style={{ height: view.getTotalSize() }}
    >
      {view.getVirtualItems().map(({ key, index, start }) => {
        const line = lines[index]!;
        const isHead = 'group' in line;
        const isPassing = index === passing;
        return (
          <li
            key={key}
            ref={view.measureElement}
            data-index={index}
            className={cx(
              isPassing ? 'sticky top-(--list-top,0px)' : 'absolute inset-x-0 top-0',
              isHead && 'z-1',
            )}
            style={isPassing ? undefined : { transform: `translateY(${start - top}px)` }}
          >
            {isHead ? (
              <h3 className="border-line border-b bg-sunken px-4 py-2 font-semibold text-sm">
                {groupHead(line.group, line.all)}
              </h3>
            ) : (
              <ul
                className="grid"
                style={{ gap, paddingBottom: gap, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
              >
                {line.items.map((item, at) => (
                  <li key={itemKey(item)} aria-setsize={items.length} aria-posinset={line.first + at + 1}>
                    {children(item)}
                  </li>
                ))}
              </ul>
            )}
          </li>
        );
      })}
    </ul>
  );
}
