// @vitest-environment happy-dom
import { act, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { TextField } from '@/ui/TextField';
import { useHandScanner } from './useHandScanner';

// Tells React that act() is in use here; otherwise it warns about updates.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

const booked: string[] = [];
function Gate() {
  const [reason, setReason] = useState('Macet');
  // Books the reason as it stands when the code arrives, which shows whether the scanner's
  // characters had already left the field.
  useHandScanner(true, code => booked.push(`${code} ${reason}`));
  return <TextField value={reason} onChange={setReason} />;
}

// By createKeyBurst's limits alone the last row would pass as a code: 40 ms is under 60, and
// "total" has five letters. It must stay in the field as typed text.
it.each<[string, [keys: string, gap: number][], string, string[]]>([
  [
    'a card between two words',
    [
      [' dan', 120],
      ['2526015\n', 8],
      [' banjir', 120],
      ['2526016 - Al 2\n', 20],
    ],
    'Macet dan banjir',
    ['2526015 Macet dan', '2526016 - Al 2 Macet dan banjir'],
  ],
  ['a number typed by a person', [['2526015\n', 80]], 'Macet2526015', []],
  ['letters that quick hands roll over', [[' total\n', 40]], 'Macet total', []],
])('in a field, %s', (_, strokes, reason, cards) => {
  booked.length = 0;
  const box = document.body.appendChild(document.createElement('div'));
  const root = createRoot(box);
  act(() => root.render(<Gate />));
  const field = box.querySelector('input')!;
  let time = 0;
  for (const [keys, gap] of strokes) {
    time += 500;
    for (const letter of keys) {
      const key = letter === '\n' ? 'Enter' : letter;
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      time += gap;
      // An event's own timeStamp can't be assigned, so a property on the event covers it and no
      // real waiting is needed.
      Object.defineProperty(event, 'timeStamp', { value: time });
      act(() => void field.dispatchEvent(event));
      // As in a browser, a key whose default was prevented types nothing.
      if (event.defaultPrevented || key === 'Enter') continue;
      // Uses the prototype's setter, past the one React puts on the element; otherwise React would
      // see no change and skip onChange.
      Reflect.set(HTMLInputElement.prototype, 'value', field.value + key, field);
      act(() => void field.dispatchEvent(new InputEvent('input', { bubbles: true })));
    }
  }
  expect([field.value, booked]).toEqual([reason, cards]);
  act(() => root.unmount());
});
