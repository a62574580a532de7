/*
 * Walks through the home screen as different users and checks what it shows, where "back" leads,
 * what signing out leaves behind and what still works without a connection. The tests act on the
 * page as a user would, and write to the database, the browser's storage or the network where a
 * state can't be reached by clicking. Most waits are for something visible, so the order of steps
 * matters where a message is brief or a change may come before the page listens for it.
 */
import { DESKTOP, expect, goOffline, hasLooked, PHONE, signInOn, test } from './journey.ts';

test('a homeroom teacher finds the modules, what waits in them and the news', async ({
  page,
  school,
  signIn,
}) => {
  // The school is taken from the account of walikelas, so the rows land where that user looks. A
  // null username stands for a row that is addressed to no single user.
  const waiting = (count: number, username: string | null) =>
    school.db.pg.query(
      `insert into notifikasi_modul (id_sekolah, modul_id, jumlah, username_target)
       select id_sekolah, 'absensi', $1, $2 from akun where username = 'walikelas'`,
      [count, username],
    );
  await waiting(5, 'guru');
  await waiting(3, null);
  await waiting(4, 'walikelas');
  await page.setViewportSize(PHONE);
  await signIn('walikelas');
  const modules = page.getByRole('navigation', { name: 'Modul' });
  await expect(modules.getByRole('link')).toHaveCount(9);
  const attendance = modules.getByRole('link', { name: /Kehadiran/ });
  // 3 for nobody in particular and 4 for walikelas make 7; the 5 for guru must not be counted.
  await expect(attendance).toContainText('7');
  // Changes are heard as soon as the page has joined the school's channel.
  await expect(async () => {
    // The update is repeated with each attempt, since one sent before the page listens would go
    // unheard. It sets a fixed 5 instead of adding, so repeats do no harm: 3 + 5 = 8.
    await school.db.pg.query(`update notifikasi_modul set jumlah = 5 where username_target = 'walikelas'`);
    await expect(attendance).toContainText('8', { timeout: 1000 });
  }).toPass();

  // A phone is too narrow for the report cards, whoever taps them.
  await modules.getByRole('link', { name: 'E-Raport' }).click();
  await hasLooked(page);
  await page.getByRole('button', { name: 'Siap, Mengerti!' }).click();
  await expect(page).toHaveURL('/');

  await page.getByRole('button', { name: /Pusat Informasi/ }).click();
  await expect(page.getByRole('dialog').getByRole('article').first()).toContainText('PENTING');
});

for (const username of ['siswa', 'kasir']) {
  test(`${username} changes the first password without the office's pages`, async ({ page, signIn }) => {
    await page.setViewportSize(PHONE);
    await signIn(username);
    await page.getByRole('button', { name: 'Pengaturan Akun' }).click();
    await page.getByLabel('Password Baru').fill('rahasia-saya');
    await page.getByRole('button', { name: 'Simpan Perubahan' }).click();
    await expect(page.getByText('Kredensial akun Anda berhasil diperbarui!')).toBeVisible();
    // Dropping what the page has stored ends the old session there, so the next sign-in has to
    // prove the new password.
    await page.evaluate(() => localStorage.clear());
    await signInOn(page, username, 'rahasia-saya');
  });
}

test('at a desk "back" leads from a tab and from a profile into its module, then out of it', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('kepsek');
  // Exact names keep a tab such as "Laporan" from matching longer button names that contain the
  // word.
  const tab = (name: string) => page.getByRole('button', { name, exact: true });
  for (const [card, place] of [
    ['Inventaris Sarpras', 'Riwayat Log'],
    ['Meja Piket Guru', 'Laporan'],
    ['Portal Keuangan', 'Buku Kas Umum'],
  ] as const) {
    await page.getByRole('link', { name: card }).click();
    await tab(place).first().click();
    await expect(tab(place).first()).toHaveAttribute('aria-current', 'page');
    // Opening the tab has to add a step to the history. Otherwise this first step back would
    // already leave the module, and the second would miss the home screen.
    await page.goBack();
    await expect(tab(place).first()).not.toHaveAttribute('aria-current', 'page');
    await page.goBack();
    await expect(page).toHaveURL('/');
  }
  await page.goto('/siswa');
  const search = page.getByPlaceholder('Cari nama atau NIS...');
  await search.fill('a');
  await page.getByRole('listitem').getByRole('button').first().click();
  await expect(search).toBeHidden();
  await page.goBack();
  await expect(search).toHaveValue('a');
});

test('signing out leaves nothing of the user on the device', async ({ page, school, signIn }) => {
  await page.setViewportSize(DESKTOP);
  await signIn('kepsek');
  await page.getByRole('link', { name: 'Ubudiyyah Harian' }).click();
  // The number is looked up by the conditions a student must meet here, so the test doesn't depend
  // on a particular one being in the data.
  const { rows } = await school.db.pg.query<{ nis: string }>(
    "select nis from siswa where id_sekolah = 'SMA_NUSANTARA' and status = 'Aktif' and agama = 'Islam' order by nis limit 1",
  );
  await page.getByPlaceholder(/Ketik/).pressSequentially(rows[0]!.nis);
  await page.getByRole('button', { name: rows[0]!.nis }).click();
  await page.getByRole('button', { name: 'UDZUR' }).click();
  // Going back before the entry is shown could leave nothing stored, and the check for leftovers
  // at the end would then prove nothing.
  await page.getByRole('listitem').filter({ hasText: "Udzur Syar'i" }).waitFor();
  await page.goBack();
  await page.getByRole('button', { name: 'Keluar' }).click();
  // It is there for a moment only.
  const farewell = page.getByText('Sesi Diakhiri').waitFor();
  await page.getByRole('button', { name: 'Ya, Keluar' }).click();
  await farewell;
  await expect(page).toHaveURL('/login');
  const keys = await page.evaluate(() => Object.keys(localStorage).join());
  expect(keys).not.toMatch(/TaviNeloUser|TaviNelo_id_sekolah|auth-token/);
  // In the same page: nothing stays in its memory either.
  await page.getByPlaceholder('Nama Pengguna').fill('siswa');
  await page.getByPlaceholder('Kata Sandi').fill('belajar123');
  await page.getByRole('button', { name: 'Masuk ke Portal' }).click();
  await page.getByRole('link', { name: 'Ubudiyyah Harian' }).click();
  await expect(page.getByText('Belum Ada Riwayat')).toBeVisible();
});

test('an offer to install waits until nobody is in the middle of something', async ({ page, signIn }) => {
  await page.setViewportSize(PHONE);
  await signIn('guru');
  await page.goto('/presensi');
  await page.getByRole('heading', { name: 'Presensi Kehadiran' }).waitFor();
  // The browser's own event can't be relied on in a test, so a plain one is sent. It comes while
  // the attendance page is open, and the offer has to be kept until the portal is reached, not
  // dropped.
  await page.evaluate(() => window.dispatchEvent(new Event('beforeinstallprompt')));
  const offer = page.getByRole('region', { name: 'Install Aplikasi TaviNelo' });
  await page.getByRole('button', { name: /^Profil/ }).click();
  await expect(offer).toBeHidden();
  await page.getByRole('menuitem', { name: 'Kembali ke Portal' }).click();
  await expect(offer).toBeVisible();
});

test('the home screen opens without a connection, long after the last visit', async ({ page, signIn }) => {
  await signIn('guru');
  await page.evaluate(() => {
    // The key is found by its ending. Setting expires_at to 1, a second after the start of 1970,
    // makes the session long expired while the rest of it stays as it was.
    const key = Object.keys(localStorage).find(name => name.endsWith('-auth-token'))!;
    const session = JSON.parse(localStorage.getItem(key)!);
    localStorage.setItem(key, JSON.stringify({ ...session, expires_at: 1 }));
  });
  // Just the backend's paths fail here; the page and its scripts can still be loaded.
  await page.route(/\/(auth|rest|functions)\//, route => route.abort());
  await page.reload();
  // Renewing the sign-in is tried for half a minute.
  await expect(page.getByRole('navigation', { name: 'Modul' })).toBeVisible({ timeout: 20_000 });

  // Opened in a room without signal, the day's digest comes with the line.
  await page.unroute(/\/(auth|rest|functions)\//);
  await goOffline(page);
  await page.reload();
  const digest = page.getByRole('button', { name: /^Nelo AI/ });
  await expect(digest).toBeEnabled();
  // A check made at once would also pass if the digest gave up a moment later, so it gets a second
  // in which it must stay as it is.
  await page.waitForTimeout(1000);
  await expect(digest).toContainText('siap merangkum');
  await page.context().setOffline(false);
  // Both the waiting text and the working text have to be gone, so a digest that merely starts
  // isn't enough.
  await expect(digest).not.toContainText(/siap merangkum|sedang menganalisis/);
});
