import { expect, it } from 'vitest';
import { marksFromPermits, permitBadge } from './permits';

it.each([
  ['Disetujui', 'Sakit demam', 'Sakit', '✅ Dispensasi Disetujui: Sakit demam (10:05)'],
  ['Pulang', 'Meninggalkan Kelas', 'Izin', '🚨 Izin Piket: Meninggalkan Kelas (10:05)'],
  ['Belum Kembali', 'Sakit', undefined, '🚨 Izin Piket: Sakit (10:05)'],
  ['Diajukan Ortu', 'Izin', undefined, '📩 Pengajuan Izin Ortu: Izin (10:05)'],
])('takes a permit "%s" for "%s" as %s', (status, kategori_izin, mark, text) => {
  const permit = { nis: 'A', status, kategori_izin, waktu_keluar: '10:05:00' };
  expect(marksFromPermits([permit]).A).toBe(mark);
  expect(permitBadge(permit).text).toBe(text);
});
