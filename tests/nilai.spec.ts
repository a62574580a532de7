/*
 * Drives the grades page in a browser and compares what it shows with the rows in the database.
 * The tests empty the book of one class and subject and take its roll in order of name. Then they
 * type scores, or import workbooks built from the application's own template, and read back what
 * was saved. Where a colleague or a second device is needed, the test writes to the database
 * itself in mid-course. The order of these steps matters, since the question is often whether the
 * typed or the stored value comes through.
 */
import type { Page } from '@playwright/test';
import { buildWorkbook } from '../src/core/spreadsheet/buildWorkbook.ts';
import { buildNilaiTemplateExcelTask } from '../src/grades/nilai/nilaiTemplate.ts';
import { computeMapelScores, type ScoredRow } from '../src/grades/shared/bobotUtils.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, goOffline, PHONE, test } from './journey.ts';

const KELAS = 'X-1';
const MAPEL = 'Bahasa Indonesia';
/**
 * Goes into the SQL text as it stands, for deleting, reading and changing alike. Rows of the same
 * subject under another class lie outside it, which the tests use to place scores that the book of
 * this class doesn't hold.
 */
const HERE = `id_sekolah = 'SMA_NUSANTARA' and kelas = '${KELAS}' and mapel = '${MAPEL}'`;

interface Student {
  nis: string;
  nama: string;
}

/** A class whose book of grades is still empty; resolves to its roll. */
async function emptyBook({ db }: TestBackend): Promise<Student[]> {
  await db.pg.query(`delete from nilai where ${HERE}`);
  // Ordered by name because the tests take places in the roll as places in the grid: Enter is
  // expected to lead from one entry to the next.
  const { rows } = await db.pg.query<Student>(
    "select nis, nama from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = $1 and status = 'Aktif' order by nama",
    [KELAS],
  );
  return rows;
}

async function savedScores({ db }: TestBackend) {
  // The expected lists rely on this order, by evaluation and then by name. The cast to int rounds,
  // so a stored 85.5 would come out as 86 and could not pass for 85.
  const { rows } = await db.pg.query<{ nis: string; jenis: string; skor: number }>(
    `select nis, jenis, skor::int from nilai where ${HERE} order by jenis, nama`,
  );
  return rows;
}

async function openGrades(page: Page, tab: string) {
  // An init script runs before the page's own code at each load, so the flag is set in time, and
  // again after a reload.
  await page.addInitScript(() => localStorage.setItem('tavinelo_tour_nilai_excel_v1_guru', 'true'));
  await page.goto('/nilai');
  await page.getByRole('tab', { name: tab }).click();
}

/** A sheet as the template has it, filled in. */
function sheet(jenis: string, students: Student[], scores: (number | string)[]) {
  const lesson = { kelas: KELAS, mapel: MAPEL, tahunAjaran: '2026/2027', semester: 'Ganjil' };
  const task = buildNilaiTemplateExcelTask({ ...lesson, jenis, students });
  // Rows are numbered from 1, so row 1 takes scores[0]. An empty string leaves the cell without a
  // score.
  return { ...task, rows: task.rows.map(row => ({ ...row, nilai: scores[Number(row.no) - 1] })) };
}

async function importWorkbook(page: Page, sheets: ReturnType<typeof sheet>[]) {
  const buffer = Buffer.from(await buildWorkbook(sheets));
  // The workbook is handed over from memory and without a MIME type, so the page cannot go by
  // that.
  await page.getByLabel('File Excel nilai').setInputFiles({ name: 'nilai.xlsx', mimeType: '', buffer });
}

/**
 * A locator is looked up afresh at each use, so it still finds the field after the grid has been
 * drawn again. The name is matched in part, which needs pupils whose names don't contain one
 * another.
 */
const score = (page: Page, { nama }: Student) => page.getByRole('textbox', { name: `${nama}, Nilai Akhir` });

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('keys lead from the tab through the class, and no cell lies behind the button', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await emptyBook(school);
    await signIn('guru');
    await openGrades(page, 'Kelas');
    await expect(score(page, roll[0]!)).toBeVisible();
    await page.getByRole('tab', { name: 'Kelas' }).press('Tab');
    await expect(page.getByRole('button', { name: KELAS, exact: true })).toBeFocused();

    const bar = page.getByText(`${KELAS} · ${MAPEL} · `);
    await score(page, roll[0]!).focus();
    // Enter must bring the focus to the next pupil, and the lower edge of the focused cell has to
    // lie at or above the upper edge of the bar. To the browser a cell behind the bar would still
    // count as visible, so the boxes are compared.
    for (const student of roll) {
      await expect(score(page, student)).toBeFocused();
      const cell = (await score(page, student).boundingBox())!;
      expect(cell.y + cell.height, student.nama).toBeLessThanOrEqual((await bar.boundingBox())!.y);
      await page.keyboard.press('Enter');
    }
    const top = () => page.locator('#main-scroll-container').evaluate(node => node.scrollTop);
    await score(page, roll[0]!).focus();
    const before = await top();
    // Focusing an element that is out of sight makes the browser scroll to it. An unchanged
    // scrollTop shows that the button was in view already.
    await page.getByRole('button', { name: 'Simpan Permanen' }).focus();
    expect(await top()).toBe(before);
  });

  test('a score with a comma is typed as it stands, and saved without its decimals', async ({
    page,
    signIn,
    school,
  }) => {
    const [student] = await emptyBook(school);
    await signIn('guru');
    await openGrades(page, 'Individu');
    await page.getByLabel('Cari siswa').fill(student!.nis);
    await page.getByRole('option', { name: student!.nama }).click();
    await page.getByRole('combobox', { name: 'Mapel' }).click();
    await page.getByRole('option', { name: MAPEL, exact: true }).click();
    const skor = page.getByLabel('Skor (0-100)');
    // The keys are sent one at a time, since the field has to drop the letter and keep the digit
    // as they arrive. The next ones are added to the 8, which makes 85,5.
    await skor.pressSequentially('8o');
    await expect(skor).toHaveValue('8');
    await skor.pressSequentially('5,5');
    await page.getByRole('button', { name: 'Simpan Nilai Siswa' }).click();
    // Polled, because the click returns before the row is written. The list has to match in length
    // too, so a second row would fail it.
    await expect.poll(() => savedScores(school)).toMatchObject([{ nis: student!.nis, skor: 85 }]);
  });

  test('a workbook of two sheets is corrected in the grid, saved, renamed, and makes the final grade', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await emptyBook(school);
    const [first, second] = roll as [Student, Student];
    // The guest is in the workbook but not on the roll of the class. He has to turn up in the
    // notes, and his 90 must stay out of the average.
    const students = [first, second, { nis: '1', nama: 'Tamu' }];
    const workbook = [
      sheet('Formatif 1', students, [70, 80, 90]),
      sheet('Ujian Akhir', students, [90, 60, '']),
    ];

    await signIn('guru');
    await openGrades(page, 'Kelas');
    await expect(score(page, first)).toBeVisible();
    await importWorkbook(page, workbook);
    await page.getByRole('button', { name: 'Catatan' }).click();
    await expect(page.getByText('Tamu (1, baris')).toBeVisible();
    await score(page, first).fill('76');
    await page.getByRole('button', { name: 'Ujian Akhir' }).click();
    await expect(score(page, first)).toHaveValue('90');
    await page.getByRole('button', { name: 'Simpan Semua (2 Sheet)' }).click();
    // The average takes in the correction and leaves out the guest: (76 + 80) / 2 is 78, whereas
    // the 70 from the sheet would give 75.
    await expect(page.getByText('Formatif 1: 2 siswa (Rata-rata: 78)')).toBeVisible();
    await page.getByRole('button', { name: 'Ya, Simpan Semua' }).click();
    await expect(page.getByText('Nilai berhasil disimpan ke database.')).toBeVisible();

    await page.getByRole('tab', { name: 'Kelola' }).click();
    // Renames the last evaluation of the list, which is 'Ujian Akhir' until it becomes 'SAS'. A
    // refused name leaves it as it was, so the helper can be called again once the dialog is
    // closed.
    const rename = async (name: string) => {
      await page.getByRole('button', { name: 'Ubah Nama' }).last().click();
      await page.getByLabel(`Nama baru untuk ${MAPEL}`).fill(name);
      await page.getByRole('button', { name: 'Simpan Nama' }).click();
    };
    await expect(page.getByRole('heading', { level: 3 })).toHaveText(['Formatif 1', 'Ujian Akhir']);
    // Differs from an existing name in its capital letter alone, and has to count as the same.
    await rename('formatif 1');
    await expect(page.getByRole('dialog', { name: 'Nama Sudah Ada' })).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    // Written in the class that one of them came from, and so on no list here.
    const { rows: elsewhere } = await school.db.pg.query<{ id: string }>(
      `insert into nilai (id_sekolah, nis, kelas, mapel, jenis, tahun_ajaran, semester)
       select id_sekolah, nis, 'X-9', mapel, 'SAS', tahun_ajaran, semester from nilai where ${HERE} and nis = $1 limit 1
       returning id`,
      [second.nis],
    );
    // The second pupil now has a row for SAS in X-9. The new name would give him two for one
    // evaluation, so it is refused although the list of this class shows no SAS.
    await rename('SAS');
    await expect(page.getByRole('dialog', { name: 'Nama Sudah Ada' })).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    // Somebody who has changed class keeps the one score that each evaluation knows.
    const third = roll[2]!;
    // The row passes to a pupil who has no score in 'Ujian Akhir'. Nobody would have two any more,
    // so the same new name is accepted.
    await school.db.pg.query('update nilai set nis = $1, skor = 55 where id = $2', [
      third.nis,
      elsewhere[0]!.id,
    ]);
    await rename('SAS');
    await expect(page.getByRole('heading', { name: 'SAS' })).toBeVisible();

    const saved = await savedScores(school);
    // The 55 is missing here because its row still carries X-9, which the query leaves out.
    expect(saved.map(({ nis, jenis, skor }) => [nis, jenis, skor])).toEqual([
      [first.nis, 'Formatif 1', 76],
      [second.nis, 'Formatif 1', 80],
      [first.nis, 'SAS', 90],
      [second.nis, 'SAS', 60],
    ]);
    // The final grade is worked out from the saved rows of one pupil, with the subject put back,
    // as the query doesn't select it. The first pupil's 81.6 has to come out as 82.
    const finals = [first, second].map(({ nis }) => {
      const own: ScoredRow[] = saved.filter(row => row.nis === nis).map(row => ({ ...row, mapel: MAPEL }));
      return computeMapelScores(own, 'MERDEKA', null)[0]?.nilai_akhir;
    });
    // 60 % of what came before, 40 % of the final test: 45.6 + 36 and 48 + 24.
    expect(finals).toEqual([82, 72]);
    // SAS is the last evaluation. Its grid shows the third pupil's 55 although the row belongs to
    // X-9: the score follows the pupil, not the class.
    await page.getByRole('button', { name: 'Edit Nilai' }).last().click();
    await expect(score(page, third)).toHaveValue('55');
  });
});

test('a workbook replaces neither its own sheets nor a colleague’s scores unasked', async ({
  page,
  signIn,
  school,
}) => {
  const [first, second, third] = await emptyBook(school);
  const students = [first!, second!];
  // Given in the class that he came from, or under the former name of this one.
  await school.db.pg.query(
    `insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
     select id_sekolah, $1, 'X-0', $2, 'UH 1', 55, tahun_ajaran, semester from config where id_sekolah = 'SMA_NUSANTARA'`,
    [third!.nis, MAPEL],
  );
  await signIn('guru');
  await openGrades(page, 'Kelas');
  await expect(score(page, students[0]!)).toBeVisible();
  const sheets = [sheet('UH 1', students, [51, 52]), sheet('UH 1', students, [61, 62])];
  // Both sheets are for the same evaluation with different scores. The second one gets a sheet
  // name of its own, as a workbook cannot hold two sheets of one name.
  await importWorkbook(page, [sheets[0]!, { ...sheets[1]!, sheetName: 'Susulan' }]);
  // The one pupil meant is the third, whose 55 for UH 1 comes from X-0. For the two on the sheets
  // the database has nothing yet.
  await expect(page.getByRole('dialog', { name: 'Evaluasi Sudah Ada di Database' })).toContainText('1 siswa');
  await page.getByRole('button', { name: 'Timpa / Update Nilai' }).click();
  // This score arrives after the question of the import was answered, so that answer cannot cover
  // it. The question before saving has to name the pupil with his 100.
  await school.db.pg.query(
    `insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
     select id_sekolah, $1, $2, $3, 'UH 1', 100, tahun_ajaran, semester from config where id_sekolah = 'SMA_NUSANTARA'`,
    [students[0]!.nis, KELAS, MAPEL],
  );
  await page.getByRole('button', { name: 'Simpan Semua (2 Sheet)' }).click();
  const question = page.getByRole('dialog', { name: 'Simpan 2 Evaluasi Sekaligus?' });
  // Both sheets would be saved as UH 1, the later one over the earlier one, and the question has
  // to say so.
  await expect(question).toContainText('Menggantikan nilai sheet');
  await expect(question).toContainText(`${students[0]!.nama} (100)`);
  await question.getByRole('button', { name: 'Batal' }).click();
  // The pattern is anchored, because a plain string would match a button that has the text
  // anywhere in its name. The last match belongs to the second sheet, as the result shows: 61 and
  // 62 end up under the new name.
  await page
    .getByRole('button', { name: /^UH 1 2$/ })
    .last()
    .click();
  await expect(page.getByRole('dialog', { name: 'Dua Sheet Bernama Sama' })).toBeVisible();
  await page.getByRole('button', { name: 'Ganti Nama Evaluasi' }).click();
  await page.getByRole('button', { name: 'Gunakan Nama Baru' }).click();
  await page.getByRole('button', { name: 'Simpan Semua (2 Sheet)' }).click();
  await page.getByRole('button', { name: 'Ya, Simpan Semua' }).click();
  await expect(page.getByText('Nilai berhasil disimpan ke database.')).toBeVisible();
  // Two rows for UH 1 mean that the colleague's 100 was replaced by 51 and doesn't stand beside
  // it. The third pupil's 55 is outside this query.
  expect((await savedScores(school)).map(({ jenis, skor }) => [jenis, skor])).toEqual([
    ['UH 1', 51],
    ['UH 1', 52],
    ['UH 1 2', 61],
    ['UH 1 2', 62],
  ]);
});

for (const viewport of [DESKTOP, PHONE])
  test(`a mark is meant as it is typed, whatever arrives meanwhile (${viewport.width} px)`, async ({
    page,
    signIn,
    school,
  }) => {
    await page.setViewportSize(viewport);
    const roll = await emptyBook(school);
    const [first, second] = roll as [Student, Student];
    await school.db.pg.query(
      `insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
       select id_sekolah, nis, $1, $2, 'Kuis 1', 77, tahun_ajaran, semester from config, unnest($3::text[]) nis
       where id_sekolah = 'SMA_NUSANTARA'`,
      [KELAS, MAPEL, roll.map(({ nis }) => nis)],
    );
    await signIn('guru');
    let arrive = () => {};
    // The function given to the promise runs at once, so arrive is set before the route can use
    // it. Requests for stored scores wait there until the test calls it; later ones pass without
    // delay.
    const arrives = new Promise<void>(done => (arrive = done));
    await page.route('**/rest/v1/nilai?*', async route => {
      await arrives;
      await route.continue();
    });
    await openGrades(page, 'Kelas');
    // At phone size the field for the evaluation's name is reached through this button.
    if (viewport === PHONE) await page.getByRole('button', { name: `${MAPEL} · ` }).click();
    const name = page.getByLabel('Informasi Evaluasi / Tugas');
    await name.press('ControlOrMeta+a');
    await name.pressSequentially('Kuis 1');
    await score(page, first).click();
    await page.keyboard.type('8');
    arrive();
    // The 77 shows that the stored scores are in. The 5 typed next has to land behind the 8, so
    // their arrival may neither overwrite the cell that was begun, nor select its text, nor take
    // the focus away.
    await expect(score(page, second)).toHaveValue('77');
    await page.keyboard.type('5');
    await expect(score(page, first)).toHaveValue('85');

    await name.press('ControlOrMeta+a');
    await name.pressSequentially('Kuis 2');
    await score(page, second).click();
    // Kuis 2 has no scores, so the cell must not keep the 77 of the evaluation shown before.
    await expect(score(page, second)).toHaveValue('');
    await name.press('ControlOrMeta+a');
    await name.pressSequentially('Kuis 1');
    await score(page, second).click();
    await expect(score(page, second)).toHaveValue('77');
    // The cell was clicked right after the name changed back. What is typed has to replace the 77
    // that came into it and not be added to it.
    await page.keyboard.type('85');
    await expect(score(page, second)).toHaveValue('85');
  });

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a column typed down outlives the battery, undoes nobody’s correction, and waits for a connection', async ({
    page,
    signIn,
    school,
  }) => {
    const roll = await emptyBook(school);
    const [first, second, third] = roll as [Student, Student, Student];
    await signIn('guru');
    await openGrades(page, 'Kelas');
    await page.getByRole('button', { name: `${MAPEL} · ` }).tap();
    const name = page.getByLabel('Informasi Evaluasi / Tugas');
    await name.fill('H 1');
    // The first tap selects it all, the second one goes where the letter is missing.
    await name.blur();
    await name.tap();
    // The tap near the left edge puts the caret before the H. Were the text still selected, the U
    // would replace it and stand alone in the field.
    await name.tap({ position: { x: 15, y: 20 } });
    await page.keyboard.type('U');
    await expect(name).toHaveValue('UH 1');
    await score(page, first).focus();
    await page.keyboard.type('80');
    await page.keyboard.press('Enter');
    await page.keyboard.type('150');
    // A mark above 100 is brought down to 100 while it is typed.
    await expect(score(page, second)).toHaveValue('100');

    // A small phone's keyboard leaves this much, and a mark must not go to a child that nobody can see.
    await page.setViewportSize({ width: 360, height: 400 });
    // The focus goes to another cell and comes back, so that the page gets a new focus event at
    // the small size. The field then has to lie below the top 70 pixels and above the save button;
    // polling gives the scrolling time to end.
    await score(page, first).focus();
    await score(page, second).focus();
    const save = page.getByRole('button', { name: 'Simpan Permanen' });
    await expect
      .poll(async () => {
        const [field, button] = [await score(page, second).boundingBox(), await save.boundingBox()];
        return field!.y > 70 && field!.y + field!.height < button!.y;
      })
      .toBe(true);
    await page.setViewportSize(PHONE);

    // Accepts whatever question the page asks on leaving, so that the reload goes through with
    // marks still unsaved.
    page.on('dialog', dialog => dialog.accept());
    await page.reload();
    await page.getByRole('tab', { name: 'Kelas' }).click();
    await page.getByRole('button', { name: `${MAPEL} · ` }).tap();
    // The draft comes back once its evaluation is named again, so the name has to be the one typed
    // before the reload.
    await page.getByLabel('Informasi Evaluasi / Tugas').fill('UH 1');
    await page.keyboard.press('Enter');
    await expect(page.getByText('DRAFT DIPULIHKAN:')).toBeVisible();
    await page.getByRole('button', { name: 'Simpan Permanen' }).click();
    // The two marks are 80 and 100; pupils with an empty cell aren't counted.
    await expect(page.getByText('Menyimpan 2 nilai untuk evaluasi UH 1 di kelas X-1?')).toBeVisible();
    await page.getByRole('button', { name: 'Ya, Simpan' }).click();
    await expect(page.getByText('Nilai berhasil disimpan ke database.')).toBeVisible();

    const told = () =>
      school.db.pg.query(
        "select 1 from layanan.notifikasi_keluar where fungsi = 'notify-ortu' and isi::text like '%UH 1%'",
      );
    // Two marks saved have to make two messages, no more.
    await expect.poll(async () => (await told()).rows.length).toBe(2);

    // The first score is corrected while the phone still shows 80. What waits offline must
    // therefore be the changed cell alone: sending the whole column would put the 80 back.
    await school.db.pg.query(`update nilai set skor = 85 where ${HERE} and nis = $1`, [first.nis]);
    await goOffline(page);
    await score(page, third).fill('70');
    await page.getByRole('button', { name: 'Simpan Permanen' }).click();
    await page.getByRole('button', { name: 'Ya, Simpan' }).click();
    await expect(page.getByText('Data nilai menunggu sinkronisasi.')).toBeVisible();
    // Of a class that was never opened here nobody knows the scores: empty cells mean nothing.
    await page.getByRole('button', { name: 'XI-IPA-1', exact: true }).tap();
    await expect(page.getByText('Nilai tersimpan belum bisa dimuat.')).toBeVisible();
    // The unsent 70 has to outlast the visit to the other class.
    await page.getByRole('button', { name: KELAS, exact: true }).tap();
    await expect(score(page, third)).toHaveValue('70');
    await page.context().setOffline(false);
    await expect
      .poll(async () => (await savedScores(school)).map(({ nis, skor }) => [nis, skor]))
      .toEqual([
        [first.nis, 85],
        [second.nis, 100],
        [third.nis, 70],
      ]);
    await expect(score(page, first)).toHaveValue('85');
    // Until then the phone reads everything anew.
    await expect(page.getByText('data belum terkirim')).toBeHidden();

    // Renamed on the laptop, while the phone still shows it.
    await school.db.pg.query(`update nilai set jenis = 'Kuis 1' where ${HERE}`);
    // The phone still works under UH 1, for which this class has no row left, so saving has to end
    // in a message that the evaluation was renamed or deleted.
    await score(page, third).fill('75');
    await page.getByRole('button', { name: 'Simpan Permanen' }).click();
    await expect(page.getByText('baru saja diganti namanya atau dihapus')).toBeVisible();
  });
});
