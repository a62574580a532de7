/*
 * Follows journal entries from the form to the stored text and back, on a phone and at a desk. The
 * tests write through the page, or put rows into the database first, and then compare what the
 * page shows with what `jurnal_akademik` holds. The stored text is one string of sections such as
 * `[TOPIK]` and `[URAIAN]`, so many checks are about where a section begins and what is left
 * alone. Class `X-9` marks the rows that belong to a test.
 */
import type { Page } from '@playwright/test';
import { slashDate } from '../src/core/lib/dates.ts';
import { DESKTOP, expect, goOffline, PHONE, test } from './journey.ts';

/** Comes to the journal as from a lesson in the timetable. */
async function arriveFrom(page: Page, selectedClass: string, autofillAgenda: string | null = null) {
  // The lesson travels in the history state, as it would with a link. No page is loaded for it,
  // which is why this also works without a connection.
  const lesson = { selectedClass, selectedMapel: 'Bahasa Indonesia', autofillAgenda };
  await page.evaluate(usr => {
    history.pushState({ usr, key: 'timetable', idx: 9 }, '', '/jurnal');
    // `pushState` fires no `popstate` by itself; without this event the running application
    // wouldn't notice the new address.
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
  }, lesson);
}

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a lesson from the timetable is written down, found and corrected', async ({
    page,
    signIn,
    school,
  }) => {
    await signIn('guru');
    await arriveFrom(page, 'X-9', 'Bawa kamus');
    const form = page.getByRole('dialog', { name: 'Isi Jurnal Mengajar' });
    // `fill` replaces the agenda that came along. The second line begins with a bracket, just as a
    // section does in the stored text.
    await form.getByLabel('Uraian Kegiatan Pembelajaran').fill('Diskusi:\n[Kelompok 1] Puisi lama');
    // A tap at the top edge, beside the form, brings up a question instead of dropping what was
    // typed. The form is saved afterwards with its text intact.
    await page.touchscreen.tap(190, 8);
    await page.getByRole('button', { name: 'Lanjut Mengisi' }).tap();
    await form.getByRole('button', { name: 'Simpan Jurnal' }).tap();
    await expect(page.getByText('Jurnal otomatis tersimpan!')).toBeVisible();
    await expect(form).toBeHidden();

    await page.reload();
    // Written as `Puisi lama` and searched in small letters, so the search has to ignore case.
    await page.getByPlaceholder('Cari kelas, mapel, atau materi...').fill('puisi lama');
    const list = page.getByRole('list', { name: 'Riwayat jurnal mengajar' });
    await expect(list.getByRole('listitem')).toHaveCount(1);
    await list.getByRole('button', { name: /Edit Jurnal/ }).tap();
    const detail = page.getByRole('dialog', { name: 'Detail Jurnal' });
    await detail.getByLabel('Materi Pokok / Topik').fill('Puisi');
    await detail.getByRole('button', { name: 'Simpan Perubahan' }).tap();
    await expect(page.getByText('Jurnal Diperbarui')).toBeVisible();
    await expect(detail).toContainText('[Kelompok 1] Puisi lama');

    const teacher = await school.as('guru');
    const { data } = await teacher.from('jurnal_akademik').select().eq('kelas', 'X-9');
    // An array must match in length too: the correction changed the row and added none. The space
    // before `[Kelompok 1]` keeps that line from looking like a section of its own.
    expect(data).toMatchObject([
      {
        username_guru: 'guru',
        mata_pelajaran: 'Bahasa Indonesia',
        materi_kegiatan: '[TOPIK] Puisi\n[URAIAN] Diskusi:\n [Kelompok 1] Puisi lama',
      },
    ]);

    // The same lesson once more, now with a journal: it is expected to lead to the entry already
    // written.
    await arriveFrom(page, 'X-9');
    await expect(detail).toContainText('Puisi');
  });

  test('an entry written without a connection waits and is sent once', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    await signIn('guru');
    await page.goto('/jurnal');
    // The list has to be there before the connection is cut, or the page would have nothing to
    // show the waiting entry in.
    await page.getByText(/Menampilkan 1 - /).waitFor();
    await goOffline(page);
    await arriveFrom(page, 'X-9');
    await page.getByLabel('Materi Pokok / Judul Topik').fill('Pantun');
    await page.getByRole('button', { name: 'Simpan Jurnal' }).tap();
    await expect(page.getByText('Jurnal akan sinkron saat online.')).toBeVisible();
    const waiting = page.getByRole('listitem').filter({ hasText: 'Pending' });
    await expect(waiting).toContainText('Pantun');
    // An entry that hasn't been sent can't be edited yet. The line before has made sure that the
    // entry itself is drawn, so a missing button means something.
    await expect(waiting.getByRole('button', { name: /Edit Jurnal/ })).toBeHidden();

    await context.setOffline(false);
    await expect(waiting).toBeHidden();
    // Once sent, the entry stands in the list one time, not as a waiting copy beside the stored
    // one.
    await expect(page.getByRole('listitem').filter({ hasText: 'Pantun' })).toHaveCount(1);
    const teacher = await school.as('guru');
    const { data } = await teacher.from('jurnal_akademik').select('materi_kegiatan').eq('kelas', 'X-9');
    // One row, so nothing was sent twice. The description was left empty and leaves no `[URAIAN]`
    // behind.
    expect(data).toEqual([{ materi_kegiatan: '[TOPIK] Pantun\n' }]);
  });
});

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('a long journal is read by the page, and whole only for paper', async ({ page, signIn, school }) => {
    // Twenty-five entries of one day, a minute apart, so that their number is also their order in
    // time.
    await school.db.pg.exec(`
      insert into jurnal_akademik (id_sekolah, id_jurnal, tanggal, username_guru, kelas, mata_pelajaran, materi_kegiatan, created_at)
      select 'SMA_NUSANTARA', 'JRN_' || number, '2/3/2020', 'guru', 'X-9', 'Sastra', '[URAIAN] Debat' || chr(10) || '[Kelompok 1] 50% (' || number || ')',
        '2020-03-02'::timestamptz + number * interval '1 minute'
      from generate_series(1, 25) as number`);
    const letterheads: string[] = [];
    // Listens from before the sign-in, so that a letterhead fetched early would be noticed as
    // well.
    page.on('request', request => {
      if (request.url().includes('kop_rapor')) letterheads.push(request.url());
    });
    await signIn('guru');
    await page.goto('/jurnal');
    await page.getByLabel('Filter Bulan Jurnal').click();
    await page.getByRole('option', { name: 'Maret 2020' }).click();
    // Matches number 1 and the numbers 10 to 19, which makes 11 of the 25: one page of ten and one
    // entry left over.
    await page.getByPlaceholder('Cari kelas, mapel, atau materi...').fill('50% (1');
    await expect(page.getByText('Menampilkan 1 - 10 dari 11 jurnal')).toBeVisible();
    await page.getByRole('button', { name: 'Halaman berikutnya' }).click();
    await expect(page.getByText('Menampilkan 11 - 11 dari 11 jurnal')).toBeVisible();
    await expect(page.getByRole('row').filter({ hasText: 'Debat' })).toHaveCount(1);
    // Row 0 is the heading. The entry left for the second page is number 1, the oldest, so the
    // list runs from new to old.
    await expect(page.getByRole('row').nth(1)).toContainText('[Kelompok 1] 50% (1)');
    expect(letterheads).toEqual([]);

    await page.getByRole('button', { name: 'Cetak / Ekspor' }).click();
    const panel = page.getByRole('dialog', { name: 'Cetak Jurnal' });
    await expect(panel).toContainText('11 Data');
    // `2/3/2020` is read with the day first; as the third of February it would be another weekday
    // and month.
    await expect(panel).toContainText('Senin, 2 Maret 2020');
    // The wait begins before the click, because a download that starts at once could otherwise be
    // missed.
    const download = page.waitForEvent('download');
    await panel.getByRole('button', { name: 'UNDUH FORMAT PDF' }).click();
    expect((await download).suggestedFilename()).toMatch(/_Maret 2020\.pdf$/);
  });

  test('an edit keeps the attendance word for word, and one that is refused says so', async ({
    page,
    signIn,
    school,
  }) => {
    const teacher = await school.as('guru');
    // A function, so that each use starts a query of its own.
    const journals = () => teacher.from('jurnal_akademik');
    const attendance = '[KEHADIRAN] Hadir: 7, Sakit: 1, Izin: 0, Alpha: 0\n[ABSENSI_DETAIL] Sakit: Ani.';
    const id_jurnal = 'JRN_X9';
    const { error } = await journals().insert({
      id_jurnal,
      id_sekolah: 'SMA_NUSANTARA',
      tanggal: slashDate(),
      username_guru: 'guru',
      kelas: 'X-9',
      mata_pelajaran: 'Bahasa Indonesia',
      materi_kegiatan: `[TOPIK] Puisi\n[URAIAN] Membaca\n${attendance}`,
    });
    // The client hands back an error instead of throwing it. Unchecked, a refused insert would
    // only show up later as a missing row.
    expect(error).toBeNull();

    await signIn('guru');
    await page.goto('/jurnal');
    await page
      .getByRole('row')
      .filter({ hasText: 'X-9' })
      .getByRole('button', { name: /Edit Jurnal/ })
      .click();
    const detail = page.getByRole('dialog', { name: 'Detail Jurnal' });
    await detail.getByLabel('Materi Pokok / Topik').fill('Pantun');
    await detail.getByLabel('Uraian Kegiatan Pembelajaran').fill('');
    await detail.getByLabel(/Tindak Lanjut/).fill('PR halaman 12');
    await detail.getByRole('button', { name: 'Simpan Perubahan' }).click();
    await expect(page.getByText('Jurnal Diperbarui')).toBeVisible();
    const stored = await journals().select('materi_kegiatan').eq('id_jurnal', id_jurnal).single();
    // The emptied description takes its section with it, the follow-up comes in after the topic,
    // and both attendance lines stay as they were.
    expect(stored.data?.materi_kegiatan).toBe(`[TOPIK] Pantun\n[TINDAK_LANJUT] PR halaman 12\n${attendance}`);

    // The row goes away behind the page's back, so the next save finds nothing to change and has
    // to be reported as failed.
    await school.db.pg.query('delete from jurnal_akademik where id_jurnal = $1', [id_jurnal]);
    await detail.getByRole('button', { name: 'Edit Jurnal' }).click();
    await detail.getByLabel('Materi Pokok / Topik').fill('Gurindam');
    await detail.getByRole('button', { name: 'Simpan Perubahan' }).click();
    await page.getByRole('dialog', { name: 'Gagal Menyimpan' }).getByRole('button', { name: 'OK' }).click();
    // After the message is closed, the text is still in the field and isn't lost with the failed
    // save.
    await expect(detail.getByLabel('Materi Pokok / Topik')).toHaveValue('Gurindam');
  });
});
