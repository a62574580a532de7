// @vitest-environment happy-dom
import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { AmountField } from './AmountField';
import { CountField } from './CountField';
import { DateField } from './DateField';
import { NumberField } from './NumberField';

// Tells React that updates here are wrapped in act; without it React warns about each one.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

type Value = number | null;
type Draw<Kept> = (value: Kept, onChange: (value: Kept) => void) => ReactNode;

/** Types into a field key by key, as a form that keeps what the field tells it; gives what is kept, and shown once it is left. */
function type<Kept>(draw: Draw<Kept>, first: Kept, texts: Iterable<string>) {
  let kept = first;
  // The box has to be in the document, or the field could not take the focus.
  const box = document.body.appendChild(document.createElement('div'));
  const root = createRoot(box);
  // Plays the parent of a controlled field: what the field reports is kept and handed straight
  // back as its value, so a field that reformats too early would spoil the next key.
  const keep = (value: Kept) => {
    kept = value;
    root.render(draw(kept, keep));
  };
  act(() => keep(first));
  const field = box.querySelector('input')!;
  act(() => field.focus());
  // React puts its own value setter on the element to notice changes. Writing through the
  // prototype's setter bypasses it; otherwise React would take the input event for no change and
  // drop it.
  const write = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
  for (const text of texts) {
    // A single character is added to what the field shows by now, a longer text replaces it. So
    // the string "85,5" is typed key by key, while a list gives the whole text after each step.
    write.call(field, text.length > 1 ? text : field.value + text);
    act(() => void field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' })));
  }
  act(() => field.blur());
  // Read after the blur, when the field has tidied its text, and before unmounting removes it.
  const shown = field.value;
  act(() => root.unmount());
  return [kept, shown];
}

/**
 * Null stands for a field that has reported nothing yet; it shows 75 meanwhile.
 */
const count: Draw<Value> = (value, onChange) => (
  <CountField min={5} max={100} value={value ?? 75} onChange={onChange} />
);

it.each<[string, Draw<Value>, number, string]>([
  ['85,5', (value, onChange) => <NumberField value={value} onChange={onChange} />, 85.5, '85,5'],
  ['50000,00', (value, onChange) => <AmountField value={value} onChange={onChange} />, 50_000, '50.000'],
])('"%s" keeps its comma while it is typed', (keys, draw, value, shown) => {
  expect(type(draw, null, keys)).toEqual([value, shown]);
});

// With a range of 5 to 100, 777 and 7775 are not reported, so 77 stays kept. "-4" never reports
// anything, which leaves null.
it.each([
  [['33', '33,', '33,33'], 33, '33'],
  [['72.5', '72.50'], 72, '72'],
  // What lies outside stands as it was typed, and the last that did not counts.
  [['77', '777', '7775'], 77, '7775'],
  [['-4'], null, '-4'],
])('a count typed as %j is %s, and shown as "%s"', (texts, value, shown) => {
  expect(type(count, null, texts)).toEqual([value, shown]);
});

// A date input fills up the year while it is typed, so 2026 passes through 0002, 0020 and 0202.
// Left at two digits, the year gets its century; left at three, the former date returns.
it.each([
  [['0002-01-05', '0020-01-05', '0202-01-05', '2026-01-05'], '2026-01-05'],
  [['0002-01-05', '0026-01-05'], '2026-01-05'],
  [['0008-01-05', '0080-01-05'], '1980-01-05'],
  [['0002-01-05', '0020-01-05', '0202-01-05'], '2027-07-14'],
])('a date typed as %j is %s', (texts, day) => {
  const draw: Draw<string> = (value, onChange) => <DateField value={value} onChange={onChange} />;
  expect(type(draw, '2027-07-14', texts)).toEqual([day, day]);
});

it('an amount that arrives in an entered field gives way like the old one, until somebody has typed', () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  // Renders into the same root each time, so the field stays the same element and keeps its focus.
  const arrive = (value: number) =>
    act(() => root.render(<AmountField aria-label="Tarif" value={value} onChange={vi.fn()} />));
  arrive(350_000);
  const field = document.querySelector<HTMLInputElement>('[aria-label="Tarif"]')!;
  const selected = () => field.value.slice(field.selectionStart!, field.selectionEnd!);
  act(() => field.focus());
  arrive(360_000);
  expect(selected()).toBe('360.000');
  // The text itself is unchanged: the input event alone must end the selecting, so the next amount
  // arrives with nothing selected.
  act(() => void field.dispatchEvent(new InputEvent('input', { bubbles: true })));
  arrive(370_000);
  expect(selected()).toBe('');
  act(() => root.unmount());
});
