/*
 * Tests the office's work against a running school, with page actions on one side and direct
 * database queries on the other. The first test follows an employee from hiring through a change
 * of role to deactivation, using two browser sessions that stay open side by side. The second
 * issues a student's certificate on a phone and follows it into the register of letters. Both let
 * a colleague interfere by a direct database write at a chosen moment, to see that the page
 * notices.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import { DESKTOP, expect, PHONE, signInOn, test } from './journey.ts';

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('somebody new gets a login, then an office, and loses both when he leaves', async ({
    page,
    browser,
    baseURL,
    school,
    signIn,
  }) => {
    const password = 'selamat1';
    // Stored before the form opens, because the form shows the initial password and the new
    // employee signs in with it below.
    await school.db.pg.query("insert into layanan.pengaturan (kunci, nilai) values ('password_awal', $1)", [
      password,
    ]);

    await signIn('tu');
    await page.goto('/pegawai');
    await page.getByRole('button', { name: 'Tambah Pegawai' }).click();
    const form = page.getByRole('dialog', { name: 'Tambah Pegawai Baru' });
    await form.getByLabel('Nama Lengkap').fill('Umar Hakim, S.Pd.');
    // Saving without the staff number must not go through; the focus jumps to the missing field.
    await form.getByRole('button', { name: 'Simpan Data' }).click();
    await expect(form.getByLabel('NIP / NIK')).toBeFocused();
    await form.getByLabel('NIP / NIK').fill('2027010001');
    await form.getByLabel('Sekaligus Buat Akses Login?').check();
    // Typed with a capital and a space on purpose: the login that results is 'pakumar'.
    await form.getByLabel('Username Baru').fill('Pak Umar');
    await expect(form.getByText(password)).toBeVisible();
    await form.getByRole('button', { name: 'Simpan Data' }).click();
    await expect(page.getByText('Pegawai & Akun login (@pakumar) berhasil dibuat!')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();

    // A context of his own keeps his session apart from the office's, so each page stays signed in
    // as its own user.
    const his = await (await browser.newContext({ baseURL })).newPage();
    await signInOn(his, 'pakumar', password);
    await his.goto('/pengaturan');
    // Without an office he does not get to see the settings. The same address opens for him after
    // the role is assigned, without a new sign-in.
    await expect(his.getByRole('heading', { name: 'Pengaturan Sistem' })).toBeHidden();

    await page.goto('/jabatan');
    await page.getByPlaceholder('Cari nama, NIP, atau jabatan...').fill('Umar');
    await page.getByRole('row', { name: /Umar/ }).getByRole('button', { name: 'Atur Jabatan' }).click();
    await page.getByLabel('Jabatan Struktural').fill('Waka Kurikulum');
    await page.getByRole('button', { name: 'Simpan Tugas' }).click();
    await page.getByRole('button', { name: 'Ya, Perbarui Role' }).click();
    await expect(page.getByText('Tugas & Hak Akses Akun berhasil disinkronkan!')).toBeVisible();
    await his.goto('/pengaturan');
    await his.getByLabel('KKM Global Sekolah (Default)').fill('74');
    await his.getByRole('button', { name: 'Simpan KKM' }).click();
    await expect(his.getByText('Pengaturan Akademik berhasil disimpan!')).toBeVisible();

    // A name that stands beside its button is meant all the same.
    await his.getByLabel('Nama evaluasi').pressSequentially('Praktikum');
    await his.getByRole('button', { name: 'Simpan Evaluasi' }).click();
    const evaluations = () =>
      school.db.pg.query("select master_evaluasi from config where id_sekolah = 'SMA_NUSANTARA'");
    // No message is awaited here, so the database is asked repeatedly until the new evaluation
    // turns up.
    await expect.poll(async () => JSON.stringify((await evaluations()).rows)).toContain('Praktikum');

    // A colleague sets the mark while he types it; another card's save then reads everything anew.
    await his.getByLabel('KKM Global Sekolah (Default)').fill('76');
    // Written past the page: it loaded 74, he has typed 76 without saving, and the database now
    // holds 81.
    await school.db.pg.exec(`update config
      set pengaturan_akademik = jsonb_set(pengaturan_akademik, '{kkm,default}', '81') where id_sekolah = 'SMA_NUSANTARA'`);
    // Saving this card must not make the page forget which mark he started from. If the freshly
    // read 81 became the new starting point, his 76 would overwrite it without the warning
    // expected below.
    await his.getByLabel('Nama Sekolah').fill('SMA Nusantara Jaya');
    await his.getByRole('button', { name: 'Simpan Konfigurasi' }).click();
    await expect(his.getByText('Konfigurasi Aplikasi berhasil disimpan!')).toBeVisible();
    await his.getByRole('button', { name: 'Simpan KKM' }).click();
    await expect(his.getByText(/sudah diubah menjadi “81”/)).toBeVisible();
    // Cancelling leaves the colleague's 81 in place.
    await his.getByRole('button', { name: 'Batal' }).click();
    await his.getByRole('button', { name: 'OK' }).click();

    await page.goto('/pegawai');
    await page.getByPlaceholder('Cari nama, NIP/NIK...').fill('Umar');
    await page
      .getByRole('row', { name: /Umar/ })
      .getByRole('button', { name: 'Nonaktifkan Pegawai' })
      .click();
    await page.getByRole('button', { name: 'Ya, Nonaktifkan' }).click();
    await expect(page.getByText(/Data pegawai di-nonaktifkan/)).toBeVisible();
    // His page is still open and is not reloaded, so the form is there to be used; the refusal has
    // to come when he saves.
    await his.getByLabel('KKM Global Sekolah (Default)').fill('50');
    await his.getByRole('button', { name: 'Simpan KKM' }).click();
    await expect(his.getByText('Gagal', { exact: true })).toBeVisible();
  });
});

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a parent gets a certificate whose code leads to the register', async ({ page, school, signIn }) => {
    // Picks the first active student of the class by name, so the test does not depend on
    // particular seed data. The number then selects the option, as a name could occur twice.
    const { rows: students } = await school.db.pg.query<{ nama: string; nis: string }>(
      "select nama, nis from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1' and status = 'Aktif' order by nama limit 1",
    );
    const { nama, nis } = students[0]!;
    await signIn('tu');
    await page.goto('/surat');
    await page.getByRole('button', { name: 'Ket. Aktif Siswa' }).click();
    await page.getByLabel('Pilih Data Siswa').fill(nama);
    await page.getByRole('option', { name: nis }).click();
    const year = new Date().getFullYear();
    // The page proposes a number with three digits in the middle, such as 007, and the current
    // year at the end.
    await expect(page.getByLabel('Nomor Surat')).toHaveValue(new RegExp(`^421.3 / \\d{3} / ${year}$`));
    const offered = await page.getByLabel('Nomor Surat').inputValue();
    await page.getByLabel('Kepentingan / Keperluan').fill('Beasiswa');
    await page.getByRole('button', { name: 'Lihat Pratinjau' }).click();
    await expect(page.getByRole('dialog', { name: 'Pratinjau Surat Aktif' })).toBeVisible();

    // A colleague was offered the same number, and prints first.
    await school.db.pg.query(
      "insert into surat (id_sekolah, jenis, nomor_surat, asal_tujuan, tanggal) values ('SMA_NUSANTARA', 'Keluar', $1, 'Dinas', $2)",
      [offered, todayWib()],
    );
    await page.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
    // The message names the letter that holds the number, here the one addressed to 'Dinas'.
    await expect(page.getByText(`Nomor ${offered} sudah dipakai surat untuk Dinas.`)).toBeVisible();
    await page.getByRole('button', { name: 'Ganti Nomor' }).click();
    await expect(page.getByLabel('Nomor Surat')).not.toHaveValue(offered);
    await page.getByRole('button', { name: 'Lihat Pratinjau' }).click();
    // The wait starts before the click and is awaited after it; begun later, it could miss a quick
    // download.
    const download = page.waitForEvent('download');
    await page.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
    // Runs of spaces in the name become one underscore each, so a name of three words has two.
    expect((await download).suggestedFilename()).toBe(`SK_Aktif_${nama.replace(/\s+/g, '_')}.pdf`);
    await expect(page.getByText(`Surat Keterangan Aktif untuk ${nama} berhasil dicetak!`)).toBeVisible();

    await page.getByText('Surat Keluar', { exact: true }).click();
    await expect(page.getByText(`Ke: ${nama}`)).toBeVisible();
    const { rows } = await school.db.pg.query<{ id: string; file_url: string; tanggal: string }>(
      'select id, file_url, tanggal from surat where asal_tujuan = $1',
      [nama],
    );
    // Exactly one row may exist: the refused first attempt must leave nothing in the register. The
    // colleague's letter does not show up, since it has another addressee. The row's own id must
    // also be the name of the stored file.
    expect(rows).toEqual([
      {
        id: rows[0]!.id,
        tanggal: todayWib(),
        file_url: expect.stringContaining(`surat_keluar/${rows[0]!.id}.pdf`),
      },
    ]);
    // The register entry has to lead to a file that can be fetched and is delivered as a PDF.
    expect((await page.request.get(rows[0]!.file_url)).headers()['content-type']).toBe('application/pdf');
  });
});
