/*
 * Lists all action items of a digest as a checklist, with a count of those done above it. Each row
 * takes its badge from classifyActionItem and, while it is open, its buttons from shortcutsFor.
 * Ticking goes through the shared marks, which redraws the row; pressing a button hands its path
 * to onGo.
 */
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { cx } from '@/ui/cx';
import type { RoleLens } from '../shared/neloRoleAccess';
import type { NeloDigest } from './digest';
import type { Marks } from './marks';
import { classifyActionItem, shortcutsFor } from './shortcuts';
import { COLOR_TONES } from './tones';

interface ActionsViewProps {
  digest: NeloDigest;
  lens: RoleLens;
  user: SessionUser;
  marks: Marks;
  onGo: (path: string) => void;
}

/** Everything to do today, each with the pages that help. */
export function ActionsView({ digest: { action_items, tipe }, lens, user, marks, onGo }: ActionsViewProps) {
  // Counts over the items at hand, not over the marks, so a mark whose text isn't in this digest
  // adds nothing: two of five ticked gives "2/5". The filter calls has detached from marks, so has
  // must work without its this.
  const done = action_items.filter(marks.has).length;
  return (
    <>
      <div className="flex items-baseline gap-3">
        <h3 className="min-w-0 flex-1 font-semibold">Checklist Tindak Lanjut: {lens.label}</h3>
        <span className="shrink-0 text-muted text-sm tabular-nums">
          {done}/{action_items.length} Selesai
        </span>
      </div>
      <ul className="mt-2 divide-y divide-line">
        {action_items.map(item => {
          const isDone = marks.has(item);
          const { label, color } = classifyActionItem(item);
          // A ticked item loses its shortcuts and gets them back when unticked. They are chosen by
          // the digest's own tipe, not by the lens.
          const shortcuts = isDone ? [] : shortcutsFor(item, tipe, user);
          return (
            <li key={item} className="py-2">
              <Checkbox
                checked={isDone}
                onChange={() => marks.toggle(item)}
                label={<span className={cx(isDone && 'text-muted line-through')}>{item}</span>}
                hint={
                  <Badge tone={isDone ? 'neutral' : COLOR_TONES[color]} className="mt-1.5">
                    {label}
                  </Badge>
                }
              />
              {shortcuts.length > 0 && (
                <div className="mb-1 ml-7.5 flex flex-wrap gap-2">
                  {shortcuts.map(shortcut => (
                    <Button key={shortcut.path} size="sm" onClick={() => onGo(shortcut.path)}>
                      {shortcut.label}
                    </Button>
                  ))}
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </>
  );
}
