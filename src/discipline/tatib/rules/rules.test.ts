/*
 * Checks how sheet rows become rules and how those rules find their stored counterparts, without a
 * database. The larger test sends templates and exports through a real workbook and back, so a
 * change to headings or sheet names that the import can't read fails here.
 */
import { expect, test } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { exportSheets, templateSheets } from './catalogueSheets';
import { planImport, rulesOnSheet, type SheetRule } from './importRules';
import type { ConductRule } from './queries';

// A row's own Tipe outweighs the sheet's name: "Pelanggaran" on the sheet "Restitusi" stays a
// violation, and the unknown "Kebaikan" on "Umum" gives null. Points are read out of text, so "15
// poin" gives 15 and "lima" gives 0, while a Skor of 10 wins over a Poin of 0.
test.each([
  ['Data Prestasi', { Perilaku: 'Juara' }, { tipe: 'penghargaan', kategori: 'Data Prestasi', poin: 0 }],
  ['Restitusi', { Tipe: 'Pelanggaran', Perilaku: 'X', Poin: '15 poin' }, { tipe: 'pelanggaran', poin: 15 }],
  ['Umum', { Tipe: 'Kebaikan', Perilaku: 'X', Kategori: 'Sikap' }, { tipe: null, kategori: 'Sikap' }],
  ['Kebaikan', { 'Bentuk Perilaku': ' X ' }, { tipe: 'penghargaan', jenis_pelanggaran: 'X' }],
  ['A', { Pelanggaran: 'X', Poin: 0, Skor: 10 }, { poin: 10 }],
  ['A', { Pelanggaran: 'X', Poin: 'lima' }, { poin: 0 }],
])('a row on the sheet "%s": %o', (sheet, row, expected) => {
  // The keys serve as the head row and the values as the one data row; fields that a case leaves
  // out aren't compared.
  expect(rulesOnSheet(sheet, [Object.keys(row), Object.values(row)])).toMatchObject([expected]);
});

test('rows without a name are skipped, and a sheet with only its heads counts as none', () => {
  expect(
    rulesOnSheet('A', [
      ['Pelanggaran', 'Poin'],
      ['  ', 5],
      ['X', 5],
    ]),
  ).toHaveLength(1);
  expect(rulesOnSheet('A', [['Pelanggaran', 'Poin']])).toBeNull();
});

test('a title that reads like a column’s name is no head', () => {
  // Taken as the head, the lone title cell would turn the real heads below it into a rule.
  const rows = [
    ['PELANGGARAN'],
    ['No', 'Kategori', 'Bentuk Pelanggaran', 'Poin'],
    [1, 'Kerapian', 'Seragam', 5],
  ];
  expect(rulesOnSheet('Data', rows)).toEqual([
    { kategori: 'Kerapian', jenis_pelanggaran: 'Seragam', tipe: null, poin: 5 },
  ]);
});

/**
 * The first sheet is read once just for the list of names; sheets without rules add nothing.
 */
async function readBack(sheets: Parameters<typeof buildWorkbook>[0]): Promise<SheetRule[]> {
  const file = await buildWorkbook(sheets);
  return readSheet(file, 0).sheetNames.flatMap(
    (name, at) => rulesOnSheet(name, readSheet(file, at).rows) ?? [],
  );
}

test('the system’s own templates and exports can be imported', async () => {
  // 4 + 4 + 3 rows here and 3 × 4 below, so a row added to the templates changes these numbers.
  expect(await readBack(templateSheets('sra'))).toHaveLength(11);
  expect(await readBack(templateSheets('konvensional'))).toHaveLength(12);
  const rule = (id: string, kategori: string | null, tipe: string): ConductRule => ({
    id,
    kategori,
    jenis_pelanggaran: `Aturan ${id}`,
    poin: 5,
    tipe,
  });
  // These categories make awkward sheet names: the first loses its slash and then clashes with the
  // third, the second has no usable character, and the last is null.
  const rules = [
    rule('1', 'Sikap/Perilaku', 'penghargaan'),
    rule('2', '???', 'pelanggaran'),
    rule('3', 'SikapPerilaku', 'restitusi'),
    rule('4', null, 'pelanggaran'),
  ];
  const sheets = exportSheets(rules, 'konvensional');
  expect(sheets.map(({ sheetName }) => sheetName)).toEqual([
    'SikapPerilaku',
    'Kategori 2',
    'SikapPerilaku (2)',
    'Umum',
  ]);
  // A sheet named after a category must not turn an award into a violation.
  const { changed, added } = planImport(await readBack(sheets), rules);
  expect(added).toEqual([]);
  expect(changed.map(({ tipe }) => tipe)).toEqual(['penghargaan', 'pelanggaran', 'restitusi', 'pelanggaran']);
});

// Each text reads category, name, points, and an outcome reads id, category, points. Ids count the
// stored rules from 1, so "2 L 10" is the second stored rule.
test.each<[what: string, stored: string[], sheet: string[], outcome: string[]]>([
  ['capitals or not', ['K terlambat masuk 5'], ['K Terlambat Masuk 7'], ['1 K 7']],
  ['within its category', ['K Telat 5', 'L Telat 10'], ['L Telat 10', 'K Telat 5'], ['2 L 10', '1 K 5']],
  ['in another category where there is one', ['K Telat 5'], ['L Telat 5'], ['1 L 5']],
  ['in no other category where there are two', ['K Telat 5', 'L Telat 10'], ['M Telat 5'], ['new M 5']],
  ['by its last row', [], ['K Baru 5', 'K BARU 7'], ['new K 7']],
])('a rule is known %s', (_, stored, sheet, outcome) => {
  // The points must be evaluated before the name: pop takes the 7 off "K Terlambat Masuk 7", and
  // join then finds just "Terlambat Masuk".
  const rule = (text: string) => {
    const [kategori = '', ...name] = text.split(' ');
    return { kategori, poin: Number(name.pop()), jenis_pelanggaran: name.join(' '), tipe: null };
  };
  const { changed, added } = planImport(
    sheet.map(rule),
    stored.map((text, at) => ({ ...rule(text), id: `${at + 1}` })),
  );
  const plan = [...changed, ...added.map(each => ({ ...each, id: 'new' }))];
  expect(plan.map(({ id, kategori, poin }) => `${id} ${kategori} ${poin}`)).toEqual(outcome);
});
