/*
 * These tests drive the import from sheet rows to the finished plan. Cells are given as plain
 * records or arrays, apart from the first test, which writes the template to a real workbook and
 * reads it back. The expected texts are the Indonesian messages people see, so rewording a message
 * in staffSheets means changing it here too.
 */
import { expect, test } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import type { SheetRecord } from '@/core/spreadsheet/importSheet';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { planStaffImport, staffRecords, staffTemplate } from './staffSheets';

/**
 * Rows are numbered from 4, where data starts in the template, so the second record given is
 * reported as row 5. The number 900 stands in for somebody already registered.
 */
const plan = (...rows: SheetRecord['cells'][]) =>
  planStaffImport(
    rows.map((cells, index) => ({ row: index + 4, cells })),
    'A',
    number => number === '900',
  );

test('the template is read as it was filled in, without its example', async () => {
  // The example and the member share a number and differ by one letter, Santoso against Santosa.
  // The example is skipped before its number is noted, so the member is not refused as a
  // duplicate.
  const [example] = staffRecords(readSheet(await buildWorkbook(staffTemplate()), 0).rows);
  const member = { ...example!.cells, 'Nama Lengkap (Wajib)': 'Budi Santosa, S.Pd.' };
  const { rows, refused } = plan(example!.cells, member);
  expect(refused).toEqual([]);
  expect(rows).toEqual([
    {
      id_sekolah: 'A',
      nip_nik: '198001012005011001',
      nama: 'Budi Santosa, S.Pd.',
      jk: 'L',
      tempat_lahir: 'Bandung',
      tanggal_lahir: '1980-01-01',
      tanggal_masuk: '2005-01-01',
      jabatan_struktural: 'Guru Kelas',
      mata_pelajaran: 'Matematika',
      no_hp: '081234567890',
      alamat: 'Jl. Merdeka No. 1, Bandung',
      status_aktif: true,
    },
  ]);
});

test('a list of one’s own is read below its heads, wherever they stand', () => {
  // Three rows of title put the heads in row 4 and Ani in row 5, which is the row the record must
  // report.
  const title = [['SMA Nusantara'], ['Data Guru'], []];
  const [record] = staffRecords([...title, ['No', 'Nama', 'NIP'], [1, 'Ani', '7']]);
  expect(record).toEqual({ row: 5, cells: { No: 1, Nama: 'Ani', NIP: '7' } });
  expect(() => staffRecords([...title, ['Pegawai', 'Nomor'], ['Ani', '7']])).toThrow('Judul kolom');
  expect(() => staffRecords([])).toThrow('kosong');
  expect(() => staffRecords([['NIP', 'Nama']])).toThrow('kosong');
});

test('every row that stays out is named with its reason', () => {
  // The rows are numbered 4 to 14. 3201234567890120 is refused although JavaScript holds it
  // exactly: a spreadsheet keeps 15 significant digits, so the last of its 16 may have been lost
  // before the file was read.
  const { rows, refused } = plan(
    { NIK: '1', Nama: 'Ani', JK: 'wanita' },
    { NIK: '1', Nama: 'Budi' },
    { NIK: '900', Nama: 'Cici' },
    { Nama: 'Dedi' },
    { NIK: 1.98e17, Nama: 'Euis' },
    { NIK: 3201234567890120, Nama: 'Euis' },
    { NIK: '1,98001E+17', Nama: 'Gita' },
    { NIK: 'Jumlah', Nama: '7 orang' },
    { NIK: '3', Nama: 'Hadi', 'No HP': '6,28123E+12' },
    { NIK: '4', Nama: 'Ida', 'Tanggal Masuk': 'Juli 2015' },
    { NIK: 2, Nama: 'Fajar', JK: 'l', 'No HP': 81234567890 },
  );
  // Ani has no phone, which leaves the text ending in a space. Fajar's phone was a number, and
  // gets back the leading zero that a numeric cell can't hold.
  expect(rows.map(({ nip_nik, nama, jk, no_hp }) => `${nip_nik} ${nama} ${jk} ${no_hp}`)).toEqual([
    '1 Ani P ',
    '2 Fajar L 081234567890',
  ]);
  expect(refused.map(({ row, nama, reason }) => `${row} ${nama}: ${reason}`)).toEqual([
    '5 Budi: NIP/NIK sama dengan baris 4',
    '6 Cici: NIP/NIK sudah terdaftar',
    '7 Dedi: Nama dan NIP/NIK wajib diisi',
    '8 Euis: NIP/NIK tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks',
    '9 Euis: NIP/NIK tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks',
    '10 Gita: NIP/NIK tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks',
    '11 7 orang: Nama dan NIP/NIK wajib diisi',
    '12 Hadi: No HP tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks',
    '13 Ida: Tanggal "Juli 2015" tidak terbaca; tulis seperti 1980-01-31',
  ]);
});

test.each([
  ['Tidak Aktif', false],
  ['Nonaktif', false],
  ['0', false],
  ['Cuti', true],
  ['', true],
])('the state "%s" counts as active: %s', (Status, active) => {
  expect(plan({ NIK: '1', Nama: 'Ani', Status }).rows[0]!.status_aktif).toBe(active);
});
