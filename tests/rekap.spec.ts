/*
 * Playwright tests of the tables kept about a class: the attendance recap and its matrix, the
 * matrix of scores, the homeroom views and the detector of missing scores. Each test first
 * arranges rows in the database, then signs in and works through the page, and compares the
 * results on screen with workbooks, print windows or stored rows. rollOf fixes the order of the
 * students, and the expected rows and the keyboard steps from cell to cell rely on it.
 */
import { readFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { dayKey, slashDate, todayWib } from '../src/core/lib/dates.ts';
import { readSheet } from '../src/core/spreadsheet/readSheet.ts';
import { periodOf } from '../supabase/seed/clock.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const KELAS = 'X-1';
const MAPEL = 'Bahasa Indonesia';
/**
 * This condition is pasted into the queries to hold them to one school and class. It is built from
 * constants only; values that vary are passed as parameters.
 */
const HERE = `id_sekolah = 'SMA_NUSANTARA' and kelas = '${KELAS}'`;

interface Student {
  nis: string;
  nama: string;
}

/**
 * Names come first and nis settles equal names. The attendance query below sorts in the same way,
 * so the first student here is also the first stored row there.
 */
async function rollOf({ db }: TestBackend): Promise<Student[]> {
  const { rows } = await db.pg.query<Student>(
    `select nis, nama from siswa where ${HERE} and status = 'Aktif' order by nama, nis`,
  );
  return rows;
}

async function choose(page: Page, label: string, option: string) {
  await page.getByLabel(label).click();
  // Without exact, a name matches as a part, and "Kelas X-1" would also fit an option such as
  // "Kelas X-10".
  await page.getByRole('option', { name: option, exact: true }).click();
}

/** What a print would show; the window stays open for it. */
async function printed(page: Page, confirm: string): Promise<Locator> {
  // The wait starts before the click, since the window may open at once. It is set on the context
  // because the print appears in a new page.
  const opened = page.context().waitForEvent('page');
  await page.getByRole('button', { name: confirm }).click();
  return (await opened).locator('body');
}

async function download(page: Page, button: Locator) {
  // Waiting and clicking start together, so the download event cannot pass unheard.
  const [file] = await Promise.all([page.waitForEvent('download'), button.click()]);
  return readFile((await file.path())!);
}

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('a lesson is the same on recap, matrix, workbook and paper, also after a correction', async ({
    page,
    signIn,
    school,
  }) => {
    // Set on the context, the stubs also reach the windows opened for printing. Were close left
    // working, a window could be gone before its text is read.
    await page.context().addInitScript(() => {
      window.print = () => {};
      window.close = () => {};
    });
    // With the class's attendance emptied, today's lesson is the only one counted, and each figure
    // below can be 0 or 1 only.
    await school.db.pg.query(`delete from absensi where ${HERE}`);
    const roll = await rollOf(school);
    // The names tell the parts the two will play: the first is marked ill now, the second becomes
    // late in the matrix.
    const [ill, late] = roll as [Student, Student];
    await signIn('guru');
    await page.goto('/presensi');
    await page.getByRole('button', { name: KELAS, exact: true }).click();
    await page.getByRole('button', { name: 'Tandai Semua Hadir' }).click();
    await page
      .getByRole('group', { name: ill.nama, exact: true })
      .getByRole('button', { name: 'SAKIT' })
      .click();
    await page.getByRole('button', { name: 'Simpan Permanen' }).click();
    await page.getByRole('button', { name: 'Ya, Simpan' }).click();
    await page
      .getByRole('dialog', { name: 'Jurnal Mengajar' })
      .getByRole('button', { name: 'Lewati' })
      .click();

    await page.goto('/rekap');
    await choose(page, 'Kelas Target', `Kelas ${KELAS}`);
    await choose(page, 'Mata Pelajaran', MAPEL);
    await page.getByRole('button', { name: 'Tarik Data' }).click();
    const line = ({ nama }: Student) => page.getByRole('row').filter({ hasText: nama });
    // The recap writes five counts in a row. Present is the first, late the second and ill the
    // fourth, as the later change of the second student shows.
    await expect(line(ill)).toContainText('0/0/0/1/0');
    await expect(line(late)).toContainText('1/0/0/0/0');

    await page.getByRole('button', { name: 'Matriks Absen' }).click();
    // The day is cut from a key like 2026-10-05: "05" becomes 5, because the cells are named
    // without a leading zero.
    const day = String(Number(todayWib().slice(8)));
    const cell = ({ nama }: Student) => page.getByRole('textbox', { name: `${nama}, ${day}`, exact: true });
    await expect(cell(ill)).toHaveValue('S');
    await cell(late).click();
    // An x stands for no mark, so the cell must keep its H; the t after it makes the student late.
    await page.keyboard.type('x');
    await expect(cell(late)).toHaveValue('H');
    await page.keyboard.type('t');
    // A cleared mark deletes nothing: it comes back with the save.
    await cell(ill).click();
    await page.keyboard.press('Delete');
    await page.getByRole('button', { name: 'Simpan Perubahan' }).click();
    await expect(
      page.getByText(/berhasil disimpan.* 1 sel yang dikosongkan tetap seperti semula/),
    ).toBeVisible();
    await expect(cell(ill)).toHaveValue('S');
    const { rows: stored } = await school.db.pg.query<{ tanggal: string; status: string }>(
      `select tanggal, status from absensi where ${HERE} and nis = any($1) order by nama, nis`,
      [[ill.nis, late.nis]],
    );
    // A bare date would be read as midnight UTC, which is still the day before in zones west of
    // it. With a time added it is noon on the local clock.
    const tanggal = slashDate(new Date(`${todayWib()}T12:00`));
    // Exactly two rows means that the correction changed the stored mark and did not add a second
    // one for the same lesson.
    expect(stored).toEqual([
      { tanggal, status: 'Sakit' },
      { tanggal, status: 'Terlambat' },
    ]);

    const month = await readSheet(await download(page, page.getByRole('button', { name: 'Excel' })), 0);
    // Rows 4 and 5 are the first two students. Only the last five cells are taken, so the number
    // of day columns does not matter. The order differs from the recap: here ill is the second
    // count and late the last.
    expect(month.rows.slice(4, 6).map(cells => cells.slice(-5))).toEqual([
      [0, 1, 0, 0, 0],
      [0, 0, 0, 0, 1],
    ]);
    await page.getByRole('button', { name: 'PDF' }).click();
    const paper = await printed(page, 'Cetak PDF');
    // The text of the cells runs together, so the totals 0, 1, 0, 0, 0 read 01000, the same as in
    // the workbook.
    await expect(paper.getByRole('row', { name: ill.nama })).toHaveText(/S.*01000$/);
    const matrix = page.getByRole('dialog', { name: 'Matriks Absensi Interaktif' });
    await page.getByRole('button', { name: 'Tutup', exact: true }).click();
    await expect(matrix).toBeHidden();

    // The recap was not pulled again by hand; the correction made in the matrix has to reach it,
    // turning 1/0/0/0/0 into 0/1/0/0/0.
    await expect(line(late)).toContainText('0/1/0/0/0');
    const recap = await readSheet(await download(page, page.getByRole('button', { name: 'Cetak Excel' })), 0);
    // The first cell is skipped; then come nis, name and the five counts in the order of the
    // recap, with late second.
    expect(recap.rows.slice(4, 6).map(cells => cells.slice(1, 8))).toEqual([
      [ill.nis, ill.nama, 0, 0, 0, 1, 0],
      [late.nis, late.nama, 0, 1, 0, 0, 0],
    ]);
    await page.getByRole('button', { name: 'Selesai' }).click();
    await page.getByRole('button', { name: 'Cetak PDF' }).click();
    const report = await printed(page, 'Lanjutkan Cetak');
    // The row starts with its number, 2, and the late mark comes last in 00001, as in the monthly
    // workbook and unlike the recap.
    await expect(report.getByRole('row', { name: late.nama })).toHaveText(/^2.*00001/);
    expect(dayKey(tanggal)).toBe(todayWib());
  });

  test('scores are corrected, emptied and added in the matrix, and a whole evaluation renamed', async ({
    page,
    signIn,
    school,
  }) => {
    const [first, second, third] = (await rollOf(school)) as [Student, Student, Student];
    // Both names of the evaluation are asked for, so the same helper serves before and after the
    // renaming. Rows come sorted by nis while the expectations follow the roll, so the first
    // student's nis has to sort before the third's.
    const scores = async () => {
      const { rows } = await school.db.pg.query<{ nis: string; jenis: string; skor: number }>(
        `select nis, jenis, skor::int from nilai where ${HERE} and mapel = $1 and tahun_ajaran = $3
           and jenis in ('Formatif 1', 'Kuis') and nis = any($2) order by nis`,
        [MAPEL, [first.nis, second.nis, third.nis], periodOf(todayWib()).tahun_ajaran],
      );
      return rows.map(({ nis, jenis, skor }) => [nis, jenis, skor]);
    };
    // The family has read a mark that is deleted, and entered anew in the matrix.
    const mark = { mapel: MAPEL, jenis: 'Formatif 1', nis: third.nis, ...periodOf(todayWib()) };
    const record = { id_sekolah: 'SMA_NUSANTARA', ...mark };
    const teacher = await school.as('guru');
    await teacher.functions.invoke('notify-ortu', { body: { type: 'INSERT', table: 'nilai', record } });
    // This notice has to be out before the mark is deleted; it is what makes the later message a
    // correction and not a first report.
    expect(await school.sendNotices()).toHaveLength(1);
    await school.db.pg.query(
      `delete from nilai where ${HERE} and mapel = $1 and jenis = 'Formatif 1' and nis = $2`,
      [MAPEL, third.nis],
    );
    await signIn('guru');
    await page.goto('/rekap');
    await choose(page, 'Kelas Target', `Kelas ${KELAS}`);
    await page.getByRole('button', { name: 'Tarik Data' }).click();
    await page.getByRole('button', { name: 'Buka Matriks' }).click();
    const cell = ({ nama }: Student) =>
      page.getByRole('textbox', { name: `${nama}, ${MAPEL} - Formatif 1`, exact: true });
    // One pass down the column covers the three cases, as Enter moves to the next student: 91
    // replaces the first mark, Delete empties the second and 64 fills the third, which was
    // missing.
    await cell(first).click();
    await page.keyboard.type('91');
    await page.keyboard.press('Enter');
    await page.keyboard.press('Delete');
    await page.keyboard.press('Enter');
    await page.keyboard.type('64');
    await page.getByRole('button', { name: 'Simpan Perubahan' }).click();
    // Unlike in the attendance matrix, an emptied score is really deleted, so the save asks first.
    // Only the second student's cell counts here.
    await expect(page.getByRole('dialog', { name: 'Hapus Nilai Dikosongkan?' })).toContainText('1 sel nilai');
    await page.getByRole('button', { name: 'Ya, Simpan & Hapus' }).click();
    await expect(page.getByText('Perubahan nilai berhasil disimpan')).toBeVisible();
    expect(await scores()).toEqual([
      [first.nis, 'Formatif 1', 91],
      [third.nis, 'Formatif 1', 64],
    ]);
    const corrected = `${third.nis} Ralat: Nilai ${MAPEL}: Ananda ${third.nama} memperoleh nilai 64 untuk Formatif 1 ${MAPEL}.`;
    // Just one message is expected although the first student's mark changed too. The third is the
    // one whose family had been told before.
    await expect.poll(school.sendNotices).toEqual([corrected]);

    await page.getByRole('button', { name: `Ubah nama evaluasi ${MAPEL} - Formatif 1` }).click();
    await page.getByLabel(`Nama Evaluasi Baru untuk ${MAPEL}`).fill('Kuis');
    await page.getByRole('button', { name: 'Simpan Nama' }).click();
    await expect(page.getByText(`Kolom evaluasi diubah menjadi "${MAPEL} - Kuis".`)).toBeVisible();
    // The query would also return marks still under the old name, so two times "Kuis" proves that
    // none was left behind.
    expect((await scores()).map(([, jenis]) => jenis)).toEqual(['Kuis', 'Kuis']);
  });

  test('the homeroom class stands by day and by lesson, and on as many sheets as it needs', async ({
    page,
    signIn,
    school,
  }) => {
    const ofClass = "id_sekolah = 'SMA_NUSANTARA' and kelas = 'XI-IPA-1'";
    await school.db.pg.query(`delete from absensi where ${ofClass}`);
    // Each active student gets one lesson a day from 1 to 16 October, ill on the first day and
    // present on the other fifteen. Year and semester are taken from config, so the rows belong to
    // the current period.
    await school.db.pg.query(
      `insert into absensi (id_sekolah, kelas, nis, nama, mapel, tanggal, status, tahun_ajaran, semester)
       select id_sekolah, kelas, nis, nama, 'Fisika', to_char('2026-10-01'::date + day, 'DD/MM/YYYY'),
         case day when 0 then 'Sakit' else 'Hadir' end, c.tahun_ajaran, c.semester
       from siswa join config c using (id_sekolah), generate_series(0, 15) day
       where ${ofClass} and status = 'Aktif'`,
    );
    await signIn('walikelas');
    await page.goto('/tests/pages/walikelas.html');
    await page.getByRole('button', { name: 'Matriks Mapel' }).click();
    await page.getByRole('button', { name: 'Excel' }).click();
    // Before any data has been pulled, the export must answer with a notice instead of an empty
    // workbook.
    await expect(page.getByRole('dialog', { name: 'Belum Ada Data' })).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await page.getByRole('button', { name: 'Tarik Data' }).click();
    // Sixteen days, of which two are Sundays.
    const days = page.getByRole('table', { name: 'Presensi Harian Oktober 2026' });
    // Row 0 is the heading. Sixteen days less the Sundays, 4 and 11 October, leave fourteen; one
    // of them is the sick day, hence 13 present and 1 ill, with dashes for the counts that are
    // zero.
    await expect(days.getByRole('row').nth(1)).toHaveText(/^1\..*SHH.*13--1-$/);
    await page.getByRole('button', { name: 'PDF Sesi Mapel' }).click();
    const preview = page.getByRole('dialog', { name: 'Pratinjau Matriks KBM (Landscape)' });
    await expect(preview).toContainText('Otomatis Terbagi 2 Lembar');
    // The sheets by lesson keep all sixteen columns, Sundays included. Fourteen go on the first
    // sheet, so 15 and 16 need a second.
    await expect(preview.frameLocator('iframe').getByText('Bagian 2 dari 2 (Kolom 15 - 16)')).toBeAttached();
  });
});

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('missing scores are filled in from the detector and stand in the grade book', async ({
    page,
    signIn,
    school,
  }) => {
    const [first, second, newcomer] = (await rollOf(school)) as [Student, Student, Student];
    // The mark stays with the student but now lies under another class, as it would after a move.
    await school.db.pg.query(
      `update nilai set kelas = 'X-2', skor = 41 where ${HERE} and mapel = $1 and jenis = 'Formatif 1' and nis = $2`,
      [MAPEL, newcomer.nis],
    );
    // The deleted rows are returned because their evaluation, subject and period are needed again
    // for the colleague's entry below.
    const { rows: removed } = await school.db.pg.query(
      `delete from nilai where ${HERE} and mapel = $1 and jenis = 'Formatif 1' and nis = any($2) returning *`,
      [MAPEL, [first.nis, second.nis]],
    );
    await signIn('guru');
    await page.goto('/evaluasi');
    await choose(page, 'Fokus Kelas', `Kelas ${KELAS}`);
    await page.getByRole('button', { name: 'Mulai Deteksi' }).click();
    const cell = ({ nama }: Student) => page.getByRole('textbox', { name: `Nilai ${nama} Formatif 1` });
    // What was scored in the class somebody came from is no hole.
    await expect(cell(newcomer)).toHaveValue('41');
    // 120 lies above the scale; the grade book shows it as 100 at the end.
    await cell(first).fill('120');
    await cell(second).fill('77');
    // Meanwhile a colleague has entered one of them.
    const { jenis, mapel, tahun_ajaran, semester } = removed[0] as Record<string, string>;
    // The insert comes after the detector has loaded and 77 has been typed, so the page does not
    // know of the 50 when it saves.
    await school.db.pg.query(
      `insert into nilai (id_sekolah, kelas, nis, nama, jenis, mapel, tahun_ajaran, semester, skor)
       values ('SMA_NUSANTARA', $1, $2, $3, $4, $5, $6, $7, 50)`,
      [KELAS, second.nis, second.nama, jenis, mapel, tahun_ajaran, semester],
    );
    await page.getByRole('button', { name: 'Simpan (2 Remedial)' }).click();
    const warning = page.getByRole('dialog', { name: 'Data Berubah' });
    await expect(warning).toContainText(second.nama);
    await warning.getByRole('button', { name: 'OK' }).click();
    // The colleague's 50 takes the place of the typed 77, so a new entry is made in sight of the
    // stored mark.
    await expect(cell(second)).toHaveValue('50');
    await cell(second).fill('78');
    await page.getByRole('button', { name: /^Simpan \(\d Remedial\)/ }).click();
    // This save reports one mark only, the 78. The first student's went through with the earlier
    // save, in spite of the conflict over the other.
    await expect(page.getByText('1 data remedial berhasil diperbarui')).toBeVisible();

    // An init script runs before the page's own scripts at the next load, so the flag is already
    // set when the page starts.
    await page.addInitScript(() => localStorage.setItem('tavinelo_tour_nilai_excel_v1_guru', 'true'));
    await page.goto('/nilai');
    await page.getByRole('tab', { name: 'Kelola' }).click();
    await page.getByRole('button', { name: 'Edit Nilai' }).first().click();
    const score = ({ nama }: Student) => page.getByRole('textbox', { name: `${nama}, Nilai Akhir` });
    await expect(score(first)).toHaveValue('100');
    await expect(score(second)).toHaveValue('78');

    // Where nobody has been graded, nobody is known to be safe.
    await school.db.pg.query(`delete from nilai where ${HERE} and mapel = $1`, [MAPEL]);
    // The page is loaded and the class chosen anew, since the list on screen was drawn from the
    // marks deleted just now.
    await page.goto('/evaluasi');
    await choose(page, 'Fokus Kelas', `Kelas ${KELAS}`);
    await page.getByRole('button', { name: 'Mulai Deteksi' }).click();
    await expect(page.getByText(`Belum ada nilai ${MAPEL}`)).toBeVisible();
  });
});
