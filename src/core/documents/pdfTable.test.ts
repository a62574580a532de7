/*
 * Draws tables of 0 to 60 rows and checks that the space for signatures still fits under each one,
 * above the page's lower edge.
 */
import { expect, test } from 'vitest';
import { newPdf, pageEdges, signaturesHeight } from './pdfPaper';
import { table } from './pdfTable';

const SIGNERS = [{ title: 'Mengetahui,\nKepala Sekolah' }, { title: 'Bendahara' }];

test('signatures fit below the last row, which comes along to their page', async () => {
  const closing = signaturesHeight(SIGNERS);
  const pageCounts = new Set<number>();
  for (let count = 0; count <= 60; count++) {
    const pdf = newPdf({ orientation: 'landscape' });
    const rows = Array.from({ length: count }, (_, row) => [`baris ${row + 1}`]);
    const size = { head: 8, body: 8 };
    const end = await table(pdf, { top: 40, size, closing, rows, columns: [{ title: 'Uraian' }] });
    expect(end + closing).toBeLessThanOrEqual(pageEdges(pdf).bottom);
    const pages = pdf.internal.pages as unknown as string[][];
    // PDF text stands in round brackets, so the closing one keeps `baris 1` from matching `baris
    // 10`. Without rows only the head is left to find.
    expect(pages.at(-1)!.join('\n')).toContain(count > 0 ? `baris ${count})` : 'Uraian');
    pageCounts.add(pdf.getNumberOfPages());
  }
  expect([...pageCounts]).toEqual([1, 2, 3]);
});
