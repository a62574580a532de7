import { read, utils, type WorkSheet } from '@e965/xlsx';
import type { SheetContent } from './workbookTask';

const UNREADABLE =
  'File tidak dapat dibaca. Pastikan file berformat .xlsx, .xls, atau .csv dan tidak dikunci kata sandi.';

/**
 * Reads one sheet of an .xlsx, .xls or .csv file, row by row as it stands, blank rows included. With `fillsMerged` a cell
 * that is merged over several rows stands in each of them.
 */
export function readSheet(
  bytes: ArrayBuffer | Uint8Array,
  sheetIndex: number,
  fillsMerged = false,
): SheetContent {
  const workbook = openWorkbook(bytes);
  const name = workbook.SheetNames[sheetIndex];
  if (name === undefined) throw new Error(`Lembar ke-${sheetIndex + 1} tidak ada di dalam file ini.`);
  const sheet = workbook.Sheets[name]!;
  if (fillsMerged) fillMerged(sheet);
  const end = lastFilled(sheet);
  if (end.r < 0) return { rows: [], sheetNames: workbook.SheetNames };
  // Callers count rows and columns from the sheet's corner.
  const range = { s: { r: 0, c: 0 }, e: end };
  const rows = utils.sheet_to_json<SheetContent['rows'][number]>(sheet, {
    header: 1,
    range,
    defval: '',
    blankrows: true,
  });
  return { rows, sheetNames: workbook.SheetNames };
}

function fillMerged(sheet: WorkSheet) {
  for (const { s, e } of sheet['!merges'] ?? []) {
    const cell = sheet[utils.encode_cell(s)];
    for (let r = s.r + 1; cell && r <= e.r; r++) sheet[utils.encode_cell({ r, c: s.c })] = cell;
  }
}

/**
 * The last row and column that hold anything. The sheet's own range also reaches blanks that somebody left in a far
 * corner, and reading all of what lies between would take minutes.
 */
function lastFilled(sheet: WorkSheet) {
  const end = { r: -1, c: -1 };
  for (const [address, cell] of Object.entries(sheet)) {
    if (address.startsWith('!') || !String(cell.v ?? '').trim()) continue;
    const { r, c } = utils.decode_cell(address);
    end.r = Math.max(end.r, r);
    end.c = Math.max(end.c, c);
  }
  return end;
}

/**
 * Text files seldom say how they are written: in UTF-8, or as spreadsheets on Windows save a plain "CSV". Taken for the
 * other, "Nur’aini" would be stored as "Nurâ€™aini", or with a sign that nobody sees. Null for workbooks.
 */
function textIn(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Without "stream" Node takes it for Latin-1.
    return bytes.includes(0) ? null : new TextDecoder('windows-1252').decode(bytes, { stream: true });
  }
}

function openWorkbook(bytes: ArrayBuffer | Uint8Array) {
  try {
    // Plain text files know no types: guessing them would cut the zeros in front of student numbers.
    const text = textIn(new Uint8Array(bytes));
    return text === null ? read(bytes, { raw: true }) : read(text, { raw: true, type: 'string' });
  } catch (error) {
    throw new Error(UNREADABLE, { cause: error });
  }
}
