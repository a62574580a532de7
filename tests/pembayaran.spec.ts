/*
 * Follows one online payment through two pages: the cashier's counter asks for a virtual account,
 * and a second page pays it with the code shown. The counter has to notice the payment without a
 * click, close its dialog and list the entry. The database is read last, to prove that one payment
 * left one posting.
 */
import { DESKTOP, expect, test } from './journey.ts';

test.use({ viewport: DESKTOP });

test('a parent pays a virtual account, and the counter posts the month once', async ({
  page,
  context,
  signIn,
  school,
}) => {
  const { rows } = await school.db.pg.query<{ nis: string; nama: string }>(
    `select nis, nama from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1' and status = 'Aktif' order by nis limit 1`,
  );
  const { nis, nama } = rows[0]!;
  // Before school begins, the sample's morning still lies ahead.
  await school.db.pg.exec('delete from log_transaksi where waktu > now()');
  // Bills, payments and savings of this child are emptied first, so that the single row expected
  // at the end can come from this payment alone.
  for (const table of ['kartu_tagihan', 'log_transaksi', 'log_tabungan'])
    await school.db.pg.query(`delete from ${table} where nis = $1`, [nis]);

  await signIn('kasir');
  await page.goto('/keuangan');
  await page.getByRole('button', { name: 'KETIK NAMA / NIS' }).click();
  await page.keyboard.type(nis);
  await page.getByRole('option', { name: nama }).click();
  await page.getByRole('checkbox', { name: /^Juli/ }).check({ force: true });
  await page.getByRole('radio', { name: 'Online' }).check({ force: true });
  await page.getByRole('button', { name: /^Virtual Account/ }).click();
  await page.getByRole('button', { name: /^BNI Virtual Account/ }).click();

  const waiting = page.getByRole('dialog', { name: 'Menunggu Pembayaran' });
  await expect(waiting).toContainText('Rp 350.000');
  const code = (await waiting.getByText(/^\d{4}( \d{4}){3}$/).textContent())!;
  const bank = await context.newPage();
  await bank.goto('/api/pembayaran');
  await bank.getByLabel('Kode pembayaran').fill(code);
  await bank.getByRole('button', { name: 'Lanjut' }).click();
  await expect(bank.getByText(nama)).toBeVisible();
  await bank.getByRole('button', { name: 'Bayar Sekarang' }).click();
  await expect(bank.getByRole('status')).toContainText('Lunas');

  await expect(page.getByText('Terima kasih, transaksi telah dikonfirmasi')).toBeVisible();
  // The panel hands back by itself; the counter then shows the payment.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Row 0 is the table's header, so the newest payment is row 1.
  await expect(page.getByRole('table', { name: 'Riwayat Transaksi' }).getByRole('row').nth(1)).toContainText(
    nama,
  );
  // The join pairs each payment of the child with each bill card, so exactly one row means one of
  // both. The 350,000 appears as money received and again under July.
  const posted = await school.db.pg.query(
    `select bulan_keterangan, nominal_masuk::int as uang, asal, jul::int from log_transaksi join kartu_tagihan using (nis) where nis = $1`,
    [nis],
  );
  expect(posted.rows).toEqual([
    { bulan_keterangan: 'Bulan: Juli', uang: 350_000, asal: 'Transfer Midtrans', jul: 350_000 },
  ]);
});
