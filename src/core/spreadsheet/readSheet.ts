import { read, utils } from '@e965/xlsx';
import type { SheetContent } from './workbookTask';

const UNREADABLE =
  'File tidak dapat dibaca. Pastikan file berformat .xlsx, .xls, atau .csv dan tidak dikunci kata sandi.';

/** Reads one sheet of an .xlsx, .xls or .csv file, row by row as it stands, blank rows included. */
export function readSheet(bytes: ArrayBuffer | Uint8Array, sheetIndex: number): SheetContent {
  const workbook = openWorkbook(bytes);
  const name = workbook.SheetNames[sheetIndex];
  if (name === undefined) throw new Error(`Lembar ke-${sheetIndex + 1} tidak ada di dalam file ini.`);
  const sheet = workbook.Sheets[name]!;
  const isEmpty = Object.keys(sheet).every(address => address.startsWith('!'));
  if (isEmpty || !sheet['!ref']) return { rows: [], sheetNames: workbook.SheetNames };
  // The sheet's own range begins at its first filled cell; callers count rows and columns from the sheet's corner.
  const range = { s: { r: 0, c: 0 }, e: utils.decode_range(sheet['!ref']).e };
  const rows = utils.sheet_to_json<SheetContent['rows'][number]>(sheet, {
    header: 1,
    range,
    defval: '',
    blankrows: true,
  });
  return { rows, sheetNames: workbook.SheetNames };
}

function openWorkbook(bytes: ArrayBuffer | Uint8Array) {
  try {
    // Plain text files know no types: guessing them would cut the zeros in front of student numbers.
    return read(bytes, { raw: true });
  } catch (error) {
    throw new Error(UNREADABLE, { cause: error });
  }
}
