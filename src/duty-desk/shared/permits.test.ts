import { expect, it } from 'vitest';
import { parsePermitQr } from './permits';

it.each([
  ['https://sekolah.test/gate?id=abc-1_2', 'abc-1_2'],
  [' https://sekolah.test/gate/abc12/x ', 'abc12'],
  ['https://sekolah.test/gate/x?next=/gate?id=abc12&y', 'abc12'],
  ['TAVNL:IZIN: abc12 ', 'abc12'],
  ['abc12', null],
  ['https://sekolah.test/gate?id=', null],
  ['https://sekolah.test/gate-pass?id=abc12', null],
])('%s', (scanned, id) => {
  expect(parsePermitQr(scanned)).toBe(id);
});
