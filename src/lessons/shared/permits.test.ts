/*
 * Pins which permits mark a student in advance, what the badge beside the name says and for whom a
 * leave counts as merely asked. The permits are built by hand.
 */
import { expect, it } from 'vitest';
import { askedFor, marksFromPermits, permitBadge } from './permits';

it.each([
  ['Disetujui', 'Sakit demam', 'Sakit', '✅ Dispensasi Disetujui: Sakit demam (10:05)'],
  ['Pulang', 'Meninggalkan Kelas', 'Izin', '🚨 Izin Piket: Meninggalkan Kelas (10:05)'],
  // The gate has noted a day's leave, perhaps by mistake.
  ['Belum Kembali', 'Sakit', 'Sakit', '🚨 Izin Piket: Sakit (10:05)'],
  ['Belum Kembali', 'Meninggalkan Kelas', undefined, '🚨 Izin Piket: Meninggalkan Kelas (10:05)'],
  ['Diajukan Ortu', 'Izin', undefined, '📩 Pengajuan Izin Ortu: Izin (10:05)'],
])('takes a permit "%s" for "%s" as %s', (status, kategori_izin, mark, text) => {
  const permit = { nis: 'A', status, kategori_izin, waktu_keluar: '10:05:00' };
  expect(marksFromPermits([permit]).A).toBe(mark);
  expect(permitBadge(permit).text).toBe(text);
});

it('leaves those to the teacher for whom a leave was asked that isn’t decided, or that the gate has ended', () => {
  // Four statuses times three kinds give twelve permits, each under its own nis so that none
  // overwrites another.
  const permits = ['Diajukan Ortu', 'Sudah Kembali', 'Selesai', 'Ditolak'].flatMap(status =>
    ['Izin', 'Meninggalkan Kelas', 'Masuk Kelas'].map(kategori_izin => ({
      nis: `${status}: ${kategori_izin}`,
      status,
      kategori_izin,
      waktu_keluar: null,
    })),
  );
  expect(marksFromPermits(permits)).toEqual({});
  // Without the first three no Diajukan Ortu permit is left. A refused leave isn't open either.
  expect(askedFor(permits.slice(3))).toEqual(['Sudah Kembali: Izin', 'Selesai: Izin']);
});
