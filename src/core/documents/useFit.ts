import { type RefObject, useEffect, useRef, useState } from 'react';

/** The scale at which something of a fixed width fills the room of the element that gets the ref. */
export function useFit(
  width: number,
  largest = Number.POSITIVE_INFINITY,
): { box: RefObject<HTMLDivElement | null>; scale: number } {
  const box = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(0);
  useEffect(() => {
    const watcher = new ResizeObserver(([entry]) => setRoom(entry!.contentRect.width));
    watcher.observe(box.current!);
    return () => watcher.disconnect();
  }, []);
  return { box, scale: Math.min(largest, (room || width) / width) };
}
