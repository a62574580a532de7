/*
 * Tests single controls on a page of their own, without signing in: a month picker with its till,
 * a student search, comboboxes and fields for figures and codes. Each test opens that page afresh,
 * so none depends on another. Most checks concern keys pressed before the page has caught up, and
 * what then happens to a value that was already there. Results are read from elements with a test
 * id, which show what the page has really taken over.
 */
import { DESKTOP, expect, PHONE, test } from './journey';

const PAGE = '/tests/pages/pieces.html';

test('months are picked and paid by keyboard alone', async ({ page }) => {
  await page.setViewportSize(DESKTOP);
  await page.goto(PAGE);
  const month = (name: string) => page.getByRole('checkbox', { name: new RegExp(name) });
  await month('September').focus();
  await page.keyboard.press('Space');
  // The arrow moves the focus and picks nothing; Space does the picking.
  await page.keyboard.press('ArrowRight');
  await expect(month('Oktober')).toBeFocused();
  await page.keyboard.press('Space');
  await expect(page.getByTestId('picked')).toHaveText('September,Oktober');
  await expect(month('Juli')).toBeDisabled();

  await page.keyboard.press('Enter');
  const till = page.getByRole('dialog', { name: 'Kasir Pembayaran' });
  await expect(till).toContainText('September, Oktober');
  // Escape must not close the till; its own button does.
  await page.keyboard.press('Escape');
  await expect(till).toBeVisible();
  await till.getByRole('button', { name: 'Tutup' }).click();
  await expect(till).toBeHidden();
});

test('an Enter that comes before the answer takes a hit only if it is the only one', async ({ page }) => {
  await page.goto(PAGE);
  const open = page.getByRole('button', { name: 'Cari Siswa' });
  const field = page.getByPlaceholder('Nama atau NIS');
  await open.click();
  await field.fill('budi');
  // No wait before Enter: the key has to be remembered until the search answers. "budi" has a
  // single hit, which is then taken.
  await field.press('Enter');
  await expect(page.getByTestId('chosen')).toHaveText('Budi Santoso');

  await open.click();
  await field.fill('a');
  await field.press('Enter');
  // Three hits for "a", so the early Enter may not choose and the earlier choice stays. A second
  // Enter, with the list in view, takes the first.
  await expect(page.getByRole('option')).toHaveCount(3);
  await expect(page.getByTestId('chosen')).toHaveText('Budi Santoso');
  await field.press('Enter');
  await expect(page.getByTestId('chosen')).toHaveText(/^Aisyah/);
});

test('a name typed over a choice replaces it: by Enter, by going on, or not at all', async ({ page }) => {
  await page.goto(PAGE);
  const person = page.getByRole('combobox', { name: 'Guru Pengajar' });
  const saved = page.getByTestId('saved');
  // Types straight over whatever the field holds and presses the key at once, without waiting for
  // the list. A name that is already chosen must give way to the typed one.
  const choose = async (name: string, key: string) => {
    await person.click();
    await page.keyboard.type(name);
    await page.keyboard.press(key);
  };
  await choose('ani', 'Enter');
  await expect(person).toHaveValue('Ani');
  // Delete empties the choice, and the field that depends on it is locked again.
  await page.keyboard.press('Delete');
  const next = page.getByLabel('Ruang Guru');
  await expect(next).toBeDisabled();
  // The hyphen must not prevent the match with "Budi Santoso". Tab both takes the hit and moves on
  // to a field that was disabled until that moment.
  await choose('budi-san', 'Tab');
  await expect(person).toHaveValue('Budi Santoso');
  // The choice has opened it.
  await expect(next).toBeFocused();
  // Escape closes the list and leaves the choice, however often it is pressed.
  await choose('ani', 'Escape');
  await page.keyboard.press('Escape');
  await expect(person).toHaveValue('Budi Santoso');
  await page.keyboard.type('rina');
  await page.keyboard.press('Enter');
  await expect(person).toHaveValue('Rina Marlina');
  // Nothing fits "Bodi", and Rina, chosen before, must not be saved in its place.
  await choose('Bodi', 'Enter');
  await expect(page.getByText('Tidak ada yang cocok.')).toBeVisible();
  await expect(saved).toBeEmpty();
  await page.getByText('Simpan Guru').click();
  await expect(saved).toHaveText('Belum dipilih');
});

test('Enter in an open list of proposals saves no form that is half filled in', async ({ page }) => {
  await page.goto(PAGE);
  const task = page.getByRole('combobox', { name: 'Tugas' });
  await task.pressSequentially('wali kelas');
  const list = page.getByRole('option', { name: 'Wali Kelas' });
  await expect(list).toBeVisible();
  // With the list open, Enter takes the proposal and stops there. The same key sends the form once
  // the list is closed.
  await page.keyboard.press('Enter');
  await expect(list).toBeHidden();
  await expect(task).toHaveValue('Wali Kelas');
  await expect(page.getByTestId('saved')).toBeEmpty();
  await page.keyboard.press('Enter');
  await expect(page.getByTestId('saved')).toHaveText('Rina Marlina');
});

test('a room is typed freely or taken from the proposals, on a phone too', async ({ page }) => {
  await page.setViewportSize(PHONE);
  await page.goto(PAGE);
  const room = page.getByRole('combobox', { name: 'Ruang' });
  await room.fill('lab');
  await expect(page.getByRole('option')).toHaveCount(2);
  await page.getByRole('option', { name: 'Lab IPA' }).click();
  await expect(room).toHaveValue('Lab IPA');
  await room.fill('Gudang belakang');
  await room.press('Escape');
  // Neither Escape nor leaving the field may replace free text by a proposal or empty it.
  await room.blur();
  await expect(room).toHaveValue('Gudang belakang');
});

test('a choice can be cleared and typed anew while live data draws the page again', async ({ page }) => {
  await page.goto(PAGE);
  const place = page.getByRole('combobox', { name: 'Tempat Ujian' });
  await place.fill('');
  // A fixed wait, because the check is that nothing happens: the redraws in this time must not put
  // the old choice back.
  await page.waitForTimeout(200);
  await expect(place).toHaveValue('');
  // The pause between the keys lets a redraw fall into the middle of the word.
  await place.pressSequentially('au', { delay: 100 });
  await page.getByRole('option', { name: 'Aula' }).click();
  await expect(place).toHaveValue('Aula');
});

for (const size of [DESKTOP, PHONE])
  test(`a figure gives way to what is typed, a text is put right where the cursor stands, ${size.width} px wide`, async ({
    page,
  }) => {
    await page.setViewportSize(size);
    await page.goto(PAGE);
    const [count, price, code] = ['Jumlah', 'Harga', 'Kode'].map(name =>
      page.getByLabel(name, { exact: true }),
    );
    const type = (keys: string) => page.keyboard.type(keys);
    // Also beside the figure, where a press would set the cursor behind it.
    await count!.click();
    await type('20');
    await expect(count!).toHaveValue('20');
    // The next press sets the cursor.
    await count!.click({ position: { x: 14, y: 20 } });
    await type('1');
    await expect(count!).toHaveValue('120');

    await page.keyboard.press('Tab');
    // The x is dropped and the digits are grouped: 36x0000 becomes 360000 and shows as 360.000.
    await type('36x0000');
    await expect(price!).toHaveValue('360.000');
    // Moves the focus away, so that the press on the price is a first one again. It lands inside
    // the figure and still has to replace it whole.
    await count!.click();
    await price!.click({ position: { x: 45, y: 20 } });
    await type('25');
    await expect(price!).toHaveValue('25');

    await code!.click();
    await page.keyboard.press('Home');
    // Four steps from the start put the cursor behind SITI. Of " nur!a" the blank and the mark are
    // dropped and the rest becomes NURA, giving SITI, NURA, RAHMA. The cursor must hold its place
    // while characters are refused, or the letters would end up elsewhere.
    for (let at = 0; at < 4; at++) await page.keyboard.press('ArrowRight');
    await type(' nur!a');
    await expect(code!).toHaveValue('SITINURARAHMA');
  });
