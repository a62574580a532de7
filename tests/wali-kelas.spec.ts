/*
 * Acts out a class teacher's work in the room at /walikelas: answering requests for leave, looking
 * up a student's record and printing a report. A test first puts its rows straight into the
 * database, or blocks the requests it wants to fail, and only then lets openRoom load the page.
 * Further devices come from browser.newPage, which gives them a context and a sign-in of their
 * own, so nothing reaches them except through the backend.
 */
import type { Page } from '@playwright/test';
import { DESKTOP, expect, hasLooked, PHONE, signInOn, test } from './journey.ts';

test.use({ viewport: PHONE, hasTouch: true });

/**
 * Runs inside the browser before the page's own scripts, so it can use nothing from this file. It
 * has to be registered before the room is loaded, or the tour would lie over the buttons.
 */
const WITHOUT_TOUR = () => localStorage.setItem('tavinelo_tour_walikelas_v4_walikelas', 'true');

async function openRoom(page: Page) {
  await page.goto('/walikelas');
  await expect(page.getByRole('heading', { name: 'Peringkat Kelas' })).toBeVisible();
}

test('a parent asks for leave and the gate notes a late arrival: both stand in the room, on every device', async ({
  page,
  signIn,
  school,
  browser,
  baseURL,
}) => {
  // Waiting requests are deleted first, so that Ayu's is the only one and a single answer empties
  // the list. The 60 finished rows crowd the table: a room that read just the latest entries would
  // miss her request. Her student row is new, so the points and late arrivals checked later can
  // come only from this test.
  await school.db.pg.exec(`
    insert into siswa (id_sekolah, nis, nama, kelas) values ('SMA_NUSANTARA', '9900001', 'Ayu Gerbang', 'XI-IPA-1');
    update layanan.riwayat_siswa set sejak = '2020-07-13' where id_siswa = (select id from siswa where nis = '9900001');
    delete from izin_siswa where status = 'Diajukan Ortu';
    insert into izin_siswa (id_sekolah, tanggal, kelas, status)
      select 'SMA_NUSANTARA', '2027-01-04', 'XI-IPA-1', 'Sudah Kembali' from generate_series(1, 60);
    -- Older than all of these, and still waiting.
    insert into izin_siswa
      (id_sekolah, id, tanggal, nis, nama_siswa, kelas, kategori_izin, status, alasan, created_at) values
      ('SMA_NUSANTARA', 'izin-ayu', '2027-01-04', '9900001', 'Ayu Gerbang', 'XI-IPA-1', 'Sakit', 'Diajukan Ortu',
       '[Dispensasi Ortu]: Demam <b>tinggi</b> | Bukti: https://foto.example/surat.jpg', '2026-01-04')`);

  // The gate's device. The entry saved here is the source of the 5 points and the one late arrival
  // that the other two devices show further down.
  const book = await browser.newPage({ baseURL, viewport: DESKTOP, locale: 'id-ID' });
  await signInOn(book, 'tatib');
  await book.goto('/tatib');
  await book
    .getByRole('button', { name: /^Catat/ })
    .first()
    .click();
  await book.getByPlaceholder('Ketik nama atau NIS...').fill('Ayu Gerbang');
  await book.getByRole('button', { name: /Ayu Gerbang/ }).click();
  await book.getByRole('button', { name: /^Simpan/ }).click();
  await expect(book.getByText(/Berhasil/)).toBeVisible();

  await page.addInitScript(WITHOUT_TOUR);
  await signIn('walikelas');
  await openRoom(page);
  // Opened before the request is answered and not reloaded afterwards, so the change has to reach
  // it while it stands open.
  const desk = await browser.newPage({ baseURL, viewport: DESKTOP, locale: 'id-ID' });
  await desk.addInitScript(WITHOUT_TOUR);
  await signInOn(desk, 'walikelas');
  await openRoom(desk);

  // The stored reason loses its bracketed prefix and all from the bar on, and its tags appear as
  // typed characters instead of making the word bold.
  await expect(desk.getByText('"Demam <b>tinggi</b> "')).toBeVisible();
  await page.getByRole('button', { name: 'Setujui Izin' }).click();
  await page.getByRole('button', { name: 'Ya, Setujui Sekarang' }).click();
  await expect(page.getByText('Izin Disetujui! ✅')).toBeVisible();
  // The second device hears of it by itself.
  await expect(desk.getByText('Semua Pengajuan Telah Ditinjau')).toBeVisible();
  await expect
    .poll(async () => {
      // The pattern wants the name before the word of approval. Sorting by the selected column
      // gives the two rows a fixed order, which the comparison with a list needs.
      const { rows } = await school.db.pg.query<{ fungsi: string }>(
        "select fungsi from layanan.notifikasi_keluar where isi::text like '%Ayu Gerbang%disetujui%' order by 1",
      );
      return rows.map(({ fungsi }) => fungsi);
    })
    .toEqual(['kirim-notif-wali', 'notify-ortu']);

  const listed = page.getByRole('list', { name: 'Rekap Kedisiplinan (TATIB)' });
  await listed.getByRole('button', { name: /Ayu Gerbang/ }).click();
  const history = page.getByRole('dialog', { name: 'Ayu Gerbang' });
  await expect(history.getByText('Total Poin: 5')).toBeVisible();
  await expect(history.getByText('Keterlambatan (1x)')).toBeVisible();
  await history.getByRole('button', { name: 'Tutup' }).click();

  await desk.getByText('Profil Siswa (360°)').click();
  await desk.getByRole('combobox', { name: 'Pilih siswa' }).click();
  await desk.getByRole('option', { name: /Ayu Gerbang/ }).click();
  await expect(desk.getByText('1x Telat • 0x Alpha')).toBeVisible();
  await desk.getByRole('tab', { name: /Presensi/ }).click();
  await expect(desk.getByText('TERLAMBAT', { exact: true })).toHaveCount(1);
  // Another semester loads other data, but the chosen student and the open tab have to survive the
  // change.
  for (const semester of ['Semester Ganjil', 'Semester Genap']) {
    await desk.getByRole('combobox', { name: 'Sem:' }).click();
    await desk.getByRole('option', { name: semester }).click();
    await expect(desk.getByRole('heading', { name: 'Ayu Gerbang' })).toBeVisible();
    await expect(desk.getByRole('tab', { name: /Presensi/, selected: true })).toBeVisible();
  }

  await book.getByRole('button', { name: 'Beranda' }).click();
  await book.getByRole('button', { name: /Rekap\s*Kelas/ }).click();
  await book.getByLabel('Pilih Kelas').fill('XI-IPA-1');
  await book.getByRole('option', { name: 'XI-IPA-1' }).click();
  await expect(book.getByRole('row', { name: /Ayu Gerbang/ })).toContainText('+5');
});

test('what could not be read is no good news, and no letter is printed from it', async ({ page, signIn }) => {
  await page.addInitScript(WITHOUT_TOUR);
  await signIn('walikelas');
  // Set after signing in and before the room opens, so that its first reads of both tables fail.
  await page.route(/izin_siswa|pelanggaran/, route => route.abort());
  await openRoom(page);
  await expect(page.getByText('Sebagian data kelas belum bisa dimuat.')).toBeVisible();
  await expect(page.getByText('Permohonan izin belum bisa dimuat')).toBeVisible();
  // A failed read leaves nothing to list, just like a class without requests; the room must not
  // take the one for the other.
  await expect(page.getByText('Semua Pengajuan Telah Ditinjau')).toBeHidden();
  await page.getByRole('button', { name: 'Cetak Laporan' }).click();
  // This dialog comes up in place of the report.
  await page.getByRole('dialog', { name: 'Data Belum Lengkap' }).getByRole('button').click();
  await page.unroute(/izin_siswa|pelanggaran/);
  await page.getByRole('button', { name: 'Segarkan' }).click();
  await expect(page.getByText('Data Disegarkan')).toBeVisible();
  await expect(page.getByText('Sebagian data kelas belum bisa dimuat.')).toBeHidden();
});

test('a second press, meant for the first, answers nothing: not the question, nor the next child below', async ({
  page,
  signIn,
  school,
}) => {
  // Exactly three requests, so that the count tells the answers apart: three, then two after the
  // keys, then one after the taps.
  await school.db.pg.exec(`
    delete from izin_siswa where status = 'Diajukan Ortu';
    insert into izin_siswa (id_sekolah, tanggal, nis, nama_siswa, kelas, alasan, kategori_izin, status)
    select id_sekolah, '2027-01-04', nis, nama, kelas, 'Demam', 'Sakit', 'Diajukan Ortu'
    from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = 'XI-IPA-1' order by nis limit 3`);
  await page.addInitScript(WITHOUT_TOUR);
  await signIn('walikelas');
  await openRoom(page);
  const waiting = page.getByRole('button', { name: 'Setujui Izin' });
  const question = page.getByRole('dialog', { name: 'Setujui Permohonan Izin?' });
  const yes = question.getByRole('button', { name: 'Ya, Setujui Sekarang' });
  // Nothing is awaited between the presses, so the second goes to whatever has the focus by then.
  const pressTwice = async () => {
    await page.keyboard.press('Enter');
    await page.keyboard.press('Enter');
  };

  await expect(waiting).toHaveCount(3);
  await waiting.first().focus();
  await pressTwice();
  await hasLooked(page);
  // The first press opened the question. Had the second been taken as its answer, the question
  // would no longer stand here.
  await expect(yes).toBeFocused();
  await pressTwice();
  // One of these two presses answers. The other must neither approve a second child nor open the
  // question for one, hence both checks.
  await expect(waiting).toHaveCount(2);
  await expect(question).toBeHidden();

  // A thumb: under the question's answer lies the next child's button.
  await waiting.first().tap();
  const { x, y } = (await yes.boundingBox())!;
  // A point a little inside the answer: with its corner at 40, 600 the taps land at 70, 620. The
  // next child's button is moved to the same corner, so the point lies on it as well once the
  // question has gone.
  const [left, top] = [x + 30, y + 20];
  // Found by tag and text, because a search by role can pass over what lies behind an open dialog.
  await page
    .locator('button', { hasText: 'Setujui Izin' })
    .last()
    .evaluate(
      (button, place) => button.setAttribute('style', place),
      `position: fixed; left: ${x}px; top: ${y}px`,
    );
  await page.touchscreen.tap(left, top);
  await page.touchscreen.tap(left, top);
  await expect(waiting).toHaveCount(1);
  await expect(question).toBeHidden();
});
