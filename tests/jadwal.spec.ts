import { todayWib } from '../src/core/lib/dates.ts';
import { periodOf } from '../supabase/seed/clock.ts';
import { expect, goOffline, PHONE, test } from './journey.ts';

test.use({ viewport: PHONE, hasTouch: true });

test('a reminder comes up with the lessons of its class and begins their journal, also one noted without signal', async ({
  page,
  context,
  signIn,
  school,
}) => {
  const teacher = await school.as('guru');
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
  await expect(journal.getByLabel('Uraian Kegiatan Pembelajaran')).toHaveValue('Kumpulkan puisi');
});
