import { useMemo, useSyncExternalStore } from 'react';
import { onSessionChange, parseRecord, SESSION_KEYS, type SessionUser } from './sessionRecord';

/**
 * The signed-in user's record, in step with changes made in this tab and in others. It is null for a moment while
 * somebody signs out, also on pages that only open with a session: a screen then draws nothing.
 */
export function useSession(): SessionUser | null {
  const text = useSyncExternalStore(onSessionChange, () => localStorage.getItem(SESSION_KEYS.user));
  return useMemo(() => parseRecord(text), [text]);
}
