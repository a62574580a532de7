/*
 * Draws a small rounded label whose tone picks its colours, with an optional icon before the text.
 */
import type { ReactNode } from 'react';
import { cx } from './cx';
import type { Icon } from './icon';

export type Tone = 'neutral' | 'good' | 'attention' | 'trouble' | 'info' | 'care' | 'accent';

/**
 * Typed as a full record, so a new tone does not compile until it has its classes here.
 */
const LOOK: Record<Tone, string> = {
  neutral: 'bg-ink/7 text-muted',
  good: 'bg-good-soft text-good',
  attention: 'bg-attention-soft text-attention',
  trouble: 'bg-trouble-soft text-trouble',
  info: 'bg-info-soft text-info',
  care: 'bg-care-soft text-care',
  accent: 'bg-accent-soft text-accent-strong',
};

interface BadgeProps {
  tone?: Tone;
  icon?: Icon;
  /**
   * Joined after the shared classes and those of the tone.
   */
  className?: string;
  children: ReactNode;
}

/** A short state in words, such as "Hadir" or "Menunggu". */
export function Badge({ tone = 'neutral', icon: IconPart, className, children }: BadgeProps) {
  // The icon prop is renamed to `IconPart` because JSX takes a lower-case tag for an HTML element.
  return (
    <span
      className={cx(
        'inline-flex items-center gap-1 align-middle whitespace-nowrap rounded-full px-2 py-0.5 font-medium text-xs tabular-nums',
        LOOK[tone],
        className,
      )}
    >
      {IconPart && <IconPart className="-ml-0.5 size-3.5" strokeWidth={2.25} />}
      {children}
    </span>
  );
}
