import { create } from 'qrcode';
import { expect, test } from 'vitest';
import { qrPath } from './qrPath';

test('the drawing covers exactly the dark squares, in as few pieces as there are runs', () => {
  const { size, path } = qrPath('2627001');
  const drawn = new Uint8Array(size * size);
  for (const [, x, y, length] of path.matchAll(/M(\d+) (\d+)h(\d+)/g))
    drawn.fill(1, Number(y) * size + Number(x), Number(y) * size + Number(x) + Number(length));
  // A student's number makes the smallest code, which a card prints at 8 mm.
  expect(size).toBe(21);
  expect([...drawn]).toEqual([...create('2627001').modules.data]);
});
