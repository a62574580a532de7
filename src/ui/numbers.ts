import { lazily } from './lazily';

/** Reads what is typed into a number field: a comma or a point before the decimals. Null while it is no number yet. */
export function readNumber(text: string): number | null {
  const plain = text.trim().replace(',', '.');
  return /^-?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null;
}

/** Reads a whole number, which may be written in groups: "1.000" is a thousand. Null while it is none. */
export function readWhole(text: string): number | null {
  const plain = text.trim();
  return /^-?(\d+|\d{1,3}(\.\d{3})+)$/.test(plain) ? Number(plain.replaceAll('.', '')) : null;
}

/** The whole part of what is typed: "33,33" gives 33. Null while it is no number yet. */
export function readWholePart(text: string): number | null {
  const number = readNumber(text);
  return number && Math.trunc(number);
}

export function showNumber(value: number | null): string {
  return value === null ? '' : String(value).replace('.', ',');
}

/** The year that somebody means by its last two digits: the next ten years at most, else one that has been. */
export function fullYear(year: string): string {
  if (year.length !== 2) return year;
  return String(+year + (+year > (new Date().getFullYear() % 100) + 10 ? 1900 : 2000));
}

/** A figure that stands among its like, all with the same decimals: "82,5", "80,0". */
export const showDecimals = (value: number, decimals = 1): string =>
  value.toFixed(decimals).replace('.', ',');

const groups = lazily(() => new Intl.NumberFormat('id-ID', { maximumFractionDigits: 0 }));

export function showAmount(value: number | null): string {
  return value === null ? '' : groups().format(value);
}

/** "12.35 Jt" and "1.25 M" where only the size of an amount matters; smaller and negative amounts stay whole. */
export function showShortAmount(value: number): string {
  if (value >= 1e9) return `${(value / 1e9).toFixed(2)} M`;
  return value >= 1e6 ? `${(value / 1e6).toFixed(2)} Jt` : showAmount(value);
}

/** "Rp 1.250.000", "-Rp 50.000": an amount as written above, with the minus in front. */
export const inRupiah = (amount: string): string =>
  amount.startsWith('-') ? `-Rp ${amount.slice(1)}` : `Rp ${amount}`;

interface Edit {
  /** The field's text after the keystroke, and where its cursor stands. */
  text: string;
  caret: number;
  /** What the field showed before. */
  before: string;
  /** The browser's name for the kind of edit, such as `insertFromPaste`. */
  kind?: string;
}

const PASTED = new Set(['insertFromPaste', 'insertFromDrop', 'insertReplacementText']);

/** Phone keyboards report deleting as composing. */
const MAY_DELETE = /^delete|composition/i;

const digits = (text: string) => text.replace(/\D/g, '');

/**
 * Turns an edit of a grouped amount ("1.250.000") into its value and the new cursor position, counted in digits that
 * stand to its right, which stays true however the points move.
 */
export function editAmount({ text, caret, before, kind = '' }: Edit): {
  value: number | null;
  /** Typed behind the amount, and not part of it: without their comma, they would make 50.000 of "500,00". */
  cents: string;
  digitsRight: number;
} {
  // In pasted amounts a point may stand before the cents. In typed ones it is only a group mark.
  const isPasted = PASTED.has(kind);
  const whole = text.replace(isPasted ? /[.,](\d{1,2}|-)\s*$/ : /,\d{0,2}$/, '');
  const cents = isPasted || whole === '' ? '' : text.slice(whole.length);
  let left = digits(whole.slice(0, caret));
  let right = digits(whole.slice(caret));
  if (MAY_DELETE.test(kind) && right && text.length < before.length && left + right === digits(before)) {
    // Only a group mark was deleted, which has digits to its right; the user means the digit beside it.
    if (kind === 'deleteContentForward') right = right.slice(1);
    else left = left.slice(0, -1);
  }
  const all = (left + right).slice(0, 15);
  const centsRight = digits(cents.slice(Math.max(0, caret - whole.length)));
  return { value: all ? Number(all) : null, cents, digitsRight: right.length + centsRight.length };
}

/** Where the cursor belongs in a grouped amount so that the given number of digits stands to its right. */
export function caretBefore(text: string, digitsRight: number): number {
  let at = text.length;
  for (let left = digitsRight; left > 0 && at > 0; at--) if (/\d/.test(text[at - 1]!)) left--;
  return at;
}
