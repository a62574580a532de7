/*
 * Feeds tables of pasted text to the two readers: one splits a clipboard block into rows of raw
 * cells, the other turns a single cell into text and number for its kind.
 */
import { expect, test } from 'vitest';
import { type CellKind, readBlock, readPasted } from './cellText';

test.each([
  ['a column ends with a line break', '80\r\n75,5\r\n90\r\n', [['80'], ['75,5'], ['90']]],
  ['gaps stay gaps', '80\n\n90', [['80'], [''], ['90']]],
  [
    'a block',
    '80\t\t70\n1\t2\t',
    [
      ['80', '', '70'],
      ['1', '2', ''],
    ],
  ],
  ['quoted cells', '"a ""b""\nc"\td\n', [['a "b"\nc', 'd']]],
  ['an inch is no quoted cell', '5" pipa\t2\n', [['5" pipa', '2']]],
  ['nothing', '', []],
])('pasted block: %s', (_name, text, cells) => {
  expect(readBlock(text)).toEqual(cells);
});

test.each<[CellKind, string, string | null, number | null]>([
  ['number', ' 85.5 ', '85,5', 85.5],
  ['number', '-', '', null],
  ['number', 'Sakit', null, null],
  ['amount', 'Rp 1.250.000,00', '1.250.000', 1250000],
  ['amount', '1250000', '1.250.000', 1250000],
  // Dropping the sign would turn a debt into a payment.
  ['amount', '-50.000', null, null],
  ['letter', 's', 'S', null],
  ['letter', 'x', null, null],
  ['text', ' Seragam ', 'Seragam', null],
])('%s pasted from "%s" reads as %s', (kind, raw, text, number) => {
  // A null text expects refusal of the whole cell, unlike a lone dash, which is accepted as empty
  // text without a number. Only `letter` looks at H and S.
  expect(readPasted(kind, raw, ['H', 'S'])).toEqual(text === null ? null : { text, number });
});
