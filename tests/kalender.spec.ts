/*
 * Checks the school calendar from both sides: the office fills it and takes entries out, a teacher
 * on a phone reads it. The clock is held at a morning in August 2026, so that months, holidays and
 * the dashboard's idea of today are known. The last test takes the holiday service away and runs
 * on the real date.
 */
import { DESKTOP, expect, PHONE, test } from './journey.ts';

test('the office plans an event and pulls the holidays; a teacher finds both', async ({
  page,
  school,
  signIn,
  browser,
}) => {
  // Counts in the database, for the school of the account `tu`, since the page's message would
  // read the same if the holidays had been stored twice.
  const countHolidays = async () => {
    const { rows } = await school.db.pg.query<{ count: number }>(
      `select count(*)::int as count from kalender join akun using (id_sekolah)
       where username = 'tu' and jenis in ('Libur Nasional', 'Cuti Bersama') and tanggal like '2026-%'`,
    );
    return rows[0]!.count;
  };
  await page.setViewportSize(DESKTOP);
  // Set before the first page is opened, so that the application starts out with this date.
  await page.clock.setFixedTime(new Date('2026-08-03T09:00:00+07:00'));
  await signIn('akademik');
  await page.goto('/kalender');

  const pull = async () => {
    await page.getByRole('button', { name: 'Tarik Libur' }).click();
    await page.getByRole('button', { name: 'Ya, Tarik Data!' }).click();
    await expect(page.getByText('25 hari libur nasional tahun 2026 berhasil ditarik!')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
  };
  await pull();
  // Pulling again must replace or skip what is there: 25 holidays remain, not 50.
  await pull();
  expect(await countHolidays()).toBe(25);

  await page.getByRole('button', { name: 'Agenda Baru' }).click();
  await page.getByLabel('Kategori').fill('Libur');
  await page.getByRole('button', { name: 'Batal' }).click();
  await page.getByRole('button', { name: 'Agenda Baru' }).click();
  // A cancelled form is forgotten; the next one begins empty.
  await expect(page.getByLabel('Kategori')).toHaveValue('');
  await page.getByRole('button', { name: 'SIMPAN AGENDA' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByLabel('Tanggal Mulai').fill('2026-08-31');
  // One day before the start, which the form refuses. The end chosen next lies in another month,
  // so the date is written with both month names.
  await page.getByLabel('Tanggal Akhir').fill('2026-08-30');
  await page.getByLabel('Nama Agenda').fill('Pekan literasi');
  await page.getByRole('button', { name: 'SIMPAN AGENDA' }).click();
  await expect(page.getByText('Lebih awal dari tanggal mulai.')).toBeVisible();
  await page.getByLabel('Tanggal Akhir').fill('2026-09-02');
  await page.getByRole('button', { name: 'SIMPAN AGENDA' }).click();
  await expect(page.getByText('31 Agustus - 2 September 2026')).toBeVisible();

  const phone = await browser.newPage({ baseURL: school.backend.url, viewport: PHONE });
  // The phone has a browser context of its own, with its own session and clock, so the time has to
  // be fixed here again.
  await phone.clock.setFixedTime(new Date('2026-08-03T09:00:00+07:00'));
  await signIn('guru', phone);
  await phone.goto('/kalender');
  await phone.getByRole('button', { name: /^17 Agustus 2026/ }).click();
  await expect(phone.getByRole('dialog')).toContainText('Hari Kemerdekaan');
  await phone.getByRole('button', { name: 'Tutup' }).click();
  await phone.getByRole('button', { name: 'Bulan berikutnya' }).click();
  // The last day of an event that began in August: it has to show on its end date too.
  await phone.getByRole('button', { name: /^2 September 2026/ }).click();
  await expect(phone.getByRole('dialog')).toContainText('Pekan literasi');
  await expect(phone.getByRole('button', { name: 'Tarik Libur' })).toHaveCount(0);
  await expect(phone.getByRole('button', { name: /^Hapus/ })).toHaveCount(0);

  await page
    .getByRole('button', { name: /^Hapus/ })
    .last()
    .click();
  await page.getByRole('button', { name: 'Ya, Hapus' }).click();
  await expect(page.getByText('Agenda dihapus dari kalender.')).toBeVisible();
  await expect(page.getByText('31 Agustus - 2 September 2026')).toBeHidden();

  // Goes through the menu and not by `goto`, which would load everything anew and hide a dashboard
  // that still holds old data.
  const open = (name: string) =>
    page.getByRole('navigation', { name: 'Menu utama' }).getByRole('link', { name }).click();
  await page.getByRole('button', { name: 'Agenda Baru' }).click();
  // This is today by the fixed clock, so the dashboard has to turn to the holiday and, once that
  // is deleted, back again.
  await page.getByLabel('Tanggal Mulai').fill('2026-08-03');
  await page.getByLabel('Nama Agenda').fill('Libur banjir');
  await page.getByRole('button', { name: 'SIMPAN AGENDA' }).click();
  await open('Dashboard Utama');
  await expect(page.getByText('Hari libur: Libur banjir.')).toBeVisible();
  await open('Kalender Akademik');
  await page.getByRole('button', { name: 'Hapus Libur banjir' }).click();
  await page.getByRole('button', { name: 'Ya, Hapus' }).click();
  await open('Dashboard Utama');
  await expect(page.getByText('Belum ada satupun kelas yang mengisi presensi hari ini.')).toBeVisible();
});

test('without the holiday service the year can be filled from the device', async ({ page, signIn }) => {
  await page.setViewportSize(PHONE);
  await signIn('tu');
  await page.goto('/kalender');
  // Every call to the service fails from here on, which makes the page offer the holidays it
  // carries itself.
  await page.route('**/fetch-hari-libur', route => route.abort());
  await page.getByRole('button', { name: 'Tarik Libur' }).click();
  await page.getByRole('button', { name: 'Ya, Tarik Data!' }).click();
  await page.getByRole('button', { name: 'Ya, Pasang Offline' }).click();
  await expect(page.getByText(/^\d data libur offline tahun \d+ berhasil dipasang!/)).toBeVisible();
});
