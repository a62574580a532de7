/*
 * Drives one page through Playwright and checks what reaches paper, camera, canvas and upload. The
 * query string picks the piece under test, and results are read from elements with test ids or
 * from the PDF itself. Browser features are replaced by init scripts, which take effect at the
 * next load, so they are set before goto or followed by a reload. phonePdf takes the phone's route
 * to a PDF, so its pages can be held against those of the browser's own print.
 */
import type { Page } from '@playwright/test';
import { toBuffer } from 'qrcode';
import { cameraShowing } from './film.ts';
import { expect, PHONE, test } from './journey.ts';

const PAGE = '/tests/pages/paper.html';
const [RIZKY, SITI, BUDI] = ['2627001', '2627002', '2627003'];

// The film shows the first card twice, then the second. Launch options belong to the browser and
// not to a page, so they have to be set at the top level of the file.
test.use({ launchOptions: cameraShowing(RIZKY, RIZKY, SITI), viewport: PHONE });

/** How a printed page stands in a PDF: its sides in whole millimetres. */
const pagesOf = (pdf: Buffer) =>
  [...pdf.toString('latin1').matchAll(/\/MediaBox ?\[0 0 ([\d.]+) ([\d.]+)\s*\]/g)].map(([, ...sides]) =>
    sides.map(points => Math.round((Number(points) * 25.4) / 72)).join(' x '),
  );

test('the camera greets each card once, and is off while its tab is hidden', async ({ page }) => {
  await page.goto(`${PAGE}?kamera`);
  const read = page.getByTestId('read');
  // RIZKY is filmed twice and must be listed once.
  await expect(read).toHaveText(`${RIZKY} ${SITI}`);
  await page.getByLabel('Tab terbuka').click();
  await expect(page.getByTestId('video')).toHaveText('mati');
  // The status text alone could change while the stream stayed on the page, so the video element
  // has to be gone as well.
  await expect(page.locator('video')).toHaveCount(0);
  await page.getByLabel('Tab terbuka').click();
  await expect(page.getByTestId('video')).toHaveText('menyala');
});

test('without a camera a code is typed, photographed or comes from a hand scanner', async ({ page }) => {
  // Init scripts run before the page's own, so its first look for cameras already finds an empty
  // list.
  await page.addInitScript(() => {
    navigator.mediaDevices.enumerateDevices = async () => [];
  });
  await page.goto(`${PAGE}?kamera`);
  await page.getByLabel('Ketik NIS').fill(RIZKY);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Muhammad Rizky')).toBeVisible();
  await page.getByLabel('Foto kode').setInputFiles({
    name: 'kartu.png',
    mimeType: 'image/png',
    buffer: await toBuffer(SITI, { width: 2400 }),
  });
  await expect(page.getByText('Siti Nurhaliza')).toBeVisible();

  // Focus rests on a button, where a scanner's closing Enter would normally press it.
  await page.getByRole('button', { name: 'Kosongkan' }).focus();
  // Sends the code key by key in one go, with no pause between keys as a person would leave.
  // dispatchEvent returns false when a listener called preventDefault, and at(-1) keeps the result
  // for Enter. Scripted key events do not press a button by themselves, so this return value is
  // what shows whether a real Enter would have.
  const pressesTheButton = await page.evaluate(code => {
    const press = (key: string) =>
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
      );
    return [...code, 'Enter'].map(press).at(-1);
  }, BUDI);
  expect(pressesTheButton).toBe(false);
  // The order follows the three ways of entry: typed, photographed, scanned.
  await expect(page.getByTestId('read')).toHaveText(`${RIZKY} ${SITI} ${BUDI}`);
});

/**
 * Makes the page believe it runs on Android, presses the print button and returns the PDF it
 * shared. The page must already be open at the wanted piece, since the reload keeps the address.
 */
async function phonePdf(page: Page, button: string): Promise<Buffer> {
  await page.addInitScript(() => {
    // Capacitor reads this global when it starts and then reports the given platform name, hence
    // the reload below.
    Object.assign(window, { CapacitorCustomPlatform: { name: 'android' } });
    // Nothing is really shared; the file's address is kept on window, where waitForFunction picks
    // it up as soon as it is set.
    navigator.share = async file => void Object.assign(window, { shared: file?.url });
  });
  await page.reload();
  await page.getByRole('button', { name: button }).click();
  const path = await page.waitForFunction(() => (window as { shared?: string }).shared);
  const content = await page.evaluate(
    wanted =>
      new Promise<string>(resolve => {
        // Capacitor's web file system keeps its files in this IndexedDB database, each under its
        // path, so the shared address serves as the key. The content is base64 text, decoded at
        // the end.
        const opening = indexedDB.open('Disc');
        opening.onsuccess = () => {
          const reading = opening.result.transaction('FileStorage').objectStore('FileStorage').get(wanted!);
          reading.onsuccess = () => resolve(reading.result.content);
        };
      }),
    await path.jsonValue(),
  );
  return Buffer.from(content, 'base64');
}

// Each entry gives the query string, the button's name and the expected page sizes. Three report
// cards make four pages because one runs over. A receipt is as long as its content, so just its
// width of 80 mm is fixed.
for (const [piece, button, pages] of [
  // The second of three report cards is longer than a sheet.
  ['panel', 'Cetak Dokumen Rapor', Array(4).fill('210 x 297')],
  ['kartu', 'CETAK ID CARD', Array(6).fill('54 x 86')],
  ['struk', 'Cetak Struk', [expect.stringMatching(/^80 x \d+$/)]],
] as const) {
  test(`${piece}: a page for each sheet, from the browser and from the phone`, async ({ page }) => {
    await page.goto(`${PAGE}?${piece}`);
    await expect(page.locator('[data-sheet]').first()).toBeVisible();
    // The page's own CSS size must be preferred, or the browser would print on its default paper.
    // A width of 595.28 points reads as 595.28 * 25.4 / 72, rounded to 210 mm. This print comes
    // first, as phonePdf reloads the page as a phone.
    expect(pagesOf(await page.pdf({ preferCSSPageSize: true }))).toEqual(pages);
    expect(pagesOf(await phonePdf(page, button))).toEqual(pages);
  });
}

test('a signature outlives the turn of the phone, and a photo shrinks before it is sent', async ({
  page,
}) => {
  await page.goto(`${PAGE}?isian`);
  const pad = page.getByLabel('Bidang tanda tangan');
  // Looks at each fourth byte, the alpha of a pixel. An untouched canvas is fully transparent, so
  // one value above zero means that something was drawn.
  const ink = () =>
    pad.evaluate((canvas: HTMLCanvasElement) => {
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      return data.some((value, index) => index % 4 === 3 && value > 0);
    });
  // The mouse works in window coordinates, so the pad must be in view before its box is measured.
  await pad.scrollIntoViewIfNeeded();
  const box = (await pad.boundingBox())!;
  await page.mouse.move(box.x + 40, box.y + 30);
  await page.mouse.down();
  await page.mouse.move(box.x + 160, box.y + 70, { steps: 8 });
  await page.mouse.up();
  await expect(page.getByTestId('signature')).toHaveText('ada');
  await page.setViewportSize({ width: PHONE.height, height: PHONE.width });
  // Waits until the pad has really grown. Setting a canvas's size wipes it, so looking for ink
  // before that could pass on the old drawing.
  await expect.poll(async () => (await pad.boundingBox())!.width).toBeGreaterThan(box.width * 1.5);
  expect(await ink()).toBe(true);

  const chooser = page.getByLabel('File', { exact: true }).first();
  // Refused by type, with a message; the same chooser must then still accept the photo.
  await chooser.setInputFiles({ name: 'surat.html', mimeType: 'text/html', buffer: Buffer.from('<p>') });
  await expect(page.getByText('File harus berupa foto atau PDF.')).toBeVisible();
  const buffer = await toBuffer('surat', { width: 3000 });
  await chooser.setInputFiles({ name: 'surat.dokter.png', mimeType: 'image/png', buffer });
  // Just the last extension is replaced, so the dot inside the name survives, and the type changes
  // along with it.
  await expect(page.getByTestId('proof')).toHaveText('surat.dokter.jpg image/jpeg');
});

test('a phone that shows no PDF gets its pages drawn, or the name and a way to open it', async ({ page }) => {
  // The property is a getter on the prototype, so it is redefined there rather than assigned.
  await page.addInitScript(() =>
    Object.defineProperty(Navigator.prototype, 'pdfViewerEnabled', { value: false }),
  );
  await page.goto(`${PAGE}?pdf`);
  const first = page.getByRole('document', { name: 'Surat Keterangan.pdf' }).locator('canvas').first();
  // A new canvas is 300 pixels wide by default, so a greater width shows that it was sized for a
  // page.
  await expect.poll(() => first.evaluate((canvas: HTMLCanvasElement) => canvas.width)).toBeGreaterThan(300);
  // The page also has to show the fallback, a message and a button, beside the document that was
  // drawn.
  await expect(page.getByText('Dokumen ini tidak dapat ditampilkan di sini.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Buka' })).toBeVisible();
});
