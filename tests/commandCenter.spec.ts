/*
 * Checks the command center from a leave request to its decision, the choice of a day, and what
 * the page says when reads fail or answer late. Database rows are set up first, so that counters
 * such as the number of waiting requests are exact. The tests then act through the page and, where
 * two people meet, through a second browser session or a direct write. The last test holds back
 * and cuts off requests itself, so the order in which answers arrive is its own choice.
 */
import { parseDay, todayWib, weekdayName } from '../src/core/lib/dates.ts';
import { expect, hasDrawn, PHONE, signInOn, test } from './journey.ts';

/**
 * Read once, so the rows written, the days asked for and the file name agree with one another.
 */
const TODAY = todayWib();

test.use({ viewport: PHONE });

test('a leave asked in the morning is decided at the gate, with its substitute task in sight', async ({
  page,
  browser,
  signIn,
  school,
}) => {
  const { db } = school;
  // Leaves no other request waiting in the school, as the page is expected to say exactly
  // "Menunggu 1" later on.
  await db.pg.query("delete from absensi_guru where id_sekolah = 'SMA_NUSANTARA' and status like 'Pending%'");
  await db.pg.query("delete from absensi_guru where username = 'walikelas' and tanggal = $1", [TODAY]);
  // The teacher's other lessons of this weekday go too; the one inserted below is then the one
  // lesson that needs a substitute task.
  await db.pg.query("delete from jadwal_master where username_guru = 'walikelas' and hari = $1", [
    weekdayName(parseDay(TODAY)),
  ]);
  // Year and semester are taken from the school's config, which makes the lesson part of the
  // current timetable.
  await db.pg.query(
    `insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel, username_guru)
     select id_sekolah, tahun_ajaran, semester, $1, 3, 'X-2', 'Matematika', 'walikelas'
     from config where id_sekolah = 'SMA_NUSANTARA'`,
    [weekdayName(parseDay(TODAY))],
  );
  // A context has its own storage, so the teacher's session and the principal's don't overwrite
  // each other.
  const home = await browser.newContext({ baseURL: school.backend.url, viewport: PHONE });
  const teacher = await home.newPage();
  await signInOn(teacher, 'walikelas');
  await teacher.goto('/absensi');
  await teacher.getByRole('button', { name: 'Tidak Bisa Hadir?' }).click();
  await teacher.getByLabel('Keterangan / Alasan').fill('Demam');
  await teacher.getByLabel('Tugas X-2, Matematika').fill('Halaman 12');
  await teacher.getByRole('button', { name: 'Kirim Pengajuan' }).click();
  await expect(teacher.getByText('Terkirim!')).toBeVisible();
  await home.close();

  await signIn('kepsek');
  await page.goto('/command-center');
  await page.getByRole('button', { name: 'Menunggu 1' }).click();
  const request = page.getByRole('article', { name: 'Bayu Prasetyo, S.Pd.' });
  // Nothing scrolls here but the page itself: pressing the counter has to bring the request into a
  // phone's view.
  await expect(request).toBeInViewport();
  // The form was sent without choosing a kind of leave, so this also pins down that it starts with
  // Sakit.
  await expect(request).toContainText('Pending - Sakit');
  await expect(request).toContainText('X-2 Jam ke-3');
  await expect(request).toContainText('Halaman 12');

  // A colleague is quicker: the first decision holds, and the second says so.
  const stored = async () =>
    (
      await db.pg.query<{ status: string }>(
        "select status from absensi_guru where username = 'walikelas' and tanggal = $1",
        [TODAY],
      )
    ).rows[0]!.status;
  // Writes past the page, which therefore still shows the state it loaded earlier.
  const decide = (status: string) =>
    db.pg.query("update absensi_guru set status = $1 where username = 'walikelas' and tanggal = $2", [
      status,
      TODAY,
    ]);
  await decide('Alpha');
  await request.getByRole('button', { name: 'Setujui Cuti' }).click();
  await expect(page.getByText('Gagal Memproses')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // After the refusal the request is gone from the list, and the colleague's Alpha is still what
  // the database holds.
  await expect(page.getByText('Inbox Bersih')).toBeVisible();
  expect(await stored()).toBe('Alpha');

  // Puts the request back for a second round without a rival. The page has already dropped it,
  // hence the reload; the request locator finds the new card by itself.
  await decide('Pending - Sakit');
  await page.reload();
  await page.getByRole('button', { name: 'Menunggu 1' }).click();
  await request.getByRole('button', { name: 'Setujui Cuti' }).click();
  await expect(page.getByText('Pengajuan telah Setujui (Status: Sakit).')).toBeVisible();
  await expect(request).toContainText('Sudah diputuskan: Sakit');
  expect(await stored()).toBe('Sakit');
  await expect(page.getByRole('button', { name: 'Menunggu 0' })).toBeVisible();
});

test('a day typed over another holds, though 31 November stands on the way', async ({ page, signIn }) => {
  await signIn('kepsek');
  await page.goto('/command-center');
  const day = page.getByLabel('Pilih Sesi Tanggal');
  // With 31 December in the field, a browser that writes the month first gets 31 November after
  // two digits. No such day exists, and a date field then reports an empty value, which must not
  // upset the typing.
  await day.fill('2025-12-31');
  // Leaving the field makes the typing start again at its first part. The nine digits are 11, 11,
  // 2026 and a surplus 6.
  await day.blur();
  // Reads the same whether the browser writes the day or the month first; the last digit is one too many.
  await day.pressSequentially('111120266', { delay: 30 });
  await day.blur();
  await expect(day).toHaveValue('2026-11-11');
  await expect(page.getByText('11 Nov 2026')).toBeVisible();
});

test('what could not be read is named, and a late answer stays with its own day', async ({
  page,
  context,
  signIn,
}) => {
  await context.route('**/rest/v1/rpc/get_cc_akademik_stats*', route => route.abort());
  await context.route('**/rest/v1/jurnal_akademik?*', route => route.abort());
  await signIn('akademik');
  await page.goto('/command-center');
  await page.getByRole('tab', { name: 'Peringatan' }).click();
  await expect(page.getByText('Nilai siswa belum bisa dimuat.')).toBeVisible();
  await expect(page.getByText('Jadwal dan jurnal belum bisa dimuat')).toBeVisible();
  // With grades and journals unread, neither an all-clear nor a count of missed lessons may be
  // shown, and no report can be made.
  await expect(page.getByText('Sistem Stabil & Terkendali')).toBeHidden();
  await expect(page.getByText('Alpha KBM')).toBeHidden();
  await expect(page.getByRole('button', { name: 'Laporan PDF' })).toBeDisabled();

  await context.unroute('**/rest/v1/rpc/get_cc_akademik_stats*');
  await context.unroute('**/rest/v1/jurnal_akademik?*');
  // The retry button has no name to rely on, so it is found beside its message, through their
  // common parent.
  await page.getByText('Nilai siswa belum bisa dimuat.').locator('..').getByRole('button').click();

  // The staff of New Year's Eve 2001 is asked for first and answered last.
  let answer = () => {};
  // The function given to a promise runs at once, so answer is the real resolver before the route
  // below can be hit.
  const isAnswered = new Promise<void>(resolve => {
    answer = resolve;
  });
  // Holds back the old day alone; requests for other days don't match the pattern and pass.
  await context.route('**/rest/v1/absensi_guru?*tanggal=eq.2001-12-31*', async route => {
    await isAnswered;
    await route.fulfill({ json: [] });
  });
  const day = page.getByLabel('Pilih Sesi Tanggal');
  await day.fill('2001-12-31');
  // Asked for while the old day is still unanswered, which sets up the race.
  await day.fill(TODAY);
  const hadir = page.getByRole('button', { name: /^Hadir Tepat/ });
  await page.getByRole('tab', { name: 'HRD' }).click();
  await expect(hadir).toContainText(/\d/);
  const figure = await hadir.textContent();
  // The late answer is an empty list. Were today's figure 0 as well, a page that wrongly took it
  // over would look the same.
  expect(figure).not.toContain('Tepat0');
  // Listening starts before the answer is released, or the response could pass unnoticed.
  const late = page.waitForResponse(/absensi_guru\?.*tanggal=eq\.2001-12-31/);
  answer();
  await (await late).finished();
  // Without time to draw, the comparison would run before a wrong figure could appear, and pass.
  await hasDrawn(page);
  expect(await hadir.textContent()).toBe(figure);

  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Laporan PDF' }).click();
  expect((await download).suggestedFilename()).toBe(`Executive_Summary_${TODAY}.pdf`);
});
