/*
 * Builds the description of a protected worksheet for entering assets in bulk: two merged banner
 * rows, a coloured head row, example rows and the cells left open for typing. It only returns
 * data, a SheetTask, and writes no workbook itself. The column table drives widths, keys, merges,
 * borders and the dropdowns' positions, so these follow when a column is moved or added.
 */
import { settings } from '@/core/settings';
import { headStyles, solidFill, TEMPLATE_HEAD_ROW, thinBorder } from '@/core/spreadsheet/importSheet';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { CONDITIONS, DEFAULT_ASSET_CATEGORIES } from '../assets/assets';
import { EXAMPLES, TEMPLATE_TITLE } from './importRows';

/**
 * The order here is the order in the sheet, counted from 1. Each header also becomes the key of
 * its column, so it must match the property names in the example rows. The note on the code column
 * is fixed to column 1 and does not follow a move.
 */
const COLUMNS: { header: string; width: number; numFmt?: string }[] = [
  { header: 'Kode Inventaris', width: 20 },
  { header: 'Nama Barang', width: 30 },
  { header: 'Kategori', width: 20 },
  { header: 'Harga', width: 15, numFmt: '#,##0' },
  { header: 'Jumlah', width: 10, numFmt: '0' },
  { header: 'Kondisi', width: 15 },
  { header: 'Keterangan', width: 30 },
  { header: 'Lokasi', width: 20 },
  { header: 'Sumber Dana', width: 15 },
];

const FIRST_ROW = TEMPLATE_HEAD_ROW + 1;
/**
 * Dropdowns and unlocked cells share this last row, so no open row below the head lacks its
 * choices.
 */
const LAST_ROW = 1000;
const DARK = 'FF0F172A';
const MIDDLE = { horizontal: 'center', vertical: 'middle' } as const;
const across = (row: number) => ({ startRow: row, startCol: 1, endRow: row, endCol: COLUMNS.length });
/**
 * Finds the column by its header: "Kondisi" has index 5, so col is 6. A header that isn't in the
 * table would give 0, which is no column. The words become one quoted, comma-separated list, as
 * spreadsheets expect for inline choices; a word with a comma in it would split into two choices.
 */
const among = (column: string, words: readonly string[]) => ({
  col: COLUMNS.findIndex(({ header }) => header === column) + 1,
  startRow: FIRST_ROW,
  endRow: LAST_ROW,
  list: `"${words.join()}"`,
});

/** The sheet that people fill in to bring many assets at once. */
export const assetTemplate = (): SheetTask => ({
  sheetName: 'Template Import',
  creator: 'TaviNelo',
  sheetOptions: { columnWidth: 20 },
  freezeRow: TEMPLATE_HEAD_ROW,
  heights: { 2: 25, 3: 25 },
  headerRows: [
    {
      values: [TEMPLATE_TITLE],
      style: {
        font: { bold: true, size: 12, color: { argb: 'FFFFFFFF' } },
        fill: solidFill(DARK),
        alignment: MIDDLE,
      },
    },
    {
      values: [
        '💡 PETUNJUK: Jika barang baru, KOSONGKAN saja kolom "Kode Inventaris". Aplikasi otomatis membuatkannya sesuai referensi setting Kategori Anda!',
      ],
      style: {
        font: { bold: true, italic: true, size: 10, color: { argb: DARK } },
        fill: solidFill('FFFDE047'),
        alignment: MIDDLE,
      },
    },
  ],
  merges: [across(1), across(2)],
  columns: COLUMNS.map(column => ({ ...column, key: column.header })),
  rows: EXAMPLES,
  styles: [
    ...headStyles(TEMPLATE_HEAD_ROW, COLUMNS.length, 'FF10B981'),
    ...EXAMPLES.flatMap((_, row) =>
      COLUMNS.map((_, column) => ({
        row: FIRST_ROW + row,
        col: column + 1,
        border: thinBorder('FFEEEEEE'),
      })),
    ),
  ],
  notes: [
    {
      row: TEMPLATE_HEAD_ROW,
      col: 1,
      title: 'KOSONGKAN JIKA BARU',
      text: 'Sistem akan membuatkan otomatis sesuai referensi pengaturan Kategori.',
    },
  ],
  choices: [
    {
      ...among(
        'Kategori',
        DEFAULT_ASSET_CATEGORIES.map(({ nama_kategori }) => nama_kategori),
      ),
      refusal: {
        title: 'Kategori Tidak Valid',
        text: 'Mohon pilih kategori dari dropdown yang tersedia.',
      },
    },
    {
      ...among(
        'Kondisi',
        CONDITIONS.map(({ value }) => value),
      ),
      refusal: { title: 'Kondisi Tidak Valid', text: 'Mohon pilih kondisi dari dropdown yang tersedia.' },
    },
    among('Sumber Dana', ['BOS', 'RKAS', 'Yayasan', 'Pemerintah', 'Hibah', 'Mandiri', 'Lainnya']),
  ],
  protection: {
    password: settings.SHEET_PROTECTION_PASSWORD,
    open: { ...across(FIRST_ROW), endRow: LAST_ROW },
  },
});
