/*
 * Changes records in the database behind an open page and checks that the page refuses to print,
 * save or issue from what it loaded earlier. The tests share one rhythm: open a paper, alter its
 * row with SQL, press the button, let isTold dismiss the notice, then look at the result. Where
 * the same button is pressed again, it has to go through. Printing is observed through a counter
 * that beforeEach plants in place of window.print. The SQL has to run between opening and
 * pressing, since an earlier change would simply be loaded.
 */
import type { Page } from '@playwright/test';
import { DESKTOP, expect, test } from './journey.ts';

/** Papers that have been open for a while, and somebody else who works in the same records. */

test.use({ viewport: DESKTOP });

const SCHOOL = "id_sekolah = 'SMA_NUSANTARA'";

/** How often the page was printed. */
const printed = (page: Page) => page.evaluate(() => (window as { printed?: number }).printed ?? 0);

// An init script runs in each new document before the page's own code, so the app finds print
// already replaced. A full navigation starts the count afresh, and printed then reads 0 until the
// next print.
test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    const counted = window as { printed?: number };
    window.print = () => {
      counted.printed = (counted.printed ?? 0) + 1;
    };
  }),
);

/** What the user is told instead of getting the older paper. */
async function isTold(page: Page) {
  const news = page.getByRole('dialog', { name: 'Data Baru Saja Berubah' });
  await expect(news).toBeVisible();
  await news.getByRole('button', { name: 'OK' }).click();
  await expect(news).toBeHidden();
}

test('a card and a letter bear the name and number that a student has by now', async ({
  page,
  signIn,
  school,
}) => {
  const { pg } = school.db;
  const { rows } = await pg.query<{ id: string; nama: string; nis: string }>(
    `select id, nama, nis from siswa where ${SCHOOL} and kelas = 'X-1' and status = 'Aktif' order by nama limit 1`,
  );
  const { id, nama, nis } = rows[0]!;
  await signIn('tu');
  await page.goto('/idcard');
  await page.getByPlaceholder('Ketik nama siswa...').fill(nama);
  await page.getByRole('button', { name: nis }).click();
  const card = page.locator('#printable-area-idcard');
  await expect(card).toContainText(nis);
  await pg.query("update siswa set nis = '99001', nama = 'Nama Baru' where id = $1", [id]);
  await page.getByRole('button', { name: 'CETAK ID CARD (PRINTER)' }).click();
  await isTold(page);
  await expect(card).toContainText('99001');
  // The refused press must not have printed: the count is still 0 and reaches 1 with the second
  // press, which finds nothing changed.
  expect(await printed(page)).toBe(0);
  await page.getByRole('button', { name: 'CETAK ID CARD (PRINTER)' }).click();
  await expect.poll(() => printed(page)).toBe(1);

  await page.goto('/surat');
  await page.getByRole('button', { name: 'Ket. Aktif Siswa' }).click();
  await page.getByLabel('Pilih Data Siswa').fill('Nama Baru');
  await page.getByRole('option', { name: '99001' }).click();
  await page.getByLabel('Kepentingan / Keperluan').fill('Beasiswa');
  await page.getByRole('button', { name: 'Lihat Pratinjau' }).click();
  await pg.query("update siswa set nama = 'Nama Terbaru' where id = $1", [id]);
  await page.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
  await isTold(page);
  await expect(page.getByRole('dialog')).toContainText('Nama Terbaru');
  await page.getByRole('button', { name: 'Lihat Pratinjau' }).click();
  const letter = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
  expect((await letter).suggestedFilename()).toBe('SK_Aktif_Nama_Terbaru.pdf');
  // The pattern matches 'Nama Baru' as well as 'Nama Terbaru', so a single row proves that the
  // refused press entered no letter.
  const letters = await pg.query(
    `select asal_tujuan from surat where ${SCHOOL} and asal_tujuan like 'Nama %'`,
  );
  expect(letters.rows).toEqual([{ asal_tujuan: 'Nama Terbaru' }]);
});

test('a receipt goes with its deposit, one’s own payment changes nothing, and a bill card follows the child', async ({
  page,
  signIn,
  school,
}) => {
  const { pg } = school.db;
  const { rows } = await pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa where ${SCHOOL} and kelas = 'X-1' and status = 'Aktif' order by nis limit 1`,
  );
  const { nis, nama } = rows[0]!;
  // Entries dated later than now would rank above the new deposit, and the newest row opened below
  // would be the wrong one.
  await pg.exec(
    'delete from log_transaksi where waktu > now(); delete from log_tabungan where created_at > now()',
  );
  await signIn('kasir');
  await page.goto('/keuangan');
  await expect(page.getByRole('heading', { name: /^Kasir Utama/ })).toBeVisible();
  // No field is clicked first, so the page itself must have put the focus into the pupil search by
  // the time its heading shows.
  await page.keyboard.type(`${nis} - ${nama}`);
  await expect(page.getByRole('option', { name: nama })).toBeVisible();
  await page.keyboard.press('Enter');
  await page.getByRole('checkbox', { name: /^Setor/ }).press('Space');
  await page.getByLabel('Nominal setoran').fill('25000');
  await page.getByRole('button', { name: 'Konfirmasi Bayar' }).click();
  const newest = page.getByRole('table', { name: 'Riwayat Transaksi' }).getByRole('button').first();
  await expect(newest).toBeFocused();
  await page.keyboard.press('Enter');
  const receipt = page.getByRole('dialog', { name: 'Detail Transaksi' });
  const print = receipt.getByRole('button', { name: 'Cetak Struk' });
  // The deposit has itself changed the child's records since the page loaded, yet no notice may
  // come: the first press prints and the count becomes 1.
  await print.click();
  await expect.poll(() => printed(page)).toBe(1);

  // Removes the child's savings entries, the fresh deposit included, while the receipt is open.
  // The next press must leave the count at 1.
  await pg.query('delete from log_tabungan where nis = $1', [nis]);
  await print.click();
  await isTold(page);
  await expect(receipt).toContainText('Transaksi tabungan ini sudah dibatalkan');
  await expect(print).toBeDisabled();
  expect(await printed(page)).toBe(1);

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'KETIK NAMA / NIS' }).click();
  await page.keyboard.type(nis);
  await page.getByRole('option', { name: nama }).click();
  const card = page.getByRole('button', { name: 'Cetak Kartu Tagihan Siswa (PDF)' });
  await expect(card).toBeEnabled();
  await pg.query(`update siswa set nama = 'Nama Baru', kelas = 'XI-IPA-1' where ${SCHOOL} and nis = $1`, [
    nis,
  ]);
  await card.click();
  await isTold(page);
  await expect(page.locator('#print-kartu-modal')).toContainText('Nama Baru');
  await expect(page.locator('#print-kartu-modal')).toContainText('XI-IPA-1');
});

test('cash is counted against the balance of that moment, and a refused request gets no voucher unseen', async ({
  page,
  signIn,
  school,
}) => {
  const { pg } = school.db;
  await signIn('bendahara');
  await page.goto('/keuangan');
  await page.getByRole('button', { name: 'Buku Kas Umum', exact: true }).first().click();
  await page.getByRole('button', { name: 'TUTUP BUKU' }).click();
  const closing = page.getByRole('dialog', { name: 'Tutup Buku (Opname Kas)' });
  // Takes the first amount in the dialog as the balance and keeps its digits: 'Rp 1.250.000'
  // becomes 1250000.
  const balance = Number(
    (await closing
      .getByText(/^-?Rp [\d.]+$/)
      .first()
      .textContent())!.replace(/\D/g, ''),
  );
  // The count typed is 500,000 above the balance on show, and the donation inserted next raises
  // the real balance by the same sum. A stored difference of 0 therefore proves the newer balance
  // was used; the old one would give 500,000.
  await closing.getByLabel('Jumlah Uang Fisik (Brankas)').pressSequentially(String(balance + 500_000));
  // Year and source of funds are copied from the school's latest income entry; with no such entry
  // the insert would add nothing.
  await pg.query(`insert into log_pemasukan_luar (id_sekolah, tahun_ajaran, waktu, sumber_dana, kategori, nominal, keterangan)
    select id_sekolah, tahun_ajaran, now(), sumber_dana, 'Donasi', 500000, 'Alumni' from log_pemasukan_luar
    where ${SCHOOL} order by waktu desc limit 1`);
  await closing.getByRole('button', { name: 'Simpan Tutup Buku' }).click();
  await isTold(page);
  // The cash count is not typed again, so the dialog has to keep it across the notice.
  await closing.getByRole('button', { name: 'Simpan Tutup Buku' }).click();
  await expect(closing).toBeHidden();
  const counts = await pg.query('select selisih::int from log_tutup_kas order by waktu desc limit 1');
  expect(counts.rows).toEqual([{ selisih: 0 }]);

  await pg.query(`insert into log_pengeluaran (id_sekolah, tahun_ajaran, waktu, sumber_dana, kategori, nominal_keluar, keterangan, status_approval)
    select id_sekolah, tahun_ajaran, now(), sumber_dana, 'Operasional', 70000, 'Kabel proyektor', 'PENDING' from log_pemasukan_luar
    where ${SCHOOL} order by waktu desc limit 1`);
  await page.getByText('Pusat Approval').click();
  await page
    .getByRole('button', { name: /Kabel proyektor/ })
    .first()
    .click();
  const detail = page.getByRole('dialog', { name: 'Detail Mutasi Kas' });
  await expect(detail).toContainText('PENDING');
  await pg.query(
    "update log_pengeluaran set status_approval = 'REJECTED' where keterangan = 'Kabel proyektor'",
  );
  await detail.getByRole('button', { name: 'Cetak Bukti PDF' }).click();
  await isTold(page);
  await expect(detail).not.toContainText('PENDING');
});

test('transcripts and report cards take names and numbers from the school, not from the list behind them', async ({
  page,
  signIn,
  school,
}) => {
  // Finds the pupil by the current name, which must match exactly or no row changes; the second
  // rename therefore starts from 'Aaa Baru'.
  const rename = (from: string, to: string, nisn: string) =>
    school.db.pg.query(`update siswa set nama = $2, nisn = $3 where ${SCHOOL} and nama = $1`, [
      from,
      to,
      nisn,
    ]);
  await signIn('walikelas');
  await page.goto('/eraport');
  await page.getByRole('button', { name: 'Data Siswa & Rapor' }).first().click();
  await page.getByRole('button', { name: 'Transkrip' }).first().click();
  const transcript = page.locator('#printable-transkrip-area');
  const print = page.getByRole('button', { name: 'Cetak / PDF' });
  await expect(print).toBeEnabled();
  await rename((await transcript.locator('p').first().textContent())!, 'Aaa Baru', '0011223344');
  await print.click();
  await isTold(page);
  await expect(transcript).toContainText('Aaa Baru');
  await page.keyboard.press('Escape');

  // The exact match keeps longer labels such as 'Cetak / PDF' out. The number checked next shows
  // that this first card belongs to the pupil just renamed.
  await page.getByRole('button', { name: 'Cetak', exact: true }).first().click();
  const card = page.locator('#printable-area-rapor');
  await expect(card).toContainText('0011223344');
  await rename('Aaa Baru', 'Aaa Terbaru', '0099887766');
  await page.getByRole('button', { name: 'Cetak Dokumen Rapor' }).click();
  await isTold(page);
  await expect(card).toContainText('0099887766');
  // The test has not called goto since /eraport, so this 0 covers the refused transcript as well
  // as the refused report card.
  expect(await printed(page)).toBe(0);
  await page.getByRole('button', { name: 'Cetak Dokumen Rapor' }).click();
  await expect.poll(() => printed(page)).toBe(1);
});

test('a child’s profile waits for news of the child, not of classmates', async ({ page, signIn, school }) => {
  const move = (to: string, nama: string) =>
    school.db.pg.query(`update siswa set alamat = $1 where ${SCHOOL} and nama = $2`, [to, nama]);
  // Registered before signIn, because an init script takes effect from the next page load on and
  // the app may read the flag early.
  await page.addInitScript(() => localStorage.setItem('tavinelo_tour_walikelas_v4_walikelas', 'true'));
  await signIn('walikelas');
  await page.goto('/walikelas');
  await page.getByText('Profil Siswa (360°)').click();
  const print = page.getByRole('button', { name: 'Cetak Profil 1 Lembar' });
  await expect(print).toBeVisible();
  // Sorted by name to find the pupil the page selects at first, which the combobox check confirms;
  // the next one is the classmate.
  const { rows } = await school.db.pg.query<{ nama: string }>(
    `select nama from siswa where ${SCHOOL} and status = 'Aktif'
      and kelas = (select wali_kelas from akun where username = 'walikelas') order by nama`,
  );
  const [child, mate] = rows.map(({ nama }) => nama);
  await expect(page.getByRole('combobox', { name: 'Pilih siswa' })).toContainText(child!);
  // A classmate's new address must not hold up the print, which opens in a popup; the child's own
  // new address, written later, must.
  await move('Jl. Baru 1', mate!);
  const paper = page.waitForEvent('popup');
  await print.click();
  await expect((await paper).locator('body')).toContainText(child!);
  await move('Jl. Baru 2', child!);
  await print.click();
  await isTold(page);
});
