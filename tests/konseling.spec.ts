/*
 * Plays one counselling case through two browser pages that share a backend: the first, signed in
 * as tatib, refers a student, and the second, signed in as bk, records a talk that closes the
 * case. The steps build on each other, since the referral makes the case that the second page
 * finds as BARU and the recorded talk turns it to SELESAI. The database is also written directly,
 * before the referral to prepare the student and at the end to change her name behind the open
 * page.
 */
import { DESKTOP, expect, keptOnDevice, signInOn, test } from './journey.ts';

test.use({ viewport: DESKTOP });

test('the discipline team refers a student; the counsellor finds the case, talks, and closes it', async ({
  page,
  signIn,
  school,
  browser,
  baseURL,
}) => {
  // With no case left in the table, the first referral has to succeed and the second one has to
  // meet the case that the first has made.
  await school.db.pg.exec('truncate bk_kasus cascade');
  // generate_series gives PLG_1 to PLG_3, so the student stands at 3 × 15 = 45 points when the
  // dialog names the urgency SEDANG.
  await school.db.pg.exec(`insert into siswa (id_sekolah, nis, nama, kelas) values ('SMA_NUSANTARA', '9900001', 'Ayu Gerbang', 'X-1');
    insert into pelanggaran (id_sekolah, id, tanggal, nis, nama_siswa, kelas, bentuk_pelanggaran, poin)
      select 'SMA_NUSANTARA', 'PLG_' || n, '2026-12-01', '9900001', 'Ayu Gerbang', 'X-1', 'Meninggalkan kelas', 15
      from generate_series(1, 3) n`);
  await signIn('tatib');
  await page.goto('/tatib');
  await page.getByRole('button', { name: 'Peringkat' }).click();
  await page.getByText('Daftar Pendampingan', { exact: true }).click();
  await page.getByPlaceholder('Cari nama atau NIS siswa...').fill('Ayu Gerbang');
  await page.getByRole('button', { name: /Ayu Gerbang/ }).click();
  const refer = page.getByRole('button', { name: 'Rujuk ke BK', exact: true });
  await refer.click();
  await expect(page.getByText('Urgensi: SEDANG.')).toBeVisible();
  await page.getByRole('button', { name: 'Ya, Rujuk ke BK' }).click();
  await expect(page.getByText('Berhasil Dirujuk ke BK')).toBeVisible();
  await refer.click();
  await page.getByRole('button', { name: 'Ya, Rujuk ke BK' }).click();
  await expect(page.getByText('Kasus BK Sudah Aktif')).toBeVisible();

  // A page made from the browser has its own context, so this sign-in doesn't replace the session
  // of the first page.
  const room = await browser.newPage({ baseURL, viewport: DESKTOP, locale: 'id-ID' });
  await signInOn(room, 'bk');
  await room.goto('/bk');
  const kasus = room.getByRole('listitem').filter({ hasText: 'Ayu Gerbang' });
  await expect(kasus).toContainText('BARU');
  await room.getByRole('button', { name: 'Catat Bimbingan' }).click();
  await room.getByPlaceholder('Ketik min. 3 huruf nama/NIS siswa...').fill('ayu ger');
  await room
    .getByRole('button', { name: /Ayu Gerbang/ })
    .last()
    .click();
  await room.getByLabel('Komponen Program').fill('Layanan Responsif');
  await room.getByLabel('Bidang Layanan').fill('Pribadi');
  await room.getByLabel('Bentuk Layanan').fill('Konseling Individual');
  await room.getByLabel('Kondisi/Permasalahan Konseli').fill('Sering meninggalkan kelas\nkarena cemas');
  await room.getByLabel('Hasil yang Ingin Dicapai').fill('Berani meminta waktu jeda');
  await room.getByLabel('Tindak Lanjut').fill('Bertemu lagi pekan depan');
  // What was typed during a talk survives a lost connection.
  await room.route('**/rest/v1/bk_kronologis*', route => route.abort());
  await room.getByRole('button', { name: 'Simpan Rekam' }).click();
  await room.getByRole('dialog', { name: 'Gagal' }).getByRole('button').click();
  await expect(room.getByLabel('Tindak Lanjut')).toHaveValue('Bertemu lagi pekan depan');
  await room.unroute('**/rest/v1/bk_kronologis*');
  await room.getByRole('button', { name: 'Simpan Rekam' }).click();

  await expect(kasus).toContainText('SELESAI');
  // Neither the repeated referral nor the recorded talk may have opened a second case.
  await expect(kasus).toHaveCount(1);
  await kasus.getByRole('button', { name: 'Rekam Medis' }).click();
  await expect(room.getByText('karena cemas')).toBeVisible();
  await room.keyboard.press('Escape');
  // Listening starts before the click, because a popup that opens earlier than the wait would be
  // missed.
  const paper = room.waitForEvent('popup');
  await kasus.getByRole('button', { name: 'Cetak Laporan PDF' }).click();
  // Her login isn't her staff number.
  await expect((await paper).getByText(/^NIP\. \d+$/)).toHaveCount(2);
  // The open list still shows the old name, so kasus still matches, and printing has to notice
  // that the stored name is another one.
  await school.db.pg.exec("update siswa set nama = 'Ayu Baru' where nis = '9900001'");
  await kasus.getByRole('button', { name: 'Cetak Laporan PDF' }).click();
  await expect(room.getByRole('dialog', { name: 'Data Baru Saja Berubah' })).toBeVisible();
  // Nothing of it stays on the device.
  expect(await keptOnDevice(room)).not.toContain('Rujukan Tatib');
});
