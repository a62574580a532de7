/*
 * Holds a day's children back behind a spinner card while active is on, until that card comes
 * within 300px of the enclosing main element's view. With active off they are rendered at once and
 * nothing is observed.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Card } from '@/ui/Card';
import { Spinner } from '@/ui/Spinner';

interface LazyDaySectionProps {
  active: boolean;
  children: ReactNode;
}

/** Draws a day's grid when it comes near the view; once drawn, it stays. */
export function LazyDaySection({ active, children }: LazyDaySectionProps) {
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(!active);
  const isDrawn = isNear || !active;

  useEffect(() => {
    // Latches a section that was drawn only because active was off, so turning active back on
    // doesn't swap it for the spinner.
    if (isDrawn) {
      setNear(true);
      return;
    }
    const view = new IntersectionObserver(
      entries => entries.some(entry => entry.isIntersecting) && setNear(true),
      { root: place.current!.closest('main'), rootMargin: '300px' },
    );
    view.observe(place.current!);
    return () => view.disconnect();
  }, [isDrawn]);

  if (isDrawn) return children;
  return (
    <div ref={place}>
      <Card className="grid h-100 place-items-center text-muted">
        <span className="flex items-center gap-2">
          <Spinner className="size-4.5" /> Memuat jadwal...
        </span>
      </Card>
    </div>
  );
}
