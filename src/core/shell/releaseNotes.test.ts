/*
 * Covers each stored form of the notes: JSON text, plain lines, null, and a lone object, which
 * yields no notes.
 */
import { expect, it } from 'vitest';
import { readReleaseNotes } from './releaseNotes';

it.each([
  ['[{"title":"Cepat","desc":"lebih ringan"},"Teks",7]', ['Cepat: lebih ringan', 'Teks', '7']],
  ['Satu\n\n  Dua ', ['Satu', 'Dua']],
  [null, []],
  [{ title: 'x' }, []],
])('reads %j', (stored, notes) => {
  expect(readReleaseNotes(stored)).toEqual(notes);
});
