/*
 * Draws the digest card as one wide button that holds no state: its texts and whether it can be
 * pressed come from the props alone. The scope and the text have fixed heights, so a caller can
 * put the card up empty and fill these in later without moving what stands below.
 */
import { ArrowRight, Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '@/ui/cx';

/**
 * Each part may be missing. Without children, or with an empty string, a standing sentence takes
 * their place.
 */
interface DigestFrameProps {
  /**
   * Sits inside the button, so it must not hold a control of its own.
   */
  badge?: ReactNode;
  /** Whose view of the day it is. */
  scope?: ReactNode;
  /** Up to two lines, whose room is there from the start. */
  children?: ReactNode;
  /**
   * Without it the button is disabled and the arrow turns invisible but keeps its room.
   */
  onOpen?: () => void;
}

/** The look of the digest card, also before its contents have arrived. */
export const DigestFrame = ({ badge, scope, children, onOpen }: DigestFrameProps) => (
  <button
    type="button"
    disabled={!onOpen}
    onClick={onOpen}
    className="group flex w-full flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-line bg-card px-4 py-3 text-left transition-colors enabled:hover:border-edge lg:flex-nowrap lg:gap-x-4"
  >
    <span className="accent-gradient grid size-9 shrink-0 place-items-center rounded-full" aria-hidden>
      <Sparkles className="size-5" />
    </span>
    <span className="min-w-0 flex-1 leading-tight lg:w-64 lg:flex-none">
      <span className="flex min-h-6 flex-wrap items-center gap-x-2 whitespace-nowrap font-semibold text-base">
        Nelo AI
        {badge}
      </span>
      <span className="block h-[1.4em] truncate text-muted text-xs">{scope}</span>
    </span>
    <span className="line-clamp-2 h-[3em] w-full text-sm max-lg:order-last lg:flex lg:w-auto lg:flex-1 lg:items-center">
      <span className="lg:line-clamp-2">
        {children || 'Nelo AI siap merangkum & menganalisis kondisi KBM hari ini.'}
      </span>
    </span>
    <span
      className={cx(
        'flex shrink-0 items-center gap-1 font-medium text-accent-strong text-sm',
        !onOpen && 'invisible',
      )}
    >
      <span className="max-sm:hidden">Buka</span>
      <ArrowRight className="size-4.5" aria-hidden />
    </span>
  </button>
);
