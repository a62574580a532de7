import { expect, test } from 'vitest';
import { kkmForClass } from './kkm';

test.each([
  ['xi-IPA-1', { default: 70, XI: 78 }, 78],
  ['10A', { default: 70, '10': 72 }, 72],
  ['TK A', { default: 70, Lainnya: 60 }, 60],
  ['X-1', { default: 70, XI: 78 }, 70],
  ['X-1', { default: 0 }, 75],
  [null, { default: 70, Lainnya: 60 }, 70],
  ['X-1', undefined, 75],
])('class %j with %j passes from %i on', (kelas, kkmMap, kkm) => {
  expect(kkmForClass(kelas, kkmMap)).toBe(kkm);
});
