// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { holdClosings } from './closings';
import { signatureBlock } from './masterKopHtml';
import { buildPrintFooter } from './printStyle';

const table = (rows: string[]) =>
  `<table><thead><tr><th>Nama</th><th>Nilai</th></tr></thead><tbody>${rows.join('')}</tbody></table>`;
const ROW = '<tr><td>Ani</td><td>90</td></tr>';

// The number is how many held groups must come out: a `rowspan` in the body or a paragraph in
// between leaves the table as it was.
test.each([
  ['signature and footer go with the last rows', table([ROW, ROW, ROW]), 1],
  ['cells over several rows stay with theirs', table([ROW, '<tr><td rowspan="2">B</td></tr>', ROW]), 0],
  ['a text between them parts them', `${table([ROW, ROW])}<p>Catatan</p>`, 0],
])('%s', (_, content, held) => {
  const page = document.createElement('div');
  page.innerHTML = holdClosings(
    `<div>${content}${signatureBlock([{ title: 'Guru' }])}</div>${buildPrintFooter()}`,
  );
  const end = page.querySelectorAll('tbody[style*="break-inside"]');
  expect(end).toHaveLength(held);
  expect(page.textContent).toContain('Waktu Cetak');
  // Of three rows the last two move: (3 - 2) % 2 is 1, so an empty hidden row leads the group and
  // adds no text before the first name.
  if (held) expect(end[0]!.textContent).toMatch(/^Ani90Ani90\s*Guru[\s\S]*Waktu Cetak/);
});
