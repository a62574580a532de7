/*
 * Describes the rule catalogue as styled worksheets, for blank templates and for exports of a
 * school's rules. Both ways end in addTatibSheet, which turns a TemplateSheet into a SheetTask
 * with fixed rows, columns and styles. An "sra" export reuses the template sheets and replaces
 * their titles and rows, one sheet per kind; the other paradigm builds a sheet per category and
 * has to find names for them. Writing the file is left to the caller.
 */
import { groupBy } from '@/core/lib/groupBy';
import { solidFill, thinBorder } from '@/core/spreadsheet/importSheet';
import type { CellStyle, SheetTask } from '@/core/spreadsheet/workbookTask';
import { type ConductKind, kindOf } from '../../shared/points';
import type { Paradigm } from '../paradigm';
import { CATEGORY_PALETTES, PALETTES } from './palettes';
import type { ConductRule } from './queries';
import { TEMPLATES, type TemplateRow, type TemplateSheet } from './templates';

/**
 * Title, subtitle and a blank spacer fill rows 1 to 3. Adding or removing a header row below means
 * changing this too, because the freeze, the heights and the styles count from it.
 */
const HEAD_ROW = 4;
/**
 * Has to equal the number of column definitions and of styles per line, since merges and head
 * styles run this far.
 */
const COLUMNS = 5;

const align = (horizontal: 'left' | 'center') => ({ horizontal, vertical: 'middle' as const });
/**
 * The extras are spread last, so they add to the basic font or override it.
 */
const font = (size: number, argb: string, more: CellStyle['font'] = {}) => ({
  name: 'Calibri',
  size,
  color: { argb },
  ...more,
});
const BOLD = { bold: true };
const ITALIC = { italic: true };
const across = (row: number) => ({ startRow: row, startCol: 1, endRow: row, endCol: COLUMNS });

/** One sheet of rules: a title block, the heads in row 4, a line a rule. */
function addTatibSheet({ sheetName, palette, title, subtitle, nameHeader, rows }: TemplateSheet): SheetTask {
  const { banner, header, point, pointText } = PALETTES[palette];
  const headBorder = {
    ...thinBorder('FFE2E8F0'),
    bottom: { style: 'medium', color: { argb: 'FF94A3B8' } },
  } as const;
  // One style per column, in column order. Lines count from 0, so the first rule is white and the
  // second shaded; the points cell keeps the palette's own fill on both.
  const lineStyles = (line: number): CellStyle[] => {
    const fill = solidFill(line % 2 === 1 ? 'FFF8FAFC' : 'FFFFFFFF');
    const border = thinBorder('FFE2E8F0');
    return [
      { font: font(10, 'FF64748B', BOLD), alignment: align('center'), fill, border },
      { font: font(10, 'FF1E293B', BOLD), alignment: align('center'), fill, border },
      { font: font(10.5, 'FF0F172A'), alignment: align('left'), fill, border },
      { font: font(11, pointText, BOLD), alignment: align('center'), fill: solidFill(point), border },
      { font: font(9.5, 'FF64748B', ITALIC), alignment: align('left'), fill, border },
    ];
  };
  // Sheet rows and columns count from 1, array indexes from 0: the rule at index 0 lands in row 4
  // + 1 + 0 = 5. In the head styles, indexes 2 and 4 are the name and the note, left-aligned like
  // the cells beneath them.
  return {
    sheetName,
    creator: 'TaviNelo Super-App',
    headerRows: [
      {
        values: [title],
        style: {
          font: font(13, 'FFFFFFFF', BOLD),
          fill: solidFill(banner),
          alignment: align('center'),
        },
      },
      {
        values: [subtitle],
        style: {
          font: font(10, 'FF64748B', ITALIC),
          fill: solidFill('FFF8FAFC'),
          alignment: align('center'),
        },
      },
      { values: [] },
    ],
    columns: [
      { header: 'NO', key: 'no', width: 7 },
      { header: 'KATEGORI', key: 'kategori', width: 24 },
      { header: nameHeader.toUpperCase(), key: 'nama', width: 52 },
      { header: 'BOBOT POIN', key: 'poin', width: 15 },
      { header: 'KETERANGAN / TINDAK LANJUT', key: 'petunjuk', width: 36 },
    ],
    rows: rows.map(([kategori, nama, poin, petunjuk], index) => ({
      no: index + 1,
      kategori,
      nama,
      poin,
      petunjuk: petunjuk || '-',
    })),
    merges: [across(1), across(2)],
    freezeRow: HEAD_ROW,
    heights: {
      1: 32,
      2: 20,
      3: 8,
      [HEAD_ROW]: 28,
      ...Object.fromEntries(rows.map((_, index) => [HEAD_ROW + 1 + index, 24])),
    },
    styles: [
      ...Array.from({ length: COLUMNS }, (_, column) => ({
        row: HEAD_ROW,
        col: column + 1,
        font: font(11, 'FFFFFFFF', BOLD),
        fill: solidFill(header),
        alignment: align(column === 2 || column === 4 ? 'left' : 'center'),
        border: headBorder,
      })),
      ...rows.flatMap((row, line) =>
        lineStyles(line)
          .map((style, column) => ({ row: HEAD_ROW + 1 + line, col: column + 1, ...style }))
          // An empty cell stays as plain as the sheet.
          .filter(({ col }) => col !== 2 || row[0] !== ''),
      ),
    ],
  };
}

export const templateSheets = (paradigm: Paradigm): SheetTask[] => TEMPLATES[paradigm].map(addTatibSheet);

export const TEMPLATE_FILES: Record<Paradigm, string> = {
  sra: 'Template_Master_Dispo_SRA_MultiSheet.xlsx',
  konvensional: 'Template_Master_Tatib_Konvensional_MultiSheet.xlsx',
};

/**
 * The tuple order is what addTatibSheet unpacks. A missing category becomes an empty string, which
 * leaves its cell without a style, and every rule gets the same note.
 */
const rowsOfRules = (rules: readonly ConductRule[], petunjuk: string): TemplateRow[] =>
  rules.map(({ kategori, jenis_pelanggaran, poin }) => [kategori ?? '', jenis_pelanggaran, poin, petunjuk]);

const REKAP: Record<ConductKind, { title: string; petunjuk: string }> = {
  pelanggaran: { title: 'REKAPITULASI MASTER PELANGGARAN & PEMBINAAN', petunjuk: 'Sistem Pembinaan' },
  penghargaan: { title: 'REKAPITULASI MASTER APRESIASI & PRESTASI', petunjuk: 'Poin Karakter' },
  restitusi: { title: 'REKAPITULASI MASTER AKSI RESTITUSI', petunjuk: 'Aksi Pemulihan' },
};

function positiveExport(rules: readonly ConductRule[], now: Date): TemplateSheet[] {
  // Months count from 0 in JavaScript, so March is 2 and needs the 1 added; day and month are not
  // padded.
  const day = `${now.getDate()}/${now.getMonth() + 1}/${now.getFullYear()}`;
  // The templates set the number and order of sheets, so a kind without rules still gets its
  // sheet, with a total of 0.
  return TEMPLATES.sra.map(sheet => {
    // The kind is read from the sheet's name, so renaming a template sheet can change which rules
    // land on it.
    const kind = kindOf(sheet.sheetName.toLowerCase());
    const own = rules.filter(({ tipe }) => kindOf(tipe) === kind);
    const { title, petunjuk } = REKAP[kind];
    const subtitle = `Total Data: ${own.length} Pasal | Diekspor: ${day}`;
    return { ...sheet, title, subtitle, rows: rowsOfRules(own, petunjuk) };
  });
}

/**
 * Excel's limit for the length of a sheet name.
 */
const LONGEST_NAME = 31;

/** A name that spreadsheets accept and that no other sheet has, capitals or not. */
function sheetNameOf(category: string, position: number, taken: Set<string>): string {
  // Forbidden characters go first, then outer spaces, then whatever exceeds the limit. A category
  // of "??" leaves nothing, and at position 2 becomes "Kategori 3".
  const base =
    category
      .replace(/[\\/?*:[\]]/g, '')
      .trim()
      .slice(0, LONGEST_NAME) || `Kategori ${position + 1}`;
  let name = base;
  for (let copy = 2; taken.has(name.toLowerCase()); copy++) {
    const mark = ` (${copy})`;
    // The base is shortened to make room for the mark: with " (2)", 4 characters long, 27 of a
    // 31-character name remain. Appending without the cut would break the limit.
    name = base.slice(0, LONGEST_NAME - mark.length) + mark;
  }
  // Changes the caller's set, which must be the same one for all sheets of a workbook. Lower case
  // is stored because Excel treats "Ringan" and "ringan" as the same name.
  taken.add(name.toLowerCase());
  return name;
}

/**
 * Also groups the tabs in the dialog, so tabs and exported sheets agree. Rules with a null or
 * empty category join those stored as "Umum".
 */
export const categoryOf = ({ kategori }: Pick<ConductRule, 'kategori'>): string => kategori || 'Umum';

/**
 * Without rules there are no groups and so no sheets; the dialog stops an empty export before it
 * gets here. Palettes repeat in turn when categories outnumber them.
 */
function conventionalExport(rules: readonly ConductRule[]): TemplateSheet[] {
  const taken = new Set<string>();
  return [...groupBy(rules, categoryOf)].map(([category, own], position) => ({
    sheetName: sheetNameOf(category, position, taken),
    palette: CATEGORY_PALETTES[position % CATEGORY_PALETTES.length]!,
    title: `REKAPITULASI PELANGGARAN: ${category.toUpperCase()}`,
    subtitle: `Total Data: ${own.length} Pasal | Format Multi-Sheet TaviNelo`,
    nameHeader: 'Jenis Pelanggaran',
    rows: rowsOfRules(own, 'Aturan Tata Tertib'),
  }));
}

export const exportSheets = (
  rules: readonly ConductRule[],
  paradigm: Paradigm,
  now = new Date(),
): SheetTask[] =>
  (paradigm === 'sra' ? positiveExport(rules, now) : conventionalExport(rules)).map(addTatibSheet);

export const exportFile = (paradigm: Paradigm, now = new Date()): string =>
  `Master_${paradigm === 'sra' ? 'Dispo_SRA' : 'Tatib_Konvensional'}_${now.toISOString().slice(0, 10)}.xlsx`;
