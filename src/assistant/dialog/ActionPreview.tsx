/*
 * Shows the start of the to-do list inside a Block, with a tick box per item and a button that
 * leads to the whole list. Ticks are read from and written to the marks handed in, under the
 * item's own text, so a view given the same marks shows the same ticks.
 */
import { ListChecks } from 'lucide-react';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { cx } from '@/ui/cx';
import type { RoleLens } from '../shared/neloRoleAccess';
import { Block } from './Block';
import type { Marks } from './marks';
import { classifyActionItem } from './shortcuts';

/**
 * Of five items three get a row, while the button still counts "(5)". Ticked ones keep their place
 * and don't make room for the next.
 */
const MOST_ITEMS = 3;

interface ActionPreviewProps {
  items: readonly string[];
  lens: RoleLens;
  marks: Marks;
  onAll: () => void;
}

/** The first things to do; the others are a tap away. */
export function ActionPreview({ items, lens, marks, onAll }: ActionPreviewProps) {
  // Leaves out the heading too, so no button offers to show zero items.
  if (items.length === 0) return null;
  return (
    <Block
      icon={ListChecks}
      title={`Prioritas Tindak Lanjut ${lens.shortLabel}`}
      side={
        <Button variant="ghost" size="sm" onClick={onAll}>
          Lihat Semua ({items.length})
        </Button>
      }
    >
      <ul className="divide-y divide-line">
        {items.slice(0, MOST_ITEMS).map(item => (
          <li key={item} className="flex items-center gap-3">
            <Checkbox
              checked={marks.has(item)}
              onChange={() => marks.toggle(item)}
              label={<span className={cx('line-clamp-1', marks.has(item) && 'line-through')}>{item}</span>}
              className="min-w-0 flex-1"
            />
            <span className="shrink-0 text-muted text-xs max-sm:hidden">
              {classifyActionItem(item).label}
            </span>
          </li>
        ))}
      </ul>
    </Block>
  );
}
