/*
 * Takes exams from the form to the stored marks: sheets are printed to PDF, filled in and
 * photographed by helpers, then held before a simulated camera and read by the scanner. KEY is the
 * answer pattern that the sheets and the expected results are derived from, and openExams is the
 * common way into the exam page. The order of photos, names and stored rows has to agree, because
 * results are compared by position. Later tests cover the form's unfinished input, piles of
 * similar sheets, scanning offline and keys taken from the question bank.
 */
import type { Page } from '@playwright/test';
import { scanAnswerSheet } from '../src/exams/engine/scan.ts';
import type { AnswerMap } from '../src/exams/engine/types.ts';
import { fillInSheet, photographOtherSheet, photographSheet, printedPaper } from './answerSheets.ts';
import { cameraInHand } from './film.ts';
import { DESKTOP, expect, goOffline, PHONE, signInOn, test } from './journey.ts';

const EXAM = { questionCount: 20, optionCount: 4 };
const LETTERS = ['A', 'B', 'C', 'D'] as const;
/**
 * Questions count from 1 and the letters repeat by fours: 1 is A, 2 is B, 3 is C, 4 is D and 5 is
 * A again. The tests expect "Isi Pola Otomatis" to fill in the same pattern.
 */
const KEY = Object.fromEntries(
  Array.from({ length: EXAM.questionCount }, (_, at) => [at + 1, LETTERS[at % 4]!]),
) as AnswerMap;

const openExams = async (page: Page) => {
  // An init script runs before the page's own scripts on each load, so it has to be added ahead of
  // goto. The key ends in guru, the user these tests sign in with.
  await page.addInitScript(() => localStorage.setItem('tavinelo_tour_ljk_v1_guru', 'true'));
  await page.goto('/ljk');
};

test('an exam is made, printed, corrected with the phone and stands in the book of grades', async ({
  browser,
  page,
  signIn,
  school,
  baseURL,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('guru');
  await openExams(page);
  await page.getByRole('button', { name: 'Buat Paket', exact: true }).click();
  await page.getByLabel('Judul Paket Ujian').fill('UH Pantun');
  await page.getByRole('button', { name: 'Isi Pola Otomatis' }).click();
  await page.getByRole('button', { name: 'Buat Paket LJK' }).click();
  await expect(page.getByLabel('Pilih paket ujian LJK aktif')).toContainText('UH Pantun');

  await page.getByRole('button', { name: 'Cetak LJK' }).click();
  // The print button becomes enabled when the sheets are ready; names and PDF taken earlier could
  // be incomplete.
  await expect(page.getByRole('button', { name: /^Cetak \d+ Halaman/ })).toBeEnabled();
  // The names are read in the order of the printed sheets, so names[0] belongs to page 1 of the
  // PDF and names[1] to page 2.
  const names = await page
    .locator('#ljk-sheets article p:has-text("Nama:") b:first-of-type')
    .allTextContents();
  const pdf = await page.pdf({ preferCSSPageSize: true });

  // Question 3 of the first and 5 of the second are wrong, as the teacher will see.
  const papers = [await printedPaper(page, pdf, 1), await printedPaper(page, pdf, 2)];
  // The key has C for question 3 and A for question 5, so each sheet has one wrong answer: 19 of
  // 20 makes 95.
  const answers: AnswerMap[] = [
    { ...KEY, 3: 'A' },
    { ...KEY, 5: 'B' },
  ];
  const filled = papers.map((paper, at) => fillInSheet(paper, EXAM, answers[at]!, at));
  for (const [at, paper] of filled.entries()) {
    // The engine first reads smaller photos directly, without browser or camera. If a later step
    // fails, the reading of the printed sheet itself has already been shown to work at this size.
    const photo = photographSheet(paper, at, { width: 880, height: 1173 });
    const reading = scanAnswerSheet(photo, { jumlah_soal: 20, opsi_jawaban: 4 }, 'tavinelo_qr');
    expect(reading.detectedLayout.structureLocked).toBe(true);
    expect(reading.answers).toEqual(answers[at]);
  }

  const photos = filled.map((paper, at) => photographSheet(paper, at));
  // The phone gets a context of its own and signs in separately, so it knows the exam through the
  // backend and not through the desktop page's storage.
  const hand = await browser.newContext({ baseURL, viewport: PHONE, locale: 'id-ID' });
  const phone = await hand.newPage();
  // The camera is replaced before the phone loads its first page, so the scanner finds it when it
  // asks for one. The returned function changes what the camera sees.
  const holdUp = await cameraInHand(phone, photos[0]!);
  await signInOn(phone, 'guru');
  await openExams(phone);
  await phone.getByRole('button', { name: 'Scan LJK', exact: true }).click();
  const score = phone.locator('#ljk-review-score');
  for (const [at, photo] of photos.entries()) {
    await holdUp(photo);
    await expect(phone.getByLabel('Pilih siswa untuk hasil scan ini')).toContainText(names[at]!);
    await expect(score).toHaveText('95');
    if (at === 0) {
      // The student had crossed the letter out: two taps, and the next sheet may come.
      await phone.getByText('Salah / Kosong (1)').click();
      // C is the key for question 3, so this correction lifts the first sheet from 95 to 100. The
      // second sheet stays at 95.
      await phone.getByRole('group', { name: 'Jawaban soal 3' }).getByRole('button', { name: 'C' }).click();
      await expect(score).toHaveText('100');
    }
    await phone.getByRole('button', { name: 'Simpan & Lanjut' }).click();
    // The class has marks for such an evaluation already. One answer holds for the pile.
    if (at === 0) await phone.getByRole('button', { name: 'Ya, Ganti' }).click();
    await expect(phone.getByText('Scanner LJK Live')).toBeVisible();
  }
  await phone.getByRole('button', { name: 'Tutup', exact: true }).click();
  await expect(phone.getByText('2/', { exact: false }).first()).toBeVisible();
  await hand.close();

  // The inner join with nilai yields a row only where the mark has reached the book of grades
  // under the same student, evaluation, subject and semester. Sorting by score puts the corrected
  // first sheet before the second, as names has them.
  const { rows } = await school.db.pg.query(
    `select n.nama, n.skor::int, n.kelas, h.is_synced_nilai as masuk, h.metode_scan
     from ljk_ujian u join ljk_hasil h on h.ujian_id = u.id
     join nilai n on n.nis = h.nis and n.jenis = u.jenis_evaluasi and n.mapel = u.mapel and n.semester = u.semester
     where u.judul = 'UH Pantun' order by n.skor desc`,
  );
  expect(rows).toEqual(
    [100, 95].map((skor, at) => ({
      nama: names[at],
      skor,
      kelas: 'X-1',
      masuk: true,
      // By its squares or by its grid, as the frame was.
      metode_scan: expect.stringMatching(/^auto_/),
    })),
  );
});

test('an exam is stored as its form was filled in, with what was typed and not added yet', async ({
  page,
  signIn,
  school,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('guru');
  await openExams(page);
  await page.getByRole('button', { name: 'Buat Paket', exact: true }).click();
  const counts = page.getByRole('combobox', { name: 'Pilihan jumlah soal' });
  await counts.focus();
  // A letter on the closed list chooses, too.
  await counts.press('3');
  await expect(page.getByLabel('Jumlah soal', { exact: true })).toHaveValue('30');
  // The typed 33 replaces the 30, and the list then sets 25. The last choice has to win, whichever
  // way it was made.
  await page.getByLabel('Jumlah soal', { exact: true }).press('ControlOrMeta+a');
  await page.getByLabel('Jumlah soal', { exact: true }).pressSequentially('33');
  await counts.click();
  await page.getByRole('option', { name: '25 Soal' }).click();
  await page.getByRole('button', { name: 'Tambah', exact: true }).click();
  // The new name is typed but not confirmed, and so are the pasted letters further down.
  // Submitting the form has to take both along.
  await page.getByLabel('Nama evaluasi baru').pressSequentially('Sumatif 7');
  await page.getByRole('button', { name: 'Isi Pola Otomatis' }).click();
  await page.getByRole('button', { name: 'Tempel Cepat' }).click();
  await page.getByLabel('Tempel deretan huruf jawaban').pressSequentially('dd');
  await page.getByRole('button', { name: 'Buat Paket LJK' }).click();
  await expect(page.getByText('siap dipakai')).toBeVisible();
  const { rows } = await school.db.pg.query(
    `select jumlah_soal, kunci_jawaban ->> '1' as satu, kunci_jawaban ->> '3' as tiga from ljk_ujian
     where jenis_evaluasi = 'Sumatif 7'`,
  );
  // The pattern gives A to question 1 and C to question 3. The pasted "dd" covers questions 1 and
  // 2, so 1 becomes D while 3 keeps its C.
  expect(rows).toEqual([{ jumlah_soal: 25, satu: 'D', tiga: 'C' }]);
});

test('a pile in the order of the roll gives each student their own sheet, also between neighbours with the same answers', async ({
  page,
  signIn,
  school,
}) => {
  // This needs an exam of guru to be stored already. It is switched to the grid of another sheet,
  // and the first returned id is the one whose results are checked.
  const { rows: exams } = await school.db.pg.query<{ id: string }>(
    `update ljk_ujian set template_mode = 'external_grid' where pembuat_username = 'guru' returning id`,
  );
  const { id } = exams[0]!;
  // Earlier results would mix with the pile's rows, and students who have one could change who is
  // proposed next.
  await school.db.pg.query('delete from ljk_hasil where ujian_id = $1', [id]);
  // Leaves out question 7, so blank is a sheet with 19 answers.
  const { 7: _, ...blank } = KEY;
  // Sheets 1 and 2 carry the same answers, and so do 3 and 4, so a change of answers can't tell
  // the scanner that a new sheet lies there.
  const pile = [KEY, KEY, blank, blank, KEY];
  const photos = pile.map((answers, at) => photographOtherSheet(answers, at));
  // A phone of a fifth of the speed has the engine's answers later.
  await page.addInitScript(() => {
    const device = Object.assign(window, { isSlow: false });
    // The original method is kept so that the replacement can still send. It is a function and not
    // an arrow because the worker being addressed arrives as this.
    const send = Worker.prototype.postMessage;
    Worker.prototype.postMessage = function (this: Worker, ...message: unknown[]) {
      // The flag is read at each message, so a test can slow the engine down midway. Even without
      // slowness the message goes out through a timer, after the caller has finished.
      setTimeout(() => send.apply(this, message as Parameters<typeof send>), device.isSlow ? 700 : 0);
    };
  });
  const holdUp = await cameraInHand(page, photos[0]!);
  await page.setViewportSize(PHONE);
  await signIn('guru');
  await openExams(page);
  await page.getByRole('button', { name: 'Scan LJK', exact: true }).click();
  await page.getByRole('button', { name: 'Auto-Nilai' }).click();
  const student = page.getByLabel('Pilih siswa untuk hasil scan ini');
  const names: string[] = [];
  for (const [at, photo] of photos.entries()) {
    // From the fourth sheet on the messages are late. That sheet has the same answers as the
    // third, so a late reading of the old one could easily be taken for the new one.
    if (at === 3) await page.evaluate(() => Object.assign(window, { isSlow: true }));
    if (at === 1) {
      // A hand lies over the second sheet at question 10 first. The scanner has to say so instead
      // of accepting the sheet, and then take it once it is uncovered.
      await holdUp(photographOtherSheet(pile[at]!, at, '10B'));
      await expect(page.getByText(/^Soal (9–)?10 tertutup • Angkat tangan$/)).toBeVisible();
    }
    await holdUp(photo);
    // The space after the number keeps #1 from matching #10 and the like.
    await expect(student).toContainText(`#${at + 1} `);
    names.push((await student.textContent())!);
    await page.getByRole('button', { name: 'Simpan Hasil & Lanjut' }).click();
    await expect(page.getByText('Sudah disimpan')).toBeVisible();
    // The rest of the loop is about seeing a saved sheet again and is played with the first sheet
    // alone.
    if (at > 0) continue;
    // Whoever takes it once more by hand, and sees that, hasn't laid down the next one by that.
    await page.getByRole('button', { name: 'Jepret' }).click();
    await page.getByRole('button', { name: 'Scan Ulang' }).click();
    await expect(page.getByText('Sudah disimpan')).toBeVisible();
    // Moved away and back again, the same sheet may as well be its twin's.
    const { width, height } = photo;
    // An even grey picture of the same size, four bytes to a pixel, stands for a view without any
    // sheet.
    await holdUp({ width, height, data: new Uint8ClampedArray(width * height * 4).fill(90) });
    await expect(page.getByText('Sudah disimpan')).toBeHidden();
    await page.waitForTimeout(600);
    await holdUp(photo);
    // This answer says that it is still the same sheet, so no student may be used up by it: the
    // next round expects #2.
    await page.getByRole('button', { name: /^Masih / }).click();
    await expect(page.getByText('Sudah disimpan')).toBeVisible();
  }
  const { rows } = await school.db.pg.query<{ nama: string; jawaban: AnswerMap }>(
    'select nama_siswa as nama, jawaban_siswa as jawaban from ljk_hasil where ujian_id = $1 order by created_at',
    [id],
  );
  // Five rows in the order of saving have to equal the pile, so a sheet that was skipped, stored
  // twice or mixed with its twin would show here.
  expect(rows.map(({ jawaban }) => jawaban)).toEqual(pile);
  for (const [at, { nama }] of rows.entries()) expect(names[at]).toContain(nama);
});

test('the scanner starts for the first time in a room without a connection', async ({ page, signIn }) => {
  await page.setViewportSize(PHONE);
  await signIn('guru');
  // The service worker has to be active before the exams are opened, or it might miss the requests
  // whose files it is to keep.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await openExams(page);
  // Whoever looked at the exams at home finds all parts of the scanner on the phone.
  const keptFiles = () =>
    page.evaluate(async () => {
      const kept = await (await caches.open('on-first-use')).keys();
      return kept.map(({ url }) => url).join();
    });
  // The parts arrive in the background, so each is waited for before the connection is cut.
  for (const part of ['/worker-', '/code.worker-', '.wasm']) await expect.poll(keptFiles).toContain(part);
  await goOffline(page);
  await page.reload();
  await page.getByRole('button', { name: 'Scan LJK', exact: true }).click();
  await expect(
    page.getByText('Anda tetap bisa memakai Unggah Foto LJK atau Uji Simulasi Scan.'),
  ).toBeVisible();

  // On the way to 45 there is a 4, for which no paper is laid out anew.
  await page.getByRole('button', { name: /^Atur Soal & Grid/ }).click();
  await page.getByRole('button', { name: '4×13 (Format 50 No.)' }).click();
  await page.getByLabel('Jumlah Soal').fill('');
  // Typed key by key, the field passes through 4 on its way to 45. The grid of 4 × 13 has 52
  // places, enough for the 45.
  await page.getByLabel('Jumlah Soal').pressSequentially('45');
  await expect(page.getByText('Peta 45 soal (4×13, kapasitas 52)')).toBeVisible();

  await page.getByRole('button', { name: 'Simulasi' }).click();
  await expect(page.locator('#ljk-review-score')).toBeVisible();
});

test('questions are written by the assistant, corrected, kept in a folder, and become an answer key', async ({
  page,
  signIn,
  school,
}) => {
  await page.setViewportSize(DESKTOP);
  await signIn('guru');
  await page.goto('/bank-soal');
  await page.getByRole('button', { name: 'Folder Baru' }).click();
  await page.getByPlaceholder('Nama Folder...').fill('Semester Genap');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Semester Genap', exact: true }).click();
  await page.getByRole('button', { name: 'Buat Soal' }).click();
  await page.getByRole('dialog').getByRole('combobox').selectOption('MULTIPLE_CHOICE');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await page.getByLabel('MATA PELAJARAN').fill('IPA');
  await page.getByLabel('BAB / TOPIK').fill('Zat');
  await page.getByRole('button', { name: 'GENERATE SOAL' }).click();
  await page.getByLabel('Pertanyaan 1').fill('Es mencair. Permukaan air…');
  await page.getByRole('radio', { name: 'B jawaban benar soal 1' }).click();
  // Tab leads from the question through the answer fields, and typing has to replace what the
  // assistant wrote. The third text ends up as answer C, which the stored row confirms.
  await page.getByLabel('Pertanyaan 1').press('Tab');
  for (const answer of ['tetap tinggi', ' naik', 'turun sedikit']) {
    await page.keyboard.type(answer);
    await page.keyboard.press('Tab');
  }
  await page.getByLabel('JUDUL KUIS / BANK SOAL').fill('Wujud Zat');
  await page.getByRole('button', { name: 'Simpan Bank Soal' }).click();
  await page.getByRole('button', { name: 'Semester Genap', exact: true }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Wujud Zat' })).toContainText('IPA');
  // The join drops a quiz that has no folder, so a row also proves that the chosen folder was
  // stored. The subject stands in brackets before the title.
  const { rows } = await school.db.pg.query(
    `select content->0->>'soal' as soal, content->0->>'jawaban' as jawaban, content->0->'opsi'->>'C' as c, name
     from game_bank_soal join game_folders f on f.id = folder_id where title = '[IPA] Wujud Zat'`,
  );
  expect(rows).toEqual([
    { soal: 'Es mencair. Permukaan air…', jawaban: 'B', c: 'turun sedikit', name: 'Semester Genap' },
  ]);

  await openExams(page);
  await page.getByRole('button', { name: 'Buat Paket', exact: true }).click();
  await page.getByRole('button', { name: 'Bank Soal' }).click();
  await page.getByRole('button', { name: /Wujud Zat/ }).click();
  // The bank's five questions fill five of the exam's 20 keys, and the corrected B has to arrive
  // as the key of question 1.
  await expect(page.getByText('5/20')).toBeVisible();
  await expect(
    page.getByRole('group', { name: 'Kunci soal 1', exact: true }).getByRole('button', { name: 'B' }),
  ).toHaveAttribute('aria-pressed', 'true');
});
