/*
 * Checks what a desk form turns into and how the desk's list is sorted. The first test sends one
 * form for two students through permitRows and conductRows with a fixed entry time, so status,
 * times and violation can be compared exactly. The second hands inDeskOrder four permits in mixed
 * order.
 */
import { expect, it } from 'vitest';
import type { SessionUser } from '@/core/session/sessionRecord';
import { conductRows, type PermitForm, permitRows } from './permitForm';
import { inDeskOrder } from './permitList';
import type { Permit } from './queries';

const user = { id_sekolah: 'A', nama: 'Rina', tahun_ajaran: '2026/2027', semester: 'Genap' } as SessionUser;
const students = [
  { nis: '1', nama: 'Adi', kelas: 'X-1' },
  { nis: '2', nama: 'Ayu', kelas: 'X-2' },
];
/**
 * Month 0 is January, hence the expected 2027-01-04. The 30 seconds show that stored times are cut
 * to the minute: 09:05:00 is expected.
 */
const entryOf = (id: string) => ({ id, at: new Date(2027, 0, 4, 9, 5, 30) });

it.each<[PermitForm['category'], PermitForm['kind'], string, string | null, string | undefined]>([
  ['Meninggalkan Kelas', 'sementara', 'Disetujui Piket', null, undefined],
  ['Meninggalkan Kelas', 'pulang', 'Pulang', '09:05:00', undefined],
  ['Atribut Tidak Lengkap', 'pulang', 'Selesai', null, 'Atribut Seragam Tidak Lengkap'],
  ['Masuk Kelas', 'sementara', 'Selesai', null, 'Terlambat Masuk Sekolah/Kelas'],
  ['Membawa Alat Elektronik', 'sementara', 'Selesai', null, undefined],
])('%s (%s) begins as "%s"', (category, kind, status, waktu_kembali, violation) => {
  const form = { students, category, kind, reason: 'Buku' };
  const permits = permitRows(user, form, entryOf);
  expect(permits).toMatchObject([
    { nis: '1', status, waktu_keluar: '09:05:00', waktu_kembali, tanggal: '2027-01-04' },
    { nis: '2', status },
  ]);
  const conduct = conductRows(user, form, entryOf);
  // Each of the two students gets a conduct row, so the violation is expected twice.
  expect(conduct.map(row => row.bentuk_pelanggaran)).toEqual(violation ? [violation, violation] : []);
});

it('shows first who is out or about to go, the latest first', () => {
  const permits = [
    { id: 'a', status: 'Disetujui Piket', waktu_keluar: '08:00:00' },
    { id: 'b', status: 'Selesai', waktu_keluar: '10:00:00' },
    { id: 'c', status: 'Disetujui', waktu_keluar: null },
    { id: 'd', status: 'Belum Kembali', waktu_keluar: '09:10:00' },
  ] as Permit[];
  // Both d and a are active, and d left later. Of the rest, c has no exit time, which compares as
  // an empty string and so comes last.
  expect(inDeskOrder(permits).map(({ id }) => id)).toEqual(['d', 'a', 'b', 'c']);
});
