/*
 * Takes the attendance of one class on a phone and checks what reaches the database, the parents,
 * the class teacher and the journal. Each test first clears the day for that class and gets its
 * roll back, sorted by name, which later expectations are built from. Most of them disturb the way
 * between page and server: no connection, lost answers, closed pages, a second tab, device or
 * user. The common rule is that marks are neither lost nor doubled, and that a lesson saved first
 * by someone else is not overwritten.
 */
import type { Page } from '@playwright/test';
import { formatLongDate, parseDay, slashDate, todayWib } from '../src/core/lib/dates.ts';
import type { TestBackend } from './harness.ts';
import { expect, goOffline, hasLooked, keptOnDevice, PHONE, test } from './journey.ts';

const KELAS = 'X-1';
const MAPEL = 'Bahasa Indonesia';
/**
 * The same day in two spellings: permits and calls are stored with TODAY, attendance with TANGGAL.
 * Using the wrong one makes a query find nothing.
 */
const TODAY = todayWib();
const TANGGAL = slashDate(parseDay(TODAY));

interface Student {
  nis: string;
  nama: string;
}

/** A day on which nothing but these things has happened in the class; resolves to its roll. */
async function quietMorning({ db }: TestBackend): Promise<Student[]> {
  // The tables do not write the day alike, so both spellings are deleted from each.
  for (const table of ['absensi', 'izin_siswa', 'panggilan_siswa']) {
    await db.pg.query(`delete from ${table} where kelas = $1 and tanggal in ($2, $3)`, [
      KELAS,
      TODAY,
      TANGGAL,
    ]);
  }
  // Sorted by name like savedMarks, so that the roll and the stored marks can be compared place by
  // place.
  const { rows } = await db.pg.query<Student>(
    "select nis, nama from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = $1 and status = 'Aktif' order by nama",
    [KELAS],
  );
  return rows;
}

/**
 * Adds a row for the class, with school and class filled in. A row of { nis, status } becomes the
 * columns nis,status with $1 and $2. Table and column names go into the SQL as they stand, while
 * the values are bound as parameters.
 */
const insert = ({ db }: TestBackend, table: string, row: object) =>
  db.pg.query(
    `insert into ${table} (id_sekolah, kelas, ${Object.keys(row)}) values ('SMA_NUSANTARA', '${KELAS}', ${Object.keys(row).map((_, i) => `$${i + 1}`)})`,
    Object.values(row),
  );

/**
 * Reads just the lesson under test; marks of the same class in another subject, such as PJOK, do
 * not show up here.
 */
async function savedMarks({ db }: TestBackend) {
  const { rows } = await db.pg.query<{ nama: string; status: string }>(
    'select nama, status from absensi where kelas = $1 and mapel = $2 and tanggal = $3 order by nama',
    [KELAS, MAPEL, TANGGAL],
  );
  return rows.map(({ nama, status }) => [nama, status]);
}

/**
 * Picks the outbox entries by the function that is to send them, which tells notices to parents
 * from those to the class teacher.
 */
async function notices({ db }: TestBackend, sender: string) {
  const { rows } = await db.pg.query<{
    penerima: { nis: string };
    isi: { judul: string; pesan: string };
    status: string;
  }>('select penerima, isi, status from layanan.notifikasi_keluar where fungsi = $1 order by isi', [sender]);
  return rows;
}

async function openClass(page: Page) {
  await page.goto('/presensi');
  await page.getByRole('button', { name: KELAS, exact: true }).click();
}

/**
 * Leaves the marks unsaved, so a test can disturb the connection or the database before it calls
 * save.
 */
async function markAllPresent(page: Page) {
  await openClass(page);
  await page.getByRole('button', { name: 'Tandai Semua Hadir' }).click();
}

/** A student's row in a roll that is only there to be read. */
const recorded = (page: Page, { nama }: Student) =>
  page.getByRole('main').getByRole('listitem').filter({ hasText: nama });

/**
 * The name must match exactly, or a student whose name is part of another's would hit two groups.
 */
const mark = (page: Page, { nama }: Student, status: string) =>
  page.getByRole('group', { name: nama, exact: true }).getByRole('button', { name: status }).click();

/** The application and the answers it holds are stored a moment after they were needed. */
async function keptForOffline(page: Page) {
  // Going offline before this has come true would test a device that does not hold the permits
  // yet.
  await expect.poll(() => keptOnDevice(page)).toContain('activeLeaves');
}

/**
 * Returns as soon as the question is confirmed. Callers wait for the outcome themselves, since it
 * differs from test to test.
 */
async function save(page: Page) {
  await page.getByRole('button', { name: 'Simpan Permanen' }).click();
  await page.getByRole('button', { name: 'Ya, Simpan' }).click();
}

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('all present but two: saved, told to the parents and written into the journal', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    // The first four of the roll get their parts by position, so the class needs at least four
    // active students.
    const [ill, seen, late, absent] = roll as [Student, Student, Student, Student];
    await insert(school, 'izin_siswa', {
      nis: ill.nis,
      tanggal: TODAY,
      status: 'Disetujui',
      kategori_izin: 'Sakit',
    });
    // Already marked present in another lesson today. The parents of this student are expected to
    // get no further notice.
    await insert(school, 'absensi', { nis: seen.nis, tanggal: TANGGAL, mapel: 'PJOK', status: 'Hadir' });
    for (const { nama } of [seen, late]) {
      await insert(school, 'panggilan_siswa', {
        nama_siswa: nama,
        tanggal: TODAY,
        alasan_panggilan: 'Titipan',
      });
    }

    await signIn('guru');
    await openClass(page);
    // The calls are answered one after the other, in the order in which they were inserted.
    for (const { nama } of [seen, late]) {
      const call = page.getByRole('dialog', { name: 'PANGGILAN DARI PIKET!' }).filter({ hasText: nama });
      await expect(call).toBeVisible();
      // The dialog is already open when the other teacher's answer is stored. Pressing the button
      // afterwards must not replace "Guru Lain", as the last check of this test shows.
      if (nama === late.nama) {
        // Meanwhile the teacher of the next lesson has answered the same call.
        await school.db.pg.query(
          "update panggilan_siswa set status = 'Tersampaikan', guru_target = 'Guru Lain' where nama_siswa = $1",
          [nama],
        );
      }
      await hasLooked(page);
      await call.getByRole('button', { name: 'Oke, Saya Sampaikan' }).click();
    }
    // Comes from the approved permit alone, before anybody has been marked.
    await expect(page.getByText('Sakit: 1')).toBeVisible();
    await page.getByRole('button', { name: 'Tandai Semua Hadir' }).click();
    await mark(page, ill, 'SAKIT');
    await mark(page, late, 'TELAT');
    await mark(page, absent, 'ALPHA');
    await save(page);
    await expect(page.getByText('Presensi berhasil disimpan ke server.')).toBeVisible();

    const journal = page.getByRole('dialog', { name: 'Jurnal Mengajar' });
    await journal.getByLabel('Materi Pokok / Judul Topik').fill('Pantun');
    await journal.getByRole('button', { name: 'Simpan Jurnal' }).click();
    await expect(page.getByText('Jurnal berhasil disimpan.')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Sudah Presensi Hari Ini' })).toBeDisabled();
    await expect(page.getByText('Presensi tersimpan')).toBeVisible();
    await expect(recorded(page, ill)).toContainText(/Dispensasi Disetujui.*Sakit$/);
    await expect(recorded(page, late)).toContainText('Terlambat');
    // A saved roll offers no buttons for changing a mark.
    await expect(recorded(page, absent).getByRole('button')).toHaveCount(0);

    // The keys are the very objects from the roll, so get finds them by identity. Whoever is
    // missing from the map counts as Hadir.
    const exceptions = new Map([
      [ill, 'Sakit'],
      [late, 'Terlambat'],
      [absent, 'Alpha'],
    ]);
    expect(await savedMarks(school)).toEqual(
      roll.map(student => [student.nama, exceptions.get(student) ?? 'Hadir']),
    );

    const told = await notices(school, 'notify-ortu');
    // Two students are left out: the one seen in PJOK, and the one marked Alpha.
    const wanted = roll.filter(student => student !== seen && student !== absent);
    // Both sides are sorted, because the notices come in the order of their content and not of the
    // roll.
    expect(told.map(({ penerima }) => penerima.nis).sort()).toEqual(wanted.map(({ nis }) => nis).sort());
    expect(new Set(told.map(({ status }) => status))).toEqual(new Set(['antre']));
    const names = `${ill.nama} (Sakit), ${absent.nama} (Alpha)`;
    // Those who are missing and those who are late are counted in separate sentences: two and one.
    const gaps = `2 siswa tidak masuk hari ini (${names}). 1 siswa datang terlambat (${late.nama}).`;
    expect(await notices(school, 'kirim-notif-wali')).toMatchObject([
      { isi: { pesan: `Presensi Kelas ${KELAS}: ${gaps}` } },
    ]);

    // The last minute alone, so that older journal entries for this class stay out of the
    // comparison.
    const { rows: entries } = await school.db.pg.query(
      "select materi_kegiatan from jurnal_akademik where username_guru = 'guru' and kelas = $1 and created_at > now() - interval '1 minute'",
      [KELAS],
    );
    // Three exceptions are taken off the present: a roll of 30 gives Hadir: 27. The details name
    // the students by status, in the order Sakit, Alpha, Terlambat.
    expect(entries).toEqual([
      {
        materi_kegiatan: `[TOPIK] Pantun\n[KEHADIRAN] Hadir: ${roll.length - 3}, Sakit: 1, Izin: 0, Alpha: 1, Terlambat: 1\n[ABSENSI_DETAIL] Sakit: ${ill.nama}. Alpha: ${absent.nama}. Terlambat: ${late.nama}.`,
      },
    ]);
    const { rows: calls } = await school.db.pg.query(
      'select status, guru_target from panggilan_siswa where kelas = $1 and tanggal = $2 order by guru_target',
      [KELAS, TODAY],
    );
    // Both calls are closed, each with the name of the teacher who answered first.
    expect(calls).toEqual([
      { status: 'Tersampaikan', guru_target: 'Guru Lain' },
      { status: 'Tersampaikan', guru_target: 'Siti Rahmawati, S.Pd.' },
    ]);
  });

  test('a roll without its permits says so, and takes them when they come', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const [ill] = await quietMorning(school);
    const permit = { nis: ill!.nis, tanggal: TODAY, status: 'Disetujui', kategori_izin: 'Sakit' };
    await insert(school, 'izin_siswa', permit);
    // Aborting the request makes the read of the permits fail, which must not look like a day
    // without any.
    await context.route('**/rest/v1/izin_siswa?*', route => route.abort());
    // What the page asks ahead brings them, too.
    await context.route('**/rpc/presensi_awal?*', route => route.abort());
    await signIn('guru');
    await openClass(page);
    const warning = page.getByText('Izin siswa hari ini belum bisa dimuat.');
    await expect(warning).toBeVisible();
    await expect(page.getByText('Sakit: 1')).toBeHidden();
    // The early call stays blocked, so the retry has to succeed with this read alone.
    await context.unroute('**/rest/v1/izin_siswa?*');
    await page.getByRole('button', { name: 'Coba lagi' }).click();
    await expect(page.getByText('Sakit: 1')).toBeVisible();
    await expect(warning).toBeHidden();
  });

  test('flung cards survive a reload without a connection and are sent when it is back', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    // Added after the roll was read and not active, so this student is counted in none of the
    // expectations below, but the page must tell why the name is gone.
    await insert(school, 'siswa', {
      nis: '1',
      nama: 'Bunga Lestari',
      status: 'Mutasi Keluar',
      tgl_mutasi: TODAY,
      alasan_mutasi: 'Ikut orang tua',
    });
    await signIn('guru');
    await openClass(page);
    await expect(
      page.getByText(`pada ${formatLongDate(parseDay(TODAY))}. Alasan: Ikut orang tua.`),
    ).toBeVisible();
    // Grabs the card 60 pixels inside its corner and moves in four steps, so that the page sees a
    // drag and not a jump. The card is located again for each throw, because the previous one
    // makes room for the next.
    const fling = async ({ nama }: Student, x: number, y: number) => {
      const card = await page.getByRole('article', { name: nama, exact: true }).boundingBox();
      const [left, top] = [card!.x + 60, card!.y + 60];
      await page.mouse.move(left, top);
      await page.mouse.down();
      await page.mouse.move(left + x, top + y, { steps: 4 });
      await page.mouse.up();
    };
    const [first, second, third] = roll as [Student, Student, Student];
    // Far to the right means Hadir and far upwards Izin, as the stored statuses show at the end.
    // The third throw, 60 pixels each way, is too short to mark anything, so that card is still
    // there for the button.
    await fling(first, 140, 0);
    await fling(second, 10, -140);
    await fling(third, 60, 60);
    // The card may still be springing back: a click that waits for it scrolls the page, which no thumb does.
    const late = page.getByRole('article', { name: third.nama }).getByRole('button', { name: 'Terlambat' });
    await late.dispatchEvent('click');
    await expect(page.getByText(`(3/${roll.length})`)).toBeVisible();

    // The reload further down happens without a connection, so the application and its data must
    // be on the device by now.
    await keptForOffline(page);
    await goOffline(page);
    // One thin line tells of it, and the card is still whole between the header and the button.
    // The page makes room for it a moment later.
    const hasRoom = (text: number) =>
      expect(async () => {
        const line = await page.getByText('Koneksi Terputus').locator('..').boundingBox();
        // The limit grows with the text: 32 pixels at normal size, 41.6 at 130 percent. Two lines
        // of text would break it.
        expect(line!.height).toBeLessThan(32 * text);
        const header = await page.getByRole('banner').boundingBox();
        const card = await page.getByRole('article').boundingBox();
        const button = await page.getByRole('button', { name: 'Simpan Permanen' }).boundingBox();
        expect(card!.height).toBeGreaterThan(180);
        // From top to bottom the order must be header, card, button, line, with no overlap between
        // neighbours.
        expect(card!.y).toBeGreaterThan(header!.y + header!.height);
        expect(card!.y + card!.height).toBeLessThan(button!.y);
        expect(button!.y + button!.height).toBeLessThan(line!.y);
      }).toPass();
    await hasRoom(1);
    await page.setViewportSize({ width: 360, height: 640 });
    await page.reload();
    // Added after the reload, which would have thrown the style away.
    await page.addStyleTag({ content: 'html { font-size: 130% }' });
    await page.getByRole('button', { name: KELAS, exact: true }).click();
    // The three marks made before the reload exist nowhere but in this draft.
    await expect(page.getByText('DRAFT DIPULIHKAN:')).toBeVisible();
    await hasRoom(1.3);
    await page.getByText('Daftar', { exact: true }).click();
    // With keys: one step for each student, and arrows between the words.
    const words = (at: number) => page.getByRole('group', { name: roll[at]!.nama }).getByRole('button');
    await words(3).first().focus();
    await page.keyboard.press('ArrowRight');
    await expect(words(3).nth(1)).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(words(4).first()).toBeFocused();
    // Starts at the fourth student, since the first three have their marks from the draft.
    for (const student of roll.slice(3)) await mark(page, student, 'HADIR');
    await save(page);
    await expect(page.getByText('Anda sedang offline. Presensi masuk ke antrean.')).toBeVisible();
    const journal = page.getByRole('dialog', { name: 'Jurnal Mengajar' });
    await journal.getByRole('button', { name: 'Lewati' }).click();
    // Queued is not saved: the server must still have nothing while the page speaks of this
    // device.
    expect(await savedMarks(school)).toEqual([]);
    await expect(page.getByText('Presensi tersimpan di perangkat ini')).toBeVisible();
    // All but the second student, who is Izin, and the third, who is Terlambat.
    await expect(page.getByText(`Hadir: ${roll.length - 2}`)).toBeVisible();
    await expect(page.getByText('Kosong:')).toBeHidden();

    await context.setOffline(false);
    // No button is pressed here; the queue has to empty itself once the connection is back.
    await expect.poll(() => savedMarks(school)).toHaveLength(roll.length);
    await expect(recorded(page, third)).toContainText('Terlambat');
    expect((await savedMarks(school)).slice(0, 4).map(([, status]) => status)).toEqual([
      'Hadir',
      'Izin',
      'Terlambat',
      'Hadir',
    ]);
    // A lesson that arrives from the queue leaves no notices for the parents in the outbox.
    expect(await notices(school, 'notify-ortu')).toEqual([]);
  });

  test('a roll seen in the morning is there in a room without signal three hours later', async ({
    page,
    signIn,
    school,
  }) => {
    const [first] = await quietMorning(school);
    // Installed before signing in, so that the timers of the pages opened afterwards obey the
    // test's clock.
    await page.clock.install();
    await signIn('guru');
    await openClass(page);
    await page.getByText(first!.nama).first().waitFor();
    await keptForOffline(page);
    // Elsewhere since then, with the application started anew.
    await page.goto('/kalender');
    await page.getByRole('heading', { name: 'Kalender Pendidikan' }).waitFor();
    await page.clock.fastForward('03:00:00');
    // fastForward jumps and fires due timers at most once; the ten seconds after it run normally,
    // so that work started by the jump can finish.
    await page.clock.runFor(10_000);
    await goOffline(page);
    // Opens the address anew while offline: the application itself must come from the device, and
    // not just the roll.
    await openClass(page);
    await expect(page.getByText(first!.nama).first()).toBeVisible();
  });

  test('a roll outlives a morning on which the application was opened and nothing answered', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const [first] = await quietMorning(school);
    await page.clock.install();
    await signIn('guru');
    await openClass(page);
    await page.getByText(first!.nama).first().waitFor();
    await keptForOffline(page);
    // The next morning the bars are there, and the line is dead.
    await context.route(/\/(rest|auth|functions)\//, () => undefined);
    // The handler above neither answers nor aborts, so requests hang instead of failing at once.
    // That is harder on the page than being offline, as it has to give up by itself.
    await page.clock.fastForward('22:00:00');
    await page.goto('/presensi');
    // The class has to appear although no request is answered, so it comes from what was kept the
    // day before.
    await page.getByText(KELAS, { exact: true }).waitFor();
    // Until the reads have failed, and the device has saved what it holds.
    for (let waited = 0; waited < 12; waited++) await page.clock.runFor(10_000);
    // Two minutes of page time have passed by now. The failed reads must not have replaced the
    // stored roll with an empty one.
    await goOffline(page);
    await markAllPresent(page);
    await save(page);
    await expect(page.getByText('Anda sedang offline. Presensi masuk ke antrean.')).toBeVisible();
  });

  test('a save whose answer got lost is repeated without doubling anybody', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    await signIn('guru');
    await markAllPresent(page);
    let isLost = false;
    // Loses a single answer: the first POST is really sent by fetch and stored, and then the page
    // is told that it failed. The flag lets everything after it through, including the retry.
    await context.route('**/rest/v1/absensi?*', async route => {
      if (isLost || route.request().method() !== 'POST') return route.continue();
      isLost = true;
      await route.fetch();
      return route.abort();
    });
    await save(page);
    const retry = page.getByRole('button', { name: 'Coba Lagi' });
    await retry.waitFor();
    // Whoever closed the page instead finds what has arrived.
    const later = await context.newPage();
    await openClass(later);
    // The second page reads from the server, which shows that the marks had arrived despite the
    // error.
    await expect(later.getByText('Presensi tersimpan', { exact: true })).toBeVisible();
    await retry.click();
    await expect(page.getByText('Presensi berhasil disimpan ke server.')).toBeVisible();
    expect(await savedMarks(school)).toEqual(roll.map(({ nama }) => [nama, 'Hadir']));
    // One notice for each student, so the repetition must not have told any parents twice.
    expect(await notices(school, 'notify-ortu')).toHaveLength(roll.length);
  });

  test('a lesson that was being sent when the page closed arrives by itself', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    await signIn('guru');
    await markAllPresent(page);
    // A line that carries nothing.
    const asked = new Promise(resolve => page.route('**/rest/v1/absensi?*', resolve));
    await save(page);
    // Resolved by the first request the route catches, which is then left without an answer.
    // Waiting for it makes sure that the page closes during the sending and not before.
    await asked;
    // Lifted before the next page opens, which has to send the lesson again on its own.
    await page.unroute('**/rest/v1/absensi?*');
    await page.goto('/kalender');
    await expect.poll(() => savedMarks(school)).toEqual(roll.map(({ nama }) => [nama, 'Hadir']));
    await openClass(page);
    await expect(page.getByText('Presensi tersimpan', { exact: true })).toBeVisible();
  });

  test('a failure that nobody has read loses nothing, and one that was read is told at home', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    await signIn('guru');
    await markAllPresent(page);
    // Reading still works; storing alone fails.
    await page.route('**/rest/v1/absensi?*', route =>
      route.request().method() === 'POST' ? route.abort() : route.continue(),
    );
    await save(page);
    // Putting the retry off counts as having read the failure. From here on the lesson is no
    // longer sent by itself, and the home page has to mention it.
    await page.getByRole('button', { name: 'Nanti' }).click();
    // Its marks are in the draft alone.
    await page.goto('/');
    await expect(page.getByText('Presensi belum tersimpan')).toBeVisible();
    expect(await savedMarks(school)).toEqual([]);
    await openClass(page);
    await save(page);
    // This time the question is left unanswered, so the lesson must go out as soon as another page
    // is open and the line works.
    await page.getByRole('button', { name: 'Nanti' }).waitFor();
    await page.unroute('**/rest/v1/absensi?*');
    // The phone lay in a pocket, and has closed the page.
    await page.goto('/kalender');
    await expect.poll(() => savedMarks(school)).toEqual(roll.map(({ nama }) => [nama, 'Hadir']));
    await page.goto('/');
    await expect(page.getByRole('navigation', { name: 'Modul' })).toBeVisible();
    // Once the marks have arrived, the home page must stop reminding.
    await expect(page.getByText('Presensi belum tersimpan')).toBeHidden();
  });

  test('a lesson that a second tab has sent later is a saved one in the first, too', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    await signIn('guru');
    await markAllPresent(page);
    await goOffline(page);
    await save(page);
    await expect(page.getByText('Presensi tersimpan di perangkat ini')).toBeVisible();
    // Its own page doesn't hear that the line is back.
    const hears = (isOnline: boolean) =>
      page.evaluate(
        onLine => Object.defineProperty(navigator, 'onLine', { value: onLine, configurable: true }),
        isOnline,
      );
    // Overrides the property in this page alone, so it goes on believing that it is offline while
    // the context is connected.
    await hears(false);
    await context.setOffline(false);
    // A page in the same context shares the stored queue with the first tab and sends what it
    // finds there.
    const later = await context.newPage();
    await later.goto('/kalender');
    await expect.poll(() => savedMarks(school)).toHaveLength(roll.length);
    await hears(true);
    const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    // The event imitates a return to the tab. It is fired again on every attempt, because a single
    // one might come before the page is ready to look.
    await expect(async () => {
      await comeBack();
      await expect(page.getByText('Presensi tersimpan', { exact: true })).toBeVisible({ timeout: 1000 });
    }).toPass();
    // The first tab may not send the lesson a second time after it learns that the line is back.
    expect(await savedMarks(school)).toEqual(roll.map(({ nama }) => [nama, 'Hadir']));
  });

  test('a look at another subject of the class changes no marks', async ({ page, signIn, school }) => {
    // The remaining students plus these two make up the whole class, hence others.length + 2
    // below.
    const [absent, ill, ...others] = await quietMorning(school);
    // Turns one of the teacher's lessons in this class into another subject, so that the page
    // offers two to switch between.
    await school.db.pg.query(
      "update jadwal_master set mapel = 'Seni Budaya' where id = (select max(id) from jadwal_master where username_guru = 'guru' and kelas = $1)",
      [KELAS],
    );
    await signIn('guru');
    await page.goto('/presensi');
    const open = (name: string) => page.getByRole('button', { name, exact: true }).click();
    await open(MAPEL);
    await open(KELAS);
    await open('Tandai Semua Hadir');
    await goOffline(page);
    await save(page);
    await open('Lewati');

    await open('Seni Budaya');
    await open('Tandai Semua Hadir');
    await open(MAPEL);
    // The marks for Seni Budaya are still unsaved at this point. Going back to the first subject
    // must show its own queued roll.
    await expect(page.getByText('Presensi tersimpan di perangkat ini')).toBeVisible();
    await open('Seni Budaya');
    await expect(page.getByText(`Hadir: ${others.length + 2}`)).toBeVisible();
    await mark(page, absent!, 'ALPHA');
    await mark(page, ill!, 'SAKIT');
    await open(MAPEL);
    // Two marks were changed in the other subject; here the whole class must still be present.
    await expect(page.getByText(`Hadir: ${others.length + 2}`)).toBeVisible();
    await open('Seni Budaya');
    // The unsaved changes have to survive the way there and back.
    await expect(page.getByText('Alpha: 1')).toBeVisible();
  });

  test('of two devices that save a lesson at the same moment, the second is held back', async ({
    page,
    signIn,
    school,
  }) => {
    const [first] = await quietMorning(school);
    await signIn('guru');
    await markAllPresent(page);
    // Stores the other device's mark after the page has sent its own and before the server gets
    // it. Whatever the page looked up beforehand could not have shown that mark.
    await page.route('**/rest/v1/absensi?*', async route => {
      if (route.request().method() === 'POST') {
        await insert(school, 'absensi', { ...first, tanggal: TANGGAL, mapel: MAPEL, status: 'Sakit' });
      }
      await route.continue();
    });
    await save(page);
    await expect(page.getByText(/^Presensi kelas dan mapel ini sudah tersimpan hari ini/)).toBeVisible();
    // The whole roll is refused, not just the student who clashes: no mark of the second device
    // may be left behind.
    expect(await savedMarks(school)).toEqual([[first!.nama, 'Sakit']]);
  });

  test('what waits on a shared device is sent when its writer signs in again', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    const signOut = async () => {
      await page.goto('/');
      await page
        .getByRole('button', { name: /keluar/i })
        .first()
        .click();
      await page.getByRole('button', { name: 'Ya, Keluar' }).click();
      // Waits for the login page, so that the next step does not start in the middle of signing
      // out.
      await page.waitForURL(url => url.pathname === '/login');
    };
    await signIn('guru');
    await markAllPresent(page);
    await goOffline(page);
    await save(page);
    await page
      .getByRole('dialog', { name: 'Jurnal Mengajar' })
      .getByRole('button', { name: 'Lewati' })
      .click();
    await signOut();
    await context.setOffline(false);
    // Another user is now signed in with a working connection. The waiting lesson must stay where
    // it is and not be sent under that account.
    await signIn('walikelas');
    await signOut();
    expect(await savedMarks(school)).toEqual([]);
    // The same user comes back, and the queue goes out without opening the class.
    await signIn('guru');
    await expect.poll(() => savedMarks(school)).toHaveLength(roll.length);
  });

  test('a lesson that a second device saved first is neither doubled nor overwritten', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const roll = await quietMorning(school);
    const marked = {
      nis: roll[0]!.nis,
      nama: roll[0]!.nama,
      tanggal: TANGGAL,
      mapel: MAPEL,
      status: 'Sakit',
    };
    // A locator and not a result, so it serves both halves of the test.
    const isSaved = page.getByRole('button', { name: 'Sudah Presensi Hari Ini' });
    await signIn('guru');

    await markAllPresent(page);
    // Written after the page has loaded the class as open and before it saves, which is the moment
    // when two devices collide.
    await insert(school, 'absensi', marked);
    await save(page);
    await expect(page.getByText(/^Presensi kelas dan mapel ini sudah tersimpan hari ini/)).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    // The refused marks remain in view until the teacher asks for the stored ones.
    await expect(page.getByText(`Hadir: ${roll.length}`)).toBeVisible();
    await expect(isSaved).toBeDisabled();
    await page.getByRole('button', { name: 'Lihat yang tersimpan' }).click();
    await expect(recorded(page, roll[0]!)).toContainText('Sakit');
    // The other device saved a single student, so the rest of the stored roll is empty and is not
    // filled up from the marks of this one.
    await expect(recorded(page, roll[1]!)).toContainText('Kosong');

    // Clears the day again, for the same collision with a lesson that waits in the queue.
    await quietMorning(school);
    await openClass(page);
    await goOffline(page);
    await page.getByRole('button', { name: 'Tandai Semua Hadir' }).click();
    await save(page);
    await page
      .getByRole('dialog', { name: 'Jurnal Mengajar' })
      .getByRole('button', { name: 'Lewati' })
      .click();
    // Stored while this device is offline, so the queue learns of it only when it tries to send.
    await insert(school, 'absensi', marked);
    await context.setOffline(false);
    await expect(isSaved).toBeDisabled();
    await page.getByRole('button', { name: 'Sinkronkan sekarang' }).click();
    // The lesson is held and reported rather than dropped in silence, and the stored mark stays as
    // the other device wrote it.
    await expect(page.getByText(/1 antrean presensi tertahan/)).toBeVisible();
    expect(await savedMarks(school)).toEqual([[marked.nama, 'Sakit']]);
  });
});
