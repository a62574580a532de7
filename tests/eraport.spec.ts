/*
 * Follows a class's grades from the database through weights, recaps and ledger to the printed
 * report card, and a single recap written on a phone. The desk test fills a class with known
 * marks, lets the page compute, and compares stored recaps, the Excel file and the card with
 * results worked out here. Students are identified by their place in the roll, so the queries that
 * list them must sort alike. Its steps build on each other: weights come before recaps, and recaps
 * before the ledger is compared.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { readSheet } from '../src/core/spreadsheet/readSheet.ts';
import { computeNilaiAkhirMap } from '../src/grades/shared/bobotUtils.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, leaveMenu, PHONE, test } from './journey.ts';

const SCHOOL = 'SMA_NUSANTARA';
const KELAS = 'X-1';
/**
 * The order counts: a subject's place is added to its final test mark, and results are listed in
 * this order. The ledger has the two the other way round.
 */
const SUBJECTS = ['Informatika', 'Matematika'];

interface Student {
  nis: string;
  nama: string;
}

/** The class with two subjects, each with daily work and a final test; resolves to its roll. */
async function gradedClass({ db }: TestBackend): Promise<Student[]> {
  // Name, then nis, settles the order even for namesakes. The position found here decides the
  // marks, and storedRecaps sorts in the same way.
  const { rows: students } = await db.pg.query<Student>(
    `select nis, nama from siswa where id_sekolah = $1 and kelas = $2 and status = 'Aktif' order by nama, nis`,
    [SCHOOL, KELAS],
  );
  // Grades from elsewhere would enter the averages, so the class starts with none.
  await db.pg.query('delete from nilai where id_sekolah = $1 and kelas = $2', [SCHOOL, KELAS]);
  for (const [at, { nis, nama }] of students.entries()) {
    for (const [place, mapel] of SUBJECTS.entries()) {
      // Marks fall by one per student, which makes a mixed-up row noticeable. The third on the
      // roll has at = 2: 98 for daily work, then 78 in the final test of Informatika and 79 in
      // Matematika.
      await db.pg.query(
        `insert into nilai (id_sekolah, nis, nama, kelas, mapel, jenis, skor, tahun_ajaran, semester)
         select id_sekolah, $2, $3, $4, $5, jenis, skor, tahun_ajaran, semester
         from config, (values ('UH 1', $6::int), ('SAS', $7::int)) as ujian (jenis, skor) where id_sekolah = $1`,
        [SCHOOL, nis, nama, KELAS, mapel, 100 - at, 80 - at + place],
      );
    }
  }
  return students;
}

/** By the weights that the journey sets: 70 % for all that came before the final test. */
function finalGrades(at: number): number[] {
  // Has to mirror the rows that gradedClass inserts. The first student has 100 and 80 in
  // Informatika, weighed 70 to 30: 70 plus 24 makes 94. The app's own function does the sum, so
  // its rounding applies here too.
  const rows = SUBJECTS.flatMap((mapel, place) => [
    { mapel, jenis: 'UH 1', skor: 100 - at },
    { mapel, jenis: 'SAS', skor: 80 - at + place },
  ]);
  const grades = computeNilaiAkhirMap(rows, 'MERDEKA', { semester: { merdeka: { sumatif: 70, sas: 30 } } });
  return SUBJECTS.map(mapel => grades[mapel]!);
}

interface Recap {
  nis: string;
  rata_rata: number;
  /**
   * A loose JSON object: the tests read days of absence, notes and extracurricular activities out
   * of it.
   */
  detail_mapel: Record<string, unknown>;
}

async function storedRecaps({ db }: TestBackend, kelas = KELAS): Promise<Recap[]> {
  // The cast to float makes the average arrive as a number, fit for comparing. Joining config on
  // year and semester keeps recaps of other terms out, and a class without any gives an empty
  // list.
  const { rows } = await db.pg.query<Recap>(
    `select nis, rata_rata::float, detail_mapel
     from rekap_rapor_semester join config using (id_sekolah, tahun_ajaran, semester)
     where id_sekolah = $1 and kelas_saat_itu = $2 order by nama_siswa, nis`,
    [SCHOOL, kelas],
  );
  return rows;
}

/**
 * The name must match in full, or "Cetak" would also find "Cetak Dokumen Rapor". Of several such
 * buttons the first is pressed, which in a list of students means the one at the top.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  test('weights, recaps, ledger and printed card of a class all say the same', async ({
    page,
    signIn,
    school,
  }) => {
    const students = await gradedClass(school);
    // Takes just the weights out of the school's settings and leaves the others, so the page has
    // to ask for them.
    await school.db.pg.exec("update config set pengaturan_akademik = pengaturan_akademik - 'bobot_nilai'");
    await signIn('akademik');
    await page.goto('/eraport');
    await press(page, 'Data Siswa & Rapor');
    await leaveMenu(page);
    await press(page, `Buka Kelas ${KELAS}`);

    // What is written for one subject isn't given up for the next one without a question.
    await press(page, 'CP / TP Kelas');
    const objective = page.getByLabel(/^TP 1/);
    await objective.fill('merancang basis data');
    await page.getByRole('button', { name: /^Fisika/ }).click();
    await press(page, 'Lanjut Mengisi');
    await expect(objective).toHaveValue('merancang basis data');
    // The same press as before, answered the other way: this time the unsaved text is really given
    // up.
    await page.getByRole('button', { name: /^Fisika/ }).click();
    await press(page, 'Ya, Tutup');
    await expect(objective).not.toHaveValue('merancang basis data');
    await press(page, 'Tutup');

    // Nothing is printed before the school has set its weights.
    await press(page, 'Cetak');
    await press(page, 'Atur Bobot Sekarang');
    await page.getByRole('radio', { name: /^Ujian Semester/ }).check();
    await page.getByLabel('Sumatif (1 Semester + PTS)').fill('70');
    // With 70 entered and the other part still missing, saving stays blocked; 30 then brings the
    // total to 100.
    await expect(page.getByRole('button', { name: 'Simpan & Terapkan Bobot' })).toBeDisabled();
    await page.getByLabel('SAS / PAS (Akhir Semester)').fill('30');
    await press(page, 'Simpan & Terapkan Bobot');
    await expect(page.getByText('Bobot Berhasil Disimpan')).toBeVisible();

    // A class of which a part can't be read keeps the recaps that it has.
    const attendance = '**/rpc/presensi_harian*';
    await page.route(attendance, route => route.abort());
    await press(page, 'Sync Rekap Massal');
    await expect(page.getByRole('dialog', { name: 'Gagal Sync Rekap Massal' })).toBeVisible();
    await press(page, 'OK');
    // There were no recaps before, so a run that stored half a class in spite of the failed read
    // would show up here.
    expect(await storedRecaps(school)).toEqual([]);
    await page.unroute(attendance);
    await press(page, 'Sync Rekap Massal');
    await press(page, 'Sinkron & Simpan Massal');
    await expect(page.getByText('Rekap Massal Tersimpan')).toBeVisible();
    const recaps = await storedRecaps(school);
    // The mean of the two subjects' final grades, by place in the roll.
    const averages = students.map((_, at) => finalGrades(at).reduce((sum, grade) => sum + grade, 0) / 2);
    // Comparing pairs in order checks that no student is missing, doubled or given a neighbour's
    // average.
    expect(recaps.map(({ nis, rata_rata }) => [nis, rata_rata])).toEqual(
      students.map(({ nis }, at) => [nis, averages[at]]),
    );

    // A colleague corrects a mark while the ledger is looked through: its reader hears of it, and the file has it.
    const mark = (skor: number) =>
      school.db.pg.query("update nilai set skor = $1 where nis = $2 and jenis = 'UH 1' and mapel = $3", [
        skor,
        students[0]!.nis,
        SUBJECTS[0],
      ]);
    // The wrong mark has to be in place before the preview reads it, and the preview on screen
    // before the correction. Setting it back to 100 also restores what finalGrades(0) counts on.
    await mark(10);
    await press(page, 'Preview & Export Leger');
    await expect(page.getByRole('dialog').getByText(students[0]!.nis)).toBeVisible();
    await mark(100);
    await press(page, 'Download Excel (.xlsx)');
    await expect(page.getByRole('dialog', { name: 'Data Baru Saja Berubah' })).toBeVisible();
    await press(page, 'OK');
    // The first press brought the notice instead of a file, so the wait for a download belongs to
    // the second one.
    const download = page.waitForEvent('download');
    await press(page, 'Download Excel (.xlsx)');
    const file = await download;
    expect(file.suggestedFilename()).toMatch(/^Leger_Nilai_Kelas_X-1_(Ganjil|Genap)_\d{4}-\d{4}\.xlsx$/);
    const { rows } = readSheet(await readFile(await file.path()), 0);
    // Leaves out four rows above the column heads and one row after the last student; what remains
    // is the heads and one line per student.
    const [head, ...lines] = rows.slice(4, -1);
    expect(head!.slice(3, 5)).toEqual(['Matematika', 'Informatika']);
    // Columns are picked by position, and the two subjects are swapped back into the order of
    // SUBJECTS. The averages must equal those of the stored recaps.
    expect(
      lines.map(([, nis, , matematika, informatika, , average]) => [nis, informatika, matematika, average]),
    ).toEqual(students.map(({ nis }, at) => [nis, ...finalGrades(at), averages[at]]));
    // The last three columns are days ill, excused and unexcused, and must repeat what the recaps
    // stored.
    expect(lines.map(line => line.slice(-3))).toEqual(
      recaps.map(({ detail_mapel: { sakit, izin, alpha } }) => [sakit, izin, alpha]),
    );
    await press(page, 'Tutup');

    await press(page, 'Cetak');
    await page.getByRole('radio', { name: 'Rapor Akhir' }).check();
    const card = page.locator('#printable-area-rapor');
    // The card opened by the first "Cetak" belongs to the first on the roll, hence place 0. The
    // word boundary in the patterns keeps a grade of 9 from being found in 94.
    const [informatika, matematika] = finalGrades(0);
    await expect(
      card.getByRole('row', { name: new RegExp(`Informatika\\s+${informatika}\\b`) }),
    ).toBeVisible();
    await expect(card.getByRole('row', { name: new RegExp(`Matematika\\s+${matematika}\\b`) })).toBeVisible();
  });
});

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a homeroom teacher writes a recap, and finds it again', async ({ page, signIn, school }) => {
    await signIn('walikelas');
    await page.goto('/eraport');
    await press(page, 'Data Siswa');
    await press(page, 'Rekap');
    await page.getByLabel('Sakit (Hari)').fill('3');
    await page.getByLabel('Catatan Rapor PTS / STS').fill('Rajin membaca.');
    // By keyboard alone: no blank between two words presses a row's bin.
    await press(page, 'Tambah Ekskul');
    // By the values expected below, this Tab goes from the first row's name to its grade. The
    // loop's next one reaches the remark, and the one after that the name of the second row,
    // passing over the bin.
    await page.getByLabel('Nama ekskul 1').press('Tab');
    for (const words of ['Giat berkemah', 'Seni tari daerah']) {
      await page.keyboard.press('Tab');
      await page.keyboard.type(words);
    }
    await press(page, 'Simpan Rekapitulasi');
    await expect(page.getByText('Rekap kehadiran & catatan rapor berhasil disimpan.')).toBeVisible();
    // The first activity is stored twice, in a field of its own and in the list. Its name and both
    // grades of B were not entered here, so they are what the form starts with. Other keys may be
    // present.
    expect((await storedRecaps(school, 'XI-IPA-1'))[0]?.detail_mapel).toMatchObject({
      sakit: 3,
      catatan_pts: 'Rajin membaca.',
      ekskul_1_nama: 'Pramuka',
      ekskul_list: [
        { nama: 'Pramuka', predikat: 'B', keterangan: 'Giat berkemah' },
        { nama: 'Seni tari daerah', predikat: 'B', keterangan: '' },
      ],
    });
    // Opening the form again shows that it is filled from what was saved.
    await press(page, 'Rekap');
    await expect(page.getByLabel('Catatan Rapor PTS / STS')).toHaveValue('Rajin membaca.');
    await page.keyboard.press('Escape');

    // What keeps the card from being printed is shown, also when it was folded away.
    await press(page, 'Cetak');
    await press(page, 'Pengaturan Cetak');
    const passMark = page.getByLabel('KKM Setting');
    // Four digits can't be a pass mark, so the print button has to refuse it.
    await passMark.fill('7775');
    await press(page, 'Pengaturan Cetak');
    // Makes sure the field is folded away first; the focus afterwards then proves that the refusal
    // unfolded the settings and led to it.
    await expect(passMark).toBeHidden();
    await press(page, 'Cetak Dokumen Rapor');
    await expect(passMark).toBeFocused();
  });
});
