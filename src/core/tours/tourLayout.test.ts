/*
 * Pins the layout arithmetic to exact pixels under the default layout, first in a desktop-sized
 * window and then in a phone-sized one.
 */
import { expect, it } from 'vitest';
import { cardPlace, spotlightBox } from './tourLayout';

const desk = { width: 1280, height: 800 };

it('keeps the spotlight inside the window and large enough to see', () => {
  expect(spotlightBox({ x: 0, y: 0, width: 100, height: 40 }, 6, desk)).toEqual({
    x: 4,
    y: 4,
    width: 112,
    height: 52,
  });
  // 2 + 2 * 6 gives only 14, so the minimum of 24 decides.
  expect(spotlightBox({ x: 50, y: 50, width: 2, height: 2 }, 6, desk)).toMatchObject({
    width: 24,
    height: 24,
  });
});

// With 255 needed, the first span has 650 free below; the second has 200 below but 560 above; the
// third has 200 on either side.
it.each([
  ['below when there is room', { y: 100, height: 50 }, 164],
  ['above else', { y: 560, height: 40 }, 311],
  ['in the middle when neither fits', { y: 200, height: 400 }, 282.5],
])('places the card %s', (_, span, top) => {
  expect(cardPlace({ x: 600, width: 80, ...span }, desk)).toMatchObject({ top, width: 440, left: 420 });
});

it('places the card away from the element on phones', () => {
  const phone = { width: 390, height: 844 };
  expect(cardPlace({ x: 0, y: 700, width: 50, height: 50 }, phone)).toEqual({
    left: 14,
    width: 362,
    top: 68,
  });
  expect(cardPlace(null, phone)).toEqual({ left: 14, width: 362, bottom: 96 });
});
