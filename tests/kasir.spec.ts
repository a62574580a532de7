/*
 * Works the cashier's counter by keyboard, mouse and tap, and compares each payment with the books
 * in the database. `newcomer` prepares a student with nothing paid, `openCart` brings that student
 * up and leaves the focus on July, and `books` reads back card, income and savings. Several tests
 * lose the answer to a posting on purpose, to see that money is booked once whatever the cashier
 * does next. The rest follow a QRIS payment and a cancelled savings entry.
 */
import type { Page } from '@playwright/test';
import type { TestBackend } from './harness.ts';
import { DESKTOP, expect, hasDrawn, hasLooked, PHONE, test } from './journey.ts';

// The answer to a posting is taken away on its way to the page.
test.use({ viewport: DESKTOP, serviceWorkers: 'block' });

interface Student {
  nis: string;
  nama: string;
}

/** A student who has paid nothing this year, and only two of whose months are due. */
async function newcomer({ db }: TestBackend): Promise<Student> {
  // Ordered by `nis`, so that the same student is taken on each run over the same sample.
  const { rows } = await db.pg.query<Student>(
    `select nis, nama from siswa where id_sekolah = 'SMA_NUSANTARA' and kelas = 'X-1' and status = 'Aktif' order by nis limit 1`,
  );
  const student = rows[0]!;
  // Before school begins, the sample's morning still lies ahead.
  await db.pg.query('delete from log_transaksi where waktu > now()');
  // The table names come from this fixed list and can stand in the text of the query; the
  // student's number goes in as a parameter.
  for (const table of ['kartu_tagihan', 'log_transaksi', 'log_tabungan']) {
    await db.pg.query(`delete from ${table} where nis = $1`, [student.nis]);
  }
  // In June whoever has no card of the running year pays for the next one.
  await db.pg.query(
    `insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran, kelas)
     select id_sekolah, nis, layanan.kode_tahun(tahun_ajaran), kelas from siswa join config using (id_sekolah) where nis = $1`,
    [student.nis],
  );
  return student;
}

/** What the books say about a student: card, income and savings. */
async function books({ db }: TestBackend, { nis }: Student) {
  // Starts from the card, so a student without payments still gives a row: `masuk` is then null,
  // and `tabungan` is 0 through `coalesce`.
  const { rows } = await db.pg.query<Record<string, unknown>>(
    `select jul::int, ags::int,
       (select json_agg(json_build_array(kategori, bulan_keterangan, nominal_masuk::int, asal)) from log_transaksi t where t.nis = k.nis) as masuk,
       (select coalesce(sum(nominal), 0)::int from log_tabungan t where t.nis = k.nis) as tabungan
     from kartu_tagihan k where nis = $1`,
    [nis],
  );
  return rows;
}

async function openCart(page: Page, { nis, nama }: Student, typed = `${nis} - ${nama}`) {
  await expect(page.getByRole('heading', { name: /^Kasir Utama/ })).toBeVisible();
  // Keys typed before the page has drawn and listens would be lost, as no field is clicked first.
  await hasDrawn(page);
  // Typed as fast as a hand scanner does, with nothing clicked before.
  await page.keyboard.type(typed);
  // Enter takes a suggestion, so one has to be there before it is pressed.
  await expect(page.getByRole('option', { name: nama }).first()).toBeVisible();
  await page.keyboard.press('Enter');
  // The tests go on with Space from here and rely on July having the focus.
  await expect(page.getByRole('checkbox', { name: /^Juli/ })).toBeFocused();
}

test('name, Enter, Space, Enter, Enter: a month is paid, and its receipt one key away', async ({
  page,
  signIn,
  school,
}) => {
  const student = await newcomer(school);
  // More than a list holds, before her in the alphabet, and their names hold hers.
  await school.db.pg.query(
    `update siswa set nama = 'Ab ' || $1 where nis in (
       select nis from siswa where id_sekolah = 'SMA_NUSANTARA' and nis <> $2 order by nis limit 20)`,
    [student.nama, student.nis],
  );
  await signIn('kasir');
  await page.goto('/keuangan');
  // By name alone, the twenty renamed students match as well. The one whose name is exactly this
  // must still come first, because Enter takes it.
  await openCart(page, student, student.nama);
  // Space ticks July, the arrow moves on to August, Space ticks that too, and Enter leads to the
  // means of payment. Two months of 350.000 make 700.000.
  await page.keyboard.press('Space');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Space');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('radio', { name: 'Tunai' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Pembayaran 2 Tagihan senilai Rp 700.000 berhasil disimpan!')).toBeVisible();
  // Both months are marked on the card, while the income is a single entry that names the two.
  expect(await books(school, student)).toEqual([
    { jul: 350_000, ags: 350_000, masuk: [['SPP', 'Bulan: Juli, Agustus', 700_000, 'Tunai']], tabungan: 0 },
  ]);

  const newest = page.getByRole('table', { name: 'Riwayat Transaksi' }).getByRole('button').first();
  await expect(newest).toBeFocused();
  // An Enter right after the one that paid would count as its double and be ignored.
  await hasLooked(page);
  await page.keyboard.press('Enter');
  const receipt = page.getByRole('dialog', { name: 'Detail Transaksi' });
  await expect(receipt).toContainText(student.nama);
  await expect(receipt).toContainText('Rp 700.000');
  await expect(receipt.getByRole('button', { name: 'Cetak Struk' })).toBeFocused();
});

test('on a phone the second tap on the way to the cart pays nothing yet', async ({
  page,
  signIn,
  school,
}) => {
  await page.setViewportSize(PHONE);
  const student = await newcomer(school);
  await signIn('kasir');
  await page.goto('/keuangan');
  await openCart(page, student);
  await page.getByRole('checkbox', { name: /^Juli/ }).check();
  // Measured once, before the cart opens: the later clicks hit the same spot, whatever lies there
  // by then.
  const { x, y } = (await page.getByRole('button', { name: 'Checkout' }).boundingBox())!;
  await page.mouse.click(x + 20, y + 20);
  await page.mouse.click(x + 20, y + 20, { delay: 100 });
  await hasLooked(page);
  // The wait gives a wrongly sent payment time to arrive, so an empty July does mean that the
  // second tap did nothing.
  expect(await books(school, student)).toMatchObject([{ jul: null }]);
  // The same spot again, now after a pause: this press counts and pays.
  await page.mouse.click(x + 20, y + 20);
  await expect.poll(async () => (await books(school, student))[0]!.jul).toBe(350_000);
});

for (const isChanged of [false, true])
  test(`a payment whose answer got lost is booked once, ${isChanged ? 'also when the cart is changed' : 'however often it is confirmed'}`, async ({
    page,
    signIn,
    school,
  }) => {
    const student = await newcomer(school);
    await signIn('kasir');
    await page.goto('/keuangan');
    await openCart(page, student);
    // July for 350.000 and a deposit of 25.000 make the 375.000 in the messages below.
    await page.keyboard.press('Space');
    await page.getByRole('checkbox', { name: /^Setor/ }).press('Space');
    await page.getByLabel('Nominal setoran').fill('25000');

    await page.route(
      '**/rpc/proses_pembayaran_kasir_atomik',
      async route => {
        // The posting reaches the backend and is booked; only its answer is dropped. With `times:
        // 1` the next attempt goes through untouched.
        await route.fetch();
        await route.abort();
      },
      { times: 1 },
    );
    const confirm = page.getByRole('button', { name: 'Konfirmasi Bayar' });
    await confirm.click();
    await expect(page.getByText(/Periksa riwayat pembayaran sebelum mencoba kembali/)).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    // The focus moves to the history, so another Enter doesn't confirm the payment again.
    await expect(page.getByRole('button', { name: 'Riwayat Pembayaran Siswa' })).toBeFocused();
    if (isChanged) await page.getByRole('radio', { name: 'Transfer' }).press('Space');
    await confirm.click();
    // An unchanged cart ends in the usual message. With a changed one the cashier learns that the
    // first payment stands, and for how much.
    await expect(
      page.getByText(
        isChanged
          ? 'Pembayaran senilai Rp 375.000 sudah tercatat saat pertama kali dikonfirmasi.'
          : 'Pembayaran 2 Tagihan senilai Rp 375.000 berhasil disimpan!',
      ),
    ).toBeVisible();
    // `Tunai` in both cases, even after the switch to `Transfer`, and 25.000 saved instead of
    // 50.000: the first booking is the one that counts. The deposit appears under savings and not
    // among the income.
    expect(await books(school, student)).toEqual([
      { jul: 350_000, ags: null, masuk: [['SPP', 'Bulan: Juli', 350_000, 'Tunai']], tabungan: 25_000 },
    ]);
  });

for (const isStored of [true, false])
  test(`a deposit without an answer that ${isStored ? 'has arrived' : 'is still on its way'} is told to whoever begins the cart anew`, async ({
    page,
    signIn,
    school,
  }) => {
    const student = await newcomer(school);
    await signIn('kasir');
    await page.goto('/keuangan');
    const save = async (amount: string) => {
      await page.getByRole('checkbox', { name: /^Setor/ }).press('Space');
      await page.getByLabel('Nominal setoran').fill(amount);
      await page.getByRole('button', { name: 'Konfirmasi Bayar' }).click();
    };
    // Does nothing until the route below has caught a posting; then it sends a copy of that one.
    let arrive = async () => {};
    await page.route(
      '**/rpc/proses_pembayaran_kasir_atomik',
      async route => {
        const sent = route.request();
        const copy = { headers: await sent.allHeaders(), data: sent.postData()! };
        // Sent through `page.request`, which the page's routes don't touch, so the copy isn't
        // caught in turn. Headers and body are read beforehand, as the page is reloaded before a
        // late copy leaves.
        arrive = async () => expect(await page.request.post(sent.url(), copy)).toBeOK();
        if (isStored) await arrive();
        await route.abort();
      },
      { times: 1 },
    );
    await openCart(page, student);
    await save('25000');
    await expect(page.getByText(/Periksa riwayat pembayaran sebelum mencoba kembali/)).toBeVisible();
    // What people do with a page that doesn't answer.
    await page.reload();

    // The reload has emptied the page's memory, so what it says about the unanswered deposit must
    // have been kept elsewhere.
    await openCart(page, student);
    const fate = isStored ? 'sudah tercatat' : 'belum tercatat';
    await expect(page.getByText(new RegExp(`^Pembayaran senilai Rp 25.000 .* ${fate}`))).toBeVisible();
    // Arrives after the cashier has been told that nothing is recorded, and before the deposit is
    // made again.
    if (!isStored) await arrive();
    // The same amount once more is another deposit, or the first one.
    await save('25000');
    await expect(page.getByText(/senilai Rp 25.000 berhasil disimpan!/)).toBeVisible();
    // A deposit known to be recorded is followed by a new one: 25.000 and 25.000 make 50.000. One
    // reported as missing is repeated as the same deposit, so the late copy and the repeat
    // together leave 25.000.
    expect(await books(school, student)).toMatchObject([{ tabungan: isStored ? 50_000 : 25_000 }]);
  });

test('a parent’s QRIS payment is told wherever the cashier is, and leads to the counter', async ({
  page,
  signIn,
  school,
}) => {
  // Stands in for the payment's progress: the page has to notice the change in the database by
  // itself.
  const setStatus = (status: string) =>
    school.db.pg.query(`update qris_mandiri_invoices set status = $1 where reference = 'UJI-1'`, [status]);
  await school.db.pg.query(
    `insert into qris_mandiri_invoices (id_sekolah, reference, nis, nama_siswa, amount_pokok, total_bayar)
     values ('SMA_NUSANTARA', 'UJI-1', '1', 'Budi Santoso', 350000, 350123)`,
  );
  await signIn('kasir');
  await page.goto('/keuangan');
  // Leaves the counter first, so that the notice has to appear elsewhere and its button has a way
  // to go.
  await page.getByRole('button', { name: 'Tabungan Siswa' }).first().click();
  await expect(page.getByText('Total Penabung')).toBeVisible();
  await setStatus('waiting_verification');
  // The notice shows the total of 350.123, not the principal of 350.000. `\s` also matches the
  // non-breaking space that currency formatting may put after `Rp`.
  await expect(page.getByText(/Budi Santoso • Rp\s350\.123 \(Klik untuk cek\)/)).toBeVisible();
  await page.getByRole('button', { name: 'Buka' }).click();
  await expect(page.getByRole('heading', { name: /^Kasir Utama/ })).toBeVisible();

  // What the bell names may be none of the cashier's business: it then leads to the counter too.
  await page.getByRole('button', { name: 'Tabungan Siswa' }).first().click();
  await page.getByRole('button', { name: /^Pusat Komando Keuangan/ }).click();
  // Either kind of notice will do, as which of them the sample holds doesn't matter here.
  await page
    .getByRole('button', { name: /^Menunggu Otorisasi|^Bukti Kuitansi Hilang/ })
    .first()
    .click();
  await expect(page.getByRole('heading', { name: /^Kasir Utama/ })).toBeVisible();
});

test('a savings entry that is taken out is gone once, with its reason in the log', async ({
  page,
  signIn,
  school,
}) => {
  await signIn('kasir');
  await page.goto('/keuangan');
  await page.getByRole('button', { name: 'Tabungan Siswa' }).first().click();
  await page.getByRole('button', { name: /^1 .*Rp/ }).click();
  await page.getByRole('button', { name: 'Koreksi / Ubah Transaksi Ini' }).first().click();
  await page.getByRole('button', { name: /^Batalkan \/ Hapus/ }).click();
  await page.getByLabel(/^Alasan Pembatalan/).fill('Salah pilih nama siswa');
  await page.getByRole('button', { name: 'Hapus & Batalkan Mutasi' }).click();
  await expect(page.getByText('Transaksi Dibatalkan')).toBeVisible();
  await expect
    .poll(async () => {
      // No `%` at the end: the log entry has to close with the reason exactly as it was typed. One
      // row means that the removal was logged once.
      const reasons = "select 1 from audit_log where details like '%Alasan: Salah pilih nama siswa'";
      return (await school.db.pg.query(reasons)).rows.length;
    })
    .toBe(1);
});
