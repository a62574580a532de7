import { useEffect, useState } from 'react';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';

const IDLE_MS = 2000;

/** The assistant answers the staff; students have no briefing. */
export const isServed = ({ role }: Pick<SessionUser, 'role'>) =>
  normalizeRoles(role).some(word => word !== 'siswa');

/** Fetches a part of the page once the rest has been drawn. Without a connection the page does without it. */
export function useLatePart(part: { load: () => Promise<unknown> }, isWanted: boolean): boolean {
  const [isHere, setHere] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    let isGone = false;
    const fetchPart = () =>
      part.load().then(
        () => !isGone && setHere(true),
        () => undefined,
      );
    // Not every phone tells when it is idle.
    const timer = setTimeout(() => {
      if ('requestIdleCallback' in window) requestIdleCallback(fetchPart, { timeout: IDLE_MS });
      else void fetchPart();
    });
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [part, isWanted]);
  return isHere;
}
