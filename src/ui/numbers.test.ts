/*
 * Checks how numbers and grouped amounts are read, shown and edited. The amount cases run an edit
 * through editAmount, showAmount and caretBefore in turn, as the cursor can only be placed once
 * the points stand in their new positions. The other tables call the readers and writers directly,
 * with null for text that is no number yet.
 */
import { expect, test } from 'vitest';
import {
  caretBefore,
  editAmount,
  readNumber,
  readWhole,
  readWholePart,
  showAmount,
  showNumber,
  showShortAmount,
} from './numbers';

/** An edit with the cursor written as "|", answered in the same way. */
function edit(before: string, after: string, kind: string): string {
  const { value, cents, digitsRight } = editAmount({
    text: after.replace('|', ''),
    caret: after.indexOf('|'),
    before,
    kind,
  });
  // The cents go back behind the grouped value before the cursor is placed, because digitsRight
  // counts their digits too: "150.|000,0" has four to its right.
  const text = showAmount(value) + cents;
  const caret = caretBefore(text, digitsRight);
  return `${text.slice(0, caret)}|${text.slice(caret)}`;
}

// Where only a point vanished, the digits are the same as before, so one is taken beside the
// cursor: 1250 and 000 become 125 and 000 on backspace, 1250 and 00 on delete. With the cursor at
// the end no digit stands to its right, so "375000|" loses none, even when it is reported as
// composing.
test.each([
  ['typing at the end', '125', '1250|', 'insertText', '1.250|'],
  ['typing in the middle', '1.250', '19.|250', 'insertText', '19.|250'],
  ['typing a group mark by habit', '1', '1.|', 'insertText', '1|'],
  ['typing cents', '50.000,0', '50.000,00|', 'insertText', '50.000,00|'],
  ['typing before cents', '50.000,0', '150.|000,0', 'insertText', '150.|000,0'],
  ['typing groups with commas', '8,50', '8,500|', 'insertText', '8.500|'],
  ['a comma alone', '', ',|', 'insertText', '|'],
  ['deleting a digit is no decimal point', '1.250', '1.25|', 'deleteContentBackward', '125|'],
  [
    'backspace over a point takes the digit before it',
    '1.250.000',
    '1.250|000',
    'deleteContentBackward',
    '125.|000',
  ],
  [
    'delete over a point takes the digit behind it',
    '1.250.000',
    '1.250|000',
    'deleteContentForward',
    '125.0|00',
  ],
  ['phone keyboards report deleting as composing', '1.250', '1.25|', 'insertCompositionText', '125|'],
  ['pasting an amount with cents', '', 'Rp 1.250.000,00|', 'insertFromPaste', '1.250.000|'],
  ['pasting a plain amount with cents', '', '1250000.50|', 'insertFromPaste', '1.250.000|'],
  ['pasting an amount with a closing dash', '', 'Rp 50.000,-|', 'insertFromPaste', '50.000|'],
  ['pasting the shown amount without its point', '375.000', '375000|', 'insertFromPaste', '375.000|'],
  ['a keyboard that pastes by typing', '375.000', '375000|', 'insertText', '375.000|'],
  ['or by composing', '375.000', '375000|', 'insertCompositionText', '375.000|'],
  ['emptying the field', '5', '|', 'deleteContentBackward', '|'],
])('amount: %s', (_name, before, after, kind, expected) => {
  expect(edit(before, after, kind)).toBe(expected);
});

// Only the first comma becomes a point, so "1,2,3" turns into "1.2,3" and is refused.
test.each([
  ['85', 85],
  ['85,5', 85.5],
  ['85.5', 85.5],
  ['8,', 8],
  [',5', 0.5],
  ['-3', -3],
  ['', null],
  ['-', null],
  ['1,2,3', null],
])('number "%s" reads as %s', (text, value) => {
  expect(readNumber(text)).toBe(value);
  // The && lets null through, which Math.trunc would turn into 0.
  expect(readWholePart(text)).toBe(value && Math.trunc(value));
});

// A point must be followed by groups of exactly three digits, which rules out "1.5" and "1.0000".
test.each([
  ['1.000', 1000],
  ['12.500.000', 12_500_000],
  ['1000', 1000],
  ['1.5', null],
  ['1.0000', null],
  ['1,5', null],
])('whole number "%s" reads as %s', (text, value) => {
  expect(readWhole(text)).toBe(value);
});

// The sum is 0.30000000000000004; any rounding in showNumber would lose its last digits.
test('a shown number reads back as itself', () => {
  expect(readNumber(showNumber(0.1 + 0.2))).toBe(0.1 + 0.2);
});

// The unit is chosen before rounding, so 999.999999 million stays in "Jt" and becomes 1000.00.
// Negative amounts fall below both limits and are written whole.
test.each([
  [999_999, '999.999'],
  [12_345_678, '12.35 Jt'],
  [999_999_999, '1000.00 Jt'],
  [1_234_567_890_123, '1234.57 M'],
  [-2_500_000, '-2.500.000'],
])('%s in short is %s', (value, text) => {
  expect(showShortAmount(value)).toBe(text);
});
