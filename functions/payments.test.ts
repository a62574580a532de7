/*
 * Runs the payment functions against a test backend and checks what they answer and what they
 * leave in the database. One backend and one set of accounts, students and fee categories serve
 * all the tests, while the payment tables are emptied before each test. A test calls a function
 * under an account's name, plays the payer by opening or posting to the payment's page, and reads
 * the tables directly to see what was booked. A test that needs another starting state changes the
 * tables itself before its first call.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

/**
 * Set only in beforeAll, so helpers that use it may run in hooks and tests but not while the file
 * loads.
 */
let school: TestBackend;

beforeAll(async () => {
  // sealKey reads this variable at each call and refuses when it is empty, so it has to be in
  // place before a test saves gateway keys.
  vi.stubEnv('PAYMENT_ENCRYPTION_KEY', 'rahasia server');
  school = await startTestBackend();
  // Account `lain` holds the same role as `bendahara` but belongs to school B, and student 003
  // shares the class and status of 001 but is in B. A refusal of either therefore turns on the
  // school alone.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into config (id_sekolah) values ('A');
    insert into akun (username, id_sekolah, nama, role) values
      ('bendahara', 'A', 'Dewi', 'bendahara'), ('kepsek', 'A', 'Budi', 'kepsek'), ('kasir', 'A', 'Tuti', 'kasir'),
      ('guru', 'A', 'Sari', 'guru'), ('siswa', 'A', 'Adi', 'siswa'), ('lain', 'B', 'Bayu', 'bendahara'),
      ('demo', 'DEMO_99', 'Demo', 'admin_keuangan');
    insert into siswa (id_sekolah, nis, nama, kelas, status) values
      ('A', '001', 'Adi', 'X-1', 'Aktif'), ('B', '003', 'Bima', 'X-1', 'Aktif');
    insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, target_kelas, sifat) values
      ('A', 'SPP', 150000, '["SEMUA"]', 'Wajib'), ('A', 'Seragam', 500000, '["SEMUA"]', 'Wajib')`);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await school.close();
});
// Midtrans counts as having keys here although the table of sealed keys is emptied.
// `qris_mandiri_settings` is not in the list, so its rows survive from test to test: a test that
// reads them must truncate the table or send every field.
beforeEach(() =>
  school.db.pg.exec(`
    truncate kartu_tagihan, log_transaksi, log_tabungan, log_pemasukan_luar, qris_mandiri_invoices, payment_config,
      layanan.pembayaran_online, layanan.kredensial_pembayaran, layanan.notifikasi_keluar;
    insert into payment_config (id_sekolah, provider, is_active, has_keys) values ('A', 'midtrans', true, true)`),
);

/**
 * The parts of an answer that the tests read; nothing checks the shape at run time. An approved
 * invoice puts `tabungan` beside `success`, not inside `data`.
 */
interface Reply {
  success: boolean;
  error?: string;
  data: { reference: string; status: string; amount: number; [name: string]: unknown };
}

/**
 * Every account asks on behalf of school A, so `lain` and `demo` reach for a school that isn't
 * theirs. A refusal has to come back as an ordinary answer with `success: false`: an error from
 * the client fails the test right here.
 */
async function call(who: string, name: string, body: object): Promise<Reply> {
  const client = await school.as(who);
  const { data, error } = await client.functions.invoke(name, { body: { idSekolah: 'A', ...body } });
  expect(error).toBeNull();
  return data;
}

const rows = async <T = Record<string, unknown>>(sql: string) => (await school.db.pg.query<T>(sql)).rows;

/** The payer's way: the page behind the payment's address. */
const visit = (reference: string, status?: string) =>
  school.backend.fetch(
    new Request(`${school.backend.url}/api/pembayaran/${reference}`, {
      method: status ? 'POST' : 'GET',
      body: status ? new URLSearchParams({ status }) : undefined,
    }),
  );

/**
 * Asked of the database, so the items carry whichever year it holds as active.
 */
const year = async () => (await rows<{ kode: string }>('select layanan.kode_tahun_aktif() as kode'))[0]!.kode;
/**
 * A body that is accepted as it stands: 150,000 + 100,000 make the 250,000 of `amount`. `changes`
 * replaces whole fields, so a new `amount` or `items` alone breaks that sum. The idempotency key
 * is the same in each body unless a test replaces it.
 */
const request = async (changes: object = {}) => ({
  provider: 'midtrans',
  paymentMethod: 'BCAVA',
  amount: 250_000,
  nis: '001',
  namaSiswa: 'Adi',
  kelas: 'X-1',
  items: [
    { name: 'SPP Bulan Juli', amount: 150_000, quantity: 1, kind: 'spp', key: 'jul', year: await year() },
    { name: 'Seragam', amount: 100_000, quantity: 1, kind: 'other', key: 'Seragam', year: await year() },
  ],
  idempotencyKey: 'kunci-1',
  ...changes,
});

/**
 * The order of the fields matters: `addInvoice` passes their values as $1 to $4. The total is the
 * base sum plus the unique code, 150,000 + 247 = 150,247.
 */
const invoice = {
  amount_pokok: 150_000,
  kode_unik: 247,
  total_bayar: 150_247,
  status: 'waiting_verification',
};
/**
 * Writes the invoice straight into the table, already waiting for a decision. Its one allocation
 * covers the base sum of 150,000 for July; the 247 of the unique code belongs to no item.
 */
async function addInvoice(): Promise<string> {
  const found = await school.db.pg.query<{ id: string }>(
    `insert into qris_mandiri_invoices (id_sekolah, reference, nis, nama_siswa, kelas, amount_pokok, kode_unik, total_bayar, status, allocations)
     values ('A', 'QRIS-1', '001', 'Adi', 'X-1', $1, $2, $3, $4, $5) returning id`,
    [...Object.values(invoice), [{ key: 'jul', year: await year(), name: 'SPP Juli', amount: 150_000 }]],
  );
  return found.rows[0]!.id;
}

const FINANCE = ['bendahara', 'kepsek'];
const COUNTER = [...FINANCE, 'kasir'];

// The bodies are functions because this table is built while the file loads, before the backend
// exists that `year` and `addInvoice` need.
it.each([
  ['create-payment', COUNTER, request],
  ['save-payment-config', FINANCE, async () => ({ provider: 'midtrans', isActive: true, mode: 'sandbox' })],
  [
    'qris-mandiri',
    FINANCE,
    async () => ({ action: 'save_config', isActive: false, staticPayload: '', expiryMinutes: 60 }),
  ],
  [
    'qris-mandiri',
    COUNTER,
    async () => ({ action: 'verify_invoice', invoiceId: await addInvoice(), decision: 'reject' }),
  ],
])('%s serves only %s', async (name, allowed, body) => {
  const served = [];
  for (const who of ['bendahara', 'kepsek', 'kasir', 'guru', 'siswa', 'lain', 'demo']) {
    // The body is built anew for each account, so every one of them decides an invoice of its own
    // that nobody has settled yet.
    if ((await call(who, name, await body())).success) served.push(who);
  }
  // The order counts too: the loop asks in the order in which FINANCE and COUNTER list their
  // roles.
  expect(served).toEqual(allowed);
});

describe('an online payment', () => {
  it('is posted exactly once, whatever is sent or reported again', async () => {
    const body = await request();
    const first = await call('kasir', 'create-payment', body);
    expect(first.data).toMatchObject({
      amount: 250_000,
      paymentMethod: 'BCAVA',
      vaNumber: expect.stringMatching(/^\d{16}$/),
    });
    // The answer got lost.
    expect(await call('kasir', 'create-payment', body)).toEqual(first);
    // These items also add up to 250,000, so the sum can't be the reason for the refusal. What
    // differs is the payment that the used key already stands for.
    const august = [
      { name: 'SPP Bulan Agustus', amount: 250_000, kind: 'spp', key: 'ags', year: await year() },
    ];
    // Each variant keeps the key `kunci-1`. The JSON text is the message of the assertion and
    // tells which variant failed.
    for (const other of [{ paymentMethod: 'BNIVA' }, { items: august }, { nis: '002' }])
      expect(
        await call('kasir', 'create-payment', { ...body, ...other }),
        JSON.stringify(other),
      ).toMatchObject({
        success: false,
      });
    // Asking for a payment books nothing; only the report that it was paid does.
    expect(await rows('select * from log_transaksi')).toEqual([]);

    const { reference } = first.data;
    expect(await (await visit(reference)).text()).toContain('Rp 250.000');
    // The three reports race, so their order is open. A failure that comes first must not block
    // the payment, one that comes later must not undo it, and the second `paid` must not book
    // again.
    await Promise.all([visit(reference, 'paid'), visit(reference, 'paid'), visit(reference, 'failed')]);
    const status = { reference, provider: 'midtrans' };
    expect((await call('kasir', 'check-payment-status', status)).data.status).toBe('paid');
    // One line for each item, smallest first. Booking twice would give four lines instead of two.
    expect(
      await rows(
        'select kategori, nominal_masuk::int as uang, asal from log_transaksi order by nominal_masuk',
      ),
    ).toEqual([
      { kategori: 'Seragam', uang: 100_000, asal: 'Transfer Midtrans' },
      { kategori: 'SPP', uang: 150_000, asal: 'Transfer Midtrans' },
    ]);
    // The `spp` item lands in the column named by its key, `jul`. The `other` item is kept under
    // its key in a JSON text, which is compared as text, spaces included.
    expect(await rows('select jul::int, tagihan_lain from kartu_tagihan')).toEqual([
      { jul: 150_000, tagihan_lain: '{"Seragam": 100000}' },
    ]);
  });

  it('ends when the server says that its time is over', async () => {
    const { reference } = (await call('kasir', 'create-payment', await request())).data;
    const status = async () =>
      (await call('kasir', 'check-payment-status', { reference, provider: 'midtrans' })).data.status;
    expect(await status()).toBe('pending');
    // Moves the deadline into the past instead of waiting for it. Nothing else about the payment
    // changes, so the new status follows from the time alone.
    await school.db.pg.exec("update layanan.pembayaran_online set expires_at = now() - interval '1 second'");
    expect(await status()).toBe('expired');
    // Knowing the reference isn't enough: an account of another school gets no status.
    expect((await call('lain', 'check-payment-status', { reference, provider: 'midtrans' })).success).toBe(
      false,
    );
  });

  // Each row spoils one thing in a valid request. The withdrawal's amount equals its item's 5,000,
  // so it can't be refused for the sum. Student 003 exists, but in school B, and gets the same
  // answer as a number nobody has. `constructor` is a name that every plain object inherits, so a
  // careless lookup in a table of methods would find something under it.
  it.each([
    ['a sum that isn’t the items’', { amount: 1000 }, /tidak sama/],
    ['nothing', { amount: 0 }, /lebih dari 0/],
    [
      'a withdrawal',
      {
        amount: 5000,
        items: [{ name: 'Tarik Tabungan', amount: 5000, kind: 'other', key: 'Tarik Tabungan' }],
      },
      /Penarikan/,
    ],
    ['an unknown student', { nis: '999' }, /Siswa tidak ditemukan/],
    ['another school’s student', { nis: '003' }, /Siswa tidak ditemukan/],
    ['a gateway without keys', { provider: 'tripay' }, /belum tersimpan/],
    ['an unknown method', { paymentMethod: 'constructor' }, /tidak dikenal/],
  ])('is refused for %s', async (_, changes, error) => {
    const reply = await call('kasir', 'create-payment', await request(changes));
    // The pattern pins down the reason, so a request refused by some other rule doesn't pass.
    expect(reply).toMatchObject({ success: false, error: expect.stringMatching(error) });
    expect(await rows('select * from layanan.pembayaran_online')).toEqual([]);
  });

  it('of the connection test posts nothing', async () => {
    // The test payment has to go through with the gateway switched off and for `TEST`, a number
    // that no student has.
    await school.db.pg.exec('update payment_config set is_active = false');
    const items = [{ name: 'Test Payment', amount: 10_000, kind: 'other', key: '__TEST__', year: '0000' }];
    const test = { nis: 'TEST', paymentMethod: 'QRIS', amount: 10_000, items };
    const { data } = await call('bendahara', 'create-payment', await request(test));
    await visit(data.reference, 'paid');
    expect(await rows('select * from log_transaksi')).toEqual([]);
    // `qrCodeUrl` is a path on the backend, not a full address, so the backend's own address goes
    // before it.
    const picture = await school.backend.fetch(new Request(`${school.backend.url}${data.qrCodeUrl}`));
    expect(picture.headers.get('content-type')).toBe('image/svg+xml');
  });
});

it('keeps the keys of a gateway sealed, and those that are not sent again', async () => {
  // Removes the Midtrans row from beforeEach, so that the refused first save can be seen to leave
  // the table empty.
  await school.db.pg.exec('truncate payment_config');
  const save = (more: object) =>
    call('bendahara', 'save-payment-config', {
      provider: 'tripay',
      isActive: true,
      mode: 'sandbox',
      ...more,
    });
  expect(await save({})).toMatchObject({ success: false, error: expect.stringMatching(/harus diisi/) });
  expect(await rows('select * from payment_config')).toEqual([]);

  await save({ serverKey: 'DEV-rahasia', merchantCode: 'T123' });
  const keys = 'select server_key, client_key, merchant_code from layanan.kredensial_pembayaran';
  const [stored] = await rows(keys);
  // The text of the whole row is searched, so a key that slipped into any of the three columns
  // would show.
  expect(JSON.stringify(stored)).not.toMatch(/rahasia|T123/);
  // Sends one key only. sealKey draws a new random iv at each call, so sealing the same text again
  // would give a different result. That the other two columns stay equal shows they weren't
  // rewritten.
  await save({ clientKey: 'privat', mode: 'production' });
  // In sealKey's layout `privat` takes 12 + 16 + 6 = 34 bytes, which is 46 base64 characters and
  // two `=`, enough for the pattern's 40.
  expect(await rows(keys)).toEqual([{ ...stored, client_key: expect.stringMatching(/^[\w+/]{40,}=*$/) }]);

  // Read through the account's own client. The exact comparison shows that the row tells whether
  // keys exist but holds none of them.
  const { data } = await (await school.as('bendahara')).from('payment_config').select('*');
  expect(data).toEqual([
    { id_sekolah: 'A', provider: 'tripay', is_active: true, has_keys: true, mode: 'production' },
  ]);
});

it('changes only what is sent of the payment settings: a colleague’s newer code and switch stay', async () => {
  await school.db.pg.exec(`truncate payment_config, qris_mandiri_settings;
    insert into qris_mandiri_settings (id_sekolah, static_payload, use_unique_code) values ('A', 'baru', false);
    insert into payment_config (id_sekolah, provider, is_active, mode) values ('A', 'midtrans', false, 'production')`);
  // Only the minutes are sent, so saveConfig takes the rest from the stored row. `baru` is no QRIS
  // code, but it isn't parsed while the switch is off.
  await call('bendahara', 'qris-mandiri', { action: 'save_config', expiryMinutes: 60 });
  // With neither switch nor mode sent, `false` and `production` must stay; only `has_keys` may
  // change.
  await call('bendahara', 'save-payment-config', { provider: 'midtrans', serverKey: 'SB' });
  expect(await rows('select * from qris_mandiri_settings')).toEqual([
    { id_sekolah: 'A', is_active: false, static_payload: 'baru', use_unique_code: false, expiry_minutes: 60 },
  ]);
  expect(await rows('select is_active, mode, has_keys from payment_config')).toEqual([
    { is_active: false, mode: 'production', has_keys: true },
  ]);
});

describe('a QRIS invoice', () => {
  // `petugas` names somebody else on purpose: verifyInvoice doesn't read it and signs with the
  // name of the calling account.
  const decide = (who: string, invoiceId: string, decision: string, more: object = {}) =>
    call(who, 'qris-mandiri', {
      action: 'verify_invoice',
      invoiceId,
      decision,
      petugas: 'Orang Lain',
      ...more,
    });

  it('is settled by one of two officers who approve it at the same moment', async () => {
    const id = await addInvoice();
    const replies = await Promise.all([decide('bendahara', id, 'approve'), decide('kasir', id, 'approve')]);
    // Either officer may win. Sorting puts `false` before `true`, so the check doesn't depend on
    // who was first.
    expect(replies.map(({ success }) => success).sort()).toEqual([false, true]);
    expect(replies.find(({ success }) => !success)!.error).toMatch(/sudah diproses/);
    // The paid 150,247 is split: 150,000 goes to the July fee and the 247 of the unique code to
    // other income.
    expect(await rows('select kategori, nominal_masuk::int as uang, asal from log_transaksi')).toEqual([
      { kategori: 'SPP', uang: 150_000, asal: 'Transfer QRIS' },
    ]);
    expect(await rows('select kategori, nominal::int as uang from log_pemasukan_luar')).toEqual([
      { kategori: 'Kode Unik / Infaq Administrasi', uang: 247 },
    ]);
    // The empty default makes a missing row fail in the comparison below instead of in the
    // destructuring.
    const [{ status, verified_by } = {}] = await rows(
      'select status, verified_by from qris_mandiri_invoices',
    );
    expect([status, ['Dewi', 'Tuti'].includes(String(verified_by))]).toEqual(['paid', true]);
  });

  it('waits again once its money was taken back, and says what has gone into the savings', async () => {
    const id = await addInvoice();
    // Takes the money back by adding an expense whose note carries the id of the booked line. The
    // test never touches the invoice itself, so its return to waiting has to follow from this
    // insert.
    const undo = async () => {
      const [line] = await rows<{ id: string }>(
        'select id_transaksi as id from log_transaksi where dikembalikan is null',
      );
      await school.db.pg.query(
        `insert into log_pengeluaran (id_sekolah, tahun_ajaran, kategori, nominal_keluar, keterangan)
         values ('A', '2627', 'Jurnal Penyesuaian', 150000, $1)`,
        [`Reversal Jurnal Koreksi dari TRX: SPP_${line!.id} - Alasan: salah siswa`],
      );
    };
    const status = async () => (await rows('select status from qris_mandiri_invoices'))[0]!.status;
    expect(await decide('kasir', id, 'approve')).toMatchObject({ success: true, tabungan: 0 });
    await undo();
    expect(await status()).toBe('waiting_verification');
    // Meanwhile the family has paid at the counter.
    await school.db.pg.exec(`update kartu_tagihan set jul = 150000`);
    // July is already full, so the second approval has nothing left to pay there and all 150,000
    // go into the savings. The first time July was empty and the answer was 0.
    expect(await decide('kasir', id, 'approve')).toMatchObject({ success: true, tabungan: 150_000 });
    // Two approvals, yet the unique code stands in the books once.
    expect(await rows('select nominal::int from log_pemasukan_luar')).toEqual([{ nominal: 247 }]);
    const cashier = await school.as('kasir');
    // The length proves that a row was really deleted. A delete that matches nothing, or that row
    // security filters out, would give an empty list and no error.
    expect((await cashier.from('log_tabungan').delete().eq('nis', '001').select('id')).data).toHaveLength(1);
    expect(await status()).toBe('waiting_verification');
  });

  it('that is rejected books nothing and tells the parents why', async () => {
    // The spaces around the reason are trimmed before it is stored, and the message to the parents
    // quotes the trimmed text.
    await decide('kasir', await addInvoice(), 'reject', { catatanBendahara: ' Dana belum masuk ' });
    expect(await rows('select status, catatan_bendahara from qris_mandiri_invoices')).toEqual([
      { status: 'rejected', catatan_bendahara: 'Dana belum masuk' },
    ]);
    expect(await rows('select * from log_transaksi')).toEqual([]);
    expect(await rows("select isi ->> 'pesan' as pesan from layanan.notifikasi_keluar")).toEqual([
      { pesan: 'Pembayaran QRIS-1 untuk ananda Adi belum dapat diterima. Alasan: Dana belum masuk.' },
    ]);
  });
});

it('offers parents no QRIS code that no bank can read', async () => {
  // Every setting is sent, so rows left by earlier tests can't influence the result.
  const save = { action: 'save_config', useUniqueCode: false, expiryMinutes: 240, staticPayload: ' 000201 ' };
  expect(await call('bendahara', 'qris-mandiri', { ...save, isActive: true })).toMatchObject({
    success: false,
    error: expect.stringMatching(/QRIS tidak valid/),
  });
  // The same unreadable code may be stored while the switch is off, without its outer spaces.
  await call('bendahara', 'qris-mandiri', { ...save, isActive: false });
  expect(await rows('select * from qris_mandiri_settings')).toEqual([
    {
      id_sekolah: 'A',
      is_active: false,
      static_payload: '000201',
      use_unique_code: false,
      expiry_minutes: 240,
    },
  ]);
});
