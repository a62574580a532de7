import { useEffect, useRef, useState } from 'react';
import { useLiteModeStore } from '@/core/app/stores';

/** A figure that runs from its last value to a new one, so that a change is noticed from the corner of the eye. */
export function useAnimatedNumber(target: number, duration = 200): number {
  const liteMode = useLiteModeStore(state => state.liteMode);
  const [shown, setShown] = useState(target);
  const reached = useRef(target);
  useEffect(() => {
    const from = reached.current;
    if (from === target) return;
    const start = performance.now();
    let frame = requestAnimationFrame(function step(now) {
      const share = liteMode ? 1 : Math.min(1, (now - start) / duration);
      reached.current = Math.round(from + (target - from) * (1 - (1 - share) ** 3));
      setShown(reached.current);
      if (share < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [target, duration, liteMode]);
  return shown;
}
