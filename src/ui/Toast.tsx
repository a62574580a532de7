import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import type { NoticeTone } from './Notice';
import { noticeIcons } from './Notice';

const COLOR: Record<NoticeTone, string> = {
  info: 'text-[#9cc2fb]',
  good: 'text-[#7fdca0]',
  attention: 'text-[#f8cd7a]',
  trouble: 'text-[#ffa3a8]',
};

interface ToastProps {
  tone?: NoticeTone;
  title: ReactNode;
  text?: ReactNode;
  /** A short button, such as "Buka". */
  action?: { label: string; onClick: () => void };
  onClose?: () => void;
  /** Milliseconds that it stays, drawn as a line running out; the caller takes it away. */
  lifetime?: number;
}

/** A short report that something is done; dark, so that it stands out from every page and in sunlight. */
export function Toast({ tone = 'good', title, text, action, onClose, lifetime }: ToastProps) {
  const IconPart = noticeIcons[tone];
  return (
    <div
      role={tone === 'trouble' ? 'alert' : 'status'}
      className="pointer-events-auto relative flex w-full max-w-sm animate-rise items-center gap-2.5 overflow-hidden rounded-card bg-ink py-1.5 pr-1.5 pl-3.5 text-sm text-white shadow-float"
    >
      <IconPart className={cx('size-5 shrink-0', COLOR[tone])} />
      <div className="min-w-0 flex-1 py-1.5">
        <p className="font-medium">{title}</p>
        {text && <p className="text-white/75">{text}</p>}
      </div>
      {action && (
        <button
          type="button"
          onClick={action.onClick}
          className="min-h-control rounded-control px-2.5 font-semibold hover:bg-white/12 focus-visible:outline-white"
        >
          {action.label}
        </button>
      )}
      {onClose && (
        <IconButton
          icon={X}
          label="Tutup"
          variant="light"
          onClick={onClose}
          className="focus-visible:outline-white"
        />
      )}
      {lifetime && (
        <span
          className="absolute inset-x-0 bottom-0 h-0.5 origin-left animate-run-out bg-white/50"
          style={{ animationDuration: `${lifetime}ms` }}
        />
      )}
    </div>
  );
}

interface ToastStackProps {
  centered?: boolean;
  /** Pixels; the edge of the screen when missing. */
  top?: number;
  children: ReactNode;
}

/** Where toasts stand: at the top, where they cover no button that a thumb looks for. */
export function ToastStack({ centered, top, children }: ToastStackProps) {
  return (
    <div
      style={{ top }}
      className={cx(
        'pointer-events-none fixed inset-x-3 top-[calc(var(--safe-top)+0.75rem)] z-toast flex flex-col items-center gap-2',
        !centered && 'sm:items-end',
      )}
    >
      {children}
    </div>
  );
}
