import { useRef } from 'react';
import { randomUuid } from './uuid';

/**
 * Gives what is sent an id that stays as long as its content does: pressed again after a lost answer, the same entry is
 * stored once, and a changed one is a new one.
 */
export function useEntryId(make: () => string = randomUuid): (content: unknown) => string {
  const last = useRef({ content: '', id: '' });
  return content => {
    const text = JSON.stringify(content);
    if (last.current.content !== text) last.current = { content: text, id: make() };
    return last.current.id;
  };
}
