/*
 * Checks which dropped files pass a chooser's filter, by the end of the name or by the type, and
 * how kinds and sizes are worded.
 */
import { expect, test } from 'vitest';
import { describeKinds, describeSize, isAccepted } from './fileKinds';

test.each([
  ['surat.PDF', '', '.pdf,image/*', true],
  ['foto.jpg', 'image/jpeg', 'image/*', true],
  ['logo.svg', 'image/svg+xml', 'image/*', false],
  ['bukti.html', 'text/html', 'image/*,application/pdf', false],
  ['nilai.xlsx', '', '.xlsx,.xls,.csv', true],
  ['foto.jpg.exe', '', '.jpg', false],
])('%s (%s) for %s: %s', (name, type, accept, accepted) => {
  expect(isAccepted({ name, type }, accept)).toBe(accepted);
});

test('kinds and sizes are told in words', () => {
  // "image/jpeg" and ".jpg" both become JPG, and a set keeps one of them.
  expect(describeKinds('image/jpeg, .jpg,.png,application/pdf')).toBe('JPG, PNG, atau PDF');
  expect([820_400, 1_440_000].map(describeSize)).toEqual(['820 KB', '1,4 MB']);
});
