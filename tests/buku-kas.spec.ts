/*
 * Follows money through the finance screens and checks the result both on the page and in the
 * database. The first test takes one expense from request to correction, with a second browser
 * context for the principal, and compares each balance with the one read at the start. The second
 * changes the budget while somebody else edits it and then looks for the reasons in the audit.
 * Within a test the steps build on each other, so an amount changed early alters what is expected
 * later.
 */
import type { Page } from '@playwright/test';
import { DESKTOP, expect, leaveMenu, PHONE, signInOn, test } from './journey.ts';

test.use({ viewport: DESKTOP });

/**
 * Loads the page anew each time, so it also shows what another user has changed meanwhile. Waiting
 * for the heading makes sure that the tab has really opened.
 */
async function openTab(page: Page, name: string, title: RegExp) {
  await page.goto('/keuangan');
  await page.getByRole('button', { name, exact: true }).first().click();
  await expect(page.getByRole('heading', { name: title })).toBeVisible();
}

/**
 * Outer elements come before inner ones, so the last `div` with the label is the closest around
 * it. Of its text only the digits stay: "Rp 1.250.000" becomes 1250000. A minus sign would be
 * lost, and any other digit in that `div` would join the number.
 */
const amountOf = async (page: Page, label: string) => {
  const text = await page
    .getByRole('region', { name: 'Buku Kas Umum' })
    .locator('div', { hasText: label })
    .last()
    .innerText();
  return Number(text.replace(/\D/g, ''));
};

test('a request is approved, paid out, put right, and the cash counted', async ({
  page,
  signIn,
  school,
  browser,
  baseURL,
}) => {
  // As on an iPhone, which can't write WebP.
  await page.addInitScript(() => {
    const write = HTMLCanvasElement.prototype.toBlob;
    // Asked for WebP, the canvas delivers PNG here, so the upload has to find another format. The
    // stored receipt must turn out to be a JPEG.
    HTMLCanvasElement.prototype.toBlob = function (done, type, quality) {
      write.call(this, done, type === 'image/webp' ? 'image/png' : type, quality);
    };
  });
  await signIn('bendahara');
  await openTab(page, 'Buku Kas Umum', /^Buku Kas Umum/);
  const table = page.getByRole('table', { name: 'Tabel Mutasi Kas' });
  await expect(table).toBeVisible();
  const before = await amountOf(page, 'Saldo Kas Fisik (Sistem)');

  await page.getByRole('button', { name: 'KELUAR' }).click();
  const form = page.getByRole('dialog', { name: 'Catat Pengeluaran / Jurnal' });
  await form.getByRole('combobox', { name: 'Jenis Transaksi' }).click();
  await page.getByRole('option', { name: /Ajukan Pengajuan/ }).click();
  await form.getByLabel('Kategori Pengeluaran').fill('Operasional - Papan Tulis');
  await form.getByLabel('Nominal Dikeluarkan (Rp)').pressSequentially('1250000');
  await form.getByRole('button', { name: 'Simpan' }).click();
  // Receiver and description are still empty, and each brings its own message.
  await expect(form.getByText('Wajib diisi.')).toHaveCount(2);
  await form.getByLabel('Dibayarkan Kepada / Penerima Dana').fill('Toko Mebel');
  await form.getByLabel('Keterangan Transaksi').fill('Papan tulis kelas X');
  await form.locator('input[type=file]').first().setInputFiles('public/pwa-192x192.png');
  await form.getByRole('button', { name: 'Simpan' }).click();
  await expect(form).toBeHidden();
  const receipts = await school.db.pg.query(
    "select metadata->>'mimetype' as type from storage.objects where name ~ 'PGL_.*jpg$'",
  );
  expect(receipts.rows).toEqual([{ type: 'image/jpeg' }]);
  // A request alone moves no money; the balance falls only after it is paid out.
  expect(await amountOf(page, 'Saldo Kas Fisik (Sistem)')).toBe(before);

  // The principal decides on the phone.
  const phone = await browser.newContext({ viewport: PHONE, baseURL, hasTouch: true });
  // A context of its own keeps the principal's session apart from the treasurer's, who stays
  // signed in on `page`.
  const principal = await phone.newPage();
  await signInOn(principal, 'kepsek');
  await openTab(principal, 'BKU', /^Buku Kas Umum/);
  await principal.getByText('Pusat Approval').click();
  const request = principal.getByRole('listitem').filter({ hasText: 'Papan tulis kelas X' });
  // Paying out comes after approval, so each button must be gone before the next step is looked
  // for.
  for (const step of ['Setujui (Approve)', 'Cairkan']) {
    await request.getByRole('button', { name: step }).click();
    await principal.getByRole('button', { name: 'Ya, Lanjutkan' }).click();
    await expect(request.getByRole('button', { name: step })).toBeHidden();
  }
  await phone.close();

  await openTab(page, 'Buku Kas Umum', /^Buku Kas Umum/);
  await expect(table.getByRole('row', { name: /Papan tulis kelas X/ })).toContainText('- Rp 1.250.000');
  expect(await amountOf(page, 'Saldo Kas Fisik (Sistem)')).toBe(before - 1_250_000);

  await table.getByRole('button', { name: /Papan tulis kelas X/ }).click();
  await page.getByRole('button', { name: 'Koreksi Transaksi' }).click();
  await page.getByLabel('Berita Acara / Alasan Koreksi').fill('Dibayar yayasan');
  await page.getByRole('button', { name: 'Eksekusi Koreksi' }).click();
  await expect(table).toContainText('Reversal Jurnal Koreksi');
  // The correction has added a second entry, so the pattern also fixes how the name begins in
  // order to find the original one.
  await table.getByRole('button', { name: /^\d+ \w+ \d+.*Papan tulis kelas X/ }).click();
  await expect(page.getByRole('button', { name: 'Sudah Dikoreksi' })).toBeDisabled();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'TUTUP BUKU' }).click();
  const closing = page.getByRole('dialog', { name: 'Tutup Buku (Opname Kas)' });
  // The correction has brought the balance back to `before`. Counting 50,000 less must therefore
  // give a difference of exactly -50,000, without the 1,250,000 of the expense.
  await closing.getByLabel('Jumlah Uang Fisik (Brankas)').pressSequentially(String(before - 50_000));
  await expect(closing).toContainText('-Rp 50.000');
  await closing.getByRole('button', { name: 'Simpan Tutup Buku' }).click();
  await expect(closing).toBeHidden();
  const { rows } = await school.db.pg.query(
    'select selisih::int from log_tutup_kas order by waktu desc limit 1',
  );
  expect(rows).toEqual([{ selisih: -50_000 }]);

  // What the cash book shows no more, since its year is over, is put right in the audit's ledger.
  await openTab(page, 'Laporan Eksekutif', /^Pusat Laporan/);
  await leaveMenu(page);
  await page.getByRole('tab', { name: 'Buku Besar' }).click();
  await page.getByRole('button', { name: '500', exact: true }).click();
  await page.getByRole('button', { name: /Papan tulis kelas X/ }).click();
  await expect(page.getByRole('button', { name: 'Sudah Dikoreksi' })).toBeDisabled();
});

test('a raised ceiling asks for a reason, and auditors read it', async ({ page, signIn, school }) => {
  await signIn('bendahara');
  await openTab(page, 'RAPBS / RKAS', /^RAPBS/);
  await page.getByRole('button', { name: 'SETEL', exact: true }).click();
  const editor = page.getByRole('dialog', { name: 'Setel RAPBS / RKAS' });
  const amounts = editor.getByRole('textbox', { name: 'Anggaran (Rp)' });

  // A colleague raises a line that is about to be deleted: it stays, and shows what goes with the next press.
  const line = await editor.locator('[data-line]').last().getAttribute('data-line');
  // Written straight to the database, so the open editor still holds the old amount when the line
  // is deleted.
  await school.db.pg.query('update rapbs set anggaran = 777000 where id = $1', [line]);
  const remove = async () => {
    await editor.getByRole('button', { name: 'Hapus' }).last().click();
    await page.getByRole('button', { name: 'Ya, Hapus!' }).click();
  };
  // The first attempt must end in the notice and leave the line with the new amount; only the
  // second one, made with that amount in view, deletes it.
  await remove();
  await page.getByRole('dialog', { name: 'Baru Saja Diubah Orang Lain' }).getByRole('button').click();
  await expect(amounts.last()).toHaveValue('777.000');
  await remove();
  await expect(page.getByText('Item anggaran berhasil dihapus.')).toBeVisible();

  const amount = amounts.first();
  await amount.fill('123000000');
  await editor.getByRole('button', { name: 'Tambah Item Anggaran' }).click();
  // The added line is still empty, so this press brings a message instead of saving. The editor
  // stays open for the line to be filled in.
  await editor.getByRole('button', { name: 'Simpan Anggaran' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await editor.getByRole('textbox', { name: 'Kategori Utama' }).last().fill('Perpustakaan');
  await editor.getByRole('textbox', { name: 'Anggaran (Rp)' }).last().fill('7000000');
  await editor.getByRole('button', { name: 'Simpan Anggaran' }).click();
  // One reason covers the whole save, the raised line as well as the new one, which is why the
  // audit shows it in two rows.
  await page.getByLabel('Tulis alasan perubahan/penambahan plafon ini').fill('Rapat komite 4 Januari');
  await page.getByRole('button', { name: 'Simpan', exact: true }).click();
  await expect(editor).toBeHidden();

  await page.getByRole('button', { name: 'Laporan Eksekutif' }).click();
  await page.getByRole('tab', { name: 'Audit RKAS' }).click();
  const revisions = page.getByRole('table', { name: 'Log Revisi RKAS' });
  await expect(revisions.getByRole('row', { name: /Rapat komite 4 Januari/ })).toHaveCount(2);
  await expect(revisions.getByRole('row', { name: /Perpustakaan/ })).toContainText('Rp 7.000.000');
});
