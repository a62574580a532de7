/*
 * Keeps the ids of ticked-off reminders in React state and writes them to localStorage on each
 * toggle.
 */
import { useState } from 'react';

const KEY = 'TaviNelo_DonePengingat';

function readDone(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? stored.map(String) : [];
  } catch {
    // Unreadable JSON counts as nothing ticked off, as does a stored value that is no array.
    return [];
  }
}

/** Which reminders were ticked off on this device. */
export function useDoneReminders() {
  const [done, setDone] = useState(readDone);
  const toggle = (id: string) => {
    const next = done.includes(id) ? done.filter(other => other !== id) : [...done, id];
    setDone(next);
    localStorage.setItem(KEY, JSON.stringify(next));
  };
  return { done, toggle };
}
