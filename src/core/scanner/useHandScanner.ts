import { useEffect, useEffectEvent } from 'react';
import { createKeyBurst } from './keyBurst';

const WRITABLE =
  'input:not([type=radio], [type=checkbox], [type=button]), textarea, select, [contenteditable]';

/** Hears the codes of a hand scanner that types them like a keyboard. What is typed into a field stays there. */
export function useHandScanner(isOn: boolean, onCode: (code: string) => void): void {
  const take = useEffectEvent(onCode);
  useEffect(() => {
    if (!isOn) return;
    const burst = createKeyBurst();
    const hear = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey) return;
      if ((event.target as Element).closest?.(WRITABLE)) return;
      const code = burst.press(event.key, event.timeStamp);
      // The scanner's blanks and its Enter would press the button that has the focus.
      if (code !== null || (event.key === ' ' && burst.isRunning())) {
        event.preventDefault();
        event.stopPropagation();
      }
      if (code !== null) take(code);
    };
    window.addEventListener('keydown', hear, true);
    return () => window.removeEventListener('keydown', hear, true);
  }, [isOn]);
}
