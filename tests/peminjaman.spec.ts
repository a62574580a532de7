/*
 * Takes loans and damage reports from the request to the stored rows, with the borrower and the
 * storekeeper in separate browser sessions. The small helpers open the loan list, fill the public
 * form and send it, and rows reads the outcome from the database. Several tests cut the connection
 * on purpose, to show that a repeated attempt neither loses nor doubles anything. Tables are
 * truncated at the start of the tests because the final checks compare their whole content.
 */
import type { Page } from '@playwright/test';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, goOffline, leaveMenu, PHONE, signInOn, test } from './journey.ts';

const FORM = '/public/peminjaman/SMA_NUSANTARA';

const rows = async ({ db }: TestBackend, query: string) => (await db.pg.query(query)).rows;

async function openLoans(page: Page) {
  await page.goto('/inventaris');
  await page
    .getByRole('button', { name: /Pinjam/ })
    .first()
    .click();
  await leaveMenu(page);
}

async function ask(page: Page, borrower: string, units = 1) {
  await page.getByLabel('Jumlah Pinjam').fill(String(units));
  await page.getByLabel('Nama Lengkap').fill(borrower);
  await page.getByLabel('Keperluan').fill('Presentasi biologi');
  // Written with brackets, a blank and a dash on purpose: the message link checked later must
  // carry 6281234567890, the same number with its leading 0 turned into 62.
  await page.getByLabel('Nomor WhatsApp').fill('(0812) 3456-7890');
}

const send = (page: Page) => page.getByRole('button', { name: 'Ajukan Permohonan Peminjaman' }).click();

test('a pupil asks for two projectors; they are handed over with a receipt and come back broken', async ({
  page,
  school,
  browser,
  baseURL,
}) => {
  await school.db.pg.exec('truncate inventaris_peminjaman, inventaris_log cascade');
  const projector = "from inventaris_aset where nama_barang = 'Proyektor' and id_sekolah = 'SMA_NUSANTARA'";
  const [before] = (await rows(school, `select id, jumlah_baik, jumlah_rusak_ringan ${projector}`)) as [
    { id: string; jumlah_baik: number; jumlah_rusak_ringan: number },
  ];

  const pupil = await browser.newPage({ baseURL, viewport: PHONE, hasTouch: true, locale: 'id-ID' });
  await pupil.goto(FORM);
  await pupil.getByPlaceholder('Ketik nama atau kode barang...').fill('proyek');
  await pupil.getByRole('option', { name: /Proyektor/ }).click();
  await ask(pupil, 'Budi Santoso', 2);
  // The mouse works in viewport coordinates, so the pad is scrolled into view before its box is
  // measured. The intermediate steps give the stroke several points instead of one jump.
  const pad = pupil.getByLabel('Bidang tanda tangan');
  await pad.scrollIntoViewIfNeeded();
  const { x, y } = (await pad.boundingBox())!;
  await pupil.mouse.move(x + 40, y + 60);
  await pupil.mouse.down();
  await pupil.mouse.move(x + 160, y + 30, { steps: 5 });
  await pupil.mouse.up();
  // Nothing is lost with the signal.
  await pupil.route('**/rpc/ajukan_pinjaman_publik', route => route.abort());
  await send(pupil);
  await pupil.getByRole('dialog', { name: 'Gagal Mengajukan' }).getByRole('button').click();
  await pupil.unroute('**/rpc/ajukan_pinjaman_publik');
  // Sent again without filling in anything, so the form must have kept its fields and the
  // signature through the failed attempt.
  await send(pupil);
  await expect(pupil.getByText('Pengajuan Berhasil')).toBeVisible();

  await page.setViewportSize(DESKTOP);
  await signInOn(page, 'sarpras');
  await openLoans(page);
  // A locator is looked up anew at each use, so this one also serves after the return, when the
  // row has moved to the history tab.
  const loan = page.getByRole('row').filter({ hasText: 'Budi Santoso' });
  await loan.getByRole('button', { name: 'Proses' }).click();
  await page.getByLabel('Catatan Admin').fill('Kabel ikut dibawa.');
  const failsOnce = async () => {
    await page.getByRole('button', { name: 'Setujui & Pinjamkan' }).click();
    await page.getByRole('dialog', { name: 'Gagal' }).getByRole('button').click();
  };
  // First the answer gets lost, then the history fails to be written: only what is missing is done again.
  const loans = '**/rest/v1/inventaris_peminjaman*';
  // A PATCH is really carried out by route.fetch and only its answer is thrown away: the loan is
  // stored while the page believes it failed. Other requests pass through, so the list can still
  // load. A plain abort would test something else, as nothing would have been saved.
  await page.route(loans, async route => {
    if (route.request().method() !== 'PATCH') return route.fallback();
    await route.fetch();
    await route.abort();
  });
  await failsOnce();
  await page.unroute(loans);
  // Blocks one request to the log and then lifts itself, so the third press can finish the job.
  await page.route('**/rest/v1/inventaris_log*', route => route.abort(), { times: 1 });
  await failsOnce();
  await page.getByRole('button', { name: 'Setujui & Pinjamkan' }).click();
  await expect(page.getByText('Kirim notifikasi ke Budi Santoso via WhatsApp?')).toBeVisible();
  // Set on the context because the popup is a page of its own, which a route on this page would
  // not cover. The empty answer keeps the test off the network.
  await page.context().route(/whatsapp|wa\.me/, route => route.fulfill({ body: '' }));
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Kirim via WhatsApp' }).click();
  await (await opened).waitForURL(/text=/);
  expect(decodeURIComponent((await opened).url())).toMatch(/\/6281234567890\?text=Halo \*Budi Santoso\*/);

  await loan.getByRole('button', { name: 'Detail' }).click();
  await expect(page.getByAltText('Tanda tangan peminjam')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Cetak Bukti' })).toBeEnabled();
  // Latin-1 turns each byte into one character, so the PDF can be searched as text. The word
  // boundary leaves out '/Pages', the page tree, and one match means the receipt fits on one
  // sheet.
  const receipt = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
  expect(receipt.match(/\/Type ?\/Page\b/g)).toHaveLength(1);
  await page.getByRole('dialog').getByRole('button', { name: 'Tutup' }).last().click();

  await loan.getByRole('button', { name: 'Kembalikan' }).click();
  await page.getByRole('radio', { name: 'Rusak / Hilang' }).check();
  await page.getByLabel('Catatan').fill('Lampu pecah.');
  await page.getByRole('button', { name: 'Konfirmasi Kembali' }).click();
  await expect(page.getByText(/stok dipulihkan otomatis \(rusak\)/)).toBeVisible();
  await expect(loan).toHaveCount(0);
  await page.getByRole('tab', { name: /Riwayat/ }).click();
  await expect(loan).toContainText('Dikembalikan');

  // Two units left the good stock and came back as damaged: from 5 good and 0 damaged, say, to 3
  // and 2. Taking stock off again on a repeated approval would show up here.
  expect(await rows(school, `select id, jumlah_baik, jumlah_rusak_ringan ${projector}`)).toEqual([
    {
      id: before.id,
      jumlah_baik: before.jumlah_baik - 2,
      jumlah_rusak_ringan: before.jumlah_rusak_ringan + 2,
    },
  ]);
  // Three presses of the approve button must leave one entry for the handover, followed by one for
  // the return.
  expect(await rows(school, 'select id_aset, catatan from inventaris_log order by created_at')).toEqual([
    { id_aset: before.id, catatan: 'Dipinjamkan ke Budi Santoso (2 unit). Kabel ikut dibawa.' },
    { id_aset: before.id, catatan: 'Dikembalikan oleh Budi Santoso dalam kondisi rusak. Lampu pecah.' },
  ]);
});

test('what is typed at the counter without a pick is lent to the pupil of that name', async ({
  page,
  signIn,
  school,
}) => {
  await school.db.pg.exec('truncate inventaris_peminjaman cascade');
  // The name must have several words and occur once in the whole table, or typing it could not
  // point to a single pupil.
  const [pupil] = (await rows(
    school,
    `select nis, nama from siswa where id_sekolah = 'SMA_NUSANTARA' and nama like '% %'
     and nama not in (select nama from siswa group by nama having count(*) > 1) order by nis desc limit 1`,
  )) as [{ nis: string; nama: string }];
  await page.setViewportSize(DESKTOP);
  await signIn('sarpras');
  await openLoans(page);
  await page.getByRole('button', { name: 'Buat Baru' }).click();
  const { keyboard } = page;
  await page.getByLabel('Cari & Pilih Barang').pressSequentially('kursi');
  await expect(page.getByRole('option', { name: /Kursi lipat/ })).toBeVisible();
  await keyboard.press('Tab');
  await expect(page.getByLabel('Jumlah Pinjam')).toBeFocused();
  // Each text goes to whatever field has the focus, so the loop relies on the tab order: number,
  // kind of borrower, name, purpose. The name is typed in lower case, yet the stored row must hold
  // its proper spelling and the pupil's number.
  for (const text of ['20', 'Siswa', pupil.nama.toLowerCase(), 'Rapat OSIS']) {
    await keyboard.type(text, { delay: 60 });
    await keyboard.press('Tab');
  }
  await page.getByRole('button', { name: 'Simpan Peminjaman' }).click();
  await expect(page.getByRole('row').filter({ hasText: 'Rapat OSIS' })).toContainText(pupil.nama);
  expect(await rows(school, 'select jumlah, id_peminjam, nama_peminjam from inventaris_peminjaman')).toEqual([
    { jumlah: 20, id_peminjam: pupil.nis, nama_peminjam: pupil.nama },
  ]);
});

test('of two who ask for the last projector at the same moment one is refused in words', async ({
  browser,
  baseURL,
  school,
}) => {
  await school.db.pg.exec(`truncate inventaris_peminjaman cascade;
    update inventaris_aset set jumlah = 1, jumlah_rusak_ringan = 0 where nama_barang = 'Proyektor'`);
  const [{ kode }] = (await rows(
    school,
    "select kode_inventaris as kode from inventaris_aset where nama_barang = 'Proyektor' and id_sekolah = 'SMA_NUSANTARA'",
  )) as [{ kode: string }];
  // Both pages must have shown one unit in stock before either of them sends; otherwise the second
  // would be stopped by its own display and not by the server.
  const pupils = await Promise.all(
    ['Ani', 'Budi'].map(async name => {
      const page = await browser.newPage({ baseURL, viewport: PHONE, locale: 'id-ID' });
      await page.goto(`${FORM}?aset=${kode}`);
      await expect(page.getByText('Stok tersedia: 1 unit')).toBeVisible();
      await ask(page, name);
      return page;
    }),
  );
  await Promise.all(pupils.map(send));
  const ends = await Promise.all(
    pupils.map(async page => {
      const end = page.getByText('Pengajuan Berhasil').or(page.getByText(/^Stok tidak mencukupi/));
      return end.textContent();
    }),
  );
  // Who wins is left open, so the endings are sorted before comparing. The maximum of 0 shows that
  // a loan still pending already takes up the unit.
  expect(ends.sort()).toEqual(['Pengajuan Berhasil', 'Stok tidak mencukupi. Maksimal dipinjam: 0']);
  expect(await rows(school, 'select status from inventaris_peminjaman')).toEqual([{ status: 'pending' }]);
});

test.describe('in a corridor', () => {
  test.use({ viewport: PHONE, hasTouch: true });

  test('a teacher reports damage without signal; it arrives once, and is followed up', async ({
    page,
    context,
    signIn,
    school,
    browser,
    baseURL,
  }) => {
    await school.db.pg.exec('truncate inventaris_laporan_kerusakan');
    await signIn('guru');
    await page.goto('/inventaris/lapor-rusak');
    const search = page.getByPlaceholder('Cari nama, kode, atau lokasi aset...');
    await search.fill('mikroskop');
    await page.getByRole('button', { name: /Mikroskop/ }).click();
    await expect(page.getByLabel('Lokasi Kerusakan')).toHaveValue('Lab IPA');
    // Cut off only now, because finding the asset and filling in its location may need the
    // network.
    await goOffline(page);
    await page.getByRole('radio', { name: 'Rusak Berat' }).check();
    await page.getByLabel('Deskripsi Kerusakan').fill('Lensa retak.');
    await page.getByRole('button', { name: 'Kirim Laporan Kerusakan' }).click();
    await page.getByRole('dialog', { name: 'Tersimpan Offline!' }).getByRole('button').click();
    await page.waitForURL(url => url.pathname === '/');

    const reports = () =>
      rows(
        school,
        'select nama_aset, nama_pelapor, status, catatan_proses from inventaris_laporan_kerusakan',
      );
    const report = { nama_aset: 'Mikroskop', nama_pelapor: 'Siti Rahmawati, S.Pd.' };
    // Nothing may have arrived while offline. Once the connection is back the report has to send
    // itself, as no click follows, and the poll allows it time to do so.
    expect(await reports()).toEqual([]);
    await context.setOffline(false);
    await expect.poll(reports).toEqual([{ ...report, status: 'pending', catatan_proses: null }]);

    const keeper = await browser.newPage({ baseURL, viewport: PHONE, hasTouch: true, locale: 'id-ID' });
    await signInOn(keeper, 'sarpras');
    await keeper.goto('/inventaris');
    await keeper.getByRole('button', { name: /Rusak/ }).first().click();
    await keeper.getByRole('button', { name: /Lensa retak/ }).click();
    await keeper.getByLabel('Catatan Proses').fill('Lensa dipesan.');
    await keeper.getByRole('button', { name: 'Tandai Diproses' }).click();
    await expect(keeper.getByText('Semua laporan kerusakan sudah diproses.')).toBeVisible();
    expect(await reports()).toEqual([{ ...report, status: 'diproses', catatan_proses: 'Lensa dipesan.' }]);
  });
});
