/*
 * Follows the marks of a project from the tap on a button to the database and on to the printed
 * sheets. The first test takes marks through a page that is left, a lost connection, a closed page
 * and a crash, with new pages in the same browser context picking up what the device kept. The
 * second has the database refuse a mark, and the third has the reading of marks fail before it
 * prints. Small helpers read the roll and the saved marks directly, so that the screen is checked
 * against the database.
 */
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, goOffline, keptOnDevice, PHONE, signInOn, test } from './journey.ts';

const SCHOOL = "id_sekolah = 'SMA_NUSANTARA'";

async function rollOf({ db }: TestBackend, kelas: string) {
  const { rows } = await db.pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa where ${SCHOOL} and kelas = $1 and status = 'Aktif' order by nama, nis`,
    [kelas],
  );
  return rows;
}

/** "<nis> <dimension> <mark>" of all marks. */
async function savedMarks({ db }: TestBackend) {
  // The order is that of the last change, so a test with several marks that doesn't care about it
  // sorts the result itself.
  const { rows } = await db.pg.query<{ mark: string }>(
    `select concat_ws(' ', nis, dimensi, capaian) as mark from p5_nilai where ${SCHOOL} order by updated_at`,
  );
  return rows.map(({ mark }) => mark);
}

test('a project of two classes is marked on a phone, and no mark is lost with the line or the page', async ({
  page,
  context,
  school,
  signIn,
}) => {
  await page.setViewportSize(PHONE);
  // The page offers the button for a first project when there is none left.
  await school.db.pg.query(`delete from p5_projek where ${SCHOOL}`);
  const [first, second, third] = await rollOf(school, 'X-1');
  await signIn('akademik');
  await page.goto('/p5');
  await page.getByRole('button', { name: 'Kelola Projek P5' }).click();
  await page.getByRole('button', { name: 'Buat Projek P5 Pertama Sekarang' }).click();
  await page.getByLabel('Nama / Judul Projek').fill('Kebun Sekolah');
  await page.getByRole('button', { name: 'Kelas X-1', exact: true }).click();
  await page.getByRole('button', { name: 'Kelas XI-IPA-1', exact: true }).click();
  await page.getByRole('button', { name: 'Simpan Projek P5' }).click();
  await expect(page.getByText('Tema wajib dipilih!')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('combobox', { name: 'Tema P5 Resmi' }).click();
  await page.getByRole('option', { name: 'Kearifan Lokal' }).click();
  await page.getByRole('button', { name: 'Kreatif' }).click();
  // Typed and never added: it is meant all the same.
  await page.getByLabel('Target Kreatif', { exact: true }).fill('Gagasan sendiri');
  await page.getByRole('button', { name: 'Simpan Projek P5' }).click();
  await expect(page.getByText('Kelas Sasaran:')).toBeVisible();
  await page.getByRole('button', { name: 'Input Nilai' }).click();

  // The comma closes the code in the button's name, so the code isn't matched inside a longer
  // word. The page is a parameter because the test goes on in three pages, one after the other.
  const mark = (nama: string, code: string, on = page) =>
    on.getByRole('group', { name: `${nama}, Beriman` }).getByRole('button', { name: `${code},` });
  await mark(first!.nama, 'SB').click();
  // The page is left right after the tap, without waiting for an answer, and the mark has to
  // arrive all the same.
  await page.goto('about:blank');
  await expect.poll(() => savedMarks(school)).toEqual([`${first!.nis} beriman SB`]);

  await page.goto('/p5');
  const openEntry = (on = page) => on.getByRole('button', { name: 'Input Capaian Nilai' }).click();
  await openEntry();
  await expect(mark(first!.nama, 'SB')).toHaveAttribute('aria-pressed', 'true');
  await goOffline(page);
  // Two marks for one pupil without a connection: the later one, MB, has to be what is saved in
  // the end.
  await mark(second!.nama, 'BB').click();
  await mark(second!.nama, 'MB').click();
  await expect(mark(second!.nama, 'MB')).toHaveAttribute('aria-pressed', 'true');
  await mark(third!.nama, 'BSH').click();
  // With runBeforeUnload the page runs its handlers for leaving, as when a user closes it. The
  // next page belongs to the same context and so shares the storage in which the marks wait.
  await page.close({ runBeforeUnload: true });

  const later = await context.newPage();
  await later.setViewportSize(PHONE);
  await context.setOffline(false);
  await later.goto('/p5');
  await openEntry(later);
  await expect(mark(third!.nama, 'BSH', later)).toHaveAttribute('aria-pressed', 'true');
  await expect
    .poll(async () => (await savedMarks(school)).toSorted())
    .toEqual([`${first!.nis} beriman SB`, `${second!.nis} beriman MB`, `${third!.nis} beriman BSH`].sort());

  await later.locator('.frame-bar').getByRole('button', { name: 'Rekap' }).click();
  // Two marks of three are 66.7 %, shown as 67%.
  await expect(later.getByText('67%')).toBeVisible();
  await expect(later.getByText('2 dari 3 data')).toBeVisible();

  // A line that is dead without the device knowing, and an application that is killed.
  await later.locator('.frame-bar').getByRole('button', { name: 'Input' }).click();
  await expect(mark(third!.nama, 'BSH', later)).toHaveAttribute('aria-pressed', 'true');
  // The handler neither answers the request nor passes it on, so it hangs without an error. Being
  // offline is different, as the browser then knows of it.
  await later.route('**/p5_nilai?on_conflict=*', () => undefined);
  await mark(third!.nama, 'BB', later).click();
  // The device takes some milliseconds to hold it; nobody's phone is quicker than that.
  await expect.poll(() => keptOnDevice(later)).toContain('"capaian":"BB"');
  const killed = later.waitForEvent('crash');
  // This navigation ends in the crash and not in a loaded page, so it isn't awaited and its error
  // is dropped. The wait for the crash event was set up before it, so the event cannot be missed.
  later.goto('chrome://crash').catch(() => undefined);
  await killed;
  const last = await context.newPage();
  await last.goto('/p5');
  await openEntry(last);
  await expect(mark(third!.nama, 'BB', last)).toHaveAttribute('aria-pressed', 'true');
  // The route was set on the killed page alone, so this one can send the mark that was kept.
  await expect.poll(() => savedMarks(school)).toContain(`${third!.nis} beriman BB`);
});

test('a refused mark goes back to what it was, and says so', async ({ page, school, signIn }) => {
  const [first] = await rollOf(school, 'X-1');
  await signIn('akademik');
  await page.goto('/p5');
  await page.getByRole('button', { name: 'Input Capaian Nilai' }).click();
  const marks = page.getByRole('group', { name: `${first!.nama}, Mandiri` }).getByRole('button');
  // Looked up anew at each use, so it follows the pressed button from the old mark to the new one
  // and back.
  const chosen = marks.and(page.locator('[aria-pressed="true"]'));
  const before = await chosen.innerText();
  // The table scrolls in its own frame: nothing of it makes the page below longer.
  expect(await page.getByRole('main').evaluate(main => main.scrollHeight / main.clientHeight)).toBeLessThan(
    2,
  );
  // "Not valid" spares the rows that are already there, while a new or changed row breaks the
  // constraint and is refused.
  await school.db.pg.exec('alter table p5_nilai add constraint beku check (false) not valid');
  await marks.filter({ hasNotText: before }).first().click();
  // The new mark shows at once, before the refusal is reported, which is why it has to be taken
  // back afterwards.
  await expect(chosen).not.toHaveText(before);
  await expect(page.getByText('Nilai gagal disimpan')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(chosen).toHaveText(before);
});

test('a class gets both official sheets, and none from marks that could not be read', async ({
  page,
  school,
}) => {
  await page.setViewportSize(DESKTOP);
  // Printing is replaced by a note of the document's title at that moment, which the test can
  // read. It is set up before signing in, so it is there from the first load.
  await page.addInitScript(() => {
    window.print = () => void Object.assign(window, { printed: document.title });
  });
  await signInOn(page, 'akademik');
  const roll = await rollOf(school, 'XI-IPA-1');
  await page.route('**/p5_nilai*', route => route.abort());
  await page.goto('/p5');
  await page.getByRole('combobox', { name: 'Kelas', exact: true }).click();
  await page.getByRole('option', { name: 'Kelas XI-IPA-1' }).click();
  await page.getByRole('button', { name: 'Input Capaian Nilai' }).click();
  await expect(page.getByText('Nilai capaian belum bisa dimuat')).toBeVisible();
  // Setting a default for the class is barred while nobody can tell which marks it already has.
  await expect(page.getByRole('button', { name: 'Set Default BSH' })).toBeDisabled();

  const print = page.getByRole('button', { name: 'Cetak Raport Sekarang' });
  await page.getByRole('navigation', { name: 'Menu utama' }).getByTitle('Cetak Raport P5').click();
  await expect(page.getByText('Data raport belum terbaca lengkap')).toBeVisible();
  await expect(print).toBeDisabled();
  await page.unroute('**/p5_nilai*');
  await page.getByRole('button', { name: 'Coba lagi' }).click();
  await expect(page.getByText('Dokumen Raport Siap:')).toBeVisible();

  await page.getByRole('combobox', { name: 'Peserta Didik' }).fill('seluruh');
  await page.getByRole('option').first().click();
  const printed = () => page.evaluate(() => (window as { printed?: string }).printed);
  const sheets = page.locator('#lembar-raport-p5 [data-sheet]');
  await print.click();
  await expect.poll(printed).toBe('Raport P5 (Dinas) — Kelas XI-IPA-1');
  await expect(sheets).toHaveCount(roll.length);
  const pdf = await page.pdf({ preferCSSPageSize: true });
  // The word boundary keeps /Pages out of the count, and latin1 turns each byte into one
  // character. As many pages as pupils means that no sheet runs over onto a second page and no
  // blank one is added.
  expect(pdf.toString('latin1').match(/\/Type ?\/Page\b/g)).toHaveLength(roll.length);
  // The replaced print fires no afterprint event, so the test sends it to tell the page that the
  // first printing is over.
  await page.evaluate(() => dispatchEvent(new Event('afterprint')));

  await page.getByRole('button', { name: /^Template Kemenag/ }).click();
  await print.click();
  await expect.poll(printed).toBe('Raport P5-PPRA (Kemenag) — Kelas XI-IPA-1');
  await expect(sheets.first()).toContainText('Kepala Madrasah,');
  await expect(sheets.first()).toContainText("Berkeadaban (Ta'addub)");
});
