import { useEffect, useEffectEvent } from 'react';
import { flushSync } from 'react-dom';
import { WRITABLE } from '@/ui/hurriedPress';

const LAYER = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/** Lists that were open once may stay on the page, unseen. */
const isCovered = () =>
  [...document.querySelectorAll(LAYER)].some(layer => layer.getClientRects().length > 0);

/**
 * A letter or digit typed while nothing lies above the page opens the search, and lands in its field: the next parent
 * has already said the name. The field has the focus before the browser writes the letter, so that none gets lost,
 * however fast a hand scanner types.
 */
export function useTypingOpens(open: () => void, placeholder: string): void {
  const begin = useEffectEvent(open);
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey || !/^[\p{L}\p{N}]$/u.test(event.key)) return;
      if ((event.target as Element).closest?.(WRITABLE) || isCovered()) return;
      flushSync(() => begin());
      document.querySelector<HTMLElement>(`[placeholder="${CSS.escape(placeholder)}"]`)?.focus();
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [placeholder]);
}
