import { caretBefore, editAmount, readNumber, showAmount, showNumber } from './numbers';

/** `letter` is one of the column's letters; `amount` is whole Rupiah, grouped while it is typed. */
export type CellKind = 'number' | 'amount' | 'text' | 'letter';

export interface CellText {
  text: string;
  /** What the text says as a number; null when it is empty or no number. */
  number: number | null;
}

export function showCell(kind: CellKind | undefined, value: string | number | null): string {
  if (typeof value !== 'number') return value ?? '';
  return kind === 'amount' ? showAmount(value) : showNumber(value);
}

/** Reads a cell that comes from a spreadsheet; null when a cell of this kind can't hold it. */
export function readPasted(kind: CellKind, raw: string, letters: readonly string[] = []): CellText | null {
  const text = raw.trim();
  if (kind === 'text') return { text, number: readNumber(text) };
  // Sheets draw an empty cell as a dash.
  if (text === '' || /^[-–—]$/.test(text)) return { text: '', number: null };
  if (kind === 'letter') {
    const letter = text.toUpperCase();
    return letters.includes(letter) ? { text: letter, number: null } : null;
  }
  if (kind === 'number') {
    const number = readNumber(text);
    return number === null ? null : { text: showNumber(number), number };
  }
  if (!/^(rp)?[\s.]*[\d.,]+(,-)?$/i.test(text)) return null;
  const { value } = editAmount({ text, caret: text.length, before: '', kind: 'insertFromPaste' });
  return { text: showAmount(value), number: value };
}

interface Typing {
  kind: CellKind;
  letters?: readonly string[];
  /** What the field held before this keystroke. */
  before: string;
  /** The browser's name for the kind of edit. */
  edit?: string;
}

/** Puts right what a keystroke left in the field. Null when it says nothing yet, such as a lone minus. */
export function typeCell(field: HTMLInputElement, { kind, letters, before, edit }: Typing): CellText | null {
  const raw = field.value;
  const caret = field.selectionStart ?? raw.length;
  if (kind === 'text') return { text: raw, number: readNumber(raw) };
  if (kind === 'letter') {
    const typed = raw.length > 1 ? raw.slice(Math.max(0, caret - 1), Math.max(1, caret)) : raw;
    const read = readPasted('letter', typed, letters);
    field.value = read ? read.text : before;
    field.select();
    return read;
  }
  if (kind === 'amount') {
    const { value, cents, digitsRight } = editAmount({ text: raw, caret, before, kind: edit });
    const text = showAmount(value);
    field.value = text + cents;
    const to = caretBefore(field.value, digitsRight);
    field.setSelectionRange(to, to);
    return { text, number: value };
  }
  const text = raw.replace(/[^\d.,-]/g, '');
  if (text !== raw) {
    const to = raw.slice(0, caret).replace(/[^\d.,-]/g, '').length;
    field.value = text;
    field.setSelectionRange(to, to);
  }
  const number = readNumber(text);
  return text !== '' && number === null ? null : { text, number };
}

/** The cells of a block copied from a spreadsheet, row by row. */
export function readBlock(clipboard: string): string[][] {
  const rows: string[][] = [[]];
  // A cell with a tab, a line break or a quote in it comes in quotes.
  const cells = /(?:"((?:[^"]|"")*)"(?=[\t\r\n]|$)|([^\t\r\n]*))(\t|\r\n|\r|\n|$)/g;
  for (const [whole, quoted, plain, end] of clipboard.matchAll(cells)) {
    if (whole === '' && rows.at(-1)!.length === 0) break;
    rows.at(-1)!.push(quoted === undefined ? (plain ?? '') : quoted.replaceAll('""', '"'));
    if (end === '') break;
    if (end !== '\t') rows.push([]);
  }
  if (rows.at(-1)!.length === 0) rows.pop();
  return rows;
}
