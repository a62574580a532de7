import { useEffect, useEffectEvent } from 'react';
import { WRITABLE } from '@/ui/hurriedPress';
import { createKeyBurst } from './keyBurst';

/** Hears the codes of a hand scanner that types them like a keyboard. What is typed into a field stays there. */
export function useHandScanner(isOn: boolean, onCode: (code: string) => void): void {
  const take = useEffectEvent(onCode);
  useEffect(() => {
    if (!isOn) return;
    const burst = createKeyBurst();
    /** What stood in the field before the scanner began to type. */
    let before = '';
    const hear = (event: KeyboardEvent) => {
      // A key that is held repeats as fast as a scanner types.
      if (event.ctrlKey || event.altKey || event.metaKey || event.repeat) return;
      const field = (event.target as Element).closest?.<HTMLInputElement>(WRITABLE);
      const code = burst.press(event.key, event.timeStamp);
      if (field && event.key.length === 1 && burst.length() === 1) before = field.value;
      // Quick hands roll over a few letters as fast, never over digits, and every number has some.
      if (field && !/\d/.test(code ?? '')) return;
      // The scanner's blanks and its Enter would press the button that has the focus.
      if (code !== null || (event.key === ' ' && burst.length() > 1)) {
        event.preventDefault();
        event.stopPropagation();
      }
      if (code === null) return;
      if (field) putBack(field, before);
      take(code);
    };
    window.addEventListener('keydown', hear, true);
    return () => window.removeEventListener('keydown', hear, true);
  }, [isOn]);
}

/** As if it had been typed: the form hears of it, too. */
function putBack(field: HTMLInputElement, text: string) {
  // Past the form's own watch on the property, which would take the change for known.
  Reflect.set(Object.getPrototypeOf(field), 'value', text, field);
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
}
