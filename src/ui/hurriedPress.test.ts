// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { layersChanged } from './hurriedPress';

// The button and field outside the div belong to the page, whose layer is null; the attribute on
// the div makes it a layer of its own.
document.body.innerHTML = `
  <button id="below"></button><input id="field">
  <div data-base-ui-portal><button id="answer"></button><input id="prompt"></div>`;

/** Whether the last of the keys still does something, each "ms place key"; the dialog opens or closes at 1000. */
function lastCounts(keys: string): boolean {
  // `layersChanged` takes its moment from this clock, so the change counts as 1000 whenever the
  // test really runs.
  vi.spyOn(performance, 'now').mockReturnValue(1000);
  let counts = false;
  let hasChanged = false;
  for (const press of keys.split(', ')) {
    const [ms, place, key, held] = press.split(' ');
    // The change comes just before the first key later than 1000, so earlier keys still meet the
    // old layers.
    if (!hasChanged && Number(ms) > 1000) {
      hasChanged = true;
      layersChanged(true);
    }
    const event = new KeyboardEvent('keydown', {
      key: key === 'Space' ? ' ' : key,
      repeat: held === 'held',
      bubbles: true,
      cancelable: true,
    });
    // An event's own time is read-only; a property on the event itself hides it.
    Object.defineProperty(event, 'timeStamp', { value: Number(ms) });
    document.getElementById(place!)!.dispatchEvent(event);
    // A swallowed key has its default prevented. Each turn overwrites the result, so only the last
    // key decides.
    counts = !event.defaultPrevented;
  }
  return counts;
}

// Enter at 100 and 1100 is no double press, being 1000 ms apart, yet the second comes 100 ms after
// the change, under the 250 needed to see it. Enter at 980 and 1500 passes both limits: 520 ms
// apart, 500 after the change.
it.each([
  ['980 below Enter, 1250 answer Enter', false, 'the second of two presses answers nothing'],
  ['980 below Enter, 1250 prompt Enter', false, 'nor in the field of a prompt'],
  ['980 answer Space, 1250 below Space', false, 'nor below a dialog that has closed'],
  ['100 below Enter, 1100 answer Enter', false, 'nor before anybody has seen what opened late'],
  ['980 below Enter, 1900 answer Enter held', false, 'nor does a key that is held'],
  ['980 below Enter, 1500 answer Enter', true, 'a press of its own does'],
  ['100 answer Enter, 1300 below Enter', true, 'so does one after a slow closing'],
  ['980 below Enter, 1100 answer Tab, 1200 answer Enter', true, 'a quick hand goes to another button'],
  ['980 below Enter, 1100 prompt a, 1200 prompt Enter', true, 'a quick hand fills a prompt'],
  ['980 field Enter, 1100 below Enter', true, 'the layer that was pressed before goes on'],
  ['980 field Enter, 1200 answer 7, 1210 answer Enter', true, 'a scanner closes the word on its last card'],
  ['900 field a, 1100 answer Space', false, 'a blank that is typed on answers nothing'],
  [
    '900 field a, 1300 answer b, 1700 answer Tab, 2100 answer Enter',
    false,
    'nor does the end of a long text',
  ],
  ['900 field a, 1300 answer b, 1900 answer Enter', true, 'after a pause it was meant'],
  ['2000 below a, 2200 below Space', false, 'a blank between two words presses no button'],
  ['2000 field a, 2100 field Tab, 2200 below Space', true, 'one after Tab does'],
])('%s: %s, %s', (keys, counts) => expect(lastCounts(keys)).toBe(counts));
