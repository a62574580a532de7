import { X } from 'lucide-react';
import type { ReactNode } from 'react';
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
  /** A short button, such as "Urungkan". */
  action?: { label: string; onClick: () => void };
  onClose?: () => void;
}

/** A short report that something is done. When it comes and goes is up to whoever shows it. */
export function Toast({ tone = 'good', title, text, action, onClose }: ToastProps) {
  const IconPart = noticeIcons[tone];
  return (
    <div
      role={tone === 'trouble' ? 'alert' : 'status'}
      className="pointer-events-auto flex w-full max-w-sm animate-rise items-center gap-2.5 rounded-card bg-ink py-1.5 pr-1.5 pl-3.5 text-sm text-white shadow-float"
    >
      <IconPart className={`size-5 shrink-0 ${COLOR[tone]}`} />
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
    </div>
  );
}

/** Where toasts stand: at the top on phones, where they cover no button, and bottom right on desktops. */
export function ToastStack({ children }: { children: ReactNode }) {
  return (
    <div
      aria-live="polite"
      className="pointer-events-none fixed inset-x-3 top-[calc(var(--safe-top)+0.75rem)] z-toast flex flex-col items-center gap-2 sm:top-auto sm:right-6 sm:bottom-6 sm:left-auto sm:w-96 sm:items-end"
    >
      {children}
    </div>
  );
}
