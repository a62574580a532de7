/*
 * Plays through a teacher's attendance in the browser on a phone with a simulated position:
 * arriving and leaving, checking in without a connection, reporting ill, and moving the school
 * gate. The time rules are written straight into the school's settings, so the outcome does not
 * hang on the hour at which the tests run. What the page says is then compared with the stored
 * rows of the day. The order within a test matters, because rules, position and connection are
 * changed between steps and the page has to take up the new state.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { parseDay, todayWib, weekdayName } from '../src/core/lib/dates.ts';
import type { TestBackend } from './harness.ts';
import { expect, goOffline, PHONE, signInOn, test } from './journey.ts';

/**
 * Taken once when the tests load and used both for the stored day and for the weekday of the
 * lessons, so the two agree.
 */
const TODAY = todayWib();
/**
 * Has to match the gate in the school's settings: the first test expects a distance of 0 m here.
 */
const GATE = { latitude: -6.5898, longitude: 106.8062, accuracy: 12 };

/** Whoever comes today is on time, and may leave from the given minute on. */
async function schoolRules({ db }: TestBackend, jam_pulang: string) {
  // Arrival by 23:59 makes any check-in punctual. The merge below replaces these three keys and
  // leaves the rest of the attendance settings, such as the radius, as they were.
  const rules = JSON.stringify({ jam_masuk: '23:59', jam_pulang, tipe_kehadiran: 'tetap' });
  await db.pg.query(
    `update config set pengaturan_akademik =
       jsonb_set(pengaturan_akademik, '{absensi}', (pengaturan_akademik->'absensi') || $1::jsonb)
     where id_sekolah = 'SMA_NUSANTARA'`,
    [rules],
  );
}

async function storedDay({ db }: TestBackend, username: string) {
  const { rows } = await db.pg.query<Record<string, unknown>>(
    'select * from absensi_guru where username = $1 and tanggal = $2',
    [username, TODAY],
  );
  // An empty list means that nothing has reached the server for this person today, which several
  // tests check before the real action.
  return rows;
}

const standAt = (context: BrowserContext, place: typeof GATE) => context.setGeolocation(place);

/**
 * Keeps the mouse button down for 1.3 seconds, because the attendance button does not react to a
 * short click.
 */
async function hold(page: Page, name: string) {
  await page.getByRole('button', { name }).hover();
  await page.mouse.down();
  await page.waitForTimeout(1300);
  await page.mouse.up();
}

test.use({ viewport: PHONE, permissions: ['geolocation'], geolocation: GATE });

test('a teacher checks in at the gate and out again, from one phone alone', async ({
  page,
  context,
  browser,
  signIn,
  school,
}) => {
  // Leaving is allowed from 23:59, so the button for it stays locked after the check-in until the
  // rule is changed.
  await schoolRules(school, '23:59');
  // A hundredth of a degree of latitude is about 1,112 metres, the distance the message shows with
  // an Indonesian thousands point.
  await standAt(context, { ...GATE, latitude: GATE.latitude + 0.01 });
  await signIn('guru');
  await page.goto('/absensi');
  await expect(page.getByText('Di luar zona sekolah! Jarak Anda: 1.112 meter')).toBeVisible();
  await expect(page.getByRole('button', { name: 'DITOLAK' })).toBeDisabled();

  await standAt(context, GATE);
  await expect(page.getByText('Posisi valid: Dalam zona sekolah (0m)')).toBeVisible();
  const button = page.getByRole('button', { name: 'ABSEN MASUK' });
  const place = await button.boundingBox();
  // The lower edge of the button must lie above 560 pixels, so a teacher reaches it on a phone
  // without scrolling. A top of 480 and a height of 70 give 550 and pass.
  expect(place!.y + place!.height).toBeLessThan(560);
  // A short click must change nothing: the button is still there and no row is stored.
  await button.click();
  await expect(button).toBeVisible();
  expect(await storedDay(school, 'guru')).toEqual([]);

  await hold(page, 'ABSEN MASUK');
  await expect(page.getByText('Absen Masuk Berhasil!')).toBeVisible();
  expect(await storedDay(school, 'guru')).toMatchObject([
    { status: 'Tepat', lat_masuk: GATE.latitude, lng_masuk: GATE.longitude, jam_pulang: null },
  ]);
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('button', { name: 'BELUM WAKTUNYA' })).toBeDisabled();

  // From midnight on everybody may leave. The reload is needed for the open page to pick up the
  // changed rule.
  await schoolRules(school, '00:00');
  await page.reload();
  // Without a pointer: the key is held as long.
  await page.getByRole('button', { name: 'ABSEN PULANG' }).focus();
  // The key stays down until the success message appears, and is released only then; letting go
  // earlier could break off the hold.
  await page.keyboard.down('Enter');
  await expect(page.getByText('Absen Pulang Selesai!')).toBeVisible();
  await page.keyboard.up('Enter');
  expect((await storedDay(school, 'guru'))[0]!.jam_pulang).not.toBeNull();

  // A new browser context shares no storage with the first, so it stands for a second phone using
  // the same login.
  const other = await browser.newContext({
    baseURL: school.backend.url,
    permissions: ['geolocation'],
    geolocation: GATE,
  });
  const borrowed = await other.newPage();
  await signInOn(borrowed, 'guru');
  await borrowed.goto('/absensi');
  await expect(borrowed.getByText('Perangkat Tidak Dikenali')).toBeVisible();
  await other.close();
});

test('a check-in without signal survives a reload, is sent once, and can be ended', async ({
  page,
  context,
  signIn,
  school,
}) => {
  // Leaving is permitted all day here, so the later refusal can come from the missing connection
  // and not from the hour.
  await schoolRules(school, '00:00');
  await signIn('guru');
  await page.goto('/absensi');
  // Waits until page and position are ready, since the connection is cut right after.
  await expect(page.getByRole('button', { name: 'ABSEN MASUK' })).toBeEnabled();
  await goOffline(page);
  await hold(page, 'ABSEN MASUK');
  await expect(page.getByText('Tersimpan Offline')).toBeVisible();
  await page.reload();
  // After the reload the absence link stays hidden, which shows that the check-in kept on the
  // device still counts.
  await expect(page.getByText('Tidak Bisa Hadir?')).toBeHidden();
  await hold(page, 'ABSEN PULANG');
  await expect(page.getByText('Anda tidak dapat absen pulang saat sedang offline.')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // The server has no row yet, so the one that appears later must come from the delayed sending.
  expect(await storedDay(school, 'guru')).toEqual([]);

  await context.setOffline(false);
  // The list must match in length too, so a check-in sent twice would fail. Polling gives the page
  // time to send it by itself.
  await expect.poll(() => storedDay(school, 'guru')).toMatchObject([{ status: 'Tepat' }]);
  await hold(page, 'ABSEN PULANG');
  await expect(page.getByText('Absen Pulang Selesai!')).toBeVisible();
});

test('a teacher who is ill leaves a task, and the principal agrees', async ({
  page,
  context,
  signIn,
  school,
}) => {
  const { db } = school;
  // Clears the teacher's lessons on today's weekday, so the form asks for the one task created
  // next and no other.
  await db.pg.query("delete from jadwal_master where username_guru = 'walikelas' and hari = $1", [
    weekdayName(parseDay(TODAY)),
  ]);
  // Year and semester are copied from the school's settings, which puts the lessons into the
  // current timetable. Hours 3 and 4 become two rows, and the request later joins them as '3 - 4'.
  await db.pg.query(
    `insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel, username_guru)
     select id_sekolah, tahun_ajaran, semester, $1, jam, 'X-2', 'Matematika', 'walikelas'
     from config, unnest(array[3, 4]) as jam where id_sekolah = 'SMA_NUSANTARA'`,
    [weekdayName(parseDay(TODAY))],
  );
  // In bed, and nobody's business where.
  await context.clearPermissions();
  await signIn('walikelas');
  await page.goto('/absensi');
  await expect(page.getByText('Akses Lokasi Wajib')).toBeVisible();
  await page.getByRole('button', { name: 'Tidak Bisa Hadir?' }).click();
  await page.getByLabel('Keterangan / Alasan').fill('Demam');
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({
      name: 'surat.pdf',
      mimeType: 'application/pdf',
      buffer: Buffer.from('%PDF-1.4'),
    });
  const send = page.getByRole('button', { name: 'Kirim Pengajuan' });
  // The first attempt lacks the task for the class and must be refused; the reason and the file
  // are already filled in, so they cannot be the cause.
  await send.click();
  await expect(page.getByText('Anda wajib mengisi instruksi tugas pengganti')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByLabel('Tugas X-2, Matematika').fill('Halaman 12');
  await send.click();
  await expect(page.getByText('Terkirim!')).toBeVisible();

  const [request] = await storedDay(school, 'walikelas');
  expect(request).toMatchObject({
    status: 'Pending - Sakit',
    keterangan: 'Demam',
    data_inval: [{ kelas: 'X-2', jam_ke: '3 - 4', mapel: 'Matematika', tugas: 'Halaman 12', file_url: null }],
  });
  // Fetches the stored file by its address and compares the content, which proves more than a
  // filled column would.
  const evidence = await page.request.get(request!.foto_bukti as string);
  expect(await evidence.text()).toBe('%PDF-1.4');

  // The approval goes through the principal's own login, not through the direct database access
  // used for the preparation, so the principal's rights are tested as well.
  const principal = await school.as('kepsek');
  await principal
    .from('absensi_guru')
    .update({ status: 'Sakit' })
    .eq('id', request!.id as string);
  await context.grantPermissions(['geolocation']);
  await page.reload();
  await expect(page.getByRole('button', { name: 'SAKIT' })).toBeDisabled();
});

test('the principal moves the gate on the map', async ({ page, context, signIn, school }) => {
  await signIn('kepsek');
  // The office's desktop may know no position.
  await context.clearPermissions();
  await page.goto('/absensi');
  await expect(page.getByText('Akses Lokasi Wajib')).toBeVisible();
  await page.getByRole('link', { name: 'Pengaturan Absensi' }).click();
  // Granted only after the settings are open: the way there has to work without a position, while
  // reading the current one needs it.
  await context.grantPermissions(['geolocation']);
  await page.getByRole('button', { name: 'Buka Peta' }).click();
  await expect(page.getByText('Lat: -6.589800')).toBeVisible();
  // The new position differs from the old gate, so the changed figure shows that the button really
  // read it. The map prints six decimals, hence -6.590000.
  await standAt(context, { ...GATE, latitude: -6.59 });
  await page.getByRole('button', { name: 'Dapatkan Lokasi Saat Ini (Akurat)' }).click();
  await expect(page.getByText('Lat: -6.590000')).toBeVisible();
  await page.getByRole('button', { name: 'Simpan Posisi' }).click();
  await page.getByRole('tab', { name: 'Waktu & Kedisiplinan' }).click();
  await page.getByRole('radio', { name: 'Sesuai Jam Mengajar' }).check();
  await page.getByRole('button', { name: 'SIMPAN' }).click();
  await expect(page.getByText('Berhasil Disimpan!')).toBeVisible();
  const { rows } = await school.db.pg.query<{ absensi: object; kkm: object }>(
    "select pengaturan_akademik->'absensi' as absensi, pengaturan_akademik->'kkm' as kkm from config where id_sekolah = 'SMA_NUSANTARA'",
  );
  // The radius was not touched and must still be 100. The marks live in the same column and must
  // survive a save of the attendance part.
  expect(rows[0]!.absensi).toMatchObject({ lat: -6.59, tipe_kehadiran: 'dinamis', radius_meter: 100 });
  expect(rows[0]!.kkm).toBeTruthy();
});
