import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type PointerEvent, type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '@/ui/IconButton';

const STEP = 160;
const PULL = 1.5;
/** A hand that presses is never quite still. */
const STILL = 4;

/** A row that a mouse can move too: by its wheel, by pulling, by two arrows. */
export function DragStrip({ label, children }: { label: string; children: ReactNode }) {
  const row = useRef<HTMLElement>(null);
  const pull = useRef({ from: 0, start: 0, isPulling: false, hasMoved: false });

  // React's own listener can't keep the wheel from moving the list above.
  useEffect(() => {
    const strip = row.current!;
    const turn = (event: WheelEvent) => {
      if (Math.abs(event.deltaY) <= Math.abs(event.deltaX) || strip.scrollWidth <= strip.clientWidth) return;
      event.preventDefault();
      strip.scrollLeft += event.deltaY;
    };
    strip.addEventListener('wheel', turn, { passive: false });
    return () => strip.removeEventListener('wheel', turn);
  }, []);

  const move = (event: PointerEvent) => {
    const { from, start, isPulling } = pull.current;
    if (!isPulling) return;
    const way = event.clientX - from;
    if (Math.abs(way) > STILL) pull.current.hasMoved = true;
    if (pull.current.hasMoved) row.current!.scrollLeft = start - way * PULL;
  };
  const scroll = (left: number) => row.current!.scrollBy({ left, behavior: 'smooth' });

  return (
    <div className="flex items-center gap-1">
      <IconButton
        icon={ChevronLeft}
        label="Geser ke kiri"
        size="sm"
        onClick={() => scroll(-STEP)}
        className="max-sm:hidden"
      />
      <section
        ref={row}
        aria-label={label}
        onPointerDown={event => {
          pull.current = {
            from: event.clientX,
            start: row.current!.scrollLeft,
            // Fingers move the row by themselves.
            isPulling: event.pointerType === 'mouse',
            hasMoved: false,
          };
        }}
        onPointerMove={move}
        onPointerUp={() => {
          pull.current.isPulling = false;
        }}
        onPointerLeave={() => {
          pull.current.isPulling = false;
          pull.current.hasMoved = false;
        }}
        // Whoever pulled the row doesn't mean the chip under the pointer.
        onClickCapture={event => {
          if (!pull.current.hasMoved) return;
          pull.current.hasMoved = false;
          event.stopPropagation();
        }}
        className="flex min-w-0 flex-1 select-none gap-2 overflow-x-auto overscroll-x-contain py-0.5 [scrollbar-width:none] *:shrink-0 max-sm:-mx-4 max-sm:px-4"
      >
        {children}
      </section>
      <IconButton
        icon={ChevronRight}
        label="Geser ke kanan"
        size="sm"
        onClick={() => scroll(STEP)}
        className="max-sm:hidden"
      />
    </div>
  );
}
