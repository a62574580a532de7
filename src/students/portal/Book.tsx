/*
 * Shows a book of dated or titled rows as a card with its first few rows, and opens a panel with
 * the whole list on demand. `Book` knows nothing of a row but its `id`; the caller draws each one
 * through `children`, for which `Line` is a ready layout with edit and delete actions. Both lists
 * are cut from the same `rows`, so a change shows in both.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Panel } from '@/ui/Panel';
import { RowActions } from '@/ui/RowActions';
import { VirtualList } from '@/ui/VirtualList';

interface LineProps {
  title: string;
  note: string;
  /**
   * Stands at the far right, after the row actions.
   */
  side: ReactNode;
  onEdit: () => void;
  onDelete: () => void;
}

export const Line = ({ title, note, side, onEdit, onDelete }: LineProps) => (
  <div className="flex items-center gap-2 px-4 py-2 lg:px-5">
    <div className="min-w-0 flex-1">
      <p className="line-clamp-2 break-words font-medium text-sm leading-snug">{title}</p>
      <p className="text-muted text-xs tabular-nums">{note}</p>
    </div>
    <RowActions
      actions={[
        { label: 'Ubah', icon: Pencil, onClick: onEdit },
        { label: 'Hapus', icon: Trash2, danger: true, onClick: onDelete },
      ]}
    />
    {side}
  </div>
);

interface BookProps<Row> {
  title: string;
  note?: string;
  /**
   * Shown in the order given: nothing is sorted here, so the caller must put the newest first.
   */
  rows: readonly Row[];
  /** How many stand on the page; the others wait behind a button. */
  first: number;
  empty: string;
  /** Title of the whole list, and what it counts. */
  all: readonly [title: string, unit: string];
  actions?: ReactNode;
  /**
   * `isWhole` is true in the panel with the whole list and left out on the card, so a caller can
   * draw the same row differently in each.
   */
  children: (row: Row, isWhole?: boolean) => ReactNode;
}

/** The newest rows of a book, and all of them on demand. */
export function Book<Row extends { id: string }>({
  title,
  note,
  rows,
  first,
  empty,
  all: [allTitle, unit],
  actions,
  children,
}: BookProps<Row>) {
  // With `first` at 5 and 12 rows, the card shows 5 and a button "Lihat Semua (12)". With 5 rows
  // or fewer there is no button, and so no way to open the panel.
  const [isOpen, setOpen] = useState(false);
  return (
    <Card flush title={title} note={note} actions={actions}>
      {rows.length === 0 ? (
        <p className="border-line border-t px-4 py-4 text-muted text-sm lg:px-5">{empty}</p>
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {rows.slice(0, first).map(row => (
            <li key={row.id}>{children(row)}</li>
          ))}
        </ul>
      )}
      {rows.length > first && (
        <div className="border-line border-t p-2">
          <Button wide variant="ghost" onClick={() => setOpen(true)}>
            Lihat Semua ({rows.length})
          </Button>
        </div>
      )}
      <Panel
        open={isOpen}
        onClose={() => setOpen(false)}
        title={allTitle}
        note={`${rows.length} ${unit}`}
        flush
      >
        <VirtualList label={allTitle} items={rows} itemKey={({ id }) => id} estimate={60}>
          {row => <div className="border-line border-b">{children(row, true)}</div>}
        </VirtualList>
      </Panel>
    </Card>
  );
}
