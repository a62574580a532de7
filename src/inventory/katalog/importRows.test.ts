/*
 * Checks the stock rules for damage and repair, then the reading of asset lists from spreadsheets.
 * The rules are fed plain counts of good and damaged units. The sheets are mostly given as rows in
 * memory, and the template also goes through a built workbook and back.
 */
import { expect, it } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { importedAssets, mapImportRow } from './importRows';
import { assetTemplate } from './importTemplate';
import { damageBy, refusalOf } from './repairs';

const stock = (jumlah: number, light: number, heavy: number) => ({
  jumlah,
  jumlah_rusak_ringan: light,
  jumlah_rusak_berat: heavy,
});

// The last pair is the change in light and heavy damage. A finished repair takes the named kind
// first and the rest from the other: 3 units against 2 light and 1 heavy give -2 and -1. It never
// goes below zero, and starting a service changes neither count.
it.each([
  ['selesai', 3, 'rusak_ringan', stock(10, 2, 1), [-2, -1]],
  ['selesai', 1, 'rusak_berat', stock(10, 2, 0), [-1, 0]],
  ['selesai', 2, 'rusak_ringan', stock(10, 0, 0), [0, 0]],
  ['rusak', 2, 'rusak_berat', stock(5, 2, 1), [0, 2]],
  ['mulai', 2, 'rusak_berat', stock(5, 2, 1), [0, 0]],
] as const)(
  '"%s" with %i units of %s moves them between good and damaged',
  (event, units, kind, from, by) => {
    const { rusak_ringan, rusak_berat } = damageBy(from, { event, units, kind });
    expect([rusak_ringan, rusak_berat]).toEqual(by);
  },
);

// The stock of 5 has 3 damaged and 2 good units. Starting service on 3 while 1 is already there
// fails, as 3 - 1 = 2 remain; finishing 4 passes when 4 are in service.
it.each([
  ['selesai', 4, 1, 'Hanya ada 3 barang berstatus rusak'],
  ['selesai', 4, 4, null],
  ['rusak', 3, 0, 'Hanya ada 2 barang berstatus baik'],
  ['mulai', 0, 0, 'Jumlah barang harus minimal 1'],
  ['mulai', 3, 1, 'Hanya ada 2 barang rusak yang belum diservis'],
  ['mulai', 3, 0, null],
] as const)('answers "%s" of %i units while %i are in service: %s', (event, units, inService, answer) => {
  expect(refusalOf(stock(5, 2, 1), inService, { event, units })).toBe(answer);
});

it('takes from its own template what was written into it, and no example', async () => {
  const template = assetTemplate();
  const read = async (rows: SheetTask['rows']) =>
    importedAssets(readSheet(await buildWorkbook({ ...template, rows }), 0));
  expect(await read(template.rows)).toEqual([]);
  const [laptops, tables] = template.rows;
  // The untouched laptop row is dropped as an example, while the table row counts as the user's
  // own once its amount is 6 instead of 5.
  expect(await read([laptops!, { ...tables, Jumlah: 6 }])).toMatchObject([
    { nama_barang: 'Meja Guru', kategori: 'meubelair', jumlah: 6, sumber_dana: 'Yayasan' },
  ]);
});

it('takes nothing from a list with a title above its heads', () => {
  const list = [
    ['Nama Barang', 'Jumlah'],
    ['Meja', 12],
  ];
  expect(importedAssets({ rows: list })).toHaveLength(1);
  // The title is taken for the head row, so no record gets a name and the whole sheet is turned
  // down.
  expect(importedAssets({ rows: [['DAFTAR INVENTARIS'], ...list] })).toEqual([]);
});

it('names the rows whose price could mean anything', () => {
  const sheet = (...prices: string[]) => ({
    rows: [['Nama Barang', 'Harga'], ...prices.map(price => ['Meja', price])],
  });
  // The row numbers are those of the sheet: the heads are row 1 and the readable price is row 2.
  expect(() => importedAssets(sheet('450.000', '8,5 juta', '2 x 400.000'))).toThrow(
    'Harga tidak terbaca di baris 3 ("8,5 juta"), baris 4 ("2 x 400.000").',
  );
  const fine = importedAssets(sheet('Rp 450.000,-', 'hibah', '-', '12500,50'));
  // "hibah" holds no digit, so it raises no error and gives null. Decimals are cut off, not
  // rounded.
  expect(fine.map(({ harga_satuan }) => harga_satuan)).toEqual([450_000, null, 0, 12_500]);
});

// A dot or comma groups thousands just when three digits follow, so "1.200" is 1200 but "1.5" is
// 1. An amount of 0 counts as left out and becomes 1, while a word such as "banyak" gives null.
it.each([
  [
    { Harga: '8.500.000', Jumlah: '1.200' },
    { harga_satuan: 8_500_000, jumlah: 1200 },
  ],
  [
    { Harga: 'Rp 450.000,00', Qty: '12 buah' },
    { harga_satuan: 450_000, jumlah: 12 },
  ],
  [
    { Harga: 'Rp8,500,000', Jumlah: '1,200' },
    { harga_satuan: 8_500_000, jumlah: 1200 },
  ],
  [
    { Harga: '8,500,000.00', Jumlah: 1 },
    { harga_satuan: 8_500_000, jumlah: 1 },
  ],
  [
    { Nilai: 1500.75, Jumlah: 0 },
    { harga_satuan: 1500, jumlah: 1 },
  ],
  [
    { Harga: '1.5', Jumlah: 'banyak' },
    { harga_satuan: 1, jumlah: null },
  ],
  [
    { Kategori: 'Alat Tulis Kantor ', Kondisi: 'Rusak Ringan ' },
    { kategori: 'alat_tulis_kantor', kondisi: 'rusak_ringan' },
  ],
  [
    { 'Kolom lain': 'x' },
    { kategori: 'aset_tetap_lainnya', kondisi: 'baik', sumber_dana: 'Pembelian', nama_lokasi: null },
  ],
])('reads %j as people mean it', (cells, expected) => {
  expect(mapImportRow({ cells })).toMatchObject(expected);
});
