import { expect, test } from 'vitest';
import { holidaysIn, nationalHolidays } from './holidays';

test('only dated days of the year become holidays, numbered in their order, each with its kind', () => {
  const answer = {
    data: [
      { description: 'Tanpa tanggal' },
      { date: '2026-03-20', description: 'CUTI BERSAMA Idul Fitri' },
      { date: '2027-01-01', description: 'Tahun berikutnya' },
      { date: '2026-08-17', description: '' },
    ],
  };
  const holidays = nationalHolidays(2026, holidaysIn(answer));
  expect(holidays).toEqual(nationalHolidays(2026, holidaysIn(answer.data)));
  expect(holidays.map(({ id, nama, jenis }) => [id, nama, jenis])).toEqual([
    ['KAL_NAS_2026_20260320_0', 'CUTI BERSAMA Idul Fitri', 'Cuti Bersama'],
    ['KAL_NAS_2026_20260817_1', 'Libur Nasional', 'Libur Nasional'],
  ]);
});
