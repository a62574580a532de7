/*
 * Draws a bordered message box whose tone settles the icon, the colours and how a screen reader
 * announces it. The tone is looked up in two tables, and title, text and action each appear only
 * when given.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';
import type { Icon } from './icon';

export type NoticeTone = 'info' | 'good' | 'attention' | 'trouble';

export const noticeIcons: Record<NoticeTone, Icon> = {
  info: Info,
  good: CircleCheck,
  attention: TriangleAlert,
  trouble: CircleAlert,
};

/**
 * Typed by `NoticeTone`, like the icons, so a new tone doesn't compile until both tables have an
 * entry for it.
 */
const LOOK: Record<NoticeTone, [frame: string, icon: string]> = {
  info: ['border-info-line bg-info-soft', 'text-info'],
  good: ['border-good-line bg-good-soft', 'text-good'],
  attention: ['border-attention-line bg-attention-soft', 'text-attention'],
  trouble: ['border-trouble-line bg-trouble-soft', 'text-trouble'],
};

interface NoticeProps {
  tone?: NoticeTone;
  title?: ReactNode;
  /** A small quiet button. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** A message that stays, next to what it is about. */
export function Notice({ tone = 'info', title, action, className, children }: NoticeProps) {
  const [frame, color] = LOOK[tone];
  // Needs the capital letter: JSX takes a lower-case name for an HTML tag.
  const IconPart = noticeIcons[tone];
  // `alert` interrupts what a screen reader is saying, `status` waits for a pause.
  return (
    <div
      role={tone === 'trouble' ? 'alert' : 'status'}
      className={cx('flex items-start gap-2.5 rounded-card border px-3.5 py-3 text-sm', frame, className)}
    >
      <IconPart className={cx('mt-0.5 size-4.5 shrink-0', color)} />
      <div className="min-w-0 flex-1">
        {title && <p className="font-semibold">{title}</p>}
        {children && <div className={cx(!!title && 'text-ink/80')}>{children}</div>}
      </div>
      {action && <div className="-my-1 shrink-0">{action}</div>}
    </div>
  );
}
