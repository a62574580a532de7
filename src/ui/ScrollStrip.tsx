import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode, RefObject } from 'react';
import { useEffect, useRef, useState } from 'react';
import { cx } from './cx';
import { useChosenInSight } from './useChosenInSight';

interface ScrollStripProps {
  /** Read aloud as the name of the row. */
  label: string;
  /** Changes when another child is the chosen one (`aria-pressed`, `aria-current` or `aria-selected`), which then comes into sight. */
  current?: string | number | null;
  className?: string;
  children: ReactNode;
}

/** Wheel and drag for those without a touch screen; answers at which side there is more. */
function useMouse(row: RefObject<HTMLElement | null>) {
  const [more, setMore] = useState({ left: false, right: false });
  useEffect(() => {
    const strip = row.current!;
    const look = () => {
      const left = strip.scrollLeft > 4;
      const right = strip.scrollLeft + strip.clientWidth < strip.scrollWidth - 4;
      setMore(old => (old.left === left && old.right === right ? old : { left, right }));
    };
    const roll = (event: WheelEvent) => {
      if (strip.scrollWidth <= strip.clientWidth || Math.abs(event.deltaX) > Math.abs(event.deltaY)) return;
      event.preventDefault();
      strip.scrollLeft += event.deltaY;
    };
    let dragged = 0;
    const press = () => {
      dragged = 0;
    };
    const drag = (event: PointerEvent) => {
      if (event.pointerType !== 'mouse' || event.buttons !== 1) return;
      strip.scrollLeft -= event.movementX;
      dragged += Math.abs(event.movementX);
    };
    // What was taken hold of to pull the row isn't meant to be chosen.
    const release = (event: MouseEvent) => {
      if (dragged > 6) event.stopPropagation();
      dragged = 0;
    };
    const watcher = new ResizeObserver(look);
    for (const part of [strip, ...strip.children]) watcher.observe(part);
    strip.addEventListener('scroll', look, { passive: true });
    strip.addEventListener('wheel', roll, { passive: false });
    strip.addEventListener('pointerdown', press);
    strip.addEventListener('pointermove', drag);
    strip.addEventListener('click', release, true);
    return () => {
      watcher.disconnect();
      strip.removeEventListener('scroll', look);
      strip.removeEventListener('wheel', roll);
      strip.removeEventListener('pointerdown', press);
      strip.removeEventListener('pointermove', drag);
      strip.removeEventListener('click', release, true);
    };
  }, [row]);
  return more;
}

/** Lies over the row's edge and takes no room in it. The keyboard goes from child to child without it. */
function Arrow({ side, onClick }: { side: 'left' | 'right'; onClick: () => void }) {
  const Icon = side === 'left' ? ChevronLeft : ChevronRight;
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-hidden
      onClick={onClick}
      className={cx(
        'sticky z-1 hidden size-8 place-items-center self-center rounded-full border border-edge/70 bg-card shadow-float pointer-fine:grid',
        side === 'left' ? 'left-0 -mr-10' : 'right-0 -ml-10',
      )}
    >
      <Icon className="size-4" />
    </button>
  );
}

/** A row that scrolls sideways and shows by a fading edge, or by arrows for the mouse, that it goes on. */
export function ScrollStrip({ label, current, className, children }: ScrollStripProps) {
  const row = useRef<HTMLElement>(null);
  const more = useMouse(row);
  const turn = (pages: number) =>
    row.current?.scrollBy({ left: pages * row.current.clientWidth * 0.8, behavior: 'smooth' });
  useChosenInSight(row, current);
  return (
    <section
      ref={row}
      aria-label={label}
      className={cx(
        'relative flex gap-2 overflow-x-auto overscroll-x-contain py-0.5 [scrollbar-width:none] *:shrink-0',
        'max-sm:-mx-4 max-sm:px-4 max-sm:[mask-image:linear-gradient(90deg,transparent,black_1rem,black_calc(100%-1.5rem),transparent)]',
        className,
      )}
    >
      {more.left && <Arrow side="left" onClick={() => turn(-1)} />}
      {children}
      {more.right && <Arrow side="right" onClick={() => turn(1)} />}
    </section>
  );
}
