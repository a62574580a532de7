/*
 * Drives the table on the page grid.html in a real browser; the `show` parameter picks which table
 * is drawn. Input goes in through the keyboard, taps, scrolling and pasted text. The result is
 * read back from the accessible name of the focused element, from field values and, for grades,
 * from the JSON in the `drafts` element. Steps within a test build on one another: focus and
 * drafts left by one step are the starting point of the next. Several tests go to cells or rows
 * far out of view, so that drawing in parts can't lose focus, marks or ticks unnoticed.
 */
import type { Page } from '@playwright/test';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const open = (page: Page, show: string) => page.goto(`/tests/pages/grid.html?show=${show}`);
/**
 * Asks the document rather than a known cell, so it also tells when focus has landed somewhere
 * unexpected. Cells carry the label "name, column", and that is what the tests compare.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel);

/**
 * Builds the event by hand, so the system clipboard isn't touched. It goes to whatever has focus,
 * so a cell must be focused first. `bubbles` lets a listener further up the table hear it.
 */
function paste(page: Page, text: string) {
  return page.evaluate(text => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    document.activeElement!.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  }, text);
}

test('scores are written down a column, taken back, and pasted from a spreadsheet', async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await open(page, 'grades');
  // Without `exact`, a name would also match any longer label that contains it.
  const cell = (name: string, column: string) =>
    page.getByRole('textbox', { name: `${name}, ${column}`, exact: true }).first();
  const drafts = async () => JSON.parse(await page.getByTestId('drafts').innerText()) as [string, string][];

  await cell('Aditya Nugroho', 'Matematika 1 UH 1').click();
  await page.keyboard.type('81,5');
  await page.keyboard.press('Enter');
  expect(await focused(page)).toBe('Agung Juliana, Matematika 1 UH 1');
  await page.keyboard.press('Delete');
  // Delete only marks the grade for removal: the cell announces it, and the draft below holds an
  // empty string instead of losing its key.
  await expect(cell('Agung Juliana', 'Matematika 1 UH 1')).toHaveAccessibleDescription(/Akan dihapus/);
  await page.keyboard.press('Tab');
  await page.keyboard.type('7');
  await page.keyboard.press('Escape');
  await expect(cell('Agung Juliana', 'Matematika 1 UH 2')).toHaveValue('91');
  // A key is the student's number and the column counted from zero, so t1 is the second column.
  // The comma in "81,5" is kept as typed. Escape has brought back 91, and that cell still has a
  // draft.
  expect(await drafts()).toEqual([
    ['2627001|t0', '81,5'],
    ['2627002|t0', ''],
    ['2627002|t1', '91'],
  ]);

  // Far beyond what was in view when the table was drawn, faster than it can follow.
  for (let step = 0; step < 40; step++) await page.keyboard.press('Tab');
  // Focus started on t1, and 40 tabs lead to t41. With six columns to a subject, 41 = 6 × 6 + 5:
  // the sixth column of the seventh subject.
  expect(await focused(page)).toBe('Agung Juliana, Matematika 7 UH 6');
  // Two rows of two cells, laid out from the focused cell: 91 and 92 go to t41 and t42 of this
  // row, and 96 to t42 of the next. "Sakit" is no grade and is the one skipped; the line break at
  // the end adds no row.
  await paste(page, '91\t92\r\nSakit\t96\r\n');
  await expect(page.getByText('3 sel ditempel. 1 dilewati')).toBeVisible();
  // The first three drafts are those from before the paste. Focus is still on the second row, so
  // 38 of the Enters that follow reach row 40 and the last one wraps to the top.
  expect((await drafts()).slice(3)).toEqual([
    ['2627002|t41', '91'],
    ['2627002|t42', '92'],
    ['2627003|t42', '96'],
  ]);
  // The last row leads to the top of the next column.
  for (let step = 0; step < 39; step++) await page.keyboard.press('Enter');
  // It lies out of sight, and is drawn on the way.
  await expect.poll(() => focused(page)).toBe('Aditya Nugroho, Matematika 8 UH 1');
});

test('a slow phone takes every mark where it was tapped', async ({ browser, school }) => {
  // Touch and the mobile layout are fixed when a context is made, so the page a test is given
  // can't be turned into a phone later.
  const context = await browser.newContext({
    baseURL: school.backend.url,
    viewport: PHONE,
    hasTouch: true,
    isMobile: true,
  });
  const page = await context.newPage();
  const phone = await context.newCDPSession(page);
  // Makes the processor six times slower, which leaves time for a tap to arrive before the table
  // has caught up.
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  await open(page, 'grades');
  const cell = (name: string) =>
    page.getByRole('textbox', { name: `${name}, Matematika 1 UH 1`, exact: true }).first();

  // Before the rest of the row is drawn.
  await cell('Aditya Nugroho').tap();
  // From t0, 17 tabs lead to t17 = 2 × 6 + 5: the sixth column of the third subject.
  for (let step = 0; step < 17; step++) await page.keyboard.press('Tab');
  expect(await focused(page)).toBe('Aditya Nugroho, Matematika 3 UH 6');

  const table = page.getByRole('table').locator('..');
  await table.evaluate(node => node.scrollTo(0, 0));
  let place = await cell('Bima Saputra').boundingBox();
  // Drawn anew on the way, it is nowhere for a moment.
  while (!place) place = await cell('Bima Saputra').boundingBox();
  await table.evaluate(node => node.scrollTo(0, 1e6));
  await table.evaluate(node => node.scrollTo(0, 0));
  // Taps bare coordinates measured before the scrolling. A tap through a locator would wait for
  // the cell to settle and so hide the very race this is about. The 9 pixels lead from the corner
  // of the cell to its inside.
  await page.touchscreen.tap(place.x + 9, place.y + 9);
  // By then the table has followed to its end and back.
  await page.waitForTimeout(500);
  // Typing goes to whatever has focus, so the value ends up in this cell only if the tap focused
  // it and redrawing didn't take the focus away.
  await page.keyboard.type('7,5');
  await expect(cell('Bima Saputra')).toHaveValue('7,5');
  await context.close();
});

test('a thumb marks attendance with the table’s own keys', async ({ browser, school }) => {
  const context = await browser.newContext({
    baseURL: school.backend.url,
    viewport: PHONE,
    hasTouch: true,
    isMobile: true,
  });
  const page = await context.newPage();
  await open(page, 'attendance');
  const cell = (name: string) => page.getByRole('textbox', { name: `${name}, 15`, exact: true }).first();
  await cell('Aditya Nugroho').tap();
  // A key writes its mark and moves focus one row down. So S lands in the first row, the clearing
  // key acts on the second, and focus ends on the third. Without `exact`, "S" would also match
  // "Kosongkan".
  await page.getByRole('button', { name: 'S', exact: true }).tap();
  await page.getByRole('button', { name: 'Kosongkan' }).tap();
  await expect(cell('Aditya Nugroho')).toHaveValue('S');
  await expect(cell('Agung Juliana')).toHaveValue('');
  expect(await focused(page)).toBe('Aisyah Putri Ramadhani, 15');
  await context.close();
});

test('rows that are not ticked take no amounts, and the head ticks those that can be', async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await open(page, 'payroll');
  const amount = page.getByRole('textbox', { name: 'Agung Juliana 2, + Pemasukan Lain' });
  await amount.fill('1250000');
  await expect(amount).toHaveValue('1.250.000');
  await expect(page.getByRole('row', { name: /Agung Juliana 2 / })).toContainText('Rp 1.670.000');
  await page.getByLabel('Pilih Agung Juliana 2').click();
  // Unticking takes the field off the page, yet its amount comes back with the tick below, so the
  // amount must be kept outside the field.
  await expect(amount).toHaveCount(0);
  await page.getByLabel('Pilih semua').click();
  await expect(amount).toHaveValue('1.250.000');
  // This row stays unticked although the head was clicked: the head passes over rows that can't be
  // chosen.
  await expect(page.getByLabel('Pilih Citra Wijayakusuma 5')).not.toBeChecked();
});

test('a long table draws what is in view and keeps its ticks and open rows', async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await open(page, 'long');
  await page.getByLabel('Pilih Agung Juliana').first().click();
  await page.getByRole('button', { name: '2627001' }).click();
  const table = page.getByRole('table', { name: 'Siswa' });
  // The element around the table is what scrolls. The browser cuts 1e6 down to the greatest
  // possible offset, which is the end.
  const scrollTo = (top: number) => table.evaluate((node, top) => node.parentElement!.scrollTo(0, top), top);
  await scrollTo(1e6);
  await expect(page.getByRole('button', { name: '2628500' })).toBeVisible();
  // The numbers seen run from 2627001 to 2628500, yet fewer than 60 rows exist at once. Ticks and
  // open rows therefore have to outlive the rows that show them.
  expect(await table.getByRole('row').count()).toBeLessThan(60);
  await scrollTo(0);
  await expect(page.getByText('Rincian Aditya Nugroho')).toBeVisible();
  await expect(page.getByLabel('Pilih Agung Juliana').first()).toBeChecked();
});

test('the head of a group stays while its items pass', async ({ page }) => {
  await page.setViewportSize(PHONE);
  await open(page, 'assets');
  await expect(page.getByRole('heading', { name: 'Ruang 1 (25)' })).toBeVisible();
  await page.evaluate(() => scrollTo(0, 30_000));
  // Matches rooms 10 to 19; the digit after the 1 keeps out "Ruang 1" itself, whose head was seen
  // before scrolling.
  const head = page.getByRole('heading', { name: /^Ruang 1\d / }).first();
  await expect(head).toBeInViewport();
  // A top edge less than a pixel from that of the window means the head sticks there. It is polled
  // because the page may still be drawing after the jump.
  await expect.poll(async () => (await head.boundingBox())!.y).toBeLessThan(1);
});
