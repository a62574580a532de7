import { type Cell, Workbook, type Worksheet } from '@cj-tech-master/excelts';
import { contentWidth, isNote, LINE_HEIGHT, textHeight } from './cellSizes';
import type { CellStyle, CellValue, SheetTask, WorkbookTask } from './workbookTask';

const PROGRESS_STEP = 250;

/** On A4 across, as wide as the page and as long as it takes: columns on sheets of their own belong to nobody. */
const PAGE = {
  paperSize: 9,
  orientation: 'landscape',
  fitToPage: true,
  fitToWidth: 1,
  fitToHeight: 0,
} as const;

/** A name that spreadsheet programs accept: at most 31 characters, none of their separators, no two alike. */
function sheetName(wanted: string, taken: Set<string>): string {
  const clean =
    wanted
      .replace(/[\\/?*[\]:]/g, ' ')
      .replace(/^'+|'+$/g, '')
      .replace(/\s+/g, ' ')
      .trim() || 'Lembar';
  let name = clean.slice(0, 31).trim();
  for (let copy = 2; taken.has(name.toLowerCase()); copy++) name = `${clean.slice(0, 26).trim()} (${copy})`;
  taken.add(name.toLowerCase());
  return name;
}

function applyStyle(cell: CellStyle, { font, fill, alignment, border, numFmt }: CellStyle): void {
  if (numFmt) cell.numFmt = numFmt;
  if (font) cell.font = font;
  if (fill) cell.fill = fill;
  if (alignment) cell.alignment = alignment;
  if (border) cell.border = border;
}

/** Builds the workbook of a task; `onProgress` hears whole percentages. */
export async function buildWorkbook(
  task: WorkbookTask,
  onProgress: (percent: number) => void = () => {},
): Promise<ArrayBuffer> {
  const sheets = Array.isArray(task) ? task : [task];
  const total = sheets.reduce((sum, sheet) => sum + sheet.rows.length, 0);
  const workbook = new Workbook();
  workbook.creator = sheets[0]?.creator ?? '';
  const names = new Set<string>();
  let done = 0;
  for (const sheet of sheets) {
    await addSheet(workbook, sheet, sheetName(sheet.sheetName, names), () => {
      done++;
      // Packing the file takes about as long as filling it.
      if (done % PROGRESS_STEP === 0) onProgress(Math.round((done / total) * 50));
    });
  }
  const activeTab = sheets.findIndex(({ hidden }) => !hidden);
  // A workbook opens at its first sheet, which may be one that nobody is to see.
  if (activeTab > 0) {
    workbook.views = [
      { x: 0, y: 0, width: 20_000, height: 12_000, firstSheet: 0, activeTab, visibility: 'visible' },
    ];
  }
  onProgress(50);
  const bytes = await workbook.xlsx.writeBuffer();
  onProgress(100);
  // The library's own buffer may lie in a larger one that holds other things.
  return new Uint8Array(bytes).buffer;
}

/** What people may still do on a protected sheet. */
const ALLOWED = {
  selectLockedCells: true,
  selectUnlockedCells: true,
  formatCells: true,
  formatColumns: true,
  formatRows: true,
  insertRows: true,
  insertHyperlinks: true,
  deleteRows: true,
  sort: true,
  autoFilter: true,
};

/** Makes a row as high as a broken text in it: not all spreadsheet programs do so themselves. */
function raiseRow(sheet: Worksheet, { row, col, value, font }: Cell): void {
  const height = textHeight(value as CellValue, sheet.getColumn(col).width!, font?.size);
  const line = sheet.getRow(+row);
  if (height <= Math.max(LINE_HEIGHT, line.height ?? 0)) return;
  line.height = height;
  line.eachCell(cell => {
    cell.alignment = { vertical: 'top', ...cell.alignment };
  });
}

async function addSheet(
  workbook: Workbook,
  sheet: SheetTask,
  name: string,
  onRow: () => void,
): Promise<void> {
  const {
    headerRows = [],
    columns,
    rows,
    merges = [],
    styles = [],
    freezeRow,
    freezeCol,
    sheetOptions,
  } = sheet;
  const headRow = headerRows.length + 1;
  const target = workbook.addWorksheet(name, {
    state: sheet.hidden ? 'hidden' : 'visible',
    pageSetup: { ...PAGE, printTitlesRow: `${headRow}:${Math.max(headRow, freezeRow ?? 0)}` },
    properties: { defaultColWidth: sheetOptions?.columnWidth },
    views: freezeRow || freezeCol ? [{ state: 'frozen', ySplit: freezeRow, xSplit: freezeCol }] : [],
  });

  let rowNumber = 0;
  for (const { values, style } of headerRows) {
    const row = target.getRow(++rowNumber);
    values.forEach((value, index) => {
      const cell = row.getCell(index + 1);
      cell.value = value;
      if (style) applyStyle(cell as CellStyle, style);
    });
  }

  const head = target.getRow(++rowNumber);
  columns.forEach((column, index) => {
    const { header, width = sheetOptions?.columnWidth, numFmt } = column;
    head.getCell(index + 1).value = header;
    target.getColumn(index + 1).width = width ?? contentWidth(column, rows);
    if (numFmt) target.getColumn(index + 1).numFmt = numFmt;
  });

  const broken: Cell[] = [];
  for (const record of rows) {
    const row = target.getRow(++rowNumber);
    columns.forEach(({ key, width }, index) => {
      const value = record[key];
      if (value === undefined || value === null) return;
      const cell = row.getCell(index + 1);
      cell.value = value;
      if (width || !isNote(value)) return;
      cell.alignment = { wrapText: true, vertical: 'top' };
      broken.push(cell);
    });
    onRow();
  }

  for (const { col, startRow, endRow, list, refusal } of sheet.choices ?? []) {
    const stop = refusal && {
      showErrorMessage: true,
      errorStyle: 'stop',
      errorTitle: refusal.title,
      error: refusal.text,
    };
    const letter = target.getColumn(col).letter;
    // One rule for the range. The library joins the rules of single cells into ranges that overlap.
    target.dataValidations.add(`range:${letter}${startRow}:${letter}${endRow}`, {
      type: 'list',
      allowBlank: true,
      formulae: [list],
      ...stop,
    });
  }
  for (const { row, col, title, text } of sheet.notes ?? []) {
    target.getCell(row, col).note = {
      texts: [
        { font: { bold: true, size: 10 }, text: `${title}\n` },
        { font: { size: 9 }, text },
      ],
      margins: { insetmode: 'custom', inset: [0.1, 0.1, 0.1, 0.1] },
    };
  }
  for (const { startRow, startCol, endRow, endCol } of merges)
    target.mergeCells(startRow, startCol, endRow, endCol);
  for (const { row, col, ...style } of styles) {
    const cell = target.getCell(row, col);
    applyStyle(cell as CellStyle, style);
    if (style.alignment?.wrapText && !cell.isMerged) broken.push(cell);
  }
  for (const cell of broken) raiseRow(target, cell);
  for (const [row, height] of Object.entries(sheet.heights ?? {})) target.getRow(Number(row)).height = height;
  if (sheet.protection) {
    const { startRow, startCol, endRow, endCol } = sheet.protection.open;
    for (let row = startRow; row <= endRow; row++) {
      for (let col = startCol; col <= endCol; col++) target.getCell(row, col).protection = { locked: false };
    }
    await target.protect(sheet.protection.password, ALLOWED);
  }
}
