/*
 * Playwright tests that follow a report card from the screen to paper, to the validation page and
 * into the archive. printedPages renders the page to PDF and returns the words sheet by sheet, and
 * scan reads the code off a screenshot, so paper and code are judged by what a reader would get.
 * The first tests come from a table of query strings and expected sheet counts. The later ones
 * sign in and change rows or block requests behind the page's back, so each such step has to stand
 * before the load or click that should notice it.
 */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { Locator, Page } from '@playwright/test';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { DESKTOP, expect, PHONE, test } from './journey.ts';

const PAGE = '/tests/pages/rapor.html';

// The code on a card is as small as on paper.
test.use({ viewport: DESKTOP, deviceScaleFactor: 3 });

/** What a phone's camera reads off a printed code. */
async function scan(code: Locator): Promise<string> {
  // The reader gets its binary from the installed package, so nothing has to be fetched while the
  // test runs. Copying into a new Uint8Array gives a buffer of exactly the file's length, whereas
  // a Node Buffer may be a view into a larger one.
  const wasm = await readFile(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'));
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });
  const [found] = await readBarcodes(new Blob([new Uint8Array(await code.screenshot())]));
  // A picture without a readable code gives an empty string, so the caller fails on its own match
  // and not on an undefined result.
  return found?.text ?? '';
}

/** The words on each printed page. */
async function printedPages(page: Page): Promise<string[]> {
  // The paper size comes from the page's own CSS; another size would move the breaks that the
  // tests count. The copy is there because pdf.js wants a plain Uint8Array and not a Buffer.
  const data = new Uint8Array(await page.pdf({ preferCSSPageSize: true }));
  const pdf = await getDocument({ data, verbosity: 0 }).promise;
  return Promise.all(
    Array.from({ length: pdf.numPages }, async (_, at) => {
      // pdf.js counts pages from 1, the array from 0. Items that only mark structure have no str
      // and add an empty word.
      const { items } = await (await pdf.getPage(at + 1)).getTextContent();
      const words = items.map(item => ('str' in item ? item.str : '')).join(' ');
      // With runs of white space made one and the ends trimmed, patterns can use single spaces and
      // anchor on the end of a sheet.
      return words.replace(/\s+/g, ' ').trim();
    }),
  );
}

// The numbers are sheets per card, in the order of the cards: [1, 1, 2, 2] stands for four cards
// on six printed pages.
for (const [what, asked, sheets] of [
  ['mid-semester cards of 2013', 'kur=K13&mode=PTS&ekskul&mapel=2,12,15', [1, 1, 1]],
  ['concise cards', 'kur=K13&format=ringkas&ekskul&semester=Genap&mapel=10,16', [1, 1]],
  ['final cards', 'kelas=XI-1&mapel=9,10,13,15', [1, 1, 2, 2]],
  ['cards with long texts', 'kelas=XI-1&mode=PTS&ekskul&panjang&mapel=2,14,21', [1, 2, 3]],
] as const) {
  test(`${what}: every sheet is worth its paper, and the last one says how many there are`, async ({
    page,
  }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.goto(`/tests/pages/kartu.html?${asked}`);
    // A card tries first whether it can do with fewer sheets.
    await expect(async () => {
      // Pages and cards are read afresh on each try, because the loop below uses up the list of
      // pages.
      const pages = await printedPages(page);
      const cards = await page.locator('[data-sheet]').all();
      for (const [at, count] of sheets.entries()) {
        // A card of three sheets must carry the marks for 2 and 3, in that order; a card of one
        // sheet must carry none.
        const marks = await cards[at]!.getByText('Lanjut Halaman').allInnerTexts();
        expect(marks).toEqual(Array.from({ length: count - 1 }, (_, mark) => `Lanjut Halaman ${mark + 2}`));
        // Taking the sheets off the front leaves the next card at index 0. With [1, 2, 3] the
        // cards get page 1, pages 2 to 3 and pages 4 to 6.
        const card = pages.splice(0, count);
        const [first, last] = [card[0], card.at(-1)];
        // Comparing with [first] fails both when the heading is missing and when a later sheet
        // repeats it.
        expect(card.filter(text => text.includes('LAPORAN HASIL BELAJAR'))).toEqual([first]);
        // Signatures stand with their titles, below a subject at the least.
        expect(last).toMatch(
          /\d+ [A-Z][\w -]+ \d\d .*Ketidakhadiran.*Orang Tua.*Wali Kelas.*S\.Pd\..*Kepala Sekolah.*Endang.*NIP/,
        );
        // Three sheets end in "Halaman : 3 / 3", a single one in "Halaman : 1".
        expect(last).toMatch(new RegExp(`Halaman : ${count > 1 ? `${count} / ` : ''}${count}$`));
      }
      // Whatever is left over belongs to no card, for instance a blank sheet at the end.
      expect(pages).toEqual([]);
    }).toPass();
  });
}

test('a printed card proves itself to a stranger, and a changed code does not', async ({
  page,
  signIn,
  school,
  browser,
}) => {
  await signIn('kepsek');
  await page.goto(`${PAGE}?kelas=X-1`);
  const cards = page.locator('[data-sheet]');
  await expect(cards).toHaveCount(8);
  const second = cards.nth(1);
  const name = await second.locator('dd').first().innerText();
  await second.getByLabel('Kode validasi rapor').scrollIntoViewIfNeeded();
  const link = await scan(second.locator('div:has(> [aria-label="Kode validasi rapor"])'));
  expect(link).toMatch(/\/validasi\/[\da-f-]{36}\?tipe=PTS&kur=MERDEKA$/);
  // A select without columns still returns one empty row per record, which is enough to count. All
  // eight cards must be on record, not just the one that was scanned.
  await expect
    .poll(async () => (await school.db.pg.query('select from log_dokumen_rapor')).rows.length)
    .toBe(8);

  // A page opened from the browser gets a context of its own, so the session of the signed-in user
  // does not come along.
  const stranger = await browser.newPage({ viewport: PHONE });
  await stranger.goto(link);
  await expect(stranger.getByRole('heading', { name: 'DOKUMEN E-RAPORT RESMI' })).toBeVisible();
  await expect(stranger.getByRole('heading', { name, exact: false })).toHaveText(new RegExp(name, 'i'));
  const code = await stranger.locator('.select-all').innerText();
  await expect(second).toContainText(`VALIDASI: ${code}`);

  // The last digit of the id becomes 0, or 1 if it was 0, so the id always differs but keeps its
  // form.
  await stranger.goto(link.replace(/[\da-f](?=\?)/, digit => (digit === '0' ? '1' : '0')));
  await expect(stranger.getByText('Dokumen Tidak Ditemukan')).toBeVisible();
  await stranger.getByPlaceholder('Masukkan Kode Validasi / ID...').fill(` ${code} `);
  await stranger.keyboard.press('Enter');
  await expect(stranger.getByRole('heading', { name: 'DOKUMEN E-RAPORT RESMI' })).toBeVisible();
  await stranger.close();
});

test('no card is made from half the data, and none is printed that the school has no record of', async ({
  page,
  signIn,
  school,
}) => {
  await signIn('kepsek');
  const printed = () => page.evaluate(() => (window as { printed?: string }).printed ?? '');
  // The stub has to be registered before the page loads. It notes the first card's heading at the
  // moment of printing, which shows later which version went to paper.
  await page.addInitScript(() => {
    window.print = () => {
      Object.assign(window, { printed: document.querySelector('[data-sheet] h2')?.textContent });
    };
  });
  // Both requests fail from the start and are released one after the other, so that loading and
  // recording are each seen to fail alone.
  await page.route('**/rpc/presensi_harian*', route => route.abort());
  await page.route('**/log_dokumen_rapor*', route => route.abort());
  await page.goto(`${PAGE}?kelas=X-1`);
  await expect(page.getByText('Rapor belum bisa disiapkan')).toBeVisible();
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await page.unroute('**/rpc/presensi_harian*');
  await page.getByRole('button', { name: 'Coba lagi' }).click();
  await expect(page.locator('[data-sheet]')).toHaveCount(8);
  const print = page.getByRole('button', { name: 'Cetak Dokumen Rapor' });
  await print.click();
  await expect(page.getByText('Rapor belum dapat dicetak')).toBeVisible();
  expect(await printed()).toBe('');

  await page.unroute('**/log_dokumen_rapor*');
  await page.getByRole('button', { name: 'OK' }).click();
  await print.click();
  await expect.poll(printed).toMatch(/Tengah Semester/);

  // The cards of a class follow a choice a moment later, and the hand may be quicker.
  await page.evaluate(() => {
    // Both clicks happen in one script run, leaving the page no time in between to redraw the
    // cards.
    document.querySelector<HTMLElement>('input[type=radio]:not(:checked)')!.click();
    const buttons = [...document.querySelectorAll('button')];
    buttons.find(({ textContent }) => textContent === 'Cetak Dokumen Rapor')!.click();
  });
  await expect.poll(printed).toMatch(/Rapor Akhir/);

  // A mark that a colleague has corrected meanwhile stands on the card before it is on paper.
  await page.evaluate(() => Object.assign(window, { printed: '' }));
  // The note of the last print was emptied first, or its "Rapor Akhir" would satisfy the final
  // check without a new print.
  await school.db.pg.query("update nilai set skor = 3 where kelas = 'X-1' and mapel = 'Matematika'");
  await print.click();
  await expect(page.getByRole('dialog', { name: 'Data Baru Saja Berubah' })).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('row', { name: /Matematika\s+3\b/ })).toHaveCount(8);
  // Bringing in the new mark does not print by itself; that takes another click.
  expect(await printed()).toBe('');
  await print.click();
  await expect.poll(printed).toMatch(/Rapor Akhir/);
});

test('a card of an earlier semester names the class and the teacher of that time', async ({
  page,
  signIn,
  school,
}) => {
  await school.db.pg.query(
    `update siswa set arsip_akademik = '{"2020-2021_Genap": {"kelas": "IX-B", "wali_kelas": "Wati, S.Pd."}}'
     where id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1'`,
  );
  const card = `${PAGE}?kelas=IX-B&siswa=1&tahun=2020/2021&semester=Genap`;
  await signIn('kepsek');
  await page.goto(card);
  await expect(page.locator('[data-sheet]')).toContainText(/Wali Kelas IX-B,.*Wati, S\.Pd\./);

  // Marks that only the archive has would leave the card empty.
  await school.db.pg.query(
    `update siswa set arsip_akademik = jsonb_set(arsip_akademik, '{2020-2021_Genap,ringkasan_nilai}',
       '{"detail_mapel": {"Fisika": 90}}') where id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1'`,
  );
  await page.goto(card);
  await expect(page.getByText('Semester ini sudah diarsipkan')).toBeVisible();
});

test('a closed semester lies in the backup and in the archive, and its cards are printed no more', async ({
  page,
  signIn,
  school,
}) => {
  // The join keeps only marks of the period that config names, so marks of other semesters do not
  // count.
  const left = async () => {
    const { rows } = await school.db.pg.query(
      "select from nilai join config using (id_sekolah, tahun_ajaran, semester) where id_sekolah = 'SMA_NUSANTARA'",
    );
    return rows.length;
  };
  // Daily rows stay until their semester ends.
  await school.db.pg.exec(`
    update nilai set tahun_ajaran = '2020/2021' where id_sekolah = 'SMA_NUSANTARA';
    update config set tahun_ajaran = '2020/2021' where id_sekolah = 'SMA_NUSANTARA'`);
  // Marks and config were moved to the same year together; moving one alone would leave the join
  // without rows.
  const before = await left();
  await signIn('pemilik');
  await page.goto(`${PAGE}?tutup`);
  await page.getByText('Sekalian Hapus Log Harian Mentah').click();
  const close = page.getByRole('button', { name: 'Bundling & Bersihkan Log Harian' });
  // The phrase is not typed again later, so lower case and a trailing space must be accepted. The
  // button still stays disabled here, as the backup has not been downloaded yet.
  await page.getByPlaceholder('TUTUP SEMESTER').fill('tutup semester ');
  await expect(close).toBeDisabled();
  // The wait begins before the click, so that a quick download is not missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: /Unduh Arsip Dingin/ }).click();
  const backup = JSON.parse(await readFile(await (await download).path(), 'utf8'));
  expect(backup.nilai).toHaveLength(before);
  await page.getByLabel('Batas KKM Estafet').click();
  await page.keyboard.type('7875');
  await close.click();
  await expect(page.getByText('Isi antara 1 dan 100.')).toBeVisible();
  // The field is not clicked again, so typing must replace the refused number. Appended, it would
  // read 787578 and be refused once more.
  await page.keyboard.type('78');
  expect(await left()).toBe(before);
  await close.click();
  await expect(page.getByText('Bundling Semester Selesai!')).toBeVisible();
  expect(await left()).toBe(0);

  await page.goto(`${PAGE}?kelas=X-1`);
  await expect(page.getByText('Semester ini sudah diarsipkan')).toBeVisible();
});
