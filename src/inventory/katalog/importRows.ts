import { isSameValue } from '@/core/lib/changes';
import { uuidOf } from '@/core/lib/uuid';
import { recordsBelow, type SheetRecord, TEMPLATE_HEAD_ROW } from '@/core/spreadsheet/importSheet';
import type { CellValue, SheetContent } from '@/core/spreadsheet/workbookTask';
import type { InventoryAsset } from '../assets/assets';

export const TEMPLATE_TITLE = 'TEMPLATE IMPORT DATA ASET INVENTARIS (JANGAN UBAH HEADER DI BARIS 3)';

export type ImportedAsset = Pick<
  InventoryAsset,
  | 'kode_inventaris'
  | 'harga_satuan'
  | 'jumlah'
  | 'kondisi'
  | 'keterangan'
  | 'nama_lokasi'
  | 'sumber_dana'
  | 'nama_barang'
> & { kategori: string };

/** What the template shows in its first rows. */
export const EXAMPLES = [
  {
    'Kode Inventaris': 'INV-2024-001',
    'Nama Barang': 'Laptop ASUS',
    Kategori: 'elektronik',
    Harga: 8_500_000,
    Jumlah: 10,
    Kondisi: 'baik',
    Keterangan: 'Bantuan 2024',
    Lokasi: 'Lab Komputer',
    'Sumber Dana': 'BOS',
  },
  {
    'Nama Barang': 'Meja Guru',
    Kategori: 'meubelair',
    Harga: 450_000,
    Jumlah: 5,
    Kondisi: 'baik',
    Keterangan: 'Pengadaan',
    Lokasi: 'Kelas 10',
    'Sumber Dana': 'Yayasan',
  },
];

/**
 * The assets of a sheet: of our own template, where examples that nobody has touched are left out, or of any other list
 * with its column heads in the first row. None of a sheet whose heads nobody knows.
 */
export function importedAssets({ rows }: Pick<SheetContent, 'rows'>): ImportedAsset[] {
  const isTemplate = String(rows[0]?.[0] ?? '').trim() === TEMPLATE_TITLE;
  const examples = isTemplate ? EXAMPLES.map(cells => mapImportRow({ cells })) : [];
  const records = recordsBelow(rows, isTemplate ? TEMPLATE_HEAD_ROW : 1);
  const unclear = records.filter(({ cells }) => isUnclear(priceIn(cells)));
  if (unclear.length > 0) throw new UnclearPrice(unclear);
  const assets = records.map(mapImportRow);
  // Without a single name the first row held no column heads.
  if (!assets.some(({ nama_barang }) => nama_barang)) return [];
  return assets.filter(asset => !examples.some(example => isSameValue(example, asset)));
}

/** Gives each row an id that it has again when its file is chosen once more. Rows that say the same are counted apart. */
export function identified(
  idSekolah: string,
  assets: readonly ImportedAsset[],
): (ImportedAsset & { id: string })[] {
  const seen = new Map<string, number>();
  return assets.map(asset => {
    const text = JSON.stringify([idSekolah, asset]);
    const count = (seen.get(text) ?? 0) + 1;
    seen.set(text, count);
    return { ...asset, id: uuidOf(text + count) };
  });
}

const asKey = (text: string) => text.toLowerCase().replaceAll(' ', '_');

/** "8.500.000" and "Rp8,500,000" are eight and a half million: spreadsheets write it either way. */
const GROUPED = /^\s*[+-]?\d{1,3}([.,])\d{3}(?:\1\d{3})*(?!\d)/;

const ungrouped = (text: string) =>
  text.replace(/^\s*rp\.?\s*/i, '').replace(GROUPED, amount => amount.replace(/[.,]/g, ''));

function wholeNumber(value: CellValue): number | null {
  const number = Number.parseInt(typeof value === 'string' ? ungrouped(value) : String(value), 10);
  return Number.isNaN(number) ? null : number;
}

const priceIn = (cells: SheetRecord['cells']): CellValue => cells.Harga || cells.Nilai;

/** "8,5 juta" must not become Rp 8. */
const isUnclear = (price: CellValue) =>
  typeof price === 'string' && /\d/.test(price) && !/^\s*[+-]?\d+(?:[.,]\d*)?[\s-]*$/.test(ungrouped(price));

export class UnclearPrice extends Error {
  constructor(records: readonly SheetRecord[]) {
    const rows = records.slice(0, 5).map(({ row, cells }) => `baris ${row} ("${priceIn(cells)}")`);
    const more = records.length > rows.length ? `, dan ${records.length - rows.length} baris lain` : '';
    super(
      `Harga tidak terbaca di ${rows.join(', ')}${more}. Tulis dengan angka saja, lalu pilih file ini lagi.`,
    );
  }
}

/** An asset from a row of a sheet, whichever of the usual column names it has. */
export function mapImportRow({ cells }: Pick<SheetRecord, 'cells'>): ImportedAsset {
  const first = (...names: string[]): CellValue => names.map(name => cells[name]).find(Boolean);
  const text = (...names: string[]) => String(first(...names) ?? '').trim();
  const price = priceIn(cells);
  const count = first('Jumlah', 'Qty');
  return {
    kode_inventaris: text('Kode Inventaris', 'Kode', 'kode'),
    nama_barang: text('Nama Aset', 'Nama Barang', 'nama'),
    kategori: asKey(text('Kategori', 'kategori') || 'aset_tetap_lainnya'),
    harga_satuan: price ? wholeNumber(price) : 0,
    jumlah: count ? wholeNumber(count) : 1,
    kondisi: asKey(text('Kondisi') || 'baik'),
    keterangan: text('Keterangan'),
    nama_lokasi: text('Lokasi', 'Ruang') || null,
    sumber_dana: text('Sumber Dana') || 'Pembelian',
  };
}
