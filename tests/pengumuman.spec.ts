/*
 * Drives the announcements page in a browser and follows an announcement through its whole life.
 * One page is signed in as tu and writes; another, at phone size, is signed in as guru and reads,
 * so what one side saves is checked on the other. The first test depends on its order, since
 * correcting, archiving and deleting work on the row created before. Direct SQL steps in where the
 * database has to change behind the open page.
 */
import { DESKTOP, expect, goOffline, PHONE, test } from './journey.ts';

test('an announcement is written, corrected, read by a teacher, archived and deleted', async ({
  page,
  school,
  signIn,
  browser,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('tu');
  await page.goto('/pengumuman');
  // A locator looks anew at each use, so this one follows the row through its edits. The pattern
  // also fits the later row whose title is just "Gladi bersih".
  const row = page.getByRole('row', { name: /Gladi bersih/ });
  const save = () => page.getByRole('button', { name: 'Simpan & Siarkan' }).click();
  const accept = () => page.getByRole('button', { name: 'OK' }).click();

  await page.getByRole('button', { name: 'Buat Pengumuman' }).click();
  await page.getByLabel('Judul Pengumuman').fill('Gladi bersih upacara');
  await page.getByLabel('Isi Pesan').fill('Kumpul pukul <b>07.00</b><script>window.hacked = 1</script>');
  await page.getByLabel('Link Lampiran').fill('javascript:alert(1)');
  await save();
  await expect(page.getByText('URL Tidak Valid')).toBeVisible();
  await accept();
  await page.getByLabel('Link Lampiran').fill('sekolah.example/denah.pdf');
  await save();
  await accept();
  // The table shows the markup as plain characters, while the teacher's dialog further down
  // renders b as an element.
  await expect(row).toContainText('<b>07.00</b>');
  await expect(row.getByRole('link')).toHaveAttribute('href', 'https://sekolah.example/denah.pdf');

  await row.getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Level Prioritas').click();
  await page.getByRole('option', { name: /DARURAT/ }).click();
  await save();
  await accept();
  await expect(row).toContainText('PENTING');

  const phone = await browser.newPage({ baseURL: school.backend.url, viewport: PHONE });
  await signIn('guru', phone);
  const news = phone.getByRole('dialog').getByRole('article').filter({ hasText: 'Gladi bersih' });
  await phone.getByRole('button', { name: /Pusat Informasi/ }).click();
  await expect(news.locator('b')).toHaveText('07.00');
  expect(await phone.evaluate(() => 'hacked' in window)).toBe(false);

  await row.getByRole('button', { name: 'Edit' }).click();
  await page.getByText('ARSIP (Nonaktif)').click();
  await save();
  await accept();
  await expect(row).toContainText('ARSIP');
  await phone.reload();
  await phone.getByRole('button', { name: /Pusat Informasi/ }).click();
  // Some article must be on screen first, because a count of zero would also hold while the list
  // is still loading.
  await expect(phone.getByRole('dialog').getByRole('article').first()).toBeVisible();
  await expect(news).toHaveCount(0);

  const askToRemove = () => row.getByRole('button', { name: 'Hapus' }).click();
  const agree = () => page.getByRole('button', { name: 'Ya, hapus!' }).click();
  await askToRemove();
  await agree();
  await accept();
  await expect(row).toHaveCount(0);

  await school.db.pg.exec(
    "insert into pengumuman (id_sekolah, judul, isi) values ('SMA_NUSANTARA', 'Gladi bersih', 'Batal')",
  );
  await page.reload();
  await expect(row).toContainText('Batal');
  await askToRemove();
  // Deleted between the question and the answer, so the page's own delete finds nothing and has to
  // say so.
  await school.db.pg.exec("delete from pengumuman where judul = 'Gladi bersih'");
  await agree();
  await expect(page.getByText('Pengumuman tidak dapat dihapus.')).toBeVisible();
  await accept();
  await expect(row).toHaveCount(0);
});

test('an announcement written without a connection is sent once, when there is one', async ({
  page,
  context,
  signIn,
}) => {
  await page.setViewportSize(PHONE);
  await signIn('tu');
  await page.goto('/pengumuman');
  await expect(page.getByRole('list', { name: 'Pengumuman' })).toBeVisible();
  await goOffline(page);
  await page.getByRole('button', { name: 'Buat Pengumuman' }).click();
  await page.getByLabel('Judul Pengumuman').fill('Listrik padam');
  await page.getByLabel('Isi Pesan').fill('Pelajaran tetap berjalan.');
  await page.getByRole('button', { name: 'Simpan & Siarkan' }).click();
  await expect(page.getByText('Tersimpan Offline')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await context.setOffline(false);
  // Exactly one: the entry kept on the device and the one stored later must not stand side by
  // side.
  await expect(page.getByText('Listrik padam')).toHaveCount(1);
});
