/*
 * Runs the rules as plain functions on small literals, with no rendering, database or clock. The
 * tests share one `project`, spread into a new object where a case needs other fields, so none
 * depends on another's order. Together they follow a mark from the tap or note that changes it,
 * through the quick fill and the recap, to the ticks and texts of both report sheets.
 */
import { expect, test } from 'vitest';
import {
  changedMark,
  fillEmpty,
  getP5Fase,
  joinChanges,
  markCell,
  markKey,
  NO_MARK,
  OLDEST,
  type P5Project,
  projectsOfStudent,
  writeNote,
} from './capaian';
import { addElement, type ProjectDraft, projectFault, removeElement } from './projectDraft';
import { recapOf } from './recap';
import { projectSection } from './sheetContent';

// An empty name and null expect "E" because a class without a grade is taken as grade 10.
test.each([
  ['Fondasi (PAUD)', ['TK B', 'RA 2', 'PAUD']],
  ['A', ['1A', 'I-B', 'Kelas 2']],
  ['B', ['IV', '3']],
  ['C', ['VI', '5-2']],
  ['D', ['VII', '9', 'Kelas 7A']],
  ['E', ['X TKJ 1', 'X PEMASARAN', '10-A', 'X-1', '', null]],
  ['F', ['11', 'XII-IPS', 'XI RPL']],
])('phase %s', (fase, classes) => {
  // Whole lists are compared, so a failure shows which class of the row went astray.
  expect(classes.map(getP5Fase)).toEqual(classes.map(() => fase));
});

/**
 * Only `kreatif` has elements, so the other five dimensions are assessed as a whole. The empty
 * `target_ppra` makes the madrasah sheet fall back on its usual values.
 */
const project: P5Project = {
  id: 'p1',
  nama_projek: 'Kompos',
  tema: 'Gaya Hidup Berkelanjutan',
  deskripsi: '',
  kelas_target: ['X-1'],
  target_elemen: { kreatif: ['Gagasan', 'Karya'] },
  target_ppra: [],
};

test('a dimension follows the element marked last, and a note alone counts as expected', () => {
  // The second change wins for the dimension, "MB", while the details of both are merged.
  const both = joinChanges(markCell('SB', 'Gagasan'), markCell('MB', 'Karya'));
  const mark = { capaian: 'MB', capaian_detail: { Gagasan: 'SB', Karya: 'MB' }, catatan: 'Rajin' };
  // Neither tap carries a note, its `catatan` is null, so "Rajin" survives.
  expect(changedMark({ ...NO_MARK, catatan: 'Rajin' }, both)).toEqual(mark);
  expect(changedMark(NO_MARK, writeNote('Rajin')).capaian).toBe('BSH');
  // An empty text is a change, unlike null: it clears the note and leaves the level alone.
  expect(changedMark(mark, writeNote(''))).toEqual({ ...mark, catatan: '' });
  // `toBe` asks for the very same object: a change dated `OLDEST` gives way to a level that is
  // already there.
  expect(changedMark(mark, { ...markCell('BSH'), updated_at: OLDEST })).toBe(mark);
});

test.each([
  ['of the class', false, ['p1']],
  ['who came to it from a class of the other project', true, ['p2']],
])('marks in a project of another class stand on the sheet of a child %s', (_, cameLater, ids) => {
  // The only mark is in p2, which is not a project of X-1. It is ignored for a child of the class,
  // but replaces the class's projects for one who came later.
  const other = { ...project, id: 'p2', kelas_target: ['X-2'] };
  const sheet = projectsOfStudent([project, other], 'X-1', cameLater, ({ id }) => id === 'p2');
  expect(sheet.map(({ id }) => id)).toEqual(ids);
});

test('the quick fill touches only what is empty, and keeps notes', () => {
  const marks = {
    [markKey('1', 'beriman')]: { ...NO_MARK, capaian: 'BB' },
    [markKey('1', 'kreatif')]: { ...NO_MARK, catatan: 'Rajin' },
  };
  const cells = fillEmpty(marks, [{ nis: '1' }, { nis: '2' }], project);
  // Two students in six dimensions make 12 cells, less the one marked "BB". The cell with only a
  // note still counts as empty.
  expect(cells).toHaveLength(11);
  expect(cells.find(({ nis, dimensi }) => nis === '1' && dimensi === 'kreatif')?.change).toEqual({
    capaian: 'BSH',
    capaian_detail: { Gagasan: 'BSH', Karya: 'BSH' },
    catatan: null,
  });
});

test('elements are unique in their dimension, and the last one takes its key along', () => {
  let elements = addElement({}, 'kreatif', ' Gagasan ');
  elements = addElement(elements, 'kreatif', 'Gagasan');
  elements = addElement(elements, 'mandiri', 'Gagasan');
  expect(addElement(elements, 'beriman', '  ')).toEqual({ kreatif: ['Gagasan'], mandiri: ['Gagasan'] });
  // The key goes with its last element instead of keeping an empty list; the same text under
  // `mandiri` is untouched.
  expect(removeElement(elements, 'kreatif', 'Gagasan')).toEqual({ mandiri: ['Gagasan'] });
});

test.each([
  [{ nama_projek: '  ' }, 'Nama projek wajib diisi!'],
  [{ tema: '' }, 'Tema wajib dipilih!'],
  [{ kelas_target: [] }, 'Pilih minimal 1 kelas target!'],
  [{}, null],
])('a project with %j: %s', (changed: Partial<ProjectDraft>, fault) => {
  expect(projectFault({ ...project, ...changed })).toBe(fault);
});

test.each([
  [{ BSH: 3, SB: 2, MB: 2, BB: 1 }, 5, 63],
  [{ BSH: 23, BB: 17 }, 23, 57],
  [{ lain: 4 }, 0, null],
])('%j comes to %i reached, %s per cent', (counts, reached, percent) => {
  const marks = Object.entries(counts).flatMap(([capaian, count]) =>
    Array.from({ length: count }, () => ({ dimensi: 'kreatif', capaian })),
  );
  // The `mandiri` mark must stay out of the count: with it the first row would reach 6.
  expect(recapOf([...marks, { dimensi: 'mandiri', capaian: 'SB' }], 'kreatif')).toMatchObject({
    reached,
    percent,
  });
});

test('both sheets tick what was given, else the dimension, else what is expected', () => {
  const kreatif = { capaian: 'MB', capaian_detail: { Gagasan: 'SB' }, catatan: 'Rajin' };
  const read = (_: string, dimensi: string) => (dimensi === 'kreatif' ? kreatif : undefined);
  const dinas = projectSection(project, 'dinas', 'Siti', read);
  // `kreatif` has no code of its own here, because its elements carry the ticks.
  expect(dinas.dimensions.map(({ code }) => code)).toEqual(['BSH', 'BSH', 'BSH', 'BSH', 'BSH', undefined]);
  expect(dinas.dimensions[5]!.elements).toEqual([
    { label: 'Gagasan', code: 'SB' },
    { label: 'Karya', code: 'MB' },
  ]);
  expect(dinas.note).toContain('Ananda Siti');
  expect(dinas.note).toContain('dimensi Beriman dan Berkebinekaan Global.');
  expect(dinas.remarks).toEqual([{ label: 'Kreatif', text: 'Rajin' }]);

  const kemenag = projectSection(project, 'kemenag', 'Siti', read);
  // `kreatif` joins the three fixed dimensions only because the project has elements in it.
  expect(kemenag.dimensions.map(({ key }) => key)).toEqual([
    'beriman',
    'bergotong-royong',
    'bernalar-kritis',
    'kreatif',
  ]);
  expect(kemenag.values.map(({ label, code }) => `${label} ${code}`)).toEqual([
    "Berkeadaban (Ta'addub) BSH",
    'Keteladanan (Qudwah) BSH',
    'Mengambil Jalan Tengah (Tawassuth) BSH',
    'Dinamis dan Inovatif (Tathawwur wa Ibtikar) BSH',
  ]);
  expect(kemenag.note).toContain('(terutama nilai Berkeadaban dan Keteladanan)');
  const sample = projectSection(project, 'kemenag', 'Contoh', null);
  expect(sample.values.map(({ code }) => code)).toEqual(['BSH', 'SAB', 'BSH', 'SAB']);
});
