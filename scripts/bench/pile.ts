/**
 * A pile of forty answer sheets under the phone: printed, filled in, filmed and corrected, half of it without a
 * connection. `npx tsx scripts/bench/pile.ts 4` lays a new sheet every four seconds. Prints; judges nothing.
 */
import { chromium, type Page } from '@playwright/test';
import type { AnswerMap } from '../../src/exams/engine/types.ts';
import { fillInSheet, photographSheet, printedPaper } from '../../tests/answerSheets.ts';
import buildApp from '../../tests/buildApp.ts';
import { cameraSeeing } from '../../tests/film.ts';
import { DESKTOP, goOffline, PHONE, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { print, timed } from './tools/lines.ts';
import { withSchool } from './tools/school.ts';

/**
 * A desk browser makes the exam and prints it, the sheets are filled in and turned into a film,
 * and a second browser scans that film as its camera. The answers given to each sheet travel along
 * and are compared at the end with what the database holds. The network goes off halfway through
 * the pile and comes back only after the last scan, so the closing figures also cover results that
 * had to wait on the phone. Both arguments are optional: seconds per sheet, then the number of
 * sheets.
 */
const [seconds = 4, wanted = 40] = process.argv.slice(2).map(Number);
const EXAM = { questionCount: 20, optionCount: 4 };
const LETTERS = ['A', 'B', 'C', 'D'] as const;
const TITLE = 'Tumpukan Ulangan';

/** Each student answers differently; some leave a question out. */
const answersOf = (sheet: number): AnswerMap =>
  Object.fromEntries(
    Array.from({ length: EXAM.questionCount }, (_, at) => [
      at + 1,
      LETTERS[(at + (at % 5 < sheet % 4 ? sheet : 0)) % 4]!,
    ]).filter(([number]) => (Number(number) * 7 + sheet) % 23 !== 0),
  );

/**
 * The init script acts only on pages loaded after it, so it has to be added before the address is
 * opened.
 */
const openExams = async (page: Page, username: string) => {
  await page.addInitScript(name => localStorage.setItem(`tavinelo_tour_ljk_v1_${name}`, 'true'), username);
  await page.goto('/ljk');
};

/**
 * What a student is known to have marked. The scanning loop changes the answers of sheets it
 * corrects by hand, so that the final comparison expects the corrected letter.
 */
interface Sheet {
  nis: string;
  answers: AnswerMap;
}

/** Makes the exam and takes its sheets from the printer. */
async function printSheets(page: Page): Promise<{ sheets: Sheet[]; pdf: Buffer }> {
  await openExams(page, 'guru');
  await page.getByRole('button', { name: 'Buat Paket', exact: true }).click();
  await page.getByLabel('Judul Paket Ujian').fill(TITLE);
  await page.getByRole('button', { name: 'Pilih Semua' }).click();
  // Under a name of its own: the class has marks for the usual ones, and the scanner would ask about them.
  await page.getByRole('button', { name: 'Tambah', exact: true }).click();
  await page.getByLabel('Nama evaluasi baru').fill(TITLE);
  await page.getByRole('button', { name: 'Simpan', exact: true }).click();
  await page.getByRole('button', { name: 'Isi Pola Otomatis' }).click();
  await page.getByRole('button', { name: 'Buat Paket LJK' }).click();
  await page.getByRole('button', { name: 'Cetak LJK' }).click();
  await page.getByRole('button', { name: /^Cetak \d+ Halaman/ }).waitFor();
  const numbers = await page
    .locator('#ljk-sheets article p:has-text("Nama:") b:last-of-type')
    .allTextContents();
  // The place in this list is also the page in the PDF: sheet 0 is filled in on page 1. A class
  // smaller than the wanted number simply gives fewer sheets.
  const sheets = numbers.slice(0, wanted).map((nis, at) => ({ nis, answers: answersOf(at) }));
  return { sheets, pdf: await page.pdf({ preferCSSPageSize: true, pageRanges: `1-${sheets.length}` }) };
}

await buildApp();
await withSchool(
  'full',
  async ({ backend, db }) => {
    const desk = await chromium.launch({ executablePath: findBrowser() });
    const page = await desk.newPage({ baseURL: backend.url, viewport: DESKTOP, locale: 'id-ID' });
    await signInOn(page, 'guru');
    const { sheets, pdf } = await timed('make the exam and print it', () => printSheets(page));
    const film = await timed('fill in and film the sheets', async () => {
      const pictures = [];
      for (const [at, { answers }] of sheets.entries())
        pictures.push(
          photographSheet(fillInSheet(await printedPaper(page, pdf, at + 1), EXAM, answers, at), at),
        );
      // For the last second of each the hand changes sheets.
      return cameraSeeing('pile', pictures, seconds - 1, true);
    });
    await desk.close();

    // The film is part of the launch options, so the scanner needs a browser of its own.
    const browser = await chromium.launch(film);
    const phone = await browser.newPage({ baseURL: backend.url, viewport: PHONE, locale: 'id-ID' });
    await signInOn(phone, 'guru');
    await openExams(phone, 'guru');
    const start = Date.now();
    await phone.getByRole('button', { name: 'Scan LJK', exact: true }).click();
    const save = phone.getByRole('button', { name: 'Simpan & Lanjut' });
    const number = phone.getByRole('dialog').getByText(/^NIS \d+/);
    // Student number to the milliseconds at which the sheet was first saved. Its size decides when
    // the loop ends, which sheets are corrected and when the network goes.
    const seen = new Map<string, number>();
    let [first, taken] = [0, 0];
    // Gives up after four times what laying each sheet once would take: 40 sheets at 4 seconds
    // allow 640 seconds.
    while (seen.size < sheets.length && Date.now() - start < sheets.length * seconds * 4000) {
      await save.waitFor({ timeout: 120_000 });
      first ||= Date.now() - start;
      const nis = (await number.first().textContent())!.match(/\d+/)![0];
      // Two sheets are put right by hand: their third question.
      if (seen.size < 2 && !seen.has(nis)) {
        const sheet = sheets.find(each => each.nis === nis)!;
        // Any letter but the one on paper: B becomes A, and A becomes B. The third sheet leaves
        // question 3 out, so there it would be A.
        const letter = LETTERS.find(each => each !== sheet.answers[3])!;
        const row = phone.getByRole('group', { name: 'Jawaban soal 3', exact: true });
        await row.getByRole('button', { name: letter }).click();
        sheet.answers[3] = letter;
      }
      await save.click();
      // Counts every save, also those cancelled just below, so 43 saves of 40 sheets are reported
      // as 3 taken twice.
      taken++;
      // Lying there a second time, a sheet that was put right by hand must not undo that.
      if (seen.has(nis) && (await phone.getByText('Ganti Hasil Sebelumnya?').isVisible())) {
        await phone.getByRole('button', { name: 'Batal' }).click();
        await phone.getByRole('button', { name: 'Scan Ulang' }).click();
      }
      // Comes after the question about replacing, which must still tell a new sheet from a
      // repeated one. Keeping the first time makes the latest entry the moment the last new sheet
      // was read.
      if (!seen.has(nis)) seen.set(nis, Date.now() - start);
      if (seen.size === Math.floor(sheets.length / 2)) await goOffline(phone);
      // Without this the next round could find the same button still standing and count one result
      // twice.
      await save.waitFor({ state: 'hidden' });
    }
    const last = Math.max(...seen.values());
    print('first sheet read after', [first / 1000, 's']);
    print(`${seen.size} of ${sheets.length} sheets, a new one every ${seconds} s`, [last / 1000, 's']);
    print('for each of them', [last / 1000 / seen.size, 's']);
    print('sheets taken twice', [taken - seen.size, '']);
    await phone.context().setOffline(false);
    // Results are joined loosely to the book of grades, so one whose mark has not arrived still
    // appears, with null as its grade.
    const stored = async () => {
      const { rows } = await db.pg.query<{
        nis: string;
        jawaban: AnswerMap;
        skor: number;
        nilai: number | null;
      }>(
        `select h.nis, jawaban_siswa as jawaban, skor_akhir::int as skor, n.skor::int as nilai
         from ljk_ujian u join ljk_hasil h on h.ujian_id = u.id
         left join nilai n on n.nis = h.nis and n.jenis = u.jenis_evaluasi and n.mapel = u.mapel
           and n.semester = u.semester and n.tahun_ajaran = u.tahun_ajaran
         where u.judul = $1`,
        [TITLE],
      );
      return rows;
    };
    await timed('everything stored, once connected again', async () => {
      const end = Date.now() + 120_000;
      // A null grade never equals a score, so this waits until as many results have their mark as
      // sheets were seen. After two minutes it goes on without failing, and the figures below show
      // what is lacking.
      while (
        (await stored()).filter(({ skor, nilai }) => skor === nilai).length < seen.size &&
        Date.now() < end
      )
        await phone.waitForTimeout(500);
    });
    const rows = await stored();
    let [wrong, open] = [0, 0];
    for (const { nis, answers } of sheets) {
      const read = rows.find(row => row.nis === nis)?.jawaban;
      for (let question = 1; read && question <= EXAM.questionCount; question++) {
        // A question left out on paper and not read either is undefined on both sides, and counts
        // as right.
        if (read[question] === answers[question]) continue;
        // Paper B read as C is wrong, and so is a letter read where nothing was marked. A double
        // mark, or none read where there was one, is left open for the teacher. Sheets without a
        // stored result are counted in neither.
        if (read[question] && read[question] !== 'DOUBLE') wrong++;
        else open++;
      }
    }
    print('wrong marks, marks left open', [wrong, ''], [open, '']);
    print('scores in the book of grades', [rows.filter(({ skor, nilai }) => skor === nilai).length, '']);
    await browser.close();
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
