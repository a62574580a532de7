/*
 * Shared pieces of the question forms: list helpers, and the frame that shows a counted list with
 * an add button. A form draws its items from `listOf` and hands them to the frame; edits use the
 * helpers inside the function given to `onChange`.
 */
import { Plus, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';

/**
 * The inner function returns `unknown`, so the compiler does not check that an edit keeps the
 * content's shape.
 */
export type Edit<Content> = (edit: (content: Content) => unknown) => void;

export interface FormProps<Content> {
  content: Content;
  /** Stays the same function, so that a key press draws one question and not fifty. */
  onChange: Edit<Content>;
}

export const listOf = <Item,>(content: unknown): Item[] => (Array.isArray(content) ? content : []);
/**
 * Items at other places stay the same objects, which memoised cards rely on.
 */
export const replaced = <Item,>(items: Item[], at: number, part: Partial<Item>): Item[] =>
  items.map((item, place) => (place === at ? { ...item, ...part } : item));
export const without = <Item,>(items: Item[], at: number): Item[] => items.filter((_, place) => place !== at);

export interface ItemProps<Item, Content> {
  item: Item;
  at: number;
  onChange: Edit<Content>;
}

interface ListFormProps {
  title: string;
  add: string;
  onAdd: () => void;
  /** Stands in place of the list while it is empty. */
  empty?: string;
  /**
   * An array, since its length gives the count and decides whether `empty` shows.
   */
  children: ReactNode[];
}

export function ListForm({ title, add, onAdd, empty, children }: ListFormProps) {
  return (
    <section>
      <h2 className="mb-3 text-base">
        {title} {children.length > 0 && <span className="text-muted">({children.length})</span>}
      </h2>
      {children.length === 0 && <p className="mb-3 text-muted text-sm">{empty}</p>}
      <ol className="space-y-3">{children}</ol>
      <Button icon={Plus} className="mt-3" onClick={onAdd}>
        {add}
      </Button>
    </section>
  );
}

export const Remove = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <IconButton icon={Trash2} variant="danger" label={label} onClick={onClick} />
);
