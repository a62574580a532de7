/*
 * Opens a panel with the entries behind one figure of the briefing. The caller holds the chosen
 * detail and clears it in onClose; here useLast supplies the content, while detail itself decides
 * whether the panel is open. The footer can add a way to a related page, which goes out through
 * onGo.
 */
import { CircleCheck } from 'lucide-react';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import type { KpiDrilldown } from '../drilldown/drilldown';
import { canOpenNeloRoute } from './shortcuts';
import { COLOR_TONES } from './tones';

interface DetailSheetProps {
  /**
   * Null means closed.
   */
  detail: KpiDrilldown | null;
  /**
   * Serves the route check alone: an action button whose path this user can't open is left out,
   * and closing remains.
   */
  user: SessionUser;
  onClose: () => void;
  onGo: (path: string) => void;
}

/** What stands behind a figure, above the briefing: closing it leads back to the same spot. */
export function DetailSheet({ detail, user, onClose, onGo }: DetailSheetProps) {
  // Title, list and footer read from shown, since detail is already null while the panel closes.
  // Reading them from detail would fail on that null.
  const shown = useLast(detail);
  // Before the first figure is chosen there is nothing to fill a panel with, so none is mounted.
  if (!shown) return null;
  const { icon: IconPart, items, actionButton } = shown;
  return (
    <Panel
      open={detail !== null}
      onClose={onClose}
      title={
        <span className="flex items-start gap-2">
          <IconPart className="mt-1 size-5 shrink-0 text-accent" />
          {shown.title}
        </span>
      }
      note={shown.subtitle}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          {actionButton && canOpenNeloRoute(actionButton.path, user) && (
            <Button variant="primary" onClick={() => onGo(actionButton.path)}>
              {actionButton.label}
            </Button>
          )}
        </>
      }
    >
      <p className="text-sm">
        <span className="text-muted">Total Tercatat: </span>
        <b className="font-semibold tabular-nums">{shown.badgeValue}</b>
        {shown.badgeLabel && ` (${shown.badgeLabel})`}
      </p>
      {items.length === 0 ? (
        <EmptyState
          icon={CircleCheck}
          title={shown.emptyMessage ?? 'Tidak ada catatan tambahan untuk kategori ini.'}
        />
      ) : (
        <ul className="mt-2 divide-y divide-line">
          {items.map(({ title, subtitle, tag, tagColor, detail: more }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and the list stays as it is
            <li key={index} className="flex min-h-12 items-center gap-3 py-2 text-sm">
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{title}</span>
                {subtitle && <span className="block text-muted">{subtitle}</span>}
                {more && <span className="mt-0.5 block">{more}</span>}
              </span>
              {tag && <Badge tone={tagColor && COLOR_TONES[tagColor]}>{tag}</Badge>}
            </li>
          ))}
        </ul>
      )}
    </Panel>
  );
}
