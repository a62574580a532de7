import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { buzz } from '@/core/widgets/buzz';
import { cx } from '@/ui/cx';
import { Spinner } from '@/ui/Spinner';

const HOLD_MS = 1000;

interface HoldButtonProps {
  caption: string;
  below?: string;
  /** Leaving has a colour of its own: the thumb acts before the eye reads. */
  isLeaving: boolean;
  disabled: boolean;
  busy: boolean;
  onHeld: () => void;
}

/** A button that wants to be held for a second, so that nobody checks in from a pocket. Space and Enter hold it too. */
export function HoldButton({ caption, below, isLeaving, disabled, busy, onHeld }: HoldButtonProps) {
  const ring = useRef<SVGCircleElement>(null);
  const filling = useRef<Animation | null>(null);
  const [isHeld, setHeld] = useState(false);

  function release() {
    filling.current?.cancel();
    filling.current = null;
    setHeld(false);
  }
  function hold() {
    if (disabled || filling.current || !ring.current) return;
    // Not by the page's style: the ring tells how long to hold, also where other movement is switched off.
    filling.current = ring.current.animate({ strokeDashoffset: [100, 0] }, HOLD_MS);
    filling.current.onfinish = () => {
      release();
      buzz();
      onHeld();
    };
    setHeld(true);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever leaves the zone while holding lets go
  useEffect(() => release, [disabled]);

  return (
    <button
      type="button"
      disabled={disabled}
      onPointerDown={(event: PointerEvent<HTMLButtonElement>) => {
        if (event.button !== 0) return;
        // A finger that slides off must be noticed.
        event.currentTarget.releasePointerCapture(event.pointerId);
        hold();
      }}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onKeyDown={event => [' ', 'Enter'].includes(event.key) && hold()}
      onKeyUp={release}
      onBlur={release}
      onContextMenu={event => event.preventDefault()}
      className={cx(
        'relative mx-auto grid size-48 touch-none select-none place-items-center rounded-full [-webkit-touch-callout:none]',
        disabled && !busy ? 'text-muted' : isLeaving ? 'text-trouble' : 'text-accent',
      )}
    >
      <svg viewBox="0 0 192 192" className="-rotate-90 absolute inset-0" aria-hidden="true">
        <circle cx="96" cy="96" r="90" fill="none" strokeWidth="12" className="stroke-ink/8" />
        <circle
          ref={ring}
          cx="96"
          cy="96"
          r="90"
          fill="none"
          strokeWidth="12"
          stroke="currentColor"
          pathLength={100}
          strokeDasharray="100 100"
          strokeDashoffset={100}
        />
      </svg>
      <span
        className={cx(
          'grid size-39 content-center justify-items-center gap-0.5 rounded-full px-3 text-center font-semibold transition-colors',
          disabled && !busy ? 'bg-sunken' : cx('text-white', isLeaving ? 'bg-trouble' : 'bg-accent'),
        )}
      >
        {busy && <Spinner className="mb-1 size-6" />}
        <span className={cx(below && !isHeld ? 'text-xs' : 'text-base')}>
          {isHeld ? 'MEMINDAI...' : caption}
        </span>
        {below && !isHeld && <span className="text-base leading-tight">{below}</span>}
      </span>
    </button>
  );
}
