/*
 * Walks through the parts of the application that surround its pages: notifications, the menu, the
 * search and the account settings. Each test signs in with one role at a fixed screen size and
 * acts through labels and roles as a user would. Most expectations are about what the screen
 * shows. The announcement is the exception in its course, as a second client inserts it while the
 * teacher's page is open and has to learn of it without a reload.
 */
import { DESKTOP, expect, PHONE, test } from './journey.ts';

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a teacher hears of a new announcement at once and reads it whole', async ({
    page,
    signIn,
    school,
  }) => {
    await signIn('guru');
    await page.goto('/e-office');
    // The count is part of the button's name. The pattern accepts any number, so the locator holds
    // while the count changes.
    const bell = page.getByRole('button', { name: /^Notifikasi, \d+/ });
    await bell.tap();
    await page.getByRole('button', { name: 'Tutup Notifikasi' }).tap();
    // Opening and closing the panel clears the count, so the 1 expected later comes from the new
    // announcement alone.
    await expect(bell).toHaveText('');

    const office = await school.as('tu');
    const { data: account } = await office.from('akun').select('id_sekolah').eq('username', 'tu').single();
    const { error } = await office.from('pengumuman').insert({
      id_sekolah: account?.id_sekolah ?? '',
      judul: 'Rapat pukul sepuluh',
      isi: 'Di <b>ruang guru</b>.',
      link_url: 'javascript:alert(1)',
    });
    expect(error).toBeNull();

    await expect(bell).toHaveText('1');
    await bell.tap();
    await page.getByRole('button', { name: /Rapat pukul sepuluh/ }).tap();
    const text = page.getByRole('dialog', { name: 'Rapat pukul sepuluh' });
    await expect(text.locator('b')).toHaveText('ruang guru');
    // The bold markup of the text is kept, but a link of the javascript: kind gets no button to
    // open it.
    await expect(text.getByRole('button', { name: 'Buka Lampiran' })).toBeHidden();
  });

  test('hopping along the bar leaves one step back', async ({ page, signIn }) => {
    await signIn('guru');
    await page.goto('/e-office');
    const bar = page.getByRole('navigation', { name: 'Menu utama' });
    await bar.getByRole('link', { name: 'Jurnal' }).tap();
    await bar.getByRole('button', { name: 'Menu' }).tap();
    await page.getByRole('link', { name: 'Kalender Akademik' }).tap();
    await expect(page).toHaveURL('/kalender');
    // One step back from the calendar leads to the start page, and not to the journal or
    // /e-office, so the hops must not pile up in the history.
    await page.goBack();
    await expect(page).toHaveURL('/');
  });
});

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('the menu opens over the page, with the open entry in sight', async ({ page, signIn }) => {
    await page.setViewportSize({ width: 1280, height: 560 });
    await signIn('kepsek');
    await page.goto('/pengumuman');
    const title = page.getByRole('heading', { name: 'Manajemen Pengumuman' });
    const entry = page.getByRole('link', { name: 'Pusat Pengumuman' });
    await expect(entry).toBeInViewport({ ratio: 1 });
    const place = await title.boundingBox();
    await entry.hover();
    await expect(page.getByTitle('SMA Nusantara Mandiri')).toBeVisible();
    // An equal box before and after means that the opened menu lies over the page and doesn't push
    // it aside.
    expect(await title.boundingBox()).toEqual(place);
    await page.mouse.move(900, 300);
    await expect(page.getByTitle('SMA Nusantara Mandiri')).toBeHidden();
  });

  test('a few letters and Enter lead to a page or a student', async ({ page, signIn }) => {
    await signIn('kepsek');
    await page.goto('/e-office');
    await page.getByRole('button', { name: 'Cari sesuatu...' }).click();
    const search = page.getByPlaceholder('Cari menu, fitur, atau nama siswa...');
    await search.fill('kalender');
    // Enter takes an option from the list, so the wanted one has to be there first.
    await page.getByRole('option', { name: /Kalender Akademik/ }).waitFor();
    await page.keyboard.press('Enter');
    await expect(page).toHaveURL('/kalender');

    await page.keyboard.press('Control+k');
    // The search for students is cut off before the letters are typed and let through again before
    // the retry, so that both the message and the way out of it are seen.
    await page.route('**/rest/v1/v_siswa_ringkas*', route => route.abort());
    await search.fill('an');
    await expect(page.getByText('Data siswa belum bisa dicari.')).toBeVisible();
    await page.unroute('**/rest/v1/v_siswa_ringkas*');
    await page.getByRole('button', { name: 'Coba lagi' }).click();
    const student = page.getByRole('option', { name: /NIS:/ }).first();
    const nis = /NIS: (\S+)/.exec(await student.innerText())?.[1];
    await student.click();
    await expect(page.getByLabel(`NIS ${nis}`)).toBeVisible();
  });

  test('an administrator who acts as a teacher cannot change a password', async ({ page, signIn }) => {
    await signIn('akademik');
    // A copy of the stored user under a second key puts the browser in the state of acting for
    // somebody else. The goto that follows loads the application anew, so that it starts from this
    // state.
    await page.evaluate(() => localStorage.setItem('TaviNeloAdminOriginal', localStorage.TaviNeloUser));
    await page.goto('/e-office');
    await page.getByRole('button', { name: /^Profil/ }).click();
    await page.getByRole('menuitem', { name: 'Pengaturan Akun' }).click();
    await page.getByLabel(/Password Baru/).fill('rahasia9');
    await page.getByRole('button', { name: 'Simpan Perubahan' }).click();
    await expect(page.getByRole('dialog', { name: 'Gagal' })).toBeVisible();
  });
});
