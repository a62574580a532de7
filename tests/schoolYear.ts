/*
 * Plays the life of one new school through the browser pages of its staff, a gate guard and a
 * pupil. `openSchool` writes the bare school and its first accounts straight into the database;
 * the other exported steps work through the screens, mostly waiting for a message or a value
 * before they go on. They share hardly any variables: each builds on what earlier ones have saved,
 * so people come before the teacher's account, the account before the lesson, and marks before the
 * report card. Names, numbers and amounts therefore have to agree across the steps, such as Ayu's
 * scores of 100 and 88, which make the 95 on her card.
 */
import type { Page } from '@playwright/test';
import { settings } from '../src/core/settings.ts';
import { buildWorkbook } from '../src/core/spreadsheet/buildWorkbook.ts';
import { XLSX_TYPE } from '../src/core/spreadsheet/excelWorker.ts';
import { buildQrSheetLayout } from '../src/exams/engine/layout.ts';
import { sheetForm } from '../src/exams/engine/sheetForm.ts';
import { sheetPlane } from '../src/exams/sheet/sheetPlane.ts';
import type { Period } from '../supabase/seed/clock.ts';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, leaveMenu } from './journey.ts';

/**
 * Also part of the public lending address in `lendProjector`, so the database and that page have
 * to mean the same school.
 */
export const SCHOOL = 'SMA_BARU';
/**
 * Stored as the school's initial password and, hashed, as that of each first account.
 */
export const PASSWORD = 'selamat1';

/**
 * Username to role. `keepTheBooks` finds the account menu by the name `bendaharabaru`, so renaming
 * that account breaks the step.
 */
const FIRST_ACCOUNTS = {
  kantorbaru: 'admin_tu',
  kepalabaru: 'kepsek',
  adminbaru: 'admin',
  bendaharabaru: 'admin_keuangan',
  sarprasbaru: 'sarpras',
};

/** What the operator hands over: a school with nothing in it but the first accounts. */
export async function openSchool({ db }: TestBackend): Promise<void> {
  // The config row names only the school; year and semester are chosen on the settings page in
  // `beginYear`.
  await db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('${SCHOOL}', 'SMA Baru');
    insert into config (id_sekolah) values ('${SCHOOL}');
    insert into layanan.pengaturan (kunci, nilai) values ('password_awal', '${PASSWORD}')`);
  // Login and account are made in one statement, so the account takes the id that the login has
  // just been given, and neither exists without the other. The username also serves as the display
  // name. Cost 4 is the lowest that bcrypt takes, which keeps the hashing quick.
  for (const [username, role] of Object.entries(FIRST_ACCOUNTS))
    await db.pg.query(
      `with login as (insert into auth.users (email, encrypted_password)
         values ($1 || '@${settings.LOGIN_EMAIL_DOMAIN}', extensions.crypt($3, extensions.gen_salt('bf', 4))) returning id)
       insert into akun (username, id_sekolah, nama, role, auth_id) select $1, '${SCHOOL}', $1, $2, id from login`,
      [username, role, PASSWORD],
    );
}

/** As the official templates stand: two rows above the heads. */
export const spreadsheet = async (heads: string[], ...rows: string[][]) => ({
  name: 'data.xlsx',
  mimeType: XLSX_TYPE,
  buffer: Buffer.from(
    await buildWorkbook({
      sheetName: 'Data',
      headerRows: [{ values: ['SMA Baru'] }, { values: [] }],
      columns: heads.map(header => ({ header, key: header })),
      rows: rows.map(cells => Object.fromEntries(cells.map((cell, column) => [heads[column], cell]))),
    }),
  ),
});

/**
 * Picks from a dropdown. The option is looked up on the whole page, as the open list needn't lie
 * inside its field, and by its exact name, because Playwright otherwise accepts any name that
 * contains the text.
 */
const choose = async (page: Page, field: string, option: string) => {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
};

/** The tabs of the finance portal open from a menu that lies over the page while the pointer rests on it. */
async function openFinance(page: Page, tab: string) {
  await page.goto('/keuangan');
  await page.getByRole('button', { name: tab, exact: true }).first().click();
  await leaveMenu(page);
}

/** `open` is what the school still has to do for the period that it leaves. */
export async function beginYear(principal: Page, { tahun_ajaran, semester }: Period, open?: string) {
  await principal.goto('/pengaturan');
  await choose(principal, 'Tahun Ajaran', tahun_ajaran);
  await choose(principal, 'Semester', semester);
  await principal.getByRole('button', { name: 'Simpan Konfigurasi' }).click();
  // With `open`, the page must first name what is unfinished, and the change is confirmed in spite
  // of it. Without it, saving is expected to go through unasked; a question that came up would
  // stay unanswered, and the success message below would not appear.
  if (open) {
    await expect(principal.getByText(open)).toBeVisible();
    await principal.getByRole('button', { name: 'Ya, Ganti Periode' }).click();
  }
  await expect(principal.getByText('Konfigurasi Aplikasi berhasil disimpan!')).toBeVisible();
}

export async function bringPeople(office: Page) {
  await office.goto('/pegawai');
  // Seeing the empty list first shows that the school starts without staff and that the page has
  // loaded before the file is handed over.
  await expect(office.getByText('Tidak ada data pegawai yang ditemukan.')).toBeVisible();
  await office
    .getByLabel('File data pegawai')
    .setInputFiles(
      await spreadsheet(
        ['NIP/NIK (Wajib)', 'Nama Lengkap (Wajib)', 'Jabatan'],
        ['7001', 'Sri Lestari, S.Pd.', 'Guru'],
        ['7002', 'Bambang Irawan', 'Satpam'],
      ),
    );
  // Both rows must be in before the next `goto`, which would leave the page in the middle of the
  // import. `hireTeacher` later picks Sri Lestari from these two.
  await expect(office.getByText('Berhasil mengimpor 2 data pegawai!')).toBeVisible();

  await office.goto('/tu');
  await office.getByRole('button', { name: 'Upload' }).first().click();
  // Ayu and Bima share XI-1, and Citra alone is in XII-1. Later steps count on this: three pupils
  // are archived, and one class graduates.
  await office
    .getByLabel('File', { exact: true })
    .setInputFiles(
      await spreadsheet(
        ['NIS (Wajib)', 'Nama Lengkap (Wajib)', 'Kelas (Wajib)'],
        ['101', 'Ayu Lestari', 'XI-1'],
        ['102', 'Bima Saputra', 'XI-1'],
        ['103', 'Citra Dewi', 'XII-1'],
      ),
    );
  await expect(office.getByText('3 data siswa berhasil diproses!')).toBeVisible();
}

/** In a small school one teacher is homeroom teacher, counsellor and everything else as well. */
export async function hireTeacher(admin: Page) {
  await admin.goto('/akun');
  await admin.getByRole('button', { name: 'Buat Kredensial Baru' }).click();
  const account = admin.getByRole('dialog', { name: 'Buat Kredensial Baru' });
  // The dialog holds the field, but the options are looked up on the page, since the open list may
  // be drawn outside the dialog.
  await account.getByLabel('Pilih Pegawai').click();
  await admin.getByRole('option', { name: /Sri Lestari/ }).click();
  // Later steps send this one teacher to the conduct book, the duty desk, counselling and the
  // homeroom page, so the account needs all these duties.
  for (const role of ['Tatib', 'Guru Piket', 'Guru BK'])
    await account.getByRole('button', { name: role, exact: true }).click();
  await account.getByLabel('Tugas Wali Kelas').click();
  await admin.getByRole('option', { name: 'Wali Kelas XI-1' }).click();
  // Subject and class must match what follows: the timetable, the marks and the report card all
  // look for Fisika in XI-1.
  await account.getByRole('button', { name: 'Tambah Mapel' }).click();
  await account.getByLabel('Nama mata pelajaran').fill('Fisika');
  await account.getByRole('button', { name: 'XI-1', exact: true }).click();
  await account.getByRole('button', { name: 'Buat Akun' }).click();
  await expect(admin.getByText('Data kredensial berhasil disimpan.')).toBeVisible();
}

export async function planLesson(office: Page) {
  await office.goto('/jadwal-master');
  await choose(office, 'Hari', 'Senin');
  // The cell is found by day, lesson hour and class, the three things that place a lesson in the
  // grid.
  await office.locator('[data-hari="Senin"][data-jam="1"][data-kelas="XI-1"]').getByRole('button').click();
  const lesson = office.getByRole('dialog', { name: 'Tambah Jadwal Baru' });
  await lesson.getByRole('combobox', { name: 'Guru Pengajar' }).fill('Sri');
  await office.getByRole('option', { name: /Sri Lestari/ }).click();
  // The lesson starts in hour 1 and ends with hour 1, so exactly one hour is added, as the message
  // says.
  await lesson.getByLabel('S/d Jam Ke').fill('1');
  await lesson.getByRole('button', { name: 'Simpan Jadwal' }).click();
  await expect(office.getByText('Berhasil menambahkan 1 jam pelajaran (JP)!')).toBeVisible();
}

/** Bima comes late; Ayu goes to fetch a book, past the guard's own phone. */
export async function keepTheGate(teacher: Page, guard: Page) {
  await teacher.goto('/tatib');
  // The explanation is closed once and must stay away after the reload: nothing closes it a second
  // time before the scan button is clicked.
  await teacher.getByRole('button', { name: 'Tutup Keterangan' }).click();
  // Whoever can't choose how the book works has read it once.
  await teacher.reload();
  await teacher.getByRole('button', { name: 'Scan Gerbang' }).click();
  // 102 is Bima's number. Entries are collected first and uploaded together, so the button shows
  // the count of one that is waiting.
  await teacher.getByLabel('Ketik NIS').fill('102');
  await teacher.keyboard.press('Enter');
  await teacher.getByRole('button', { name: 'Upload Sekarang (1)' }).click();
  await expect(teacher.getByText('1 Siswa Terlambat Berhasil Diunggah')).toBeVisible();

  await teacher.goto('/piket');
  await teacher.getByRole('button', { name: 'Izin', exact: true }).click();
  // The PIN has to be stored before the guard opens the gate page, where the same four digits are
  // typed in.
  await teacher.getByRole('button', { name: 'PIN Gerbang' }).click();
  await teacher.getByPlaceholder('Masukkan 4–8 digit PIN angka...').fill('2468');
  await teacher.getByRole('button', { name: 'Simpan PIN' }).click();
  await teacher.getByRole('button', { name: 'OK' }).click();
  await teacher.getByRole('button', { name: 'Catat Izin' }).click();
  // Three letters is the least that this search takes, and 'Ayu' has just that many.
  await teacher.getByPlaceholder('Ketik minimal 3 huruf nama siswa...').fill('Ayu');
  await teacher.getByRole('dialog').getByRole('button', { name: 'Ayu Lestari' }).click();
  await teacher.getByLabel('Alasan Izin').fill('Mengambil buku');
  // The wait is set up before the click; a quick answer could otherwise pass before anybody
  // listens. It looks for a POST to the permit table, so that reads of the same table don't end
  // it.
  const saved = teacher.waitForResponse(
    answer => answer.url().includes('/izin_siswa') && answer.request().method() === 'POST',
  );
  await teacher.getByRole('button', { name: 'Simpan & Buat Slip' }).click();
  // The body may be a single row or a list of rows. Wrapping it and flattening one level gives a
  // list in both cases, whose first entry is the permit. Its id leads to the guard's page.
  const permit = [(await saved).request().postDataJSON()].flat()[0] as { id: string };

  // The guard needs only the permit's id in the address and the PIN.
  await guard.goto(`/gate?id=${permit.id}`);
  await guard.getByLabel('PIN Pos Satpam').fill('2468');
  await guard.getByRole('button', { name: '[SCAN 1] IZINKAN SISWA KELUAR GERBANG' }).click();
  await expect(guard.getByText('SCAN 2: SEDANG DI LUAR SEKOLAH')).toBeVisible();
  // The teacher's page isn't reloaded, so the new status has to reach it by itself. The permit
  // stays open, and `teach` finds it again when attendance is taken.
  await expect(teacher.getByText('Belum Kembali', { exact: true })).toBeVisible();
}

/** Ayu's own sheet as it comes back from the exam: all as the usual pattern wants it, but for question 3. */
async function answeredSheet(teacher: Page): Promise<Buffer> {
  await teacher.getByRole('button', { name: 'Cetak LJK' }).click();
  const plane = sheetPlane(20, false);
  // Draws the pencil marks. The usual pattern repeats A, B, C, D: question 1 is A, question 4 is
  // D, and question 5 is A again, since (5 - 1) % 4 is 0. Question 3, where C belongs, stays
  // empty, which leaves 19 marks for 20 questions. `u` and `v` are shares of the sheet's plane,
  // turned into millimetres from its corner.
  const marks = buildQrSheetLayout(20, 4)
    .filter(
      ({ questionNumber, option }) => questionNumber !== 3 && option === 'ABCD'[(questionNumber - 1) % 4],
    )
    .map(
      ({ u, v }) =>
        `<i style="position:absolute;left:${plane.left + u * plane.width}mm;top:${plane.top + v * plane.height}mm;
          width:${sheetForm(20, false).bubble}px;aspect-ratio:1;border-radius:50%;translate:-50% -50%;background:#222"></i>`,
    );
  // Every pupil of the class has a sheet in the print view; the name picks Ayu's, and the scan is
  // later saved under her name.
  const sheet = teacher.locator('#ljk-sheets article').filter({ hasText: 'Ayu Lestari' });
  await sheet.evaluate((paper, pencil) => paper.insertAdjacentHTML('beforeend', pencil), marks.join(''));
  // The window is made taller only for the picture and then set back, so the steps that follow see
  // the usual screen.
  await teacher.setViewportSize({ ...DESKTOP, height: 1400 });
  const photo = await sheet.screenshot();
  await teacher.setViewportSize(DESKTOP);
  // The print dialog has to go before the scan button behind it can be clicked.
  await teacher.getByRole('dialog').getByRole('button', { name: 'Tutup' }).click();
  return photo;
}

/** Attendance, journal, homework, a mark and an exam: a teacher's week in one lesson. */
export async function teach(teacher: Page) {
  await teacher.goto('/jadwal');
  // The lesson was planned for a Monday, and the day is chosen here so that the test works on any
  // weekday.
  await teacher.getByRole('radio', { name: 'Senin' }).check();
  await expect(teacher.getByRole('article').filter({ hasText: 'KELAS XI-1' })).toContainText('Fisika');

  await teacher.goto('/presensi');
  await teacher.getByRole('button', { name: 'XI-1', exact: true }).click();
  // The permit from `keepTheGate` must show here: Ayu is still out when the lesson begins.
  await expect(teacher.getByText(/Izin Piket: Meninggalkan Kelas/)).toBeVisible();
  // Everybody is set to present first and Bima to absent afterwards. The other way round, the
  // button for all would overwrite his mark.
  await teacher.getByRole('button', { name: 'Tandai Semua Hadir' }).click();
  await teacher
    .getByRole('group', { name: 'Bima Saputra', exact: true })
    .getByRole('button', { name: 'Alpha' })
    .click();
  await teacher.getByRole('button', { name: 'Simpan Permanen' }).click();
  await teacher.getByRole('button', { name: 'Ya, Simpan' }).click();
  // The journal is filled in straight after the attendance is saved, in a dialog that the same
  // page opens.
  const journal = teacher.getByRole('dialog', { name: 'Jurnal Mengajar' });
  await journal.getByLabel('Materi Pokok / Judul Topik').fill('Gerak lurus');
  await journal.getByRole('button', { name: 'Simpan Jurnal' }).click();
  await expect(teacher.getByText('Jurnal berhasil disimpan.')).toBeVisible();

  await teacher.goto('/penugasan');
  await teacher.getByRole('button', { name: 'Terbitkan PR Baru' }).click();
  const homework = teacher.getByRole('dialog', { name: 'Terbitkan Tugas' });
  await homework.getByLabel('Judul Tugas / Materi PR').fill('Soal gerak lurus');
  await homework.getByLabel(/^Petunjuk Buku/).fill('Hal. 45');
  await homework.getByRole('button', { name: 'Terbitkan Sekarang' }).click();
  await expect(teacher.getByText('Tugas Diterbitkan!')).toBeVisible();

  await teacher.goto('/ljk');
  await teacher.getByRole('button', { name: 'Buat Paket LJK Pertama' }).click();
  await teacher.getByLabel('Judul Paket Ujian').fill('UH Gerak');
  // Fills the answer key with the repeating A to D pattern that `answeredSheet` marks on the
  // paper. If one of them changes, the scores below no longer hold.
  await teacher.getByRole('button', { name: 'Isi Pola Otomatis' }).click();
  // Exact, because the name of the button for the first package begins with the same words.
  await teacher.getByRole('button', { name: 'Buat Paket LJK', exact: true }).click();
  const photo = await answeredSheet(teacher);
  await teacher.getByRole('button', { name: 'Mulai Scan LJK' }).click();
  await teacher
    .locator('#ljk-upload-file-input')
    .setInputFiles({ name: 'lembar.png', mimeType: 'image/png', buffer: photo });
  const score = teacher.locator('#ljk-review-score');
  // 19 of 20 answers are right, and 19 / 20 makes 95. Filling in the missing C for question 3 by
  // hand brings the score to 100.
  await expect(score).toHaveText('95');
  await teacher
    .getByRole('group', { name: 'Jawaban soal 3', exact: true })
    .getByRole('button', { name: 'C' })
    .click();
  await expect(score).toHaveText('100');
  await teacher.getByRole('button', { name: 'Simpan & Lanjut' }).click();
  await expect(teacher.getByText(/^Ayu Lestari • Skor 100/)).toBeVisible();

  // The exam's score must have arrived among Ayu's marks by itself; the final test's 88 is then
  // typed in. `printReportCard` weighs these two marks.
  await teacher.goto('/siswa');
  await teacher.getByRole('button', { name: /Ayu Lestari/ }).click();
  await expect(teacher.getByText('Fisika - Ulangan Harian')).toBeVisible();
  await teacher.getByRole('button', { name: 'Input Baru' }).click();
  const grade = teacher.getByRole('dialog', { name: 'Tambah Nilai' });
  await grade.getByLabel('Jenis Tugas / Evaluasi').fill('PAS');
  await grade.getByLabel('Skor / Nilai').fill('88');
  await grade.getByRole('button', { name: 'Simpan' }).click();
  await expect(teacher.getByText('Fisika - PAS')).toBeVisible();
}

/** A project, a prayer and a talk. */
export async function care(teacher: Page) {
  await teacher.goto('/p5');
  await teacher.getByRole('button', { name: 'Kelola Projek P5' }).first().click();
  await teacher.getByRole('button', { name: 'Buat Projek P5 Pertama Sekarang' }).click();
  await teacher.getByLabel('Nama / Judul Projek').fill('Kebun Sekolah');
  await teacher.getByRole('button', { name: 'Kelas XI-1', exact: true }).click();
  await choose(teacher, 'Tema P5 Resmi', 'Kearifan Lokal');
  await teacher.getByRole('button', { name: 'Kreatif' }).click();
  await teacher.getByRole('button', { name: 'Simpan Projek P5' }).click();
  // Grades are filled in for everybody at once, after a question; one button of Ayu's, now
  // pressed, stands for the rest.
  await teacher.getByRole('button', { name: 'Input Nilai' }).click();
  await teacher.getByRole('button', { name: 'Set Default BSH' }).click();
  await teacher.getByRole('button', { name: 'Ya, Isi Semua BSH' }).click();
  await expect(
    teacher.getByRole('group', { name: 'Ayu Lestari, Beriman' }).getByRole('button', { name: 'BSH,' }),
  ).toHaveAttribute('aria-pressed', 'true');

  await teacher.goto('/ibadah');
  await teacher.getByText('Kolektif', { exact: true }).click();
  // The class field is a search box: the text narrows the list, and the option still has to be
  // clicked.
  await teacher.getByRole('combobox', { name: 'Kelas' }).fill('XI-1');
  await teacher.getByRole('option', { name: 'XI-1', exact: true }).click();
  await teacher.getByRole('button', { name: 'Simpan Absensi Kolektif (XI-1)' }).click();
  await expect(teacher.getByText('Berhasil', { exact: true })).toBeVisible();

  await teacher.goto('/bk');
  await teacher.getByRole('button', { name: 'Catat Bimbingan' }).click();
  // Typed in small letters, so the search has to find Bima without regard to case.
  await teacher.getByPlaceholder('Ketik min. 3 huruf nama/NIS siswa...').fill('bima');
  await teacher.getByRole('button', { name: /Bima Saputra/ }).click();
  await teacher.getByLabel('Komponen Program').fill('Layanan Responsif');
  await teacher.getByLabel('Bidang Layanan').fill('Pribadi');
  await teacher.getByLabel('Bentuk Layanan').fill('Konseling Individual');
  await teacher.getByLabel('Kondisi/Permasalahan Konseli').fill('Sering tidak masuk');
  await teacher.getByLabel('Hasil yang Ingin Dicapai').fill('Hadir kembali');
  await teacher.getByLabel('Tindak Lanjut').fill('Bertemu pekan depan');
  await teacher.getByRole('button', { name: 'Simpan Rekam' }).click();
  await expect(teacher.getByRole('listitem').filter({ hasText: 'Bima Saputra' })).toContainText('SELESAI');

  // The homeroom page shows XI-1 because `hireTeacher` gave this account that class.
  await teacher.goto('/walikelas');
  await expect(teacher.getByRole('heading', { name: /^Kelas XI-1/ })).toBeVisible();
  await expect(teacher.getByText('Ayu Lestari').first()).toBeVisible();
}

/** A bill, its payment, a month's pay and the counted cash. */
export async function keepTheBooks(treasurer: Page) {
  await treasurer.goto('/keuangan');
  // The button that opens the account menu carries the username, and the finance settings lie in
  // that menu.
  await treasurer.getByRole('button', { name: /bendaharabaru/ }).click();
  await treasurer.getByRole('menuitem', { name: 'Pengaturan' }).click();
  await treasurer.getByRole('button', { name: 'Tambah Tagihan' }).click();
  await treasurer.getByLabel('Nama Tagihan').fill('SPP');
  // This rate comes back as the amount on the receipt and as the cash in the safe, and the
  // letterhead line below as the receipt's heading.
  await treasurer.getByLabel(/^Tarif Default/).fill('150000');
  await treasurer.getByRole('tab', { name: 'Kop Kuitansi' }).click();
  await treasurer.getByLabel(/^Baris 1/).fill('Yayasan Baru');
  await treasurer.getByRole('button', { name: /^Simpan/ }).click();
  await expect(treasurer.getByText('Pengaturan Keuangan berhasil diperbarui!')).toBeVisible();

  await findAtCounter(treasurer, 'Ayu');
  // `force` skips Playwright's checks that the box can be clicked as it stands, such as whether
  // something else lies over it.
  await treasurer.getByRole('checkbox', { name: /^Juli/ }).check({ force: true });
  await treasurer.getByRole('button', { name: 'Konfirmasi Bayar' }).click();
  await treasurer.getByRole('table', { name: 'Riwayat Transaksi' }).getByRole('button').first().click();
  const receipt = treasurer.getByRole('dialog', { name: 'Detail Transaksi' });
  await expect(receipt).toContainText('Rp 150.000');
  await expect(receipt).toContainText('Yayasan Baru');

  await openFinance(treasurer, 'Penggajian');
  // A locator is looked up anew at each use, so `row` still finds the right line after the rate
  // has been saved. The rate comes first, as the pay is worked out from it.
  const row = treasurer.getByRole('row', { name: /Sri Lestari/ });
  await row.getByRole('button', { name: 'Setel Tarif Gaji' }).click();
  await treasurer.getByLabel('Gaji Pokok').fill('100000');
  await treasurer.getByRole('button', { name: 'Simpan Tarif' }).click();
  await row.getByRole('button', { name: 'Proses Gaji' }).click();
  await treasurer.getByRole('button', { name: 'Terbitkan Slip Draf' }).click();
  await treasurer.getByRole('button', { name: 'Ya, Terbitkan' }).click();
  // Waits until every dialog has closed, so that the slip is issued before the page is left.
  await expect(treasurer.getByRole('dialog')).toHaveCount(0);

  // What the counter took lies in the safe.
  await openFinance(treasurer, 'Buku Kas Umum');
  await treasurer.getByRole('button', { name: 'TUTUP BUKU' }).click();
  const closing = treasurer.getByRole('dialog', { name: 'Tutup Buku (Opname Kas)' });
  // The cash on hand equals Ayu's one payment of Rp 150.000. The pay of Rp 100.000 is only a draft
  // and isn't taken off.
  await expect(closing).toContainText('Rp 150.000');
  // Types digit by digit, so the field gets real key events instead of one finished value.
  await closing.getByLabel('Jumlah Uang Fisik (Brankas)').pressSequentially('150000');
  await closing.getByRole('button', { name: 'Simpan Tutup Buku' }).click();
  await expect(closing).toBeHidden();
}

/**
 * Needs the draft slip from `keepTheBooks`. The amount is checked before approval: Rp 100.000 is
 * the basic pay alone.
 */
export async function approvePay(principal: Page) {
  await openFinance(principal, 'Penggajian');
  await principal.getByRole('tab', { name: 'Persetujuan' }).click();
  await expect(principal.getByRole('row', { name: /Sri Lestari/ })).toContainText('Rp 100.000');
  await principal.getByRole('button', { name: 'Setujui Seluruh Draft' }).click();
  await principal.getByRole('button', { name: 'Ya, Setujui Semua' }).click();
  await expect(principal.getByText('Seluruh slip gaji berhasil disetujui.')).toBeVisible();
}

/** The school's first projector, asked for by somebody without an account. */
export async function lendProjector(keeper: Page, pupil: Page) {
  await keeper.goto('/inventaris');
  // This button belongs to an inventory that is still empty, so the step works only for the first
  // item.
  await keeper.getByRole('button', { name: 'Tambah Aset Pertama' }).click();
  const asset = keeper.getByRole('dialog', { name: 'Tambah Aset Baru' });
  await asset.getByLabel('Nama Barang').fill('Proyektor');
  // The pupil's page can find the projector only if it may be borrowed.
  await asset.getByLabel('Dapat Dipinjam').check();
  await asset.getByRole('button', { name: 'Simpan Data Aset' }).click();
  await expect(asset).toBeHidden();

  await pupil.goto(`/public/peminjaman/${SCHOOL}`);
  await pupil.getByPlaceholder('Ketik nama atau kode barang...').fill('proyek');
  await pupil.getByRole('option', { name: /Proyektor/ }).click();
  await pupil.getByLabel('Nama Lengkap').fill('Ayu Lestari');
  await pupil.getByLabel('Keperluan').fill('Presentasi');
  await pupil.getByLabel('Nomor WhatsApp').fill('081234567890');
  await pupil.getByRole('button', { name: 'Ajukan Permohonan Peminjaman' }).click();
  await expect(pupil.getByText('Pengajuan Berhasil')).toBeVisible();

  // The keeper's page has been open since before the request came in; from here the keeper goes to
  // the loans and handles it in Ayu's row.
  await keeper
    .getByRole('button', { name: /Pinjam/ })
    .first()
    .click();
  await leaveMenu(keeper);
  await keeper
    .getByRole('row', { name: /Ayu Lestari/ })
    .getByRole('button', { name: 'Proses' })
    .click();
  await keeper.getByRole('button', { name: 'Setujui & Pinjamkan' }).click();
  // The offer to write to Ayu shows that the loan was approved; the step ends there and sends no
  // message.
  await expect(keeper.getByText('Kirim notifikasi ke Ayu Lestari via WhatsApp?')).toBeVisible();
}

/** Resolves to the code that the printed card carries. */
export async function printReportCard(principal: Page): Promise<string> {
  await principal.goto('/eraport');
  await principal.getByRole('button', { name: 'Data Siswa & Rapor' }).first().click();
  await leaveMenu(principal);
  await principal.getByRole('button', { name: 'Buka Kelas XI-1' }).first().click();
  // Kept as a locator because it is clicked twice. The first click leads to the weights, which
  // this school hasn't set yet; only the second, after they are saved, leads to the card.
  const print = principal
    .getByRole('row', { name: /Ayu Lestari/ })
    .getByRole('button', { name: 'Cetak', exact: true });
  await print.click();
  await principal.getByRole('button', { name: 'Atur Bobot Sekarang' }).click();
  await principal.getByRole('radio', { name: /^Ujian Semester/ }).check();
  await principal.getByRole('button', { name: 'Simpan & Terapkan Bobot' }).click();
  await expect(principal.getByText('Bobot Berhasil Disimpan')).toBeVisible();
  await print.click();
  await principal.getByRole('radio', { name: 'Rapor Akhir' }).check();
  // Worked out, 0.6 × 100 + 0.4 × 88 is 60 + 35.2 = 95.2, which the card shows as 95. The word
  // boundary in the pattern below keeps a longer number such as 950 from passing.
  const card = principal.locator('#printable-area-rapor');
  // 60 % of the exam's 100 and 40 % of the final test's 88.
  await expect(card.getByRole('row', { name: /Fisika\s+95\b/ })).toBeVisible();
  const code = card.getByText(/^VALIDASI: /);
  await expect(code).toBeVisible();
  // Only the code itself is returned, without the label printed before it, so a caller can type it
  // in as it is.
  return (await code.innerText()).replace('VALIDASI: ', '');
}

/**
 * Has to run before `moveEverybodyUp`: the three archived pupils are all that were imported, and
 * Bima is still one of them.
 */
export async function closeSemester(admin: Page) {
  await admin.goto('/eraport');
  await admin.getByRole('button', { name: 'Bundling Rapor & Tutup Semester' }).click();
  await admin.getByRole('button', { name: 'Simpan Bundel Rapor & Estafet' }).click();
  await expect(admin.getByText(/Siswa Diarsipkan: 3 siswa/)).toBeVisible();
}

/** Bima moves away with a letter, the eldest leave, and everybody else goes up a class. */
export async function moveEverybodyUp(office: Page) {
  // The letter is printed while Bima is still on the list of pupils. Printing it doesn't remove
  // him; that is done separately on the pupils' page.
  await office.goto('/surat');
  await office.getByRole('button', { name: 'Mutasi & Pindah' }).click();
  await office.getByLabel('Pilih Data Siswa').fill('bima');
  await office.getByRole('option', { name: /Bima/ }).click();
  await office.getByLabel('Sekolah Tujuan').fill('SMA Tujuan');
  await office.getByLabel('Alasan Pindah').fill('Ikut orang tua');
  await office.getByRole('button', { name: 'Lihat Pratinjau' }).click();
  await office.getByRole('button', { name: 'Cetak & Terbitkan' }).click();
  await expect(office.getByText('PDF Surat Pindah untuk Bima Saputra berhasil dicetak!')).toBeVisible();
  await office.goto('/tu');
  await office.getByRole('row', { name: /Bima/i }).getByRole('button', { name: 'Mutasi/Keluarkan' }).click();
  await office.getByLabel('Sekolah Tujuan').fill('SMA Tujuan');
  await office.getByLabel('Alasan Mutasi').fill('Ikut orang tua');
  await office.getByRole('button', { name: 'Ya, Proses Mutasi' }).click();
  await expect(office.getByText('Siswa telah dimutasi keluar.')).toBeVisible();

  // Class XII graduates before XI-1 moves up. In the other order Ayu would already be in XII-1 and
  // would leave together with Citra. The count of one class is Citra's XII-1.
  await office.getByRole('button', { name: 'Naik Kelas', exact: true }).click();
  await office.getByRole('button', { name: /Kelulusan Kelas XII/ }).click();
  await office.getByRole('button', { name: 'Luluskan (1 Kelas)' }).click();
  await office.getByRole('button', { name: 'Ya, Luluskan' }).click();
  await expect(office.getByText('Siswa Kelas XII telah diluluskan.')).toBeVisible();
  await office.getByRole('button', { name: 'Naik Kelas', exact: true }).click();
  await office.getByRole('button', { name: /Kenaikan Linier/ }).click();
  await office.getByLabel('Pilih Kelas Asal').click();
  await office.getByRole('option', { name: 'XI-1' }).click();
  // The name that the graduates have just left free becomes Ayu's new class.
  await office.getByLabel('Ubah Menjadi (Kelas Tujuan)').fill('XII-1');
  await office.getByRole('button', { name: 'Terapkan Pemindahan' }).click();
  await office.getByRole('button', { name: 'Ya, Lanjutkan' }).click();
  await expect(office.getByText('Seluruh siswa Kelas XI-1 berhasil dipindah ke XII-1.')).toBeVisible();
}

/** The backup comes first; then the daily rows go, and the archive keeps what they said. */
export async function archiveYear(principal: Page) {
  await principal.goto('/pengaturan');
  // Listens before the click, as the download may begin at once; the file's name is checked before
  // anything is deleted.
  const backup = principal.waitForEvent('download');
  await principal.getByRole('button', { name: 'Unduh', exact: true }).click();
  expect((await backup).suggestedFilename()).toMatch(/^Backup_.*\.xlsx$/);
  await principal.getByRole('button', { name: 'OK' }).click();
  await principal.getByRole('button', { name: 'Wipe Data' }).click();
  // The deletion asks for this word to be typed out before its button is used.
  await principal.getByLabel('Ketik HAPUS').fill('HAPUS');
  await principal.getByRole('button', { name: 'Arsipkan & Hapus' }).click();
  await expect(principal.getByText('Berhasil & Terarsip!')).toBeVisible();
  await principal.getByRole('button', { name: 'OK' }).click();
}

export async function findAtCounter(treasurer: Page, name: string) {
  // Each call opens the counter afresh, so nothing is left of a pupil chosen before.
  await openFinance(treasurer, 'Kasir Utama');
  await treasurer.getByRole('button', { name: 'KETIK NAMA / NIS' }).click();
  // The keys go to whatever has the focus, so the button before it must have put the cursor into
  // the search field.
  await treasurer.keyboard.type(name);
  // `name` is used as a pattern, so part of a name is enough, but characters with a meaning in
  // regular expressions would not be taken literally.
  await treasurer.getByRole('option', { name: new RegExp(name) }).click();
}
