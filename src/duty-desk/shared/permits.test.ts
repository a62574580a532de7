/*
 * Checks what the gate reads from a permit: the id in a scanned code, the time of return and
 * whether its kind lets a student out.
 */
import { expect, it } from 'vitest';
import { parsePermitQr, passesGate, returnTime } from './permits';

// An id in the query wins over a path segment, so "x" is passed over; a bare id gives null.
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

it('has no return for who went home', () => {
  const times = ['Pulang', 'Sudah Kembali'].map(status => returnTime({ status, waktu_kembali: '09:33:00' }));
  expect(times).toEqual([null, '09:33:00']);
});

// The first four kinds pass, a missing one included.
it('lets a child that its parents ask for through the gate, too', () => {
  const kinds = [null, 'Meninggalkan Kelas', 'Izin', 'Sakit', 'Masuk Kelas', 'Membawa Alat Elektronik'];
  expect(kinds.filter(kategori_izin => passesGate({ kategori_izin }))).toEqual(kinds.slice(0, 4));
});
