/*
 * Walks through the school office's and the teachers' work with students: promotion, spreadsheet
 * import, ID cards, transfers, corrected numbers and marks. The tests act through the page and
 * then look into the database, or into the downloaded file, to see what really came of it. Several
 * change the data while a dialog is open, to see that the page notices. The helpers roll, act and
 * look find a student in the database, in the office's table and in the teachers' directory;
 * describe blocks set the screen size for desk and phone.
 */
import { readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { Download, Page } from '@playwright/test';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { buildWorkbook } from '../src/core/spreadsheet/buildWorkbook.ts';
import { XLSX_TYPE } from '../src/core/spreadsheet/excelWorker.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const SCHOOL = 'SMA_NUSANTARA';
/**
 * These headings serve both as the column titles and as the keys of the row objects, so
 * spreadsheet can match cells to columns by position.
 */
const HEADS = ['NIS (Wajib)', 'Nama Lengkap (Wajib)', 'Kelas (Wajib)', 'Jenis Kelamin (L/P)'];

/**
 * Builds the upload in memory. A title line and the headings take rows 1 and 2, so the first
 * student stands in row 3. A row with fewer cells than headings simply lacks the last keys, which
 * leaves those cells empty.
 */
const spreadsheet = async (...rows: string[][]) => ({
  name: 'siswa.xlsx',
  mimeType: XLSX_TYPE,
  buffer: Buffer.from(
    await buildWorkbook({
      sheetName: 'Siswa',
      headerRows: [{ values: ['SMA Nusantara'] }],
      columns: HEADS.map(header => ({ header, key: header })),
      rows: rows.map(cells => Object.fromEntries(cells.map((cell, column) => [HEADS[column], cell]))),
    }),
  ),
});

/**
 * download.path() waits until the download has finished, so the bytes are complete.
 */
const bytesOf = async (download: Download) => readFile(await download.path());

/** What the system's scanners read from a picture; they use the same decoder. */
async function codeOn(picture: Buffer): Promise<string | undefined> {
  // The path is relative to the working directory, so the tests have to run from the package's
  // root. With the binary handed over, the decoder needn't load it from elsewhere.
  const wasm = readFileSync('node_modules/zxing-wasm/dist/reader/zxing_reader.wasm');
  prepareZXingModule({ overrides: { wasmBinary: wasm.buffer as ArrayBuffer } });
  const [code] = await readBarcodes(picture);
  // Only the first code found counts; a picture without a readable one gives undefined, which
  // fails the comparison with the expected number.
  return code?.text;
}

/** The roll of a class that the sample teacher has. */
async function roll({ db }: TestBackend): Promise<[Student, Student, Student]> {
  const { rows } = await db.pg.query<Student>(
    "select nis, nama from siswa where id_sekolah = $1 and kelas = 'X-1' and status = 'Aktif' order by nama",
    [SCHOOL],
  );
  // The tuple type is a promise to the compiler, not a check: a caller that takes the list apart
  // needs that many active students in X-1. Sorting by name gives the same students the same
  // places on each call.
  return rows as [Student, Student, Student];
}

interface Student {
  nis: string;
  nama: string;
}

/**
 * Narrows the office's table by search and then presses a button in the first matching row. The
 * second argument may also be a name, as the transfer test uses it. It goes into a regular
 * expression unescaped, so it must hold no special characters.
 */
async function act(page: Page, nis: string, action: string) {
  await page.getByPlaceholder('Cari NIS, Nama, HP...').fill(nis);
  await page
    .getByRole('row')
    .filter({ hasText: new RegExp(nis, 'i') })
    .first()
    .getByRole('button', { name: action })
    .click();
}

/** Opens a student of the teachers' directory. */
async function look(page: Page, { nama }: Student) {
  await page.goto('/siswa');
  // The name stays in the search box when the student is opened; the test of marks relies on
  // finding it there after going back.
  await page.getByPlaceholder('Cari nama atau NIS...').fill(nama);
  await page.getByRole('button', { name: nama }).click();
}

test('a class goes up without the student who repeats the year, into one that stands empty', async ({
  page,
  signIn,
  school,
}) => {
  // The first is held back by hand, the second goes up, and the third is held back by a report
  // card that says so.
  const [repeater, next, decided] = await roll(school);
  // Writes the decision into the report of the school's latest Genap year. The upsert makes it
  // work whether or not the student already has a report for that semester.
  const decideToStay = ({ nis }: Student) =>
    school.db.pg.query(
      `insert into rekap_rapor_semester (id_sekolah, nis, tahun_ajaran, semester, detail_mapel)
     select $1, $2, max(tahun_ajaran), 'Genap', '{"keputusan_akhir": "Tinggal Kelas"}' from periode_sekolah
     where id_sekolah = $1 and semester = 'Genap'
     on conflict (id_sekolah, nis, semester, tahun_ajaran) do update set detail_mapel = excluded.detail_mapel`,
      [SCHOOL, nis],
    );
  await decideToStay(decided);
  // Only the timetable still knows how the school writes it.
  await school.db.pg.query(
    `update jadwal_master set kelas = 'Kelas Ibnu Sina' where id = (select max(id) from jadwal_master where id_sekolah = $1)`,
    [SCHOOL],
  );
  await signIn('tu');
  await page.goto('/tu');
  await page.getByRole('button', { name: 'Naik Kelas', exact: true }).click();
  await page.getByRole('button', { name: /^Kenaikan Linier/ }).click();
  await page.getByLabel('Pilih Kelas Asal').click();
  await page.getByRole('option', { name: 'X-1' }).click();
  // Typed in small letters on purpose of the check at the end: the student must land in 'Kelas
  // Ibnu Sina', spelled as in the timetable, and not in a second class that differs only in its
  // capitals.
  await page.getByLabel('Ubah Menjadi (Kelas Tujuan)').fill('kelas ibnu sina');
  // The report card has decided already.
  await expect(page.getByRole('checkbox', { name: new RegExp(decided.nama, 'i') })).not.toBeChecked();
  // Unchecking adds the first student to those who stay, so the confirmation has to name two: one
  // by hand, one by report card.
  await page.getByRole('checkbox', { name: new RegExp(repeater.nama, 'i') }).uncheck();
  await page.getByRole('button', { name: 'Terapkan Pemindahan' }).click();
  await expect(page.getByText(`Tetap di Kelas X-1: ${repeater.nama}, ${decided.nama}.`)).toBeVisible();
  // The question on the screen was put together before this change. Confirming it must bring up
  // the notice and move nobody, which the next look at the roll confirms.
  await decideToStay(next);
  await page.getByRole('button', { name: 'Ya, Lanjutkan' }).click();
  await page.getByRole('dialog', { name: 'Data Baru Saja Berubah' }).getByRole('button').click();
  expect(await roll(school)).toContainEqual(next);
  // The office knows better.
  await page.getByRole('button', { name: 'Terapkan Pemindahan' }).click();
  // On the second attempt the student moves although the report card now says to stay: a choice
  // that is confirmed with the decision known goes first.
  await page.getByRole('button', { name: 'Ya, Lanjutkan' }).click();
  await expect(page.getByText('2 siswa tetap di X-1.')).toBeVisible();
  // The roll is sorted by name, so the two who stayed keep their order and only the middle one is
  // gone.
  expect((await roll(school)).map(({ nis }) => nis)).toEqual([repeater.nis, decided.nis]);
  const moved = await school.db.pg.query(
    "select nis from siswa where kelas = 'Kelas Ibnu Sina' and nis = $1",
    [next.nis],
  );
  expect(moved.rows).toHaveLength(1);
});

test.describe('at a desk', () => {
  test.use({ viewport: DESKTOP });

  // The number has leading zeros, which an import that read it as 99 would lose. The markup in the
  // name has to be stored and compared as plain text.
  const WULAN = { nis: '0099', nama: 'Wulan <i>Sari</i>' };
  // Puts the student into the database directly, so that the tests of cards and transfers don't
  // depend on the import.
  const enrol = ({ db }: TestBackend) =>
    db.pg.query("insert into siswa (id_sekolah, nis, nama, kelas) values ($1, $2, $3, 'X-1')", [
      SCHOOL,
      WULAN.nis,
      WULAN.nama,
    ]);
  // Returns all rows under the number, so a student stored twice would fail the comparisons, which
  // expect exactly one.
  const stored = async ({ db }: TestBackend) =>
    (
      await db.pg.query(
        'select nama, kelas, status, sekolah_tujuan from siswa where id_sekolah = $1 and nis = $2',
        [SCHOOL, WULAN.nis],
      )
    ).rows;

  test('students come by spreadsheet, and what is missing is named', async ({ page, signIn, school }) => {
    await signIn('tu');
    await page.goto('/tu');
    await page.getByRole('button', { name: 'Upload' }).click();
    const upload = page.getByRole('dialog', { name: 'Impor Data Massal' });
    await upload
      .getByLabel('File', { exact: true })
      .setInputFiles(
        await spreadsheet(
          [WULAN.nis, WULAN.nama, 'X-1', 'P'],
          ['0098', 'Tanpa Kelas', ''],
          ['0097', 'Yoga Pratama', 'X-1'],
        ),
      );
    // Two rows pass: a missing gender doesn't stop the third student, while an empty class stops
    // the second. That one stands in row 4, after the title, the headings and the first student.
    await expect(upload.getByText('Selesai. Berhasil: 2, Gagal: 1 (Ganda: 0 diabaikan)')).toBeVisible();
    await expect(upload.getByText('Baris 4 (Tanpa Kelas) dilewati: Kelas kosong.')).toBeVisible();
    await upload.getByRole('button', { name: 'Tutup Log & Selesai' }).click();
    await upload.getByRole('button', { name: 'Tutup' }).click();
    expect(await stored(school)).toMatchObject([{ nama: WULAN.nama, kelas: 'X-1', status: 'Aktif' }]);
  });

  test('a card carries the number of its student or teacher', async ({ page, signIn, school }) => {
    await enrol(school);
    await signIn('tu');
    await page.goto('/idcard');
    await page.getByPlaceholder('Ketik nama siswa...').fill('wulan');
    await page.getByRole('button', { name: /Wulan/ }).click();
    // The wait is created before the click and awaited after it; the other way round, a download
    // that starts at once could be missed.
    const picture = page.waitForEvent('download');
    await page.getByRole('button', { name: 'DOWNLOAD PNG' }).click();
    // Decoding the picture shows that the code can be read at the size in which it is drawn, and
    // that the leading zeros are still in it.
    expect(await codeOn(await bytesOf(await picture))).toBe(WULAN.nis);
    const cards = page.waitForEvent('download');
    await page.getByRole('button', { name: 'DOWNLOAD PDF' }).click();
    // A card's size in points, for front and back.
    const pages = (await bytesOf(await cards))
      .toString('latin1')
      .match(/\/MediaBox \[0 0 153\.\d+ 242\.\d+\]/g);
    // Reading the file as latin1 turns each byte into one character, so the page boxes can be
    // found by pattern in binary data. Without a match the result is null and this check fails
    // too.
    expect(pages).toHaveLength(2);

    // The number is taken from the database because the card must show it and not the user name.
    const { rows } = await school.db.pg.query<{ nip_nik: string }>(
      "select nip_nik from pegawai where nama like 'Siti Rahmawati%' and id_sekolah = 'SMA_NUSANTARA'",
    );
    await page.getByText('ID Pendidik').click();
    await page.getByPlaceholder('Ketik nama guru...').fill('siti rahma');
    // She signs in as "guru".
    await page.getByRole('button', { name: /Siti Rahmawati/ }).click();
    await expect(page.locator('#printable-area-idcard')).toContainText(rows[0]!.nip_nik);
  });

  test('a student leaves with a letter, and comes back', async ({ page, signIn, school }) => {
    await enrol(school);
    await signIn('tu');
    await page.goto('/tu');
    await act(page, 'Wulan', 'Mutasi/Keluarkan');
    const transfer = page.getByRole('dialog', { name: 'Proses Mutasi Keluar' });
    // The ampersand has to arrive in the printed letter as a plain character; escaped twice, it
    // would show as an entity and the sentence below wouldn't match.
    await transfer.getByLabel('Sekolah Tujuan').fill('SMA Tunas & Bangsa');
    await transfer.getByRole('button', { name: 'Ya, Proses Mutasi' }).click();
    // The reason is still empty, so nothing is processed. The school typed before stays in the
    // dialog: only the reason is filled in before the second attempt.
    await expect(transfer.getByText('Semua kolom wajib diisi!')).toBeVisible();
    await transfer.getByLabel('Alasan Mutasi').fill('Ikut orang tua');
    await transfer.getByRole('button', { name: 'Ya, Proses Mutasi' }).click();
    // The search box still holds the name, so an empty result means that the office's list no
    // longer shows the student.
    await expect(page.getByText('Siswa Tidak Ditemukan')).toBeVisible();

    await page.goto('/mutasi');
    await page.getByRole('tab', { name: 'Mutasi Keluar' }).click();
    await page.getByPlaceholder('Cari mutasi...').fill('wulan');
    await expect(page.getByText('Total Data 1')).toBeVisible();
    // The letter opens in a new window, so the wait for it has to exist before the button is
    // pressed.
    const opened = page.waitForEvent('popup');
    await page.getByRole('button', { name: 'Cetak Surat/Transkrip' }).click();
    await expect(
      (await opened).getByText('Adapun sekolah yang dituju adalah SMA Tunas & Bangsa.'),
    ).toBeVisible();
    await page.getByRole('button', { name: 'Aktifkan Kembali' }).click();
    await page.getByPlaceholder('Contoh: XI-IPA-1').fill('XI-IPA-1');
    await page.getByRole('dialog').getByRole('button', { name: 'Aktifkan Kembali' }).click();
    await expect(page.getByText('Tidak Ada Data')).toBeVisible();
    // Coming back sets the class and the status but leaves the former destination in place.
    // toEqual with a single row also rules out a second record.
    expect(await stored(school)).toEqual([
      { nama: WULAN.nama, kelas: 'XI-IPA-1', status: 'Aktif', sekolah_tujuan: 'SMA Tunas & Bangsa' },
    ]);
  });

  test('a corrected number takes the marks along, and a taken one loses nothing that was typed', async ({
    page,
    signIn,
    school,
  }) => {
    const [student, other] = await roll(school);
    const marks = async (nis: string) => {
      // A select without columns yields empty rows, which is enough for counting them.
      const found = await school.db.pg.query('select from nilai where id_sekolah = $1 and nis = $2', [
        SCHOOL,
        nis,
      ]);
      return found.rows.length;
    };
    const before = await marks(student.nis);
    // Without marks at the start, the last check would compare 0 with 0 and prove nothing.
    expect(before).toBeGreaterThan(0);

    await signIn('tu');
    await page.goto('/tu');
    await act(page, student.nis, 'Edit Data Siswa');
    const form = page.getByRole('dialog', { name: 'Edit Data Siswa' });
    await form.getByLabel('Tempat Lahir').fill('Sukabumi');
    // Changes the number and saves, including the question that follows. The question comes for a
    // taken number as well, so the clash is found only after the confirmation. The label is
    // matched loosely, and first() picks one field where several labels contain these letters.
    const save = async (nis: string) => {
      await form.getByLabel('NIS', { exact: false }).first().fill(nis);
      await form.getByRole('button', { name: 'Simpan Data' }).click();
      await page.getByRole('button', { name: 'Ya, Ubah NIS' }).click();
    };
    await save(other.nis);
    await expect(page.getByText(`NIS ${other.nis} sudah dipakai.`)).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(form.getByText(`NIS ini sudah digunakan oleh: ${other.nama}`)).toBeVisible();
    // The form has stayed open with its message at the number, and the birthplace typed before the
    // failed attempt is still there. The second save therefore only needs another number.
    await expect(form.getByLabel('Tempat Lahir')).toHaveValue('Sukabumi');
    await save('7777001');
    await expect(page.getByText('Data siswa telah diperbarui.')).toBeVisible();
    // All marks have moved: none remain under the old number, and the new one has as many as there
    // were before.
    expect([await marks(student.nis), await marks('7777001')]).toEqual([0, before]);
  });
});

test.describe('on a phone', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a teacher adds a mark, learns that there is one, and changes it', async ({
    page,
    signIn,
    school,
  }) => {
    const [student] = await roll(school);
    await signIn('guru');
    await look(page, student);
    await page.getByRole('button', { name: 'Input Baru' }).click();
    const form = page.getByRole('dialog', { name: 'Tambah Nilai' });
    // The same evaluation is entered twice. The first round stores 61 and closes the form, which
    // is then opened again; the second meets the stored mark, is asked whether to replace it, and
    // agrees with 88.
    for (const [score, answer] of [
      ['61', 'Simpan'],
      ['88', 'Ya, Ganti'],
    ] as const) {
      await form.getByLabel('Jenis Tugas / Evaluasi').fill('Kuis Pantun');
      await form.getByLabel('Skor / Nilai').fill(score);
      await form.getByRole('button', { name: 'Simpan' }).click();
      if (answer === 'Simpan') {
        await expect(form).toBeHidden();
        await page.getByRole('button', { name: 'Input Baru' }).click();
      } else await page.getByRole('button', { name: answer }).click();
    }
    await expect(page.getByText('Bahasa Indonesia - Kuis Pantun')).toBeVisible();
    const stored = () => school.db.pg.query("select skor from nilai where jenis = 'Kuis Pantun'");
    // One row with 88 means that the mark was replaced and not added. The column arrives as text,
    // hence the quotes. Polling allows for a save that reaches the database after the page shows
    // it.
    await expect.poll(async () => (await stored()).rows).toEqual([{ skor: '88' }]);
    await page.getByRole('button', { name: 'Kembali' }).click();
    await expect(page.getByPlaceholder('Cari nama atau NIS...')).toHaveValue(student.nama);
  });

  test('a principal looks and changes nothing; a report waits for what it reports', async ({
    page,
    context,
    signIn,
    school,
  }) => {
    const [student] = await roll(school);
    await signIn('kepsek');
    await page.goto('/tu');
    await expect(page.getByText('Mode Lihat Saja')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Hapus' })).toHaveCount(0);
    // From here on requests for marks fail, until unroute is called with exactly the same pattern.
    await context.route('**/rest/v1/nilai?*', route => route.abort());
    await look(page, student);
    await expect(page.getByText('Jejak akademik belum bisa dimuat')).toBeVisible();
    await page.getByRole('button', { name: 'Kirim Report WA' }).click();
    // A report sent now would tell a family of a record without marks, so the button has to refuse
    // while they couldn't be loaded.
    await expect(page.getByText('Laporan Belum Siap')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await context.unroute('**/rest/v1/nilai?*');
    await page.getByRole('button', { name: 'Coba lagi' }).click();
    // The browser has forgotten the press by the time the line answers.
    await page.evaluate(() => Object.assign(window, { open: () => null }));
    await page.getByRole('button', { name: 'Kirim Report WA' }).click();
    // With window.open replaced, the page gets null, as from a browser that blocks a popup. It
    // then has to offer a button, whose press is a fresh user action that may open the window.
    await expect(page.getByRole('button', { name: 'Buka Sekarang' })).toBeVisible();
    await page.getByRole('button', { name: 'Batal' }).click();
    await page.getByRole('button', { name: 'Catat', exact: true }).click();
    // The button is there for a principal too, but pressing it must end in this message instead of
    // an entry form.
    await expect(page.getByText('Fitur ini tidak tersedia dalam mode Pemantau.')).toBeVisible();
  });
});
