/*
 * Follows prayer attendance and recitations from the /ibadah page of the application into the
 * database, on a phone's screen. The page is worked as a user would, while SQL on the test backend
 * prepares the tables, plays the colleague who changes something meanwhile, and shows what has
 * really arrived. Much of it concerns lost connections: marks are kept on the device and must
 * arrive once, whole, and without overwriting what others noted. Each test is one long story whose
 * later counts depend on its earlier steps.
 */
import { todayWib } from '../src/core/lib/dates.ts';
import type { TestBackend } from './harness.ts';
import { expect, goOffline, keptOnDevice, PHONE, test } from './journey.ts';

/**
 * A condition put as it stands into the SQL below, always after `where`.
 */
const CLASS = "id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1'";

/**
 * Gives [number, status] pairs ordered by number, ready to compare with a plain array. It looks at
 * neither date nor session, so the tests empty the table before they count on it.
 */
async function savedPrayers({ db }: TestBackend) {
  const { rows } = await db.pg.query<{ nis: string; status: string }>(
    `select nis, status from log_sholat where ${CLASS} order by nis`,
  );
  return rows.map(({ nis, status }) => [nis, status]);
}

test.use({ viewport: PHONE });

test('cards read without a connection are sent once; a whole class needs only its exceptions', async ({
  page,
  school,
  signIn,
}) => {
  await school.db.pg.query('delete from log_sholat');
  // The same choice the page is expected to make for a whole class: active students whose religion
  // is Islam. The order by name decides who is first, second and third.
  const { rows: roll } = await school.db.pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa where ${CLASS} and status = 'Aktif' and agama = 'Islam' order by nama`,
  );
  const [first, second, third] = roll;
  await signIn('guru');
  await page.goto('/ibadah');
  await page.getByRole('button', { name: 'Scan' }).click();
  const card = page.getByLabel('Ketik NIS');
  await card.fill(`${first!.nis} - ${first!.nama} (X-1)`);
  await card.press('Enter');
  await expect(page.getByText('1 Antrean Lokal')).toBeVisible();
  // The first entry was the full text of a card, this one is the bare number. Both must be read as
  // the same student, or the queue would hold two.
  await card.fill(first!.nis);
  await card.press('Enter');
  await expect(page.getByText('Sudah Hadir')).toBeVisible();

  await goOffline(page);
  await page.getByRole('button', { name: 'Selesai' }).click();
  await expect(page.getByText('1 Kehadiran Disimpan Offline')).toBeVisible();
  // Makes sure the record is still only on the device; otherwise its arrival below would prove
  // nothing about sending it later.
  expect(await savedPrayers(school)).toEqual([]);
  await page.context().setOffline(false);
  // Nobody presses anything after the connection returns: the page sends by itself, at a time the
  // test can't know, hence the polling. The exact list also shows that the record wasn't sent
  // twice.
  await expect.poll(() => savedPrayers(school)).toEqual([[first!.nis, 'Hadir']]);

  await page.getByText('Kolektif', { exact: true }).click();
  await page.getByRole('combobox', { name: 'Kelas' }).fill('X-1');
  await page.getByRole('option', { name: 'X-1', exact: true }).click();
  await page.getByRole('group', { name: second!.nama }).getByRole('button', { name: 'Alpha' }).click();
  // Somebody comes to recite meanwhile.
  await page.getByRole('radio', { name: 'Setoran' }).click();
  await page.getByRole('radio', { name: 'Presensi' }).click();
  await page.getByRole('button', { name: 'Simpan Absensi Kolektif (X-1)' }).click();
  await expect(page.getByText('Berhasil', { exact: true })).toBeVisible();
  const expected = roll.map(({ nis }) => [nis, nis === second!.nis ? 'Alpha' : 'Hadir']);
  // The roll is ordered by name, the saved records by number. Sorting the pairs compares them as
  // text that begins with the number, which brings both into one order.
  expect(await savedPrayers(school)).toEqual(expected.sort());

  // Without a connection nobody hears what a colleague has noted of somebody in the next class.
  await page.context().setOffline(true);
  const next = "id_sekolah = 'SMA_NUSANTARA' and kelas = 'XI-IPA-1'";
  // One late student gets a record for each of the three sessions, so there is a collision
  // whichever session the page is working on.
  await school.db.pg.query(
    `insert into log_sholat (id_sekolah, nis, tanggal, sesi, kelas, status, jam_scan)
      select id_sekolah, nis, $1, unnest('{Dhuha,Dhuhur,Ashar}'::text[]), kelas, 'Terlambat', '00.01'
      from (select * from siswa where ${next} and status = 'Aktif' and agama = 'Islam' limit 1) as murid`,
    [todayWib()],
  );
  await page.getByText('Kolektif', { exact: true }).click();
  await page.getByRole('combobox', { name: 'Kelas' }).fill('XI-IPA-1');
  await page.getByRole('option', { name: 'XI-IPA-1', exact: true }).click();
  await page.getByRole('button', { name: 'Simpan Absensi Kolektif (XI-IPA-1)' }).click();
  await expect(page.getByText('Absensi Kolektif Tersimpan Offline')).toBeVisible();
  await page.context().setOffline(false);
  // Counts students rather than records, because the late one has three. The count of late records
  // shows whether any was overwritten.
  const nextClass = async () => {
    const { rows } = await school.db.pg.query(
      `select count(distinct nis)::int as siswa, count(*) filter (where status = 'Terlambat')::int as telat
        from log_sholat where ${next}`,
    );
    return rows;
  };
  // All three late records survive the class saved offline, and the seven students include the
  // late one.
  await expect.poll(nextClass).toEqual([{ siswa: 7, telat: 3 }]);

  // A record that doesn't belong there, perhaps a student's own.
  await page.getByText('Individu', { exact: true }).click();
  await page.getByPlaceholder(/Ketik/).fill(second!.nis);
  await page.getByRole('button', { name: second!.nama }).click();
  await page.getByRole('button', { name: 'Lihat Riwayat Ubudiyyah' }).click();
  // Removes the third student's record behind the page's back, just before the page deletes the
  // second's. Two records are then gone, which is why the roll is short by 2, and both students
  // count as absent in the statistics below.
  await school.db.pg.query('delete from log_sholat where nis = $1', [third!.nis]);
  await page.getByRole('button', { name: /^Hapus (Dhuha|Dhuhur|Ashar)/ }).click();
  await page.getByRole('button', { name: 'Ya, Hapus' }).click();
  await expect(page.getByText('Catatan telah dihapus.')).toBeVisible();
  expect(await savedPrayers(school)).toHaveLength(roll.length - 2);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');

  // Answers for the chat service with an empty page, so nothing leaves the test. It is set on the
  // context because the chat opens in a new window, which a route on this page wouldn't cover.
  await page.context().route(/whatsapp/, route => route.fulfill({ body: '' }));
  await page.locator('.frame-bar').getByRole('button', { name: 'Statistik' }).click();
  await page.getByRole('button', { name: /^X-1\b.*Mangkir: 2 Siswa/ }).click();
  // All parents of the class read this: whoever went home since the page was opened isn't on it.
  await school.db.pg.query(
    `insert into izin_siswa (id_sekolah, nis, tanggal, status, kategori_izin) values ('SMA_NUSANTARA', $1, $2, 'Pulang', 'Meninggalkan Kelas')`,
    [third!.nis, todayWib()],
  );
  const share = page.getByRole('button', { name: 'Share Laporan Kelas' });
  // The first click finds that the data has changed and shows a notice instead of opening the
  // chat. Sharing takes a second click, made once the list is up to date.
  await share.click();
  await expect(page.getByText('Data Baru Saja Berubah')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // Listens before the click, as the window could otherwise open unnoticed.
  const chat = page.waitForEvent('popup');
  await share.click();
  await (await chat).waitForURL(/whatsapp/);
  const text = new URL((await chat).url()).searchParams.get('text');
  // The line after the first name is empty and then the closing words begin, so there can't be a
  // second name: the third student, who went home, is off the list.
  expect(text).toContain(`*Daftar Siswa Belum Hadir:*\n1. ${second!.nama}\n\nMohon`);
});

test('the class is there to pray before anybody could ask the school who is away', async ({
  page,
  school,
  signIn,
}) => {
  await school.db.pg.query('delete from log_sholat');
  await signIn('guru');
  await page.goto('/ibadah');
  // The reload below happens without a connection, so the students must be on the device before it
  // is cut.
  await expect.poll(() => keptOnDevice(page)).toContain('binaibadah_siswa');
  // The next morning.
  await page.clock.install({ time: Date.now() + 86_400_000 });
  await goOffline(page);
  // 86,400,000 milliseconds are one day. After the reload the page believes it is tomorrow, while
  // what it has kept dates from today: the roll is known, today's absences are not.
  await page.reload();
  const open = (name: string) => page.locator('.frame-bar').getByRole('button', { name }).click();
  await open('Statistik');
  await expect(page.getByText('Angkanya masih dapat berubah.')).toBeVisible();
  await open('Presensi');
  await page.getByText('Kolektif', { exact: true }).click();
  await page.getByRole('combobox', { name: 'Kelas' }).fill('X-1');
  await page.getByRole('option', { name: 'X-1', exact: true }).click();
  await expect(page.getByText('Siapa yang tidak masuk hari ini belum bisa dimuat.')).toBeVisible();
  await page.getByRole('button', { name: 'Simpan Absensi Kolektif (X-1)' }).click();
  await expect(page.getByText('Absensi Kolektif Tersimpan Offline')).toBeVisible();
  await open('Statistik');
  // Nothing has reached the server, so a count of 0 means that the statistics include what is
  // still waiting on the device.
  await expect(page.getByRole('button', { name: /^X-1\b.*Mangkir: 0 Siswa/ })).toBeVisible();
});

test('a class that was being sent when the page closed arrives whole', async ({ page, school, signIn }) => {
  await school.db.pg.query('delete from log_sholat');
  // Ordered by number like `savedPrayers`, so the comparison at the end needs no sorting.
  const { rows: roll } = await school.db.pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa where ${CLASS} and status = 'Aktif' and agama = 'Islam' order by nis`,
  );
  await signIn('guru');
  await page.goto('/ibadah');
  await page.getByText('Kolektif', { exact: true }).click();
  await page.getByRole('combobox', { name: 'Kelas' }).fill('X-1');
  await page.getByRole('option', { name: 'X-1', exact: true }).click();
  await page.getByRole('group', { name: roll[0]!.nama }).getByRole('button', { name: 'Alpha' }).click();
  // A line that carries nothing.
  const sent = new Promise(resolve => page.route('**/rpc/catat_sholat*', resolve));
  await page.getByRole('button', { name: 'Simpan Absensi Kolektif (X-1)' }).click();
  // The promise's own `resolve` serves as the route handler. It settles as soon as the request is
  // made, and since nobody continues or answers that request, it hangs: the page is cut off in the
  // middle of sending.
  await sent;
  expect(await savedPrayers(school)).toEqual([]);
  await page.unroute('**/rpc/catat_sholat*');
  // The route has to go first, or the new attempt after the reload would hang as well.
  await page.reload();
  // The whole class is expected, with the one Alpha, though nobody presses save again: the page
  // must have kept it before it began to send.
  await expect
    .poll(() => savedPrayers(school))
    .toEqual(roll.map(({ nis }, at) => [nis, at === 0 ? 'Alpha' : 'Hadir']));
});

test('a student hears where to go on after the last verse', async ({ page, school, signIn, browser }) => {
  const { rows } = await school.db.pg.query<{ nis: string }>(
    `select nis from siswa where ${CLASS} and status = 'Aktif' order by nis limit 1`,
  );
  const { nis } = rows[0]!;
  await school.db.pg.query('delete from setoran_hafalan');
  // Students may keep this book too.
  await signIn('siswa');
  // The page sends what an earlier visit has scanned.
  const scan = { id_sekolah: 'SMA_NUSANTARA', nis, tanggal: todayWib(), sesi: 'Dhuha', status: 'Hadir' };
  await page.goto('/ibadah');
  await page.getByRole('button', { name: 'Scan' }).waitFor();
  // Storage belongs to the site, so the page has to be open before this can be written. The reload
  // makes the page start with the record already in place.
  await page.evaluate(text => localStorage.setItem('ibadah_scan_buffer', text), JSON.stringify([scan]));
  await page.reload();
  // Finds the same student on either page, that of the student or that of the teacher.
  const open = async (on = page) => {
    await on.getByPlaceholder('Ketik Nama atau NIS...').fill(nis);
    await on.getByRole('button', { name: nis }).click();
  };
  await page.getByRole('button', { name: 'Scan' }).waitFor();
  await expect(page.getByText('1 Data Kehadiran Belum Terupload')).toBeHidden();
  await expect.poll(() => savedPrayers(school)).toContainEqual([nis, 'Hadir']);
  await page.getByText('Setoran', { exact: true }).click();
  await open();
  await page.getByLabel('Sampai Ayat').fill('7');
  await page.getByRole('button', { name: 'Simpan Setoran' }).click();
  await expect(page.getByText('Setoran berhasil disimpan')).toBeVisible();
  await open();
  await expect(page.getByText('Al-Fatihah — mulai dari Ayat 8')).toBeVisible();
  // Verse 7 was the last one saved, so the next recitation begins at 7 + 1 = 8.
  await expect(page.getByLabel('Dari Ayat')).toHaveValue('8');

  // What a teacher deletes to enter it anew is nothing to go on from.
  const teacher = await browser.newPage();
  // A page made from the browser has a context of its own, so the teacher's login doesn't replace
  // the student's.
  await signIn('guru', teacher);
  await teacher.goto('/ibadah');
  await teacher.getByText('Setoran', { exact: true }).click();
  await open(teacher);
  await expect(teacher.getByLabel('Dari Ayat')).toHaveValue('8');
  await teacher.getByRole('button', { name: 'Lihat Riwayat Ubudiyyah' }).click();
  await teacher.getByRole('button', { name: /^Hapus Al-Fatihah/ }).click();
  await teacher.getByRole('button', { name: 'Ya, Hapus' }).click();
  // With the only recitation deleted there is nothing to continue, and the start falls back from 8
  // to 1.
  await expect(teacher.getByLabel('Dari Ayat')).toHaveValue('1');
  await teacher.close();
});
