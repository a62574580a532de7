/*
 * Checks how holidays are made from a service's answer and from the fixed dates, without any
 * network or database.
 */
import { expect, test } from 'vitest';
import { holidaysIn, missingHolidays, nationalHolidays } from './holidays';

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
  // The bare list must give the same result as the list wrapped in `data`.
  expect(holidays).toEqual(nationalHolidays(2026, holidaysIn(answer.data)));
  // Numbers are given after filtering: 17 August is fourth in the answer but gets 1. Its empty
  // description becomes "Libur Nasional".
  expect(holidays.map(({ id, nama, jenis }) => [id, nama, jenis])).toEqual([
    ['KAL_NAS_2026_20260320_0', 'CUTI BERSAMA Idul Fitri', 'Cuti Bersama'],
    ['KAL_NAS_2026_20260817_1', 'Libur Nasional', 'Libur Nasional'],
  ]);
});

test('without a connection only days of a fixed date are added, and none that the calendar has', () => {
  const event = (tanggal: string, jenis: string) => ({
    id: tanggal,
    id_sekolah: 'A',
    tanggal,
    tanggal_akhir: null,
    nama: '',
    jenis,
  });
  // Christmas is already a day off and is skipped; 17 August holds only a ceremony, so the holiday
  // is still added.
  const known = [event('2028-12-25', 'Libur Nasional'), event('2028-08-17', 'Upacara')];
  expect(missingHolidays(2028, known).map(({ tanggal }) => tanggal)).toEqual([
    '2028-01-01',
    '2028-05-01',
    '2028-06-01',
    '2028-08-17',
  ]);
});
