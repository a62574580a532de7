/*
 * Runs the school's money rules against one shared test backend, with a signed-in client for each
 * kind of user. The clients act through tables and procedures as the application would, while
 * direct SQL prepares the tables and reads back what the books hold afterwards. The blocks empty
 * and refill the tables they count in, so amounts can be followed by hand from the seeded rows.
 * The setup also replaces two database functions so that 'now' falls in March 2027, which keeps
 * the running finance year fixed. Covered are permissions, cashier postings, online payments,
 * refunds, payslips, savings, the budget, and the totals and arrears.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { BillCategory } from '../src/finance/bills/billCategories.ts';
import type { BillCard } from '../src/finance/cashier/billCard.ts';
import { arrearsByClass, scanTunggakan } from '../src/finance/cashier/radar/arrears.ts';
import { kodeTahunAjaranOfDate } from '../src/finance/shared/keuanganUtils.ts';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';

/** What people may do with the school's money, asked of the REST interface by each kind of user. */
const ACCOUNTS: Record<string, [school: string, role: string]> = {
  kepsek: ['A', 'kepsek'],
  akademik: ['A', 'admin_akademik'],
  bendahara: ['A', 'bendahara'],
  kasir: ['A', 'kasir'],
  guru: ['A', 'guru, wali_kelas'],
  tu: ['A', 'admin_tu'],
  sarpras: ['A', 'sarpras'],
  siswa: ['A', 'siswa'],
  blokir: ['A', 'bendahara, nonaktif'],
  lain: ['B', 'kepsek'],
  demo: ['DEMO_99', 'admin_keuangan'],
};
/**
 * These lists must follow the order of ACCOUNTS, because the names of those who succeeded are
 * collected in that order and compared as a list.
 */
const FINANCE = ['kepsek', 'akademik', 'bendahara'];
const COUNTER = [...FINANCE, 'kasir'];
/** What can be done once has then been done by the first who may. */
const FIRST = ['kepsek'];

let school: TestBackend;
/**
 * Filled during setup in the order of ACCOUNTS, with the visitor who is not signed in at the end.
 * Tests that walk through all users rely on this order.
 */
const users: Record<string, Client> = {};

// 'run' and 'rows' are constants declared further down. That works because this callback is
// executed only after the whole module has been evaluated.
beforeAll(async () => {
  school = await startTestBackend();
  await run(
    `insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'); insert into config (id_sekolah) values ('A')`,
  );
  for (const [username, [id_sekolah, role]] of Object.entries(ACCOUNTS)) {
    await school.db.pg.query('insert into akun (username, nama, id_sekolah, role) values ($1, $1, $2, $3)', [
      username,
      id_sekolah,
      role,
    ]);
    users[username] = await school.as(username);
  }
  users.pengunjung = school.anonymous();
  // The books below are those of 2026/2027, and their present is a day in March, whenever they are checked.
  const present = "case saat when now() then '2027-03-01' else saat end";
  // The real functions are renamed, and wrappers take over their names, so whatever calls them in
  // the database gets the wrapper. now() stays the same throughout a transaction, so a caller that
  // passes now() is recognised and moved to 1 March 2027. Any other moment goes through unchanged,
  // which the tests of the year's turn and of the arrears depend on.
  await run(`
    insert into layanan.tarif_pertama values ('A', '2026-07-01');
    alter function layanan.kode_tahun_pada(timestamptz) rename to kode_tahun_hari;
    alter function layanan.kartu_mengikuti(text, timestamptz) rename to kartu_mengikuti_hari;
    create function layanan.kode_tahun_pada(saat timestamptz) returns text language sql stable
      as $$ select layanan.kode_tahun_hari(${present}) $$;
    create function layanan.kartu_mengikuti(kode text, saat timestamptz) returns boolean language sql stable
      as $$ select layanan.kartu_mengikuti_hari(kode, ${present}) $$`);
});
afterAll(() => school.close());

/**
 * For one query whose rows are wanted; 'run' takes a script of several statements and is used
 * where the result does not matter.
 */
const rows = async <T = unknown>(sql: string) => (await school.db.pg.query<T>(sql)).rows;
const run = (sql: string) => school.db.pg.exec(sql);

/**
 * One fixed key for the seeded row of many tables, so an action can aim at a row that is known to
 * exist.
 */
const ID = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a01';

type Answer = PromiseLike<{ data: unknown; error: { code: string; message: string } | null }>;
/**
 * Gives three kinds of answer: the error's message, true if something came back, and false for
 * null or an empty list. False matters because row-level security refuses an update or delete
 * silently: no error, just no rows. Writes therefore have to ask for 'id' back, or a successful
 * one would look like a refusal.
 */
const outcome = async (answer: Answer) => {
  const { data, error } = await answer;
  if (error) return error.message;
  return data !== null && !(Array.isArray(data) && data.length === 0);
};

/**
 * 'more' is spread last and can replace any field of the slip, for example the deduction of 300
 * for the cash advance.
 */
const slip = (status = 'Draft', more: object = {}) => ({
  id_sekolah: 'A',
  periode: '2026-12',
  detail_json: {
    nama_guru: 'Siti',
    nip_nik: '1',
    status,
    approved_by: null,
    potongan: { kasbon: 300 },
    thp_bersih: 700,
    ...more,
  },
});
/**
 * Source, unit, category and part match the budget line that the budget tests seed, so an expense
 * counts against that line unless 'more' changes one of them.
 */
const expense = (nominal_keluar: number, more: object = {}) => ({
  id_sekolah: 'A',
  tahun_ajaran: '2627',
  kategori: 'Operasional',
  sub_kategori: 'ATK',
  nominal_keluar,
  sumber_dana: 'Dana BOS',
  unit_kerja: 'Umum',
  ...more,
});
const income = {
  id_sekolah: 'A',
  tahun_ajaran: '2627',
  kategori: 'Hibah',
  sumber_dana: 'Dana BOS',
  nominal: 5,
};

describe('who may do what', () => {
  // Gives each table a single row, so that a reader who is allowed in sees something. It runs once
  // per action and not once per user, which means that the users of one action meet what the
  // earlier ones have done.
  beforeEach(() =>
    run(`
      truncate kartu_tagihan, log_transaksi, log_tabungan, log_gaji, tarif_gaji, log_pengeluaran, rapbs, kategori_keuangan, qris_mandiri_invoices;
      insert into kartu_tagihan (id, id_sekolah, nis, tahun_ajaran) values ('${ID}', 'A', '01', '2627');
      insert into log_transaksi (id, id_sekolah, nis, waktu, kategori, nominal_masuk) values ('${ID}', 'A', '01', now(), 'SPP', 1);
      insert into log_tabungan (id, id_sekolah, nis, jenis, nominal) values ('${ID}', 'A', '01', 'SETOR', 1);
      insert into log_gaji (id, id_sekolah, periode, detail_json) values ('${ID}', 'A', '2026-12', '{"status": "Draft"}');
      insert into tarif_gaji (id, id_sekolah, nip_nik, sisa_kasbon) values ('${ID}', 'A', '1', 900);
      insert into log_pengeluaran (id, id_sekolah, tahun_ajaran, kategori, nominal_keluar, status_approval) values ('${ID}', 'A', '2627', 'X', 1, 'PENDING');
      insert into rapbs (id, id_sekolah, tahun_ajaran, kategori_utama, anggaran) values ('${ID}', 'A', '2627', 'X', 1);
      insert into kategori_keuangan (id, id_sekolah, nama_tagihan) values ('${ID}', 'A', 'SPP');
      insert into qris_mandiri_invoices (id, id_sekolah, reference, nis, amount_pokok, total_bayar) values ('${ID}', 'A', 'Q', '01', 1, 1)`),
  );

  const school_A = { p_id_sekolah: 'A' };
  // An empty list means that nobody can do it directly on the table, not even the head; such
  // changes have to go through the procedures. Saving the budget uses a random category each time,
  // since a second user would otherwise be turned away for repeating the first one's line and not
  // for lack of rights.
  const ACTIONS: [what: string, act: (user: Client) => Answer, allowed: string[]][] = [
    ['read the income lines', user => user.from('log_transaksi').select('id'), COUNTER],
    ['read the cash book', user => user.from('v_bku').select('id_trx'), COUNTER],
    ['read the savings', user => user.from('v_saldo_tabungan').select('nis'), COUNTER],
    ['read salaries', user => user.from('tarif_gaji').select('id'), FINANCE],
    ['read payslips', user => user.from('log_gaji').select('id'), FINANCE],
    ['read the budget', user => user.from('rapbs').select('id'), FINANCE],
    [
      'write an income line',
      user =>
        user
          .from('log_transaksi')
          .insert({
            id_sekolah: 'A',
            nis: '01',
            waktu: '2027-01-01T00:00:00Z',
            kategori: 'SPP',
            nominal_masuk: 1,
          })
          .select('id'),
      [],
    ],
    [
      'change an income line',
      user => user.from('log_transaksi').update({ nominal_masuk: 9 }).eq('id', ID).select('id'),
      [],
    ],
    [
      'make a bill card',
      user =>
        user
          .from('kartu_tagihan')
          .insert({ id_sekolah: 'A', nis: '02', tahun_ajaran: '2627', jul: 9 })
          .select('id'),
      [],
    ],
    ['delete a bill card', user => user.from('kartu_tagihan').delete().eq('id', ID).select('id'), []],
    [
      'put money into savings',
      user =>
        user
          .from('log_tabungan')
          .insert({ id_sekolah: 'A', nis: '01', jenis: 'SETOR', nominal: 9 })
          .select('id'),
      [],
    ],
    ['void a savings entry', user => user.from('log_tabungan').delete().eq('id', ID).select('id'), FIRST],
    [
      'make a bill',
      user => user.from('kategori_keuangan').insert({ id_sekolah: 'A', nama_tagihan: 'LKS' }).select('id'),
      FINANCE,
    ],
    ['issue a payslip', user => user.from('log_gaji').insert(slip()).select('id'), FINANCE],
    ['record an expense', user => user.from('log_pengeluaran').insert(expense(1)).select('id'), FINANCE],
    [
      'approve an expense',
      user => user.from('log_pengeluaran').update({ status_approval: 'APPROVED' }).eq('id', ID).select('id'),
      FIRST,
    ],
    ['delete an expense', user => user.from('log_pengeluaran').delete().eq('id', ID).select('id'), []],
    ['record other income', user => user.from('log_pemasukan_luar').insert(income).select('id'), FINANCE],
    [
      'write a budget line past the revisions',
      user => user.from('rapbs').update({ anggaran: 9 }).eq('id', ID).select('id'),
      [],
    ],
    [
      'invent a revision',
      user =>
        user
          .from('log_revisi_anggaran')
          .insert({ id_sekolah: 'A', tahun_ajaran: '2627', id_rapbs: ID, nominal_lama: 0, nominal_baru: 1 })
          .select('id'),
      [],
    ],
    [
      'mark an invoice as paid',
      user => user.from('qris_mandiri_invoices').update({ status: 'paid' }).eq('id', ID).select('id'),
      [],
    ],
    [
      'save the budget',
      user =>
        user.rpc('simpan_rapbs', {
          ...school_A,
          p_tahun_ajaran: '2627',
          p_baris: [{ kategori_utama: crypto.randomUUID(), anggaran: 5 }],
          p_alasan: 'a',
        }),
      FINANCE,
    ],
    ['ask for the totals', user => user.rpc('ringkas_bku', school_A), COUNTER],
    ['ask for the savings', user => user.rpc('ringkas_tabungan', school_A), COUNTER],
    [
      'ask for the budget’s use',
      user => user.rpc('realisasi_rapbs', { ...school_A, p_tahun_ajaran: '2627' }),
      FINANCE,
    ],
  ];

  it.each(ACTIONS)('%s', async (_, act, allowed) => {
    const done: string[] = [];
    // One user after the other, because an entry can be deleted or approved only once and the
    // first who may do so has to be the same in every run.
    for (const [name, user] of Object.entries(users))
      if ((await outcome(act(user))) === true) done.push(name);
    // Compares the exact list: a role too many fails as surely as one that is missing. The blocked
    // treasurer, the other school's head and the demo account belong to none of the lists.
    expect(done).toEqual(allowed);
  });
});

describe('a posting of the cashier', () => {
  // The name given as the one who took the money is false on purpose: the database has to replace
  // it with that of the signed-in user.
  const line = (nis: string, nominal_masuk: number, bill = 'SPP') => ({
    tahun_ajaran: '2627',
    waktu: '2026-07-15T07:05:00+07:00',
    asal: 'Tunai',
    kelas: 'X-1',
    nis,
    nominal_masuk,
    kategori: bill,
    bulan_keterangan: bill === 'SPP' ? 'Bulan: Juli' : null,
    petugas_tu: 'Orang lain',
  });
  // The reference in the note is what a request is recognised by when it arrives a second time.
  const savings = (jenis: string, nominal: number, ref = 1) => ({
    nis: '01',
    jenis,
    nominal,
    keterangan: `Kasir (Ref: TRX-${ref}-1)`,
    petugas: 'Orang lain',
  });
  // Cards are sent with the totals they should show afterwards, next to the lines of money that
  // explain the rise. The procedure can then compare the two with what the card holds.
  const post = async (who: string, lines: object[], cards: object[], entries: object[] = []) => {
    const { error } = await users[who]!.rpc('proses_pembayaran_kasir_atomik', {
      p_id_sekolah: 'A',
      p_transaksi_list: lines as never,
      p_tagihan_updates: cards as never,
      p_tabungan_list: entries as never,
    });
    return error?.message ?? 'posted';
  };
  // One picture of cards, income and savings, taken before and after a request to prove that
  // nothing or just the expected part has moved.
  const books = () =>
    rows(`select
      (select json_agg(json_build_array(nis, tahun_ajaran, nominal, jul, ags, tagihan_lain) order by nis) from kartu_tagihan
        where id_sekolah = 'A') as cards,
      (select sum(nominal_masuk)::int from log_transaksi) as income,
      (select sum(saldo)::int from v_saldo_tabungan where id_sekolah = 'A') as savings`);

  // The fee for class X-1 is 150, because the dearer one is meant for XI only. School B has a
  // student with the same number, a full card and 5000 in savings, so a lookup without the school
  // would find money or payments that are not there.
  beforeEach(() =>
    run(`
      truncate kartu_tagihan, log_transaksi, log_tabungan, log_pemasukan_luar, kategori_keuangan, audit_log restart identity;
      insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, target_kelas) values
        ('A', 'SPP Kelas XI', 200, '["XI"]'), ('A', 'SPP', 150, '["SEMUA"]'), ('A', 'Buku', 90, null);
      insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran, jul, tagihan_lain)
        values ('A', '01', '2026/2027', 100, '{"Buku":50}'), ('B', '01', '2026/2027', 150, '{"Buku":90}');
      insert into log_tabungan (id_sekolah, nis, jenis, nominal) values ('A', '01', 'SETOR', 300), ('B', '01', 'SETOR', 5000);
      delete from siswa;
      insert into siswa (id_sekolah, nis, nama, kelas, status) values ('A', '01', 'Adi', 'X-1', 'Aktif'), ('A', '02', 'Ayu', 'X-1', 'Lulus'),
        ('B', '01', 'Bayu', 'X-1', 'Aktif')`),
  );

  it('raises cards, books income and moves savings, and never twice', async () => {
    // July rises from 100 by 20 to 120 and the book bill from 50 by 25 to 75. Student 02 has no
    // card yet, so the posting has to create one with the fee of 150. Income is 20 + 25 + 100 =
    // 145, and savings fall from 300 to 100. The card stored as '2026/2027' must be found by
    // '2627'.
    const cart: [object[], object[], object[]] = [
      [line('01', 20), line('01', 25, 'Buku'), line('02', 100)],
      [
        { nis: '01', tahun_ajaran: '2627', jul: 120, tagihan_lain: { Buku: 75 } },
        { nis: '02', tahun_ajaran: '2627', jul: 100 },
      ],
      [savings('TARIK', 200)],
    ];
    expect(await post('kasir', ...cart)).toBe('posted');
    // Whoever is signed in has taken the money.
    const signed =
      'select petugas_tu as nama from log_transaksi union select petugas from log_tabungan where petugas is not null';
    expect(await rows(signed)).toEqual([{ nama: 'kasir' }]);
    const posted = await books();
    expect(posted).toEqual([
      {
        cards: [
          ['01', '2026/2027', 150, 120, null, '{"Buku": 75}'],
          ['02', '2627', 150, 100, null, null],
        ],
        income: 145,
        savings: 100,
      },
    ]);
    const { data: report } = await users.kasir!.rpc('ringkas_tabungan', { p_id_sekolah: 'A' });
    expect(report).toMatchObject({ saldo: 100, penabung: 1, setor: 300, tarik: 200 });
    // The same request again is answered as posted, so a client that lost the first answer can
    // repeat it without harm, while the books stay as they were.
    expect(await post('kasir', ...cart)).toBe('posted');
    // The reference is the same but the content differs, so this is not a repetition and must be
    // refused.
    expect(await post('kasir', [], [], [savings('SETOR', 5)])).toBe('Transaksi ini sudah tercatat.');
    expect(await books()).toEqual(posted);
    // Nor after somebody has voided what the request had booked.
    await users.kasir!.from('log_tabungan').delete().like('keterangan', '%TRX-1-1%');
    expect(await post('kasir', ...cart)).toBe('Transaksi ini sudah tercatat.');
  });

  const july = (jul: number) => [{ nis: '01', tahun_ajaran: '2627', jul }];
  // The card holds 100 for July. A line of 109 with a new total of 109 therefore comes from a
  // client that still believed it to be empty, and a rise to 150 without any line has no money
  // behind it. Savings hold 300, so 301 is one too many.
  it.each<[why: string, who: string, lines: object[], cards: object[], savings: object[], answer: RegExp]>([
    ['savings run out', 'kasir', [line('01', 9)], july(109), [savings('TARIK', 301)], /tidak mencukupi/],
    ['somebody else was faster', 'kasir', [line('01', 109)], july(109), [], /sudah berubah/],
    ['no money comes with it', 'kasir', [], july(150), [], /tidak cocok/],
    [
      'savings pay and nobody takes them out',
      'kasir',
      [{ ...line('01', 9), asal: 'Tabungan' }],
      july(109),
      [],
      /penarikan/,
    ],
    ['an amount is below zero', 'kasir', [line('01', -9)], july(109), [], /lebih dari Rp 0/],
    ['a teacher sends it', 'guru', [line('01', 9)], july(109), [], /tidak berhak/],
    ['another school sends it', 'lain', [line('01', 9)], july(109), [], /tidak dapat diakses/],
    ['the sandbox sends it', 'demo', [line('01', 9)], july(109), [], /tidak dapat diakses/],
  ])('changes nothing when %s', async (_, who, lines, cards, entries, answer) => {
    // The request is all or nothing: cards, income and savings must be the same afterwards, even
    // if only one of its parts was at fault.
    const before = await books();
    expect(await post(who, lines, cards, entries)).toMatch(answer);
    expect(await books()).toEqual(before);
  });

  /** A parent's transfer, as the server settles it; months and bills of the running year. */
  const items = (amounts: Record<string, number>) =>
    JSON.stringify(Object.entries(amounts).map(([key, amount]) => ({ key, amount })));
  // The total to pay is the sum plus a unique code of 7. The allocations name no year and are
  // settled in the running one, so the cards are moved to that year first. A different 'sum' can
  // be given to build an invoice whose parts do not add up.
  const invoice = (amounts: Record<string, number>, sum = Object.values(amounts).reduce((a, b) => a + b)) =>
    run(`truncate qris_mandiri_invoices;
      insert into qris_mandiri_invoices (id, id_sekolah, reference, nis, kelas, amount_pokok, total_bayar, kode_unik, allocations)
      values ('${ID}', 'A', 'Q1', '01', 'X-1', ${sum}, ${sum + 7}, 7, '${items(amounts)}');
      update kartu_tagihan set tahun_ajaran = layanan.kode_tahun_aktif()`);
  // The decision is called directly in the database with the name of the approver, so these tests
  // are about the booking and not about who may decide.
  const decide = (approve: boolean) =>
    rows(`select layanan.putuskan_invoice('A', '${ID}', ${approve}, null, 'Tuti')`);

  it('settles a QRIS invoice once, whoever approves it', async () => {
    // July goes from 100 to 140, August to 60 and the book bill from 50 to 90, while 20 is added
    // to the 300 in savings. Income is 140, as neither the deposit nor the code of 7 counts as a
    // student's payment.
    await invoice({ jul: 40, ags: 60, Buku: 40, 'Setor Tabungan': 20 });
    await decide(true);
    // Once decided, an invoice can be neither approved nor rejected again. A second approval would
    // book the money twice.
    await expect(decide(true)).rejects.toThrow('sudah diproses');
    await expect(decide(false)).rejects.toThrow('sudah diproses');
    expect(await books()).toMatchObject([
      { cards: [['01', expect.any(String), 150, 140, 60, '{"Buku": 90}']], income: 140, savings: 320 },
    ]);
    expect(await rows('select kategori, nominal::int from log_pemasukan_luar')).toEqual([
      { kategori: 'Kode Unik / Infaq Administrasi', nominal: 7 },
    ]);
  });

  // Both ways of paying online have to end in the same books, hence one expectation for the two.
  it.each(['an invoice', 'a gateway’s payment'])(
    'books %s to a bill that has no amount any more, and saves what the counter has taken meanwhile',
    async what => {
      // The trip has no category and so no price to measure by: its 40 is booked in full. The book
      // bill costs 90 and has been paid up at the counter meanwhile, so its 10 goes to savings,
      // which rise from 300 to 310.
      const paid = { 'Studi Tur': 40, Buku: 10 };
      await invoice(paid);
      await run(`update kartu_tagihan set tagihan_lain = '{"Buku": 90}'`);
      if (what === 'an invoice') await decide(true);
      else {
        await run(`truncate layanan.pembayaran_online;
        insert into layanan.pembayaran_online (reference, id_sekolah, provider, nis, kelas, items, amount)
        values ('M1', 'A', 'midtrans', '01', 'X-1', '${items(paid)}', 50)`);
        await rows("select layanan.tandai_pembayaran('M1', 'paid')");
      }
      expect(await books()).toMatchObject([
        {
          cards: [['01', expect.any(String), 150, 100, null, '{"Buku": 90, "Studi Tur": 40}']],
          income: 40,
          savings: 310,
        },
      ]);
    },
  );

  // In the second case the parts do add up to 10, as 50 less 40, so comparing the sum is not
  // enough and each amount has to be looked at.
  it.each([
    ['asks for more than came in', { jul: 50 }, 10, 'Rincian tagihan tidak sama'],
    ['makes room with an amount below zero', { jul: 50, ags: -40 }, 10, 'Rincian tagihan tidak sama'],
  ])('refuses an invoice that %s', async (_, amounts: Record<string, number>, sum, message) => {
    await invoice(amounts, sum);
    await expect(decide(true)).rejects.toThrow(message);
  });

  // August of that year cost 120 by its card and 20 was paid, so 100 of the 130 settles it and 30
  // goes to savings. Today's fees of 150 or 200 would swallow all 130. The income line carries the
  // year in its category because it is not the running one.
  it('settles an earlier year at the fee of that year', async () => {
    await run(`update kartu_tagihan set tahun_ajaran = '2425', nominal = 120, ags = 20 where id_sekolah = 'A';
      truncate layanan.pembayaran_online;
      insert into layanan.pembayaran_online (reference, id_sekolah, provider, nis, kelas, items, amount)
      values ('M1', 'A', 'midtrans', '01', 'XI-1', '[{"kind": "spp", "key": "ags", "year": "2425", "amount": 130}]', 130)`);
    await rows("select layanan.tandai_pembayaran('M1', 'paid')");
    expect(await rows("select ags::int from kartu_tagihan where tahun_ajaran = '2425'")).toEqual([
      { ags: 120 },
    ]);
    expect(await rows('select kategori, nominal_masuk::int from log_transaksi')).toEqual([
      { kategori: 'SPP (TA 2425)', nominal_masuk: 100 },
    ]);
    expect(await books()).toMatchObject([{ savings: 330 }]);
  });

  // The card keeps 60 as the price and 50 as paid, so 10 of the 40 is booked and 30 is saved;
  // today's price of 90 would take the whole 40. The payment must be found under 'BUKU', and the
  // entry ends up with the spelling of the price.
  it('settles a bill of an earlier year at the price that its card keeps, however its name is written', async () => {
    await run(`update kartu_tagihan set tahun_ajaran = '2425', tagihan_lain = '{"BUKU":50}', harga_lain = '{"Buku":60}' where id_sekolah = 'A';
      truncate layanan.pembayaran_online;
      insert into layanan.pembayaran_online (reference, id_sekolah, provider, nis, kelas, items, amount)
      values ('M1', 'A', 'midtrans', '01', 'XI-1', '[{"key": "Buku", "year": "2425", "amount": 40}]', 40)`);
    await rows("select layanan.tandai_pembayaran('M1', 'paid')");
    expect(await rows("select tagihan_lain as paid from kartu_tagihan where tahun_ajaran = '2425'")).toEqual([
      { paid: '{"Buku": 60}' },
    ]);
    expect(await books()).toMatchObject([{ income: 10, savings: 330 }]);
  });

  // The line of 301 names three entries, which gives 100 for each after rounding. August must
  // therefore be raised to 100 first, and the invoice's 50 then makes 150. Without the repair the
  // card would show only 50 for August.
  it('repairs a card that tells less than was paid before it settles more', async () => {
    await invoice({ ags: 50 });
    // A line from elsewhere names its months without their shares: an equal one for each.
    await run(`insert into log_transaksi (id_sekolah, nis, tahun_ajaran, waktu, kategori, nominal_masuk, bulan_keterangan)
      values ('A', '01', layanan.kode_tahun_aktif(), now(), 'SPP', 301, 'Bulan: Juli, Agustus, dst')`);
    await decide(true);
    expect(await books()).toMatchObject([
      { cards: [['01', expect.any(String), null, 100, 150, '{"Buku":50}']] },
    ]);
  });

  it('counts a gateway’s payment once, and saves what the counter has taken meanwhile', async () => {
    // Called for its side effect: it moves the card to the running year, where a payment that
    // names no year is settled.
    await invoice({ jul: 1 });
    await run(`truncate layanan.pembayaran_online;
      insert into layanan.pembayaran_online (reference, id_sekolah, provider, nis, kelas, items, amount)
      values ('M1', 'A', 'midtrans', '01', 'X-1', '${items({ jul: 150, ags: 150 })}', 300), ('T1', 'A', 'midtrans', 'TEST', '-', '${items({ __TEST__: 9 })}', 9)`);
    // Reports of a gateway can be repeated or arrive out of order. Only the first 'paid' books
    // anything, even though 'expired' came before it, and whatever follows changes nothing.
    for (const status of ['expired', 'paid', 'pending', 'paid', 'failed']) {
      await rows(
        `select layanan.tandai_pembayaran('M1', '${status}'), layanan.tandai_pembayaran('T1', '${status}')`,
      );
    }
    // July already held 100 of 150, so 50 settles it and the other 100 goes to savings; August
    // takes 150. Income is 200, and the test payment of 9 leaves no trace in it.
    expect(await books()).toMatchObject([
      { cards: [['01', expect.any(String), 150, 150, 150, '{"Buku":50}']], income: 200, savings: 400 },
    ]);
    expect(await rows("select keterangan from log_tabungan where keterangan <> ''")).toEqual([
      { keterangan: 'Kelebihan Transfer Midtrans SPP Juli (Ref: M1)' },
    ]);
  });
});

describe('money that is given back', () => {
  // A fixed base for the payments. Each gets its own millisecond, by which it can be found again
  // when it is to be reversed.
  const now = Date.parse('2026-09-01T02:00:00Z');
  // Posts a payment the way the counter does. It first reads what the card holds, because the
  // procedure wants new totals: 40 on top of 60 must be sent as 100. All months share one income
  // line, which names them but not their shares, and this is what makes undoing it difficult. Paid
  // from savings, the same sum is also withdrawn under a reference made from the moment.
  const pay = async (asal: string, waktu: number, months: Record<string, number>, buku = 0) => {
    const own = { nis: '01', tahun_ajaran: '2627', waktu: new Date(waktu).toISOString(), asal };
    const [card] = await rows<{ isi: Record<string, number> }>(
      `select (select json_object_agg(coalesce(bulan, tagihan), isi.nominal) from layanan.isi_kartu(kartu) as isi) as isi
       from kartu_tagihan as kartu where id_sekolah = 'A'`,
    );
    const held = (name: string) => card?.isi?.[name] ?? 0;
    const names: Record<string, string> = { jul: 'Juli', ags: 'Agustus', sep: 'September', okt: 'Oktober' };
    const fee = Object.values(months).reduce((sum, amount) => sum + amount, 0);
    const { error } = await users.kasir!.rpc('proses_pembayaran_kasir_atomik', {
      p_id_sekolah: 'A',
      p_transaksi_list: [
        ...(fee
          ? [
              {
                ...own,
                kategori: 'SPP',
                nominal_masuk: fee,
                bulan_keterangan: `Bulan: ${Object.keys(months).map(key => names[key])}`,
              },
            ]
          : []),
        ...(buku ? [{ ...own, kategori: 'Buku', nominal_masuk: buku }] : []),
      ],
      p_tagihan_updates: [
        {
          nis: '01',
          tahun_ajaran: '2627',
          ...Object.fromEntries(Object.entries(months).map(([key, amount]) => [key, held(key) + amount])),
          ...(buku && { tagihan_lain: { Buku: held('Buku') + buku } }),
        },
      ],
      p_tabungan_list:
        asal === 'Tabungan'
          ? [
              {
                nis: '01',
                jenis: 'TARIK',
                nominal: fee + buku,
                keterangan: `Pembayaran Tagihan (Ref: TRX-${waktu}-7)`,
              },
            ]
          : [],
    } as never);
    // Stops at the payment itself, so a refused posting is not mistaken for a wrong reversal
    // later.
    expect(error).toBeNull();
  };
  // A reversal is an expense of the same amount whose note names the income line by its id; the
  // database finds the line to undo through this text. Without a moment the latest line of the
  // category is taken.
  const reverse = async (kategori: string, waktu?: number) => {
    const [line] = await rows<{ id: string; nominal: number }>(
      `select id_transaksi as id, nominal_masuk::int as nominal from log_transaksi where kategori = '${kategori}'
         and ${waktu ? `waktu = '${new Date(waktu).toISOString()}'` : 'true'} order by waktu desc limit 1`,
    );
    return outcome(
      users
        .bendahara!.from('log_pengeluaran')
        .insert({
          ...expense(line!.nominal, { kategori: 'Jurnal Penyesuaian' }),
          keterangan: `Reversal Jurnal Koreksi dari TRX: SPP_${line!.id} - Alasan: salah siswa`,
        })
        .select('id'),
    );
  };
  // Card, savings and cash book side by side, as money given back has to be right in all three.
  const state = async () =>
    (
      await rows(`select
        (select json_build_array(jul, ags, tagihan_lain::json -> 'Buku') from kartu_tagihan where id_sekolah = 'A') as card,
        (select saldo::int from v_saldo_tabungan where id_sekolah = 'A') as savings,
        (select sum(masuk - keluar)::int from v_bku where id_sekolah = 'A') as book`)
    )[0];

  beforeEach(() =>
    run(`truncate kartu_tagihan, log_transaksi, log_tabungan, log_pengeluaran, log_pemasukan_luar, kategori_keuangan;
      insert into log_tabungan (id_sekolah, nis, jenis, nominal) values ('A', '01', 'SETOR', 1000);
      insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran, jul) values ('B', '01', '2627', 5)`),
  );

  it('opens its bills again, and nothing that other money has paid', async () => {
    await pay('Tunai', now, { jul: 60 });
    // The book then holds 60 + 40 + 100 + 30 = 230. The latest fee line covers 140, so its
    // reversal must leave the 60 that the first payment put into July and must not touch the book
    // bill.
    await pay('Tunai', now + 1, { jul: 40, ags: 100 }, 30);
    expect(await state()).toEqual({ card: [100, 100, 30], savings: 1000, book: 230 });
    expect(await reverse('SPP')).toBe(true);
    expect(await state()).toEqual({ card: [60, 0, 30], savings: 1000, book: 90 });
    // A line can be reversed once. A second time would pay out the money again and lower the card
    // below what was really paid.
    expect(await reverse('SPP')).toMatch(/duplicate/);
    expect(await reverse('Buku')).toBe(true);
    expect(await state()).toEqual({ card: [60, 0, 0], savings: 1000, book: 60 });
    // No screen raises the card from the lines that went back, and the bill can be paid anew.
    await users.kasir!.from('kartu_tagihan').update({ jul: 100, ags: 100 }).eq('nis', '01');
    expect((await users.kasir!.rpc('kartu_tertinggal', { p_id_sekolah: 'A' })).data).toEqual([]);
    // Paying anew proves that the reversed bills are open: 60 in the book plus 100 and 30 makes
    // 190.
    await pay('Tunai', now + 2, { ags: 100 }, 30);
    expect(await state()).toEqual({ card: [60, 100, 30], savings: 1000, book: 190 });
  });

  // In both cases months are shared between payments, so a month's amount alone does not tell
  // which payment it came from. The income lines only name the months, so the shares have to be
  // known some other way.
  it.each<[string, Record<string, number>[]]>([
    [
      'part payments that overlap',
      [
        { jul: 150, ags: 50 },
        { ags: 100, sep: 50 },
        { sep: 100, okt: 50 },
      ],
    ],
    [
      'halves of the same months',
      [
        { jul: 150, ags: 50 },
        { ags: 100, sep: 100 },
        { sep: 50, okt: 150 },
      ],
    ],
  ])('takes from the card just what was given back of %s', async (_, payments) => {
    const card = async () =>
      (await rows<object>("select jul, ags, sep, okt from kartu_tagihan where id_sekolah = 'A'"))[0];
    // Indexes of the payments to be given back, in that order. The same pair is tried both ways
    // round, since the result must not depend on which goes first.
    for (const back of [
      [1, 2],
      [2, 1],
      [1, 0],
      [0, 1],
    ]) {
      await run("truncate log_transaksi, log_pengeluaran; delete from kartu_tagihan where id_sekolah = 'A'");
      // The expected card, kept by plain addition and subtraction of the shares and independent of
      // the database.
      const ledger: Record<string, number> = { jul: 0, ags: 0, sep: 0, okt: 0 };
      const enter = (months: Record<string, number>, sign: 1 | -1) => {
        for (const [month, amount] of Object.entries(months)) ledger[month]! += sign * amount;
      };
      for (const [at, months] of payments.entries()) {
        await pay('Tunai', now + at, months);
        enter(months, 1);
      }
      for (const at of back) {
        expect(await reverse('SPP', now + at)).toBe(true);
        enter(payments[at]!, -1);
        // Compared after each reversal. In the first case, giving back payment 1 lowers August
        // from 150 to 50 and September from 150 to 100; giving back payment 2 then takes September
        // and October to 0. The label tells which order was being tried.
        expect(await card(), `${back}`).toEqual(ledger);
      }
      // What was opened can be paid again.
      const owed = Object.fromEntries(
        Object.entries(ledger).flatMap(([month, paid]) => (paid < 150 ? [[month, 150 - paid]] : [])),
      );
      // Brings every month to 150, which would be refused if the card still counted money that was
      // returned.
      await pay('Tunai', now + 9, owed);
      expect(await card()).toEqual({ jul: 150, ags: 150, sep: 150, okt: 150 });
    }
  });

  it('returns to the savings that it came from, once', async () => {
    // Voids the withdrawal that paid for the bills, found by the moment in its reference.
    const isVoided = (waktu: number) =>
      outcome(users.kasir!.from('log_tabungan').delete().like('keterangan', `%TRX-${waktu}-%`).select('id'));
    await pay('Tabungan', now, { jul: 100 }, 30);
    expect(await state()).toEqual({ card: [100, null, 30], savings: 870, book: 130 });
    // A withdrawal that paid a bill cannot simply be made smaller, because the card and the cash
    // book would still show the full amount.
    const smaller = { nominal: 50, keterangan: `Pembayaran Tagihan (Ref: TRX-${now}-7) [KOREKSI: a]` };
    expect(
      await outcome(users.kasir!.from('log_tabungan').update(smaller).eq('jenis', 'TARIK').select('id')),
    ).toMatch(/bayar ulang/);
    // Voiding the withdrawal undoes the whole payment: 130 returns to savings, the bills open
    // again and the book is back at 0.
    expect(await isVoided(now)).toBe(true);
    expect(await state()).toEqual({ card: [0, null, 0], savings: 1000, book: 0 });

    await pay('Tabungan', now + 1, { jul: 100 });
    // The second way back is a reversal in the cash book, which also refunds the savings. After it
    // the withdrawal can no longer be voided, or the 100 would return twice.
    expect(await reverse('SPP')).toBe(true);
    expect(await state()).toEqual({ card: [0, null, 0], savings: 1000, book: 0 });
    expect(await isVoided(now + 1)).toMatch(/sudah dikembalikan/);
    // The refund cannot be deleted on its own either; that would take the money back while the
    // bills stay open.
    const refund = users.kasir!.from('log_tabungan').delete().like('keterangan', 'Pengembalian %');
    expect(await outcome(refund.select('id'))).toMatch(/koreksi di Buku Kas/);
  });
});

// A leaver without a date gets one from the database, which depends on the clock, so only its form
// is tested. A date that is given is kept, and a mere change of class sets none.
it.each([
  ['a graduate', { status: 'Lulus' }, expect.stringMatching(/^20\d\d-\d\d-\d\d$/)],
  ['whoever moved', { status: 'Mutasi Keluar', tgl_mutasi: '2026-11-03' }, '2026-11-03'],
  ['who is still there', { status: 'Aktif', kelas: 'X-2' }, null],
])('knows the day on which %s left', async (_, change, day) => {
  await run(
    `delete from siswa; insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '01', 'Adi', 'X-1')`,
  );
  const { data } = await users.kepsek!.from('siswa').update(change).eq('nis', '01').select('tgl_mutasi');
  expect(data).toEqual([{ tgl_mutasi: day }]);
});

// The moments are given explicitly and so bypass the fixed 'now' of the setup. A turn at midnight
// UTC would come seven hours late, and the second moment would still count as the old year.
it('turns the finance year at midnight in Jakarta before 1 July', async () => {
  const code = (moment: string) => rows(`select layanan.kode_tahun_pada('${moment}') as code`);
  expect(await code('2027-06-30T23:59:59+07:00')).toEqual([{ code: '2627' }]);
  expect(await code('2027-07-01T00:00:00+07:00')).toEqual([{ code: '2728' }]);
});

describe('a payslip', () => {
  // The person owes 500, of which a standard slip deducts 300.
  beforeEach(() =>
    run(
      `truncate log_gaji, tarif_gaji; insert into tarif_gaji (id_sekolah, nip_nik, sisa_kasbon) values ('A', '1', 500)`,
    ),
  );
  const advance = async () =>
    (await rows<{ sisa: number }>('select sisa_kasbon::int as sisa from tarif_gaji'))[0]!.sisa;
  // Returns the new id, or the error code if the slip was refused, so one helper serves both
  // outcomes.
  const issue = async (row: object = slip()) => {
    const { data, error } = await users
      .bendahara!.from('log_gaji')
      .insert(row as never)
      .select('id')
      .single();
    return error ? error.code : data.id;
  };
  const write = async (id: string, detail: object) => {
    const { error } = await users
      .kepsek!.from('log_gaji')
      .update(detail as never)
      .eq('id', id);
    return error?.code ?? 'stored';
  };
  // Gives the number of deleted rows. A slip that may not be deleted yields 0 without any error.
  const remove = async (id: string) =>
    (await users.kepsek!.from('log_gaji').delete().eq('id', id).select('id')).data?.length;

  it('goes from draft to approved to paid, and nothing else in it changes', async () => {
    // A slip cannot be born approved; it has to start as a draft and be approved in a step of its
    // own.
    expect(await issue(slip('Approved'))).toBe('42501');
    // Some writers send the slip as JSON text.
    const id = await issue({ ...slip(), detail_json: JSON.stringify(slip().detail_json) });
    const state = (status: string, more: object = {}) =>
      slip(status, { approved_by: 'Kepala Sekolah', ...more }).detail_json;
    // The steps build on each other, so their order matters. Only two are stored, draft to
    // approved and approved to paid. The others skip a step, go back, repeat one, or slip in
    // another amount, month or approver together with an otherwise valid change.
    const steps: [object, string][] = [
      [{ detail_json: state('Paid') }, '42501'],
      [{ detail_json: state('Approved', { thp_bersih: 9000 }) }, '42501'],
      [{ detail_json: state('Approved'), periode: '2027-01' }, '42501'],
      [{ detail_json: state('Approved') }, 'stored'],
      [{ detail_json: state('Approved') }, '42501'],
      [{ detail_json: state('Draft') }, '42501'],
      [{ detail_json: state('Paid', { approved_by: 'Orang lain' }) }, '42501'],
      [{ detail_json: state('Paid') }, 'stored'],
      [{ detail_json: state('Approved') }, '42501'],
    ];
    for (const [change, answer] of steps)
      expect(await write(id, change), JSON.stringify(change)).toBe(answer);
    // A slip that has been paid stays: the delete finds no row that it may remove.
    expect(await remove(id)).toBe(0);
  });

  it('takes its part of the cash advance, and gives back just that when the draft is refused', async () => {
    // 500 less 300 leaves 200, and the second slip takes exactly that. The two amounts differ so
    // that giving back a fixed or a wrong share would show.
    const first = await issue();
    expect(await advance()).toBe(200);
    const second = await issue(slip('Draft', { potongan: { kasbon: 200 } }));
    expect(await advance()).toBe(0);
    expect(await remove(second)).toBe(1);
    expect(await advance()).toBe(200);
    expect(await remove(first)).toBe(1);
    expect(await advance()).toBe(500);
  });

  it('and the advance stay the person’s when the office corrects a number', async () => {
    // The number 7 already has a leftover advance of 9, and school B has a person under number 1.
    // After the change, number 7 must carry this person's debt and not the 9, while the other
    // school's 60 stays.
    await run(`delete from pegawai;
      insert into pegawai (id_sekolah, nip_nik, nama, status_aktif) values ('A', '1', 'Siti', true), ('B', '1', 'Sri', true);
      insert into tarif_gaji (id_sekolah, nip_nik, sisa_kasbon) values ('A', '7', 9), ('B', '1', 60)`);
    const draft = await issue();
    const { error } = await users.kepsek!.from('pegawai').update({ nip_nik: '7' }).eq('nama', 'Siti');
    expect(error).toBeNull();
    // The draft was issued under the old number, yet the 300 has to return to the row that moved:
    // 200 + 300 = 500.
    expect(await remove(draft)).toBe(1);
    expect(await rows('select id_sekolah, nip_nik, sisa_kasbon::int from tarif_gaji order by 1')).toEqual([
      { id_sekolah: 'A', nip_nik: '7', sisa_kasbon: 500 },
      { id_sekolah: 'B', nip_nik: '1', sisa_kasbon: 60 },
    ]);
  });

  // The advance belongs to a person and not to a number. The first name differs from the stored
  // one by its apostrophe and title but means the same person, who keeps the debt. Anybody else
  // who gets the number starts without it, whether at entry or through a later correction.
  it.each([
    ['whoever is entered again', 'Nur’aini, S.Pd.', '1', 500],
    ['a successor', 'Tono', '1', undefined],
    ['a colleague whose number is corrected', 'Tono', '2', undefined],
  ])('%s under a leaver’s number: of the advance %s (%s) owes %s', async (_, nama, nip_nik, sisa) => {
    await run(`delete from pegawai; update tarif_gaji set nama_guru = 'Nur''aini'`);
    const staff = users.kepsek!.from('pegawai');
    expect((await staff.insert({ id_sekolah: 'A', nip_nik, nama })).error).toBeNull();
    // The number is set to 1 and then removed altogether. In the first case this is no change
    // followed by a loss of the number, and the debt must outlast both.
    for (const number of ['1', null])
      expect((await staff.update({ nip_nik: number }).eq('nama', nama)).error).toBeNull();
    expect(await rows('select sisa_kasbon::int as sisa from tarif_gaji')).toEqual(sisa ? [{ sisa }] : []);
  });

  // 23514 is PostgreSQL's code for a violated check constraint: a month has to be written like
  // '2026-12'.
  it('stands in a month that can be listed', async () => {
    expect(await issue({ ...slip(), periode: 'Februari 2027' })).toBe('23514');
  });

  it('cuts no pay for an advance that another slip has taken', async () => {
    // The slip brings its own key, so that sending it again can be told from issuing a second one.
    const row = { id: ID, ...slip() };
    await issue(row);
    // Only 200 of the advance is left while this slip deducts 300. It is refused as outdated
    // rather than cut to a smaller deduction.
    expect(await outcome(users.bendahara!.from('log_gaji').insert(slip()).select('id'))).toBe(
      'Kasbon sudah berubah. Muat ulang.',
    );
    // The same slip again, after its answer got lost: known by its key, and taken once.
    expect(await issue(row)).toBe('23505');
    // With duplicates ignored the repeated slip raises no error, and it must not deduct again
    // either: 200 is left, as after the first time.
    await users.bendahara!.from('log_gaji').upsert(row, { ignoreDuplicates: true });
    expect(await advance()).toBe(200);
  });
});

describe('savings', () => {
  // The deposit is written in lower case and must count like 'SETOR'. With 100 paid in and 60
  // taken out the balance is 40, so the deposit can fall to 60 but no further.
  beforeEach(() =>
    run(`truncate log_tabungan, audit_log;
      insert into log_tabungan (id, id_sekolah, nis, jenis, nominal, keterangan) values ('${ID}', 'A', '01', 'setor', 100, 'Setor Tunai');
      insert into log_tabungan (id_sekolah, nis, jenis, nominal) values ('A', '01', 'TARIK', 60)`),
  );
  const correct = (change: object) =>
    users.kasir!.from('log_tabungan').update(change).eq('id', ID).select('id');

  it('are corrected with a note, never below zero, and leave a trace', async () => {
    // A correction has to keep the old note and add its reason in the '[KOREKSI: …]' form; leaving
    // the note alone or replacing it is refused.
    expect(await outcome(correct({ nominal: 80 }))).toMatch(/keterangan/);
    expect(await outcome(correct({ nominal: 80, keterangan: 'Lain' }))).toMatch(/keterangan/);
    expect(await outcome(correct({ nominal: 59, keterangan: 'Setor Tunai [KOREKSI: a]' }))).toBe(
      'Saldo siswa akan menjadi minus.',
    );
    expect(await outcome(users.kasir!.from('log_tabungan').delete().eq('id', ID).select('id'))).toMatch(
      /minus/,
    );
    // The owner of an entry cannot be changed at all: the permission to write that column is
    // missing, so the note makes no difference.
    expect(await outcome(correct({ nis: '02', keterangan: 'Setor Tunai [KOREKSI: a]' }))).toMatch(
      /permission denied/,
    );
    // The refused attempts above must leave nothing in the audit log.
    expect(await rows('select from audit_log')).toEqual([]);
    // 60 is the lowest amount allowed, as it brings the balance to exactly 0.
    expect(await outcome(correct({ nominal: 60, keterangan: 'Setor Tunai [KOREKSI: a]' }))).toBe(true);
    // The withdrawal was stored without a note, so the bare correction mark is enough.
    const withoutNote = users.kasir!.from('log_tabungan').update({ nominal: 50, keterangan: '[KOREKSI: b]' });
    expect(await outcome(withoutNote.eq('jenis', 'TARIK').select('id'))).toBe(true);
    expect(await outcome(users.kasir!.from('log_tabungan').delete().eq('jenis', 'TARIK').select('id'))).toBe(
      true,
    );
    const trail = await rows<object>(
      "select username, action, details::json ->> 'nominal' as amount from audit_log order by created_at",
    );
    // Each record holds the amount from before the change: the deposit was 100 before it became
    // 60, the withdrawal 60 before it became 50, and 50 when it was deleted.
    expect(trail).toEqual([
      { username: 'kasir', action: 'UPDATE', amount: '100' },
      { username: 'kasir', action: 'UPDATE', amount: '60' },
      { username: 'kasir', action: 'DELETE', amount: '50' },
    ]);
  });
});

describe('bills', () => {
  it('keep the name under which they were paid, and take none that means something else', async () => {
    // The uniform was paid only under a name with a year behind it. This must still count as a
    // payment of the bill, and so block its renaming.
    await run(`truncate kategori_keuangan, log_transaksi;
      insert into kategori_keuangan (id_sekolah, nama_tagihan) values ('A', 'SPP'), ('A', 'Seragam'), ('A', 'LKS');
      insert into log_transaksi (id_sekolah, nis, waktu, kategori, nominal_masuk) values
        ('A', '01', now(), 'SPP', 1), ('A', '01', now(), 'Seragam (TA 2526)', 1)`);
    const bills = users.bendahara!.from('kategori_keuangan');
    // Returns true or the refusal; false would mean that no bill has the old name.
    const rename = (from: string, nama_tagihan: string) =>
      outcome(bills.update({ nama_tagihan }).eq('nama_tagihan', from).select('id'));
    expect(await rename('Seragam', 'Seragam Putri')).toMatch(/sudah pernah dibayar/);
    expect(await rename('SPP', 'Uang Gedung')).toMatch(/sudah pernah dibayar/);
    // A paid monthly fee may get a longer name that still begins with SPP, while 'Uang Gedung'
    // would cut it off from its payments. A bill that nobody has paid can be renamed freely.
    expect(await rename('SPP', 'SPP Reguler')).toBe(true);
    expect(await rename('LKS', 'Buku LKS')).toBe(true);
    // These names would be misread: the first as a bill of an earlier year, the second as a
    // deposit into savings and the third as the key of a month on the card.
    for (const name of ['Seragam (TA 2526)', 'Setor Tabungan', 'jul']) {
      expect(await outcome(bills.insert({ id_sekolah: 'A', nama_tagihan: name }).select('id')), name).toMatch(
        /Pilih nama lain/,
      );
    }
  });
});

describe('the cash book and the budget', () => {
  beforeEach(() =>
    run(`truncate log_pengeluaran, log_pemasukan_luar, rapbs, log_revisi_anggaran, log_transaksi;
      insert into rapbs (id, id_sekolah, tahun_ajaran, sumber_dana, unit_kerja, kategori_utama, sub_kategori, anggaran)
        values ('${ID}', 'A', '2627', 'Dana BOS', 'Umum', 'Operasional', 'ATK', 1000)`),
  );
  // The switch is kept in 'config', which the beforeEach does not reset, so a test that locks the
  // budget unlocks it at its end.
  const lock = (on: boolean) => run(`update config set pengaturan_keuangan = '{"budgetLock": ${on}}'`);
  // Several amounts go into one insert statement, so they succeed or fail together.
  const spend = (...amounts: number[]) =>
    outcome(
      users
        .bendahara!.from('log_pengeluaran')
        .insert(amounts.map(amount => expense(amount)))
        .select('id'),
    );

  it('holds expenses within a locked budget, also when they come together', async () => {
    await lock(false);
    // Without the lock even 5000 against a budget of 1000 is accepted.
    expect(await spend(5000)).toBe(true);
    await run('truncate log_pengeluaran');
    await lock(true);
    // Each 800 would fit alone, so the rows of one statement have to be added up before they are
    // compared with the 1000.
    expect(await spend(800, 800)).toMatch(/melebihi plafon/);
    // Two requests at the same moment must not both see the full budget. One gets through, and the
    // other is told that 200 is left.
    const answers = await Promise.all([spend(800), spend(800)]);
    expect(answers.filter(answer => answer === true)).toHaveLength(1);
    expect(answers.find(answer => answer !== true)).toMatch(
      /Sisa Anggaran: Rp 200\nNominal Diminta: Rp 800$/,
    );
    // Spending exactly what is left is allowed.
    expect(await spend(200)).toBe(true);
    const other = (more: object) =>
      outcome(users.bendahara!.from('log_pengeluaran').insert(expense(1, more)).select('id'));
    // Under the lock an expense without a budget line is refused, except for a correcting entry,
    // which needs none. Even that cannot be entered as approved already, because approval is a
    // step of its own.
    expect(await other({ sub_kategori: 'Listrik' })).toMatch(/tidak memiliki plafon/);
    expect(await other({ kategori: 'Jurnal Penyesuaian' })).toBe(true);
    expect(await other({ status_approval: 'APPROVED', kategori: 'Jurnal Penyesuaian' })).toMatch(
      /dicairkan atau diajukan/,
    );
    // A rejected request no longer uses the budget, so its 800 can be spent again.
    await run("update log_pengeluaran set status_approval = 'REJECTED' where nominal_keluar = 800");
    expect(await spend(800)).toBe(true);
    await lock(false);
  });

  const spent = async () =>
    (await users.kepsek!.rpc('realisasi_rapbs', { p_id_sekolah: 'A', p_tahun_ajaran: '2627' })).data;

  // Each case changes how the expense names its line; the flag tells whether it still belongs to
  // the seeded one. Source, category and part are compared without regard to blanks and case, but
  // the unit by its exact letters.
  it.each<[why: string, expense: object, counts: boolean]>([
    [
      'blanks and letter case tell nothing apart',
      { sumber_dana: ' dana  bos', sub_kategori: 'atk ', kategori: 'OPERASIONAL' },
      true,
    ],
    ['category and part may stand in one name', { kategori: 'Operasional - ATK', sub_kategori: '-' }, true],
    ['but the unit is told by its letters', { unit_kerja: 'umum' }, false],
    ['no unit is "Umum"', { unit_kerja: null }, true],
    ['an expense without a part is not the part’s', { sub_kategori: ' ' }, false],
    ['another year has a budget of its own', { tahun_ajaran: '2526' }, false],
  ])('knows the budget line of an expense: %s', async (_, more, counts) => {
    await lock(true);
    // The other school has the same lines.
    await run(`insert into rapbs (id_sekolah, tahun_ajaran, sumber_dana, unit_kerja, kategori_utama, sub_kategori, anggaran)
        values ('B', '2627', 'Dana BOS', 'Umum', 'Operasional', 'ATK', 1000);
      insert into log_pengeluaran (id_sekolah, tahun_ajaran, kategori, sub_kategori, sumber_dana, unit_kerja, nominal_keluar)
        values ('B', '2627', 'Operasional', 'ATK', 'Dana BOS', 'Umum', 900),
          ('A', '2526', 'Operasional', 'ATK', 'Dana BOS', 'Umum', 900)`);
    // 700 fits into 1000 only if the 900 of the other school and the 900 of last year are left out
    // of the sum.
    const answer = await outcome(
      users.bendahara!.from('log_pengeluaran').insert(expense(700, more)).select('id'),
    );
    // Expects true where the expense counts and the refusal for a missing budget line where it
    // does not.
    expect(answer).toEqual(counts || expect.stringMatching(/tidak memiliki plafon/));
    expect(await spent()).toEqual(counts ? [{ id: ID, nominal: 700 }] : []);
    await lock(false);
  });

  it('has the budget again after a correction', async () => {
    await lock(true);
    expect(await spend(900)).toBe(true);
    expect(await spend(800)).toMatch(/melebihi plafon/);
    // The id goes into the note of a correcting income, and this text is what links it to the
    // expense.
    const [wrong] = await rows<{ id: string }>('select id from log_pengeluaran');
    const keterangan = `Reversal Jurnal Koreksi dari TRX: ${wrong!.id} - Alasan: salah ketik`;
    await users
      .bendahara!.from('log_pemasukan_luar')
      .insert({ ...income, kategori: 'Jurnal Penyesuaian', keterangan });
    // With the 900 taken back the line has its 1000 again, so the 800 that was refused before now
    // fits.
    expect(await spend(800)).toBe(true);
    expect(await spent()).toEqual([{ id: ID, nominal: 800 }]);
    const { data } = await users.bendahara!.rpc('rincian_rapbs', { p_id_sekolah: 'A', p_id: ID });
    // The details still show the reversed expense but mark it, so the list explains a total of
    // 800.
    expect(data!.map(line => [line.nominal_keluar, Boolean(line.dikembalikan)])).toEqual([
      [800, false],
      [900, true],
    ]);
    // The mark cannot be set when an expense is entered; otherwise an expense could be kept out of
    // the budget from the start.
    const born = expense(900, { dikembalikan: '2026-08-01T00:00:00Z' });
    expect(await outcome(users.bendahara!.from('log_pengeluaran').insert(born).select('id'))).toMatch(
      /hanya dapat/,
    );
    await lock(false);
  });

  it('keeps what was spent on a line that gets another name', async () => {
    // Fills in the seeded line's names, so each call shows only what it changes. Changes without
    // an id describe a new line.
    const save = async (...changes: object[]) => {
      const line = {
        sumber_dana: 'Dana BOS',
        unit_kerja: 'Umum',
        kategori_utama: 'Operasional',
        sub_kategori: 'ATK',
      };
      const p_baris = changes.map(change => ({ ...line, anggaran: 1000, ...change })) as never;
      const { error } = await users.bendahara!.rpc('simpan_rapbs', {
        p_id_sekolah: 'A',
        p_tahun_ajaran: '2627',
        p_alasan: '-',
        p_baris,
      });
      return error?.message ?? 'saved';
    };
    // 'atk ' reads like 'ATK', so a new line would duplicate the existing one and expenses could
    // belong to either.
    expect(await save({ sub_kategori: 'atk ' })).toBe(
      'Pos anggaran "Operasional - atk " (Dana BOS, Umum) sudah ada. Muat ulang, lalu ubah pos yang ada.',
    );
    // As long as nothing has been spent, the source of the money may change, and here it does so
    // there and back.
    expect(await save({ id: ID, sumber_dana: 'Komite' })).toBe('saved');
    expect(await save({ id: ID })).toBe('saved');
    await spend(700);
    // The part and the unit may change after spending, provided the expenses are renamed along
    // with the line; otherwise the 700 would no longer be found under it.
    expect(await save({ id: ID, sub_kategori: 'Alat Tulis', unit_kerja: 'Sarpras' })).toBe('saved');
    expect(await spent()).toEqual([{ id: ID, nominal: 700 }]);
    // The source is fixed once money has gone out, since another name would claim that a different
    // wallet had paid.
    expect(
      await save({ id: ID, sumber_dana: 'Komite', sub_kategori: 'Alat Tulis', unit_kerja: 'Sarpras' }),
    ).toMatch(/sudah dipakai/);
    expect(await rows('select sub_kategori, unit_kerja, sumber_dana from log_pengeluaran')).toEqual([
      { sub_kategori: 'Alat Tulis', unit_kerja: 'Sarpras', sumber_dana: 'Dana BOS' },
    ]);
  });

  it('lets a request go only forward, and reverses a line once', async () => {
    // A request from the previous finance year, used to see in which year the payment is booked.
    await run(
      `insert into log_pengeluaran (id, id_sekolah, tahun_ajaran, waktu, kategori, nominal_keluar, status_approval) values ('${ID}', 'A', '2425', '2025-06-30T03:00:00Z', 'X', 1, 'PENDING')`,
    );
    const set = (change: object) =>
      outcome(users.kepsek!.from('log_pengeluaran').update(change).eq('id', ID).select('id'));
    // The steps run on one row in this order. Refused steps leave the status as it is, so 'CAIR'
    // fails at first and succeeds once the request is approved.
    const steps: [string, boolean][] = [
      ['CAIR', false],
      ['APPROVED', true],
      ['REJECTED', false],
      ['CAIR', true],
      ['PENDING', false],
    ];
    for (const [status_approval, passes] of steps) {
      expect(await set({ status_approval }), status_approval).toEqual(
        passes || expect.stringMatching(/sudah berubah/),
      );
    }
    // After payment even the note on a rejection can no longer be written.
    expect(await set({ catatan_penolakan: 'Terlambat' })).toMatch(/sudah berubah/);
    // Asked for last year, paid out today: last year's printed book stays as it is.
    expect(
      await rows(
        `select tahun_ajaran = layanan.kode_tahun_aktif() as year, waktu > now() - interval '1 minute' as day from log_pengeluaran`,
      ),
    ).toEqual([{ year: true, day: true }]);

    const reverse = async (id: string) => {
      const keterangan = `Reversal Jurnal Koreksi dari TRX: ${id} - Alasan: salah ketik`;
      const row = { ...income, kategori: 'Jurnal Penyesuaian', keterangan };
      return (await users.bendahara!.from('log_pemasukan_luar').insert(row)).error?.code;
    };
    // The entries are awaited one by one, so the second meets the first and fails with 23505, a
    // violated unique constraint. The third names another line and passes, which shows that the
    // rule is one reversal per line.
    expect([await reverse(ID), await reverse(ID), await reverse('SPP_1')]).toEqual([
      undefined,
      '23505',
      undefined,
    ]);
  });

  it('saves the budget whole, with one revision for each new or changed amount', async () => {
    const save = (p_baris: object[]) =>
      users.bendahara!.rpc('simpan_rapbs', {
        p_id_sekolah: 'A',
        p_tahun_ajaran: '2627',
        p_baris: p_baris as never,
        p_alasan: 'Geser',
      });
    const line = {
      sumber_dana: 'Dana BOS',
      unit_kerja: '',
      kategori_utama: 'Honor',
      sub_kategori: '',
      anggaran: 50,
    };
    // The same line with the key of the seeded row, hence a change and not an addition.
    const atk = { ...line, id: ID, kategori_utama: 'Operasional', sub_kategori: 'ATK' };
    // One amount of zero makes the whole call fail. The valid line beside it is not stored either,
    // as the revisions at the end show only one line of 50.
    expect((await save([line, { ...line, anggaran: 0 }])).error?.message).toMatch(/lebih dari 0/);
    // The key of a line that does not exist. Three lines are sent and two come back, so this one
    // neither fails the call nor adds a row of its own.
    const gone = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a02';
    const { data, error } = await save([{ ...atk, anggaran: 900 }, { ...line, id: gone }, line]);
    expect(error).toBeNull();
    // Blank names are filled in on saving: the unit becomes 'Umum' and the part '-'.
    expect(data).toMatchObject([
      { id: ID, anggaran: 900, unit_kerja: 'Umum' },
      { anggaran: 50, sub_kategori: '-' },
    ]);
    // Saving the same amount again must not write a revision; the list below still has just two.
    expect((await save([{ ...atk, anggaran: 900 }])).error).toBeNull();
    const revisions =
      'select nominal_lama::int, nominal_baru::int, alasan_revisi, petugas from log_revisi_anggaran order by 1';
    expect(await rows(revisions)).toEqual([
      { nominal_lama: 0, nominal_baru: 50, alasan_revisi: 'Geser', petugas: 'bendahara' },
      { nominal_lama: 1000, nominal_baru: 900, alasan_revisi: 'Geser', petugas: 'bendahara' },
    ]);
  });

  it('moves money between wallets whole or not at all', async () => {
    // A move consists of two entries, one out and one in. The helper gives the error's message, or
    // undefined if the move was accepted.
    const move = async (p_tujuan: string) =>
      (
        await users.bendahara!.rpc('catat_mutasi_dompet', {
          p_id_sekolah: 'A',
          p_tahun_ajaran: '2627',
          p_waktu: '2026-08-01T03:00:00Z',
          p_nominal: 70,
          p_asal: 'Dana BOS',
          p_tujuan,
          p_catatan: 'Talangan',
          p_petugas: 'Administrator',
        })
      ).error?.message;
    // A move from a wallet to itself is refused, and the cash book stays empty: no half of it
    // remains.
    expect(await move('Dana BOS')).toMatch(/tidak boleh sama/);
    expect(await rows('select from v_bku')).toEqual([]);
    // Sent again after a lost answer, and by an impatient finger.
    const answers = await Promise.all([1, 2, 3].map(() => move('Komite')));
    // All three requests are told that they succeeded, although only one is booked. A client that
    // lost the answer can therefore send the request again.
    expect(answers).toEqual([undefined, undefined, undefined]);
    // Exactly one entry for each wallet, with the same amount of 70, so the total of all wallets
    // is unchanged.
    expect(
      await rows('select sumber_dana, masuk::int, keluar::int, keterangan from v_bku order by masuk'),
    ).toEqual([
      { sumber_dana: 'Dana BOS', masuk: 0, keluar: 70, keterangan: 'Talangan (Ke: Komite)' },
      { sumber_dana: 'Komite', masuk: 70, keluar: 0, keterangan: 'Talangan (Dari: Dana BOS)' },
    ]);
  });
});

describe('the figures', () => {
  const school_A = { p_id_sekolah: 'A' };

  it('tell the balance beneath any page of the cash book', async () => {
    // Lines of one posting share their moment; savings and what nobody has paid out yet are no money of the cash book.
    await run(`truncate log_transaksi, log_pengeluaran, log_pemasukan_luar;
      insert into log_transaksi (id_sekolah, nis, tahun_ajaran, waktu, kategori, nominal_masuk, asal)
        select 'A', '01', '2627', '2026-08-01T00:00:00Z'::timestamptz + (n / 3) * interval '1 hour', 'SPP', n, 'Tunai' from generate_series(1, 20) n;
      insert into log_transaksi (id_sekolah, nis, tahun_ajaran, waktu, kategori, nominal_masuk) values
        ('A', '01', '2627', '2026-08-01T00:00:00Z', 'Setor Tabungan', 999), ('A', '01', '2627', '2026-07-31T00:00:00Z', 'Tabungan Wisata (TA 2526)', 3),
        ('B', '01', '2627', '2026-08-01T00:00:00Z', 'SPP', 999);
      insert into log_pengeluaran (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal_keluar, status_approval)
        select 'A', '2627', '2026-08-01T03:00:00Z', 'ATK', 'Dana BOS', 30 + n, (array['CAIR', 'PENDING', 'REJECTED'])[n] from generate_series(1, 3) n;
      insert into log_pemasukan_luar (id_sekolah, tahun_ajaran, waktu, kategori, sumber_dana, nominal) values
        ('A', '2627', '2026-08-31T17:30:00Z', 'Hibah', 'Dana BOS', 7), ('A', '2526', '2026-06-01T00:00:00Z', 'Hibah', 'Dana BOS', 8)`);
    const ask = async (more: object = {}) =>
      (await users.kasir!.rpc('ringkas_bku', { ...school_A, p_tahun_ajaran: '2627', ...more })).data;
    // Income is 210 for the numbers 1 to 20, plus 3 and 7, which makes 220. Of the three expenses
    // only the one of 31 is paid out, so the balance is 189 and the lines are 20 + 1 + 1 + 1 = 23.
    // Another year, another school and the deposit of 999 stay out.
    expect(await ask()).toEqual({ jumlah: 23, masuk: 220, keluar: 31, saldo_awal: 189 });
    expect(await ask({ p_sumber_dana: 'Dana BOS', p_kategori: 'ATK' })).toMatchObject({
      jumlah: 1,
      masuk: 0,
      keluar: 31,
    });
    // The category is found although its stored name ends with a year. It also begins like savings
    // but is an ordinary bill, so it must not be filtered out with the deposits.
    expect(await ask({ p_kategori: 'Tabungan Wisata' })).toMatchObject({ masuk: 3 });
    // Newest first, and by id where several lines share a moment. Without the second order the
    // pages could not be cut at a definite line.
    const { data: lines } = await users
      .kasir!.from('v_bku')
      .select('masuk,keluar')
      .match({ id_sekolah: 'A', tahun_ajaran: '2627', status_approval: 'CAIR' })
      .neq('kategori', 'Setor Tabungan')
      .order('waktu', { ascending: false })
      .order('id_trx', { ascending: false });
    // Walks down the book from the final balance. After each line its effect is taken off, so the
    // running value is the balance without the newer lines, which the procedure must give when it
    // skips that many.
    let balance = 189;
    for (const [at, { masuk, keluar }] of lines!.entries()) {
      expect(await ask({ p_lewati: at })).toMatchObject({ saldo_awal: balance });
      balance += keluar! - masuk!;
    }
    // The months are those of Jakarta: the grant of 31 August 17:30 UTC falls on 1 September there
    // and is listed under that month. The bill of 31 July lies before the span and is missing.
    const span = { ...school_A, p_dari: '2026-08-01T00:00:00+07:00', p_sampai: '2026-12-31T23:59:59+07:00' };
    const { data: months } = await users.kasir!.rpc('rekap_bku', span);
    expect(months!.map(row => `${row.bulan} ${row.kategori} ${row.status_approval} ${row.nominal}`)).toEqual([
      ...['2026-08 ATK CAIR 31', '2026-08 ATK PENDING 32', '2026-08 ATK REJECTED 33'],
      ...['2026-08 SPP CAIR 210', '2026-08 Setor Tabungan CAIR 999', '2026-09 Hibah CAIR 7'],
    ]);
  });

  it('tell what a year has cost long after it is over', async () => {
    // The browser reports the unreadable list of classes below.
    vi.spyOn(console, 'error').mockReturnValue();
    const MONTHS = 'jul, ags, sep, okt, nov, des, jan, feb, mar, apr, mei, jun';
    // Student 1 has no card, student 2 has paid all twelve months, and student 3 owes 60 for July.
    // The fee of 100 has an unreadable list of classes and still has to apply. Student 4 has left,
    // and school B charges 7000, so either of them in the sums would be obvious.
    await run(`truncate kategori_keuangan, kartu_tagihan; delete from siswa;
      insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, target_kelas, created_at) values
        ('A', 'Syahriyah XI', 200, '["XI"]', '2025-07-10'), ('A', 'SPP', 100, 'rusak', '2025-07-10'), ('B', 'SPP', 7000, null, now());
      insert into siswa (id_sekolah, nis, nama, kelas, status) values ('A', '1', 'Tidak pernah bayar', 'X-1', 'Aktif'),
        ('A', '2', 'Lunas', 'X-1', 'Aktif'), ('A', '3', 'Mengulang', 'X-2', 'Aktif'), ('A', '4', 'Pergi', 'X-1', 'Lulus'),
        ('B', '2', 'Nomor yang sama', 'X-1', 'Aktif');
      insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran, ${MONTHS}) values
        ('A', '2', '2025/2026', ${Array(12).fill(100)}), ('A', '3', '2526', 40, ${Array(11).fill(100)})`);
    // Asks for the arrears at a given moment in two ways, from the database and from the
    // calculation used in the browser, and requires equal totals for each class. A change to one
    // of the two alone makes this fail.
    const on = async (moment: string) => {
      const at = `'${moment}T08:00:00+07:00'`;
      // The cards are completed first, because a student who has never paid has none and the
      // arrears are read from the cards and their fees.
      await rows(`select layanan.lengkapi_kartu('A', ${at})`);
      const owed = await rows<{ kelas: string; nominal: number }>(
        `select kelas, siswa, nominal::int from layanan.tunggakan_spp('A', ${at})`,
      );
      // The radar adds up the same bills in the browser.
      const school = {
        students: (await users.kasir!.rpc('pembayar', school_A).eq('status', 'Aktif')).data!,
        cards: await rows<BillCard>("select * from kartu_tagihan where id_sekolah = 'A'"),
        categories: await rows<BillCategory>(
          "select * from kategori_keuangan where id_sekolah = 'A' order by urut",
        ),
      };
      const day = new Date(`${moment}T08:00:00+07:00`);
      const radar = arrearsByClass(scanTunggakan(school, kodeTahunAjaranOfDate(day), day), 'spp');
      // Classes without debt are dropped from the radar's result, since the database lists only
      // those that owe something.
      expect(
        Object.fromEntries(radar.flatMap(({ kelas, total }) => (total ? [[kelas, total]] : []))),
      ).toEqual(Object.fromEntries(owed.map(({ kelas, nominal }) => [kelas, nominal])));
      return owed;
    };
    // A fee that changes within the year reaches the whole year.
    await run(
      "update kategori_keuangan set nominal_default = 90 where nama_tagihan = 'SPP' and id_sekolah = 'A'",
    );
    // From July to January there are seven months at 90. Student 3 has paid 40 for July, and the
    // other months at 100 cover the lower fee.
    expect(await on('2026-01-15')).toEqual([
      { kelas: 'X-1', siswa: 1, nominal: 7 * 90 },
      { kelas: 'X-2', siswa: 1, nominal: 50 },
    ]);
    await run(
      "update kategori_keuangan set nominal_default = 100 where nama_tagihan = 'SPP' and id_sekolah = 'A'",
    );
    // The fee is 100 again, now for eleven months up to May, and the July of student 3 lacks 60.
    expect(await on('2026-05-31')).toEqual([
      { kelas: 'X-1', siswa: 1, nominal: 1100 },
      { kelas: 'X-2', siswa: 1, nominal: 60 },
    ]);
    await run(`update siswa set kelas = 'XI-1' where kelas = 'X-1';
      insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '5', 'Masuk Juli', 'X-1')`);
    // Student 1 is in XI-1 by now, where the fee is 200, and still owes 12 × 100: the year keeps
    // the fee of the class it was spent in.
    expect(await on('2026-06-30')).toEqual([
      { kelas: 'XI-1', siswa: 1, nominal: 1200 },
      { kelas: 'X-2', siswa: 1, nominal: 60 },
    ]);
    await run("update kategori_keuangan set nominal_default = nominal_default * 3 where id_sekolah = 'A'");
    // With the new year the tripled fees apply to July only. Student 1 owes 1200 + 600, student 2
    // owes 600, student 3 owes 60 + 300 and the new student 300. The old debts must not triple
    // along with them.
    expect(await on('2026-07-02')).toEqual([
      { kelas: 'XI-1', siswa: 2, nominal: 1200 + 600 + 600 },
      { kelas: 'X-2', siswa: 1, nominal: 60 + 300 },
      { kelas: 'X-1', siswa: 1, nominal: 300 },
    ]);
    // Shows why the old year holds: each card stores its own class and fee. Those of 2526 keep
    // 100, while those of 2627 carry the new amounts.
    expect(
      await rows(
        `select id_sekolah, nis, layanan.kode_tahun(tahun_ajaran) as tahun, kelas, nominal::int from kartu_tagihan order by 1, 2, 3`,
      ),
    ).toEqual(
      [
        ['1', '2526', 'X-1', 100],
        ['1', '2627', 'XI-1', 600],
        ['2', '2526', 'X-1', 100],
        ['2', '2627', 'XI-1', 600],
        ['3', '2526', 'X-2', 100],
        ['3', '2627', 'X-2', 300],
        ['5', '2627', 'X-1', 300],
      ].map(([nis, tahun, kelas, nominal]) => ({ id_sekolah: 'A', nis, tahun, kelas, nominal })),
    );
    // Whoever came within the year owes nothing from before; nor does a later class make an earlier year dearer.
    await run(`update siswa set tgl_masuk = '2026-09-14' where nis = '5';
      update kartu_tagihan set nominal = null where tahun_ajaran = '2025/2026';
      update kategori_keuangan set nominal_default = 100 where nama_tagihan = 'SPP' and id_sekolah = 'A'`);
    // By October four months of the new year are due. Both students in XI-1 owe 4 × 600 each, and
    // the older 1200 remains. The student who came on 14 September owes September and October
    // only. The fees of the old year were erased from its cards, and its debts still come out at
    // the old amounts.
    expect(await on('2026-10-02')).toEqual([
      { kelas: 'XI-1', siswa: 2, nominal: 1200 + 2 * 4 * 600 },
      { kelas: 'X-2', siswa: 1, nominal: 60 + 4 * 100 },
      { kelas: 'X-1', siswa: 1, nominal: 2 * 100 },
    ]);
    for (const user of ['kasir', 'kepsek']) {
      expect((await users[user]!.rpc('tunggakan_spp', school_A)).data).not.toHaveLength(0);
    }
    // The teacher is refused with an error and not answered with an empty list, which could be
    // read as nobody owing anything.
    expect((await users.guru!.rpc('tunggakan_spp', school_A)).error?.code).toBe('42501');
    // A school that asks for no monthly fee, or has only begun to set itself up, reminds nobody of one.
    await run('truncate kategori_keuangan; update kartu_tagihan set nominal = null');
    // Without any fee there is nothing to owe, even though cards with unpaid months still exist.
    expect(await on('2026-10-03')).toEqual([]);
    // Whoever has left keeps the card, but is asked for nothing.
    await run("insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran) values ('A', '4', '2526')");
    const { data: cards } = await users.kasir!.rpc('kartu_terdaftar', school_A).order('nis');
    // Students 1 to 3 have a card for each of two years and student 5 has one. The card just added
    // for the student who left must not be among them.
    expect(cards!.map(({ nis }) => nis)).toEqual(['1', '1', '2', '2', '3', '3', '5']);
    expect((await users.guru!.rpc('kartu_terdaftar', school_A)).error?.code).toBe('42501');
  });
});
