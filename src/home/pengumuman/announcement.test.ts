import { expect, test } from 'vitest';
import { attachmentLink } from './announcement';

test.each([
  [' sekolah.example/denah.pdf ', 'https://sekolah.example/denah.pdf'],
  ['http://sekolah.example', 'http://sekolah.example'],
  ['mailto:tu@sekolah.example', 'mailto:tu@sekolah.example'],
  ['/kalender', '/kalender'],
  // Left as it is, so that the check for unsafe addresses sees it.
  ['JavaScript:alert(1)', 'JavaScript:alert(1)'],
  ['  ', null],
])('the attachment "%s" is stored as %s', (typed, stored) => {
  expect(attachmentLink(typed)).toBe(stored);
});
