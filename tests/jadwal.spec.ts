/*
 * Plays two timetable stories in a browser, against the backend that the `school` fixture starts
 * for the test. The first looks up a lesson in the database and then works on the page with that
 * day, class and subject. The second keeps a teacher and the office open side by side while the
 * school year moves on underneath them.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import { periodOf } from '../supabase/seed/clock.ts';
import { DESKTOP, expect, goOffline, PHONE, test } from './journey.ts';

test.use({ viewport: PHONE, hasTouch: true });

test('a reminder comes up with the lessons of its class and begins their journal, also one noted without signal', async ({
  page,
  context,
  signIn,
  school,
}) => {
  const teacher = await school.as('guru');
  // `periodOf` gives the school year and semester as columns, so a lesson of another period can't
  // be picked, which the page might not show.
  const { data: lessons } = await teacher
    .from('jadwal_master')
    .select('hari,kelas,mapel')
    .match({ username_guru: 'guru', ...periodOf(todayWib()) })
    .order('id');
  const { hari, kelas, mapel } = lessons![0]!;
  const note = async (teks: string) => {
    await page.getByRole('combobox', { name: 'Pilih Kelas Target' }).click();
    await page.getByRole('option', { name: kelas, exact: true }).click();
    await page.getByLabel('Isi Catatan / Pesan').fill(teks);
    await page.getByRole('button', { name: 'Simpan Peringatan' }).click();
  };
  await signIn('guru');
  await page.goto('/jadwal');
  await page.getByRole('radio', { name: hari }).check();
  // A locator is looked up anew at each use, so this one still holds after the reload below.
  const lesson = page
    .getByRole('article')
    .filter({ hasText: `KELAS ${kelas}` })
    .first();
  await note('Bawa kamus');
  await lesson.getByRole('checkbox', { name: 'Bawa kamus' }).check();

  await goOffline(page);
  await note('Kumpulkan puisi');
  await expect(page.getByText('Tersimpan Offline')).toBeVisible();
  await context.setOffline(false);
  // The exact list shows that the note made offline arrived once, and after the first.
  await expect
    .poll(async () => (await teacher.from('catatan_guru').select('teks').order('created_at')).data)
    .toEqual([{ teks: 'Bawa kamus' }, { teks: 'Kumpulkan puisi' }]);

  await page.reload();
  await page.getByRole('radio', { name: hari }).check();
  await expect(lesson.getByRole('checkbox', { name: 'Bawa kamus' })).toBeChecked();
  await expect(lesson.getByRole('checkbox', { name: 'Kumpulkan puisi' })).not.toBeChecked();
  await lesson.getByRole('link', { name: 'Jurnal' }).tap();
  const journal = page.getByRole('dialog', { name: 'Isi Jurnal Mengajar' });
  await expect(journal).toContainText(mapel!);
  // The ticked reminder is done with; the open one alone becomes the text of the journal.
  await expect(journal.getByLabel('Uraian Kegiatan Pembelajaran')).toHaveValue('Kumpulkan puisi');
});

test('on the first morning of a year an open timetable says that none is planned yet, and leads the office there', async ({
  page,
  browser,
  baseURL,
  signIn,
  school,
}) => {
  await signIn('guru');
  await page.goto('/jadwal');
  await page.getByRole('radio', { name: 'Senin' }).check();
  await expect(page.getByRole('article').first()).toBeVisible();
  const context = await browser.newContext({ baseURL, viewport: DESKTOP });
  const office = await context.newPage();
  await signIn('akademik', office);
  await office.goto('/jadwal-master');
  const { tahun_ajaran, semester } = periodOf(todayWib());
  // The office must have shown the old period first. Otherwise the later check could pass on a
  // first load that already found the new year.
  await expect(office.getByText(`Semester ${semester} ${tahun_ajaran}`)).toBeVisible();

  // Written straight into the database, so both open pages have to learn of it without a reload.
  await school.db.pg.query(
    "update config set tahun_ajaran = '2040/2041', semester = 'Ganjil' where id_sekolah = 'SMA_NUSANTARA'",
  );
  await expect(page.getByText('Jadwal Belum Disusun')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Susun Jadwal' })).toBeHidden();
  // What is planned from now on is planned for the new year, on a page that was open before.
  await expect(office.getByText('Semester Ganjil 2040/2041')).toBeVisible();
  await office.goto('/jadwal');
  await office.getByRole('link', { name: 'Susun Jadwal' }).click();
  await expect(office).toHaveURL('/jadwal-master');
  await context.close();
});
