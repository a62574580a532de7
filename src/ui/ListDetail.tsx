import { type ReactNode, use } from 'react';
import { cx } from './cx';
import { Panel } from './Panel';
import { UnsavedContext } from './unsaved';
import { useIsDesktop } from './useMediaQuery';

interface ListDetailProps {
  list: ReactNode;
  /** What is chosen in the list; null while nothing is. */
  detail: ReactNode | null;
  /** Heads the detail where it covers the list. */
  title: ReactNode;
  onClose: () => void;
  /** Stands in the detail's place on a desktop while nothing is chosen. */
  placeholder?: ReactNode;
  className?: string;
}

/** A list beside the detail of what is chosen in it; on phones and tablets the detail covers the list. */
export function ListDetail({ list, detail, title, onClose, placeholder, className }: ListDetailProps) {
  const isDesktop = useIsDesktop();
  const marks = use(UnsavedContext);
  if (!isDesktop) {
    return (
      <div className={className}>
        {list}
        <Panel open={detail !== null} onClose={onClose} title={title} size="full">
          {/* Whoever shows the list asks before the detail goes, whichever way it is left. */}
          <UnsavedContext value={marks}>{detail}</UnsavedContext>
        </Panel>
      </div>
    );
  }
  return (
    <div className={cx('grid grid-cols-[22.5rem_minmax(0,1fr)] items-start gap-5', className)}>
      <div className="min-w-0">{list}</div>
      <div className="sticky top-4 min-w-0">{detail ?? placeholder}</div>
    </div>
  );
}
