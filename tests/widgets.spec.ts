/*
 * Tries out shared widgets on a bare page of their own: scanner, deadline picker, form, questions,
 * tour, printing and the frame of a small module. The page writes what a widget hands back into
 * elements with test ids, such as code, deadline and answer, and the tests compare these with what
 * was pressed. Most need no sign-in; the letterhead test does, and it follows one change from the
 * form to paper and then to a phone's PDF.
 */
import { cameraShowing } from './film.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const PAGE = '/tests/pages/widgets.html';

// Launch options belong to the browser as a whole, so the tests that scan nothing run with this
// camera too.
test.use({ launchOptions: cameraShowing('INV-2027-0001') });

test('the scanner reads a label and lets the camera go', async ({ page }) => {
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Pindai' }).click();
  await expect(page.getByTestId('code')).toHaveText('INV-2027-0001');
  await expect(page.getByText('Scan Label Aset')).toHaveCount(0);
  // The reader has to take its video element away by itself after the first code; no button is
  // pressed for it.
  await expect(page.locator('video')).toHaveCount(0);
});

test('without a camera the scanner says so', async ({ page }) => {
  // Replaced before the page's scripts run, so the scanner sees an empty list although the browser
  // was launched with a camera.
  await page.addInitScript(() => {
    navigator.mediaDevices.enumerateDevices = async () => [];
  });
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Pindai' }).click();
  await expect(page.getByText('Kamera tidak ditemukan di perangkat ini.')).toBeVisible();
});

test('a deadline is picked by day and time, and cleared', async ({ page }) => {
  // Chosen so that a week crosses the year: 28 December and 7 days make 4 January 2026, and the
  // calendar has to turn to that month. The result says 07:00, not the 09:07 of the clock, as no
  // time has been picked yet.
  await page.clock.setFixedTime(new Date('2025-12-28T09:07:00+07:00'));
  await page.goto(PAGE);
  const deadline = page.getByTestId('deadline');
  await page.getByText('Pilih tanggal & waktu...').click();
  await page.getByRole('button', { name: '⚡ 1 Pekan' }).click();
  await expect(deadline).toHaveText('2026-01-04T07:00');
  await expect(page.getByText('Januari 2026')).toBeVisible();
  await page.getByRole('button', { name: '23:59 Malam' }).click();
  // Exact, since 12 could also be part of another button's name. Choosing the day must leave the
  // 23:59 picked before it as it is.
  await page.getByRole('button', { name: '12', exact: true }).click();
  await expect(deadline).toHaveText('2026-01-12T23:59');
  await page.getByRole('button', { name: 'Batal' }).click();
  await page.getByRole('button', { name: 'Hapus tanggal' }).click();
  await expect(deadline).toHaveText('');
});

test('a form asks before it throws away what was chosen or signed', async ({ page }) => {
  await page.goto(PAGE);
  const form = page.getByRole('dialog', { name: 'Formulir' });
  const question = page.getByRole('dialog', { name: 'Tutup tanpa menyimpan?' });
  const open = () => page.getByRole('button', { name: 'Isi Formulir' }).click();

  // Nothing has been entered, so Escape closes the form without a question.
  await open();
  await page.keyboard.press('Escape');
  await expect(form).toBeHidden();

  // What a button only tries is no entry.
  await open();
  await form.getByRole('button', { name: 'Tes Koneksi' }).click();
  await page.keyboard.press('Escape');
  await expect(form).toBeHidden();

  await open();
  // An added row counts as an entry even while its fields are empty.
  await form.getByRole('button', { name: 'Tambah Baris' }).click();
  await page.keyboard.press('Escape');
  await question.getByRole('button', { name: 'Ya, Tutup' }).click();
  await expect(form).toBeHidden();

  await open();
  await form.getByRole('combobox').focus();
  // Enter opens the list, the arrow moves on by one and the second Enter chooses, all without the
  // pointer.
  for (const key of ['Enter', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
  // The list must be gone first, or the next Escape might be meant for it and not for the form.
  await expect(page.getByRole('listbox')).toBeHidden();
  await page.keyboard.press('Escape');
  await question.getByRole('button', { name: 'Lanjut Mengisi' }).click();
  await expect(question).toBeHidden();
  // Going on with the form must not make it forget the choice: the second Escape has to ask again.
  await page.keyboard.press('Escape');
  await question.getByRole('button', { name: 'Ya, Tutup' }).click();
  await expect(form).toBeHidden();

  await open();
  await form.locator('canvas').click({ position: { x: 40, y: 20 } });
  // The dot on the canvas is a signature, and a click in the screen's corner, outside the form, is
  // another way to close it that has to ask as well.
  await page.mouse.click(5, 5);
  await question.getByRole('button', { name: 'Lanjut Mengisi' }).click();
  await expect(form).toBeVisible();
});

test('a held key answers no question, and a deletion takes more than an Enter', async ({ page }) => {
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Hapus Siswa' }).focus();
  // A key pressed again without being released is sent as a repeat, so this is one Enter held for
  // about 600 ms. Its first press opens the question, and the repeats must not press the focused
  // button.
  for (let repeats = 0; repeats < 20; repeats++) {
    await page.keyboard.down('Enter');
    await page.waitForTimeout(30);
  }
  await page.keyboard.up('Enter');
  await expect(page.getByRole('button', { name: 'Batal' })).toBeFocused();
  await expect(page.getByTestId('answer')).toHaveText('');
  // A fresh press does answer, but the focus is on "Batal", so an Enter alone deletes nothing.
  await page.keyboard.press('Enter');
  await expect(page.getByTestId('answer')).toHaveText('batal');

  // Where the question is longer than the screen, it is still read from its beginning.
  await page.setViewportSize({ width: 360, height: 80 });
  await page.getByRole('button', { name: 'Hapus Siswa' }).click();
  await expect(page.getByRole('button', { name: 'Batal' })).toBeFocused();
  // The focus is on a button below the heading, and focusing can scroll there; the ratio of 1
  // demands that the whole heading is still in view.
  await expect(page.getByRole('heading', { name: 'Hapus siswa?' })).toBeInViewport({ ratio: 1 });
});

test('a list in a question answers what it shows', async ({ page }) => {
  await page.goto(PAGE);
  // Nothing is chosen in the list, so OK has to return the entry that it shows from the start.
  await page.getByRole('button', { name: 'Pilih Jenis' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByTestId('answer')).toHaveText('kuis');
});

test('a tour points at its elements and counts as seen once skipped', async ({ page }) => {
  await page.goto(PAGE);
  await page.getByRole('button', { name: 'Panduan' }).click();
  await expect(page.getByText('Langkah 1 dari 6')).toBeVisible();
  await page.keyboard.press('ArrowRight');
  await expect(page.getByText('Langkah 2 dari 6')).toBeVisible();
  // Leaves at the second of six steps; the tour counts as seen all the same.
  await page.keyboard.press('Escape');
  await expect(page.getByText(/Langkah \d dari 6/)).toHaveCount(0);
  await expect(page.getByTestId('tour')).toHaveText('true');
});

test('a new letterhead stands on the next printed page, and on the PDF that a phone shares', async ({
  page,
  context,
  signIn,
}) => {
  // Set on the context, not the page, so that the popup gets it too. In place of the browser's
  // print dialog it leaves a mark on the document, which the test can look for.
  await context.addInitScript(() => {
    window.print = () => document.documentElement.setAttribute('data-printed', '');
  });
  await signIn('kepsek');
  await page.goto(PAGE);
  const print = async () => {
    await page.getByRole('button', { name: 'Cetak Rekap' }).click();
    const sheet = page.frameLocator('iframe[title="Pratinjau dokumen"]');
    await expect(sheet.getByText('Yayasan Melati')).toBeVisible();
    await page.getByRole('button', { name: 'Cetak Sekarang' }).click();
  };

  await page.getByLabel('Baris 1 (Pemerintah / Yayasan)').fill('Yayasan Melati');
  await page.getByRole('button', { name: 'Simpan Kop' }).click();
  await expect(page.getByText('Master Kop Tersimpan!')).toBeVisible();
  // Listening starts before the click, since a popup that opened earlier would be missed. The wait
  // for the close below is set up ahead of the PDF for the same reason.
  const opened = page.waitForEvent('popup');
  await print();
  const paper = await opened;
  await expect(paper.locator('html[data-printed]')).toContainText('Yayasan Melati');
  // Phones print after the call has returned.
  await expect(paper.getByRole('button', { name: 'Tutup' })).toBeVisible();
  const closed = paper.waitForEvent('close');
  const pdf = await paper.pdf({ preferCSSPageSize: true });
  // Read as latin1, each byte becomes one character, so the raw file can be searched. The word
  // boundary leaves out /Type /Pages, the node above the pages; two sheets are expected.
  expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(2);
  await closed;

  // Makes the page take itself for the Android application, and notes the address of a shared file
  // instead of opening the system's dialog. It works from the next load on, hence the reload.
  await page.addInitScript(() => {
    Object.assign(window, { CapacitorCustomPlatform: { name: 'android' } });
    navigator.share = async file => void Object.assign(window, { shared: file?.url });
  });
  // A picture that never answers is left out.
  await page.route('**/tanda-tangan.png', () => undefined);
  await page.reload();
  // The same helper again: it looks for the new letterhead in the preview, which therefore has to
  // have outlasted the reload.
  await print();
  const file = await page.waitForFunction(() => (window as { shared?: string }).shared);
  expect(await file.jsonValue()).toMatch(/\/Rekap_X_1__Ganjil__\d+\.pdf$/);
});

test("a small module's places are tabs at a desk and a bar on phones", async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await page.goto(`${PAGE}?module`);
  const places = page.getByRole('navigation', { name: 'Menu utama' });
  // The name includes the number shown beside the place.
  await places.getByRole('button', { name: 'Pinjaman 3' }).click();
  await expect(page.getByTestId('place')).toHaveText('loans');
  await page.setViewportSize(PHONE);
  // The navigation is found by the same name after the change of size, so the two forms are one
  // menu to assistive technology.
  await expect(places.getByRole('button')).toHaveCount(3);
  await places.getByRole('button', { name: 'Ruangan' }).click();
  await expect(page.getByTestId('place')).toHaveText('rooms');
  await expect(places.locator('[aria-current]')).toHaveText('Ruangan');
});
