import { useState } from 'react';

/** The newest value that there was: what a closing panel shows until it has left the screen. */
export function useLast<T>(value: T | null | undefined): T | undefined {
  const [last, setLast] = useState(value ?? undefined);
  if (value != null && value !== last) setLast(() => value);
  return value ?? last;
}
