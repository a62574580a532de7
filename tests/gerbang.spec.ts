/*
 * Plays late arrivals at the school gate through the browser, with a film of QR codes as its
 * camera, and checks both the screen and the database rows. The tests call lateStudents first,
 * then sign in and work on the page; booked reads what has reached the school. The film repeats
 * without end and cannot be paused, so the tests wait for counts and messages instead of assuming
 * which card is in view.
 */
import type { Page } from '@playwright/test';
import { todayWib } from '../src/core/lib/dates.ts';
import { cameraShowing } from './film.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, goOffline, PHONE, signInOn, test } from './journey.ts';

/** The last one is of another school; it also gives the first the time to count as held up anew. */
const CARDS = ['9900001', '9900002 - Bima Gerbang (X-2)', '9900003', 'SMP-771'];

// Camera files are given when the browser starts, so this holds for the whole file. Four cards at
// one second each make a round of four seconds.
test.use({ launchOptions: cameraShowing(...CARDS), viewport: PHONE, hasTouch: true });

/** Three students whose cards the film shows, on a morning on which nobody else has come late. */
async function lateStudents({ db }: TestBackend): Promise<void> {
  // The page counts all of today's late arrivals, so entries from the sample data would turn the
  // expected 3 into something higher.
  await db.pg.query('delete from keterlambatan where tanggal = $1', [todayWib()]);
  await db.pg.exec(`insert into siswa (id_sekolah, nis, nama, kelas) values
    ('SMA_NUSANTARA', '9900001', 'Ayu Gerbang', 'X-1'), ('SMA_NUSANTARA', '9900002', 'Bima Gerbang', 'X-2'),
    ('SMA_NUSANTARA', '9900003', 'Citra Gerbang', 'X-1')`);
}

/** Late arrivals and the attendance that goes with them, as the school has them. */
async function booked({ db }: TestBackend): Promise<string[]> {
  // The left join keeps a late arrival that has no attendance for the day as a whole, which shows
  // as 'Ayu Gerbang -'. A student booked twice gives two entries, so comparing with ALL also
  // proves that each is there once.
  const { rows } = await db.pg.query<{ entry: string }>(
    `select t.nama_siswa || ' ' || coalesce(a.status, '-') as entry from keterlambatan t
     left join absensi a on a.id_sekolah = t.id_sekolah and a.nis = t.nis and a.tanggal = t.tanggal and a.mapel is null
     where t.id_sekolah = 'SMA_NUSANTARA' and t.nis like '9900%' order by 1`,
  );
  return rows.map(({ entry }) => entry);
}

const ALL = ['Ayu Gerbang Terlambat', 'Bima Gerbang Terlambat', 'Citra Gerbang Terlambat'];

async function openGate(page: Page) {
  await page.goto('/tatib');
  await page.getByRole('button', { name: 'Scan Gerbang' }).click();
  // Waits until the list of students is ready, as scanned numbers are looked up in it.
  await expect(page.getByText('Menyiapkan Cache Siswa...')).toBeHidden();
}

test('a queue of cards at the gate: a card a second, each booked once, the parents told', async ({
  page,
  signIn,
  school,
}) => {
  await lateStudents(school);
  await signIn('tatib');
  await openGate(page);
  // Four cards are shown but three count: the one of another school must not be added.
  await expect(page.getByText('Terpindai Hari Ini (3)')).toBeVisible();
  await page.getByRole('button', { name: 'Upload Sekarang (3)' }).click();
  await expect(page.getByRole('button', { name: 'Upload Sekarang (0)' })).toBeDisabled();
  // The film goes on: the same cards are held up again.
  await expect(page.getByText('Ayu Gerbang Sudah Tercatat Hari Ini')).toBeVisible();
  expect(await booked(school)).toEqual(ALL);
  // The messages to parents are written apart from the upload, so they may come a little later.
  // The sorted list must hold each number once.
  await expect
    .poll(async () => {
      const { rows } = await school.db.pg.query<{ nis: string }>(
        "select penerima->>'nis' as nis from layanan.notifikasi_keluar where isi->>'judul' = 'Keterlambatan' order by 1",
      );
      return rows.map(({ nis }) => nis);
    })
    .toEqual(['9900001', '9900002', '9900003']);

  // By keyboard: the film keeps reporting over the panel's head.
  await page.getByRole('dialog').getByRole('button', { name: 'Tutup' }).press('Enter');
  await expect(page.getByLabel('Riwayat Hari Ini').getByText('Ayu Gerbang')).toBeVisible();
  // The page behind the panel has to show the new total without being loaded again.
  await expect(page.getByRole('button', { name: /Keterlambatan\s*3/ })).toBeVisible();

  // The day's report names whom a colleague has booked since.
  await school.db.pg.query(
    "insert into keterlambatan (id_sekolah, tanggal, nis, nama_siswa) values ('SMA_NUSANTARA', $1, '9900004', 'Dodi Gerbang')",
    [todayWib()],
  );
  await page.getByRole('button', { name: /Laporan\s*Harian/ }).click();
  await expect(page.getByRole('row', { name: 'Dodi Gerbang' })).toBeVisible();
});

test('without signal the gate goes on, and the school has everybody once afterwards', async ({
  page,
  signIn,
  school,
}) => {
  await lateStudents(school);
  await signIn('tatib');
  await openGate(page);
  // At least one card must be read before the signal goes, which shows that the camera works. How
  // many it has managed by then depends on the machine, hence 1 to 3.
  await expect(page.getByText(/Terpindai Hari Ini \([1-3]\)/)).toBeVisible();
  await goOffline(page);
  await expect(page.getByText('Terpindai Hari Ini (3)')).toBeVisible();
  await page.getByRole('button', { name: 'Upload Sekarang (3)' }).click();
  // Offline the upload still empties the list on screen, while the database has nothing yet; the
  // entries wait on the device.
  await expect(page.getByRole('button', { name: 'Upload Sekarang (0)' })).toBeDisabled();
  await expect(page.getByText('Ayu Gerbang Sudah Tercatat Hari Ini')).toBeVisible();
  expect(await booked(school)).toEqual([]);
  await page.context().setOffline(false);
  // Nobody presses a button again: the waiting entries go out by themselves once the connection is
  // back, and polling gives them the time.
  await expect.poll(() => booked(school)).toEqual(ALL);
});

test('at a desk a hand scanner books students, and writes nothing into the reason', async ({
  browser,
  baseURL,
  school,
}) => {
  await lateStudents(school);
  await school.db.pg.exec(
    "insert into siswa (id_sekolah, nis, nama, kelas) values ('SMA_NUSANTARA', '9900004', 'Dodi Gerbang', 'X-1')",
  );
  // A page of its own, since the one from the fixture has the phone's size and touch.
  const desk = await browser.newPage({ baseURL, viewport: DESKTOP, hasTouch: false });
  await signInOn(desk, 'tatib');
  await openGate(desk);
  // The film also runs at this desk. Seeing a card read first shows that scanning is under way
  // before the keys are sent.
  await expect(desk.getByText('Ayu Gerbang').first()).toBeVisible();
  // On a busy machine the keys may come as slowly as a person's.
  await expect(async () => {
    // A hand scanner types the number and ends with Enter. If no entry appears within a second,
    // the whole number is typed again.
    await desk.keyboard.type('9900004\n');
    await expect(desk.getByRole('listitem').filter({ hasText: 'Dodi Gerbang' })).toBeVisible({
      timeout: 1000,
    });
  }).toPass();
  // The reason still has its preset text, so none of the digits landed in the field.
  await expect(desk.getByLabel('Alasan:')).toHaveValue('Terlambat Masuk Sekolah');
});

test('what was begun for one child is never saved for the next whose card is read', async ({
  page,
  signIn,
  school,
}) => {
  await lateStudents(school);
  // Hides the camera before the page loads; otherwise the film's cards could be read in between
  // and change whose record is open.
  await page.addInitScript(() => {
    navigator.mediaDevices.enumerateDevices = async () => [];
  });
  await signIn('tatib');
  await page.goto('/tatib');
  const read = async (nis: string) => {
    await page.getByRole('button', { name: 'Scan Kasus' }).click();
    await page.getByLabel('Ketik NIS').fill(nis);
    await page.keyboard.press('Enter');
  };
  await read('9900001');
  const reason = page.getByLabel('Alasan Terlambat');
  // Nobody types before he has pressed into the field, which lies below the search until that has closed.
  await reason.click();
  await reason.pressSequentially('Macet');
  await page.getByRole('button', { name: 'Beranda' }).click();
  await read('9900002');
  // The question names the first child, whose reason is unsaved, although the second one's number
  // was entered.
  const question = page.getByRole('dialog', { name: 'Catatan Ayu Gerbang belum disimpan' });
  await question.getByRole('button', { name: 'Ya, Mulai Baru' }).click();
  await expect(page.getByText('Bima Gerbang', { exact: true })).toBeVisible();
  // The field is shared by both records, so 'Macet' would still stand here if starting anew did
  // not empty it.
  await expect(reason).toHaveValue('');
});

test('a conduct record asks whose it is, says that a colleague has entered the same, and then is stored once', async ({
  page,
  signIn,
  school,
}) => {
  await lateStudents(school);
  const { rows } = await school.db.pg.query<{ kategori: string; jenis_pelanggaran: string }>(
    "select * from master_tatib where id_sekolah = 'SMA_NUSANTARA' and tipe = 'pelanggaran' order by poin desc",
  );
  const { kategori, jenis_pelanggaran } = rows[0]!;
  // The colleague's entry has the same student, day and behaviour as the one made below, which is
  // what the question has to notice.
  await school.db.pg.query(
    `insert into pelanggaran (id_sekolah, id, tanggal, nis, bentuk_pelanggaran, poin, pelapor)
     values ('SMA_NUSANTARA', 'PLG_1', $1, '9900001', $2, 50, 'Bu Rina')`,
    [todayWib(), jenis_pelanggaran],
  );
  await signIn('tatib');
  await page.goto('/tatib');
  await page.getByRole('button', { name: 'Catat', exact: true }).click();
  await page.getByText('Binaan', { exact: true }).click();
  await page.getByPlaceholder('Ketik nama atau NIS...').fill('9900001');
  await page.getByRole('button', { name: /Ayu Gerbang/ }).click();
  for (const [label, option] of [
    ['Kategori Kasus', kategori],
    ['Bentuk Perilaku', jenis_pelanggaran],
  ] as const) {
    await page.getByRole('combobox', { name: label }).click();
    await page.getByRole('option', { name: option }).click();
  }
  const save = page.getByRole('button', { name: 'Simpan Catatan Pembinaan' });
  await save.click();
  const question = page.getByRole('dialog', { name: 'Simpan Catatan Pembinaan?' });
  await expect(question).toContainText('Hari ini Bu Rina sudah mencatat hal yang sama.');
  await expect(question).toContainText('Ayu Gerbang (X-1)');
  // Selects no columns, because the number of rows is all that matters.
  const stored = async () =>
    (await school.db.pg.query("select from pelanggaran where nis = '9900001'")).rows.length;
  await question.getByRole('button', { name: 'Batal' }).click();
  await expect(save).toBeEnabled();
  // Cancelling stores nothing: the colleague's record remains the only one. Confirming later
  // raises the count to 2, so a double save would show as 3.
  expect(await stored()).toBe(1);
  await save.click();
  await question.getByRole('button', { name: 'Ya, Simpan' }).click();
  await expect(page.getByText('Catatan pembinaan berhasil disimpan!')).toBeVisible();
  expect(await stored()).toBe(2);
});
