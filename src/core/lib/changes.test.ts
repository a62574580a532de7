/*
 * Checks what a save sends after comparing a form with what it was filled from: first the changed
 * fields alone, then a school's settings, whose nested entries are compared one by one.
 */
import { describe, expect, test } from 'vitest';
import { changedFields, settingChanges } from './changes';

describe('a form sends', () => {
  // The null and the nested values matter: null must equal an empty text, and the weights must be
  // equal whatever the order of their keys.
  const before = { nama: 'Adi', alamat: null, kelas: ['X-1'], bobot: { UH: 40, PTS: 60 }, aktif: false };
  test.each<[string, object, object]>([
    ['nothing when nothing was touched', { ...before, kelas: ['X-1'], bobot: { PTS: 60, UH: 40 } }, {}],
    ['no empty text for a field that was never filled', { alamat: '' }, {}],
    ['a field that was emptied', { nama: '' }, { nama: '' }],
    ['a list of which the order counts', { kelas: ['X-1', 'X-2'] }, { kelas: ['X-1', 'X-2'] }],
    [
      'a number that became another',
      { nama: 'Adi', bobot: { UH: 0, PTS: 60 } },
      { bobot: { UH: 0, PTS: 60 } },
    ],
    ['a switch that was turned', { aktif: true }, { aktif: true }],
    ['nothing of a field that it doesn’t have', { nama: undefined }, {}],
  ])('%s', (_, form, changes) => expect(changedFields(before, form)).toEqual(changes));
});

// Each row expects the change and the names of the settings to merge. With X gone from { X: 70,
// XI: 75 } the change is { X: null }, while the equal XI is left out. A plain setting such as the
// mode is sent whole and isn't named for merging.
test.each<[string, object, object, ReturnType<typeof settingChanges>]>([
  ['one entry', { kkm: { X: 70, XI: 75 } }, { kkm: { X: 72, XI: 75 } }, [{ kkm: { X: 72 } }, ['kkm']]],
  ['an entry less', { kkm: { X: 70, XI: 75 } }, { kkm: { XI: 75 } }, [{ kkm: { X: null } }, ['kkm']]],
  ['the first entries', { kkm: null }, { kkm: { X: 70 } }, [{ kkm: { X: 70 } }, ['kkm']]],
  ['a plain setting', { mode: 'a', kkm: { X: 70 } }, { mode: 'b', kkm: { X: 70 } }, [{ mode: 'b' }, []]],
  ['nothing', { kkm: { X: 70 } }, { kkm: { X: 70 } }, [{}, []]],
])('of a school’s settings %s changes', (_, before, after, expected) => {
  expect(settingChanges(before, after)).toEqual(expected);
});
