import { type ReactNode, useEffect, useState } from 'react';
import { TourDialog } from './TourDialog';
import { type Box, type CardPlace, cardPlace, spotlightBox, type TourLayout } from './tourLayout';

export interface Target {
  targetId: string;
  /** Used when no element has the first id. */
  fallbackTargetId?: string;
  padding?: number;
  borderRadius?: number;
}

const findTarget = ({ targetId, fallbackTargetId }: Target): HTMLElement | null =>
  document.getElementById(targetId) ?? (fallbackTargetId ? document.getElementById(fallbackTargetId) : null);

export function scrollToTarget(target: Target): void {
  findTarget(target)?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

interface Measured {
  hole: Box | null;
  place: CardPlace;
}

function measure(target: Target, layout?: TourLayout): Measured {
  const size = { width: window.innerWidth, height: window.innerHeight };
  const rect = findTarget(target)?.getBoundingClientRect();
  const element = rect && rect.width > 0 && rect.height > 0 ? rect : null;
  return {
    hole: element && spotlightBox(element, target.padding ?? 6, size, layout),
    place: cardPlace(element, size, layout),
  };
}

interface SpotlightProps {
  target: Target;
  title: string;
  /** CSS colour of the outline. */
  outline: string;
  layout?: TourLayout;
  onBackdropPress?: () => void;
  marker?: ReactNode;
  children: ReactNode;
}

/**
 * Dims the page but for one element and stands a card beside it. Measured on every frame, so that the light stays on
 * its element through scrolling and through tabs that the tour itself switches.
 */
export function Spotlight({
  target,
  title,
  outline,
  layout,
  onBackdropPress,
  marker,
  children,
}: SpotlightProps) {
  const [{ hole, place }, setMeasured] = useState(() => measure(target, layout));
  useEffect(() => {
    let frame = 0;
    let last = '';
    const follow = () => {
      const next = measure(target, layout);
      const key = JSON.stringify(next);
      if (key !== last) setMeasured(next);
      last = key;
      frame = requestAnimationFrame(follow);
    };
    follow();
    return () => cancelAnimationFrame(frame);
  }, [target, layout]);

  const radius = target.borderRadius ?? 16;
  const backdrop = (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Escape and the card's buttons do the same by keyboard */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div className="absolute inset-0" onClick={onBackdropPress}>
        {hole ? (
          <div
            className="absolute"
            style={{
              left: hole.x,
              top: hole.y,
              width: hole.width,
              height: hole.height,
              borderRadius: radius,
              boxShadow: `0 0 0 3px ${outline}, 0 0 12px 3px ${outline}, 0 0 0 200vmax rgb(15 23 42 / 0.78)`,
            }}
          />
        ) : (
          <div className="absolute inset-0 bg-[rgb(15_23_42/0.78)]" />
        )}
      </div>
      {hole && marker && (
        <div
          className="pointer-events-none absolute"
          style={{
            left: Math.min(window.innerWidth - 28, hole.x + hole.width - 12),
            top: Math.max(8, hole.y - 12),
          }}
        >
          {marker}
        </div>
      )}
    </>
  );
  return (
    <TourDialog label={title} backdrop={backdrop} className="absolute" style={place}>
      {children}
    </TourDialog>
  );
}
