// @vitest-environment happy-dom
import { inflateSync } from 'node:zlib';
import { QueryClient } from '@tanstack/react-query';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { todayWib } from '@/core/lib/dates';
import { uuidOf } from '@/core/lib/uuid';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { random } from '../../../supabase/seed/random.ts';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { commandCenterAnalytics } from '../analytics/queries';
import { newLine } from '../budget/editor';
import { saveBudget } from '../budget/mutations';
import { fetchRapbsRealisasi, readBudget } from '../budget/queries';
import type { BudgetRealisationRow } from '../budget/realisation';
import { resolveFinanceLetterhead } from '../documents/financeLetterhead';
import { schoolKop } from '../documents/schoolKop';
import { auditSheet } from '../reports/auditReport';
import { postedLines, walletFlows } from '../reports/flows';
import type { CommandCenterAnalytics } from '../shared/analytics';
import { formatRupiah, getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { cashBookPdf, cashBookSheet } from './cashBookReport';
import type { CashBookLine } from './ledger';
import type { LedgerView } from './ledgerPlace';
import {
  AlreadyCorrected,
  BudgetRefusal,
  closeCashBook,
  correct,
  type Decision,
  decide,
  type EntryForm,
  type ExpenseForm,
  saveExpense,
  saveIncome,
  transfer,
} from './mutations';
import {
  fetchBkuBulanan,
  type LedgerFilter,
  type LedgerPage,
  loadBkuExportRows,
  loadBkuPage,
  NO_FILTER,
  PAGE_SIZE,
} from './queries';

let school: TestBackend;
let client: Client;

vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return client;
  },
}));
vi.mock('@/core/audit/logger', () => ({ logActivity: vi.fn() }));

const KOP = schoolKop(resolveFinanceLetterhead());

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into config (id_sekolah) values ('A'), ('B');
    insert into akun (username, id_sekolah, role) values ('bendahara', 'A', 'bendahara'), ('kepsek', 'A', 'kepsek'),
      ('kasir', 'A', 'kasir'), ('guru', 'A', 'guru'), ('lain', 'B', 'bendahara');
    insert into siswa (id_sekolah, nis, nama, kelas, status) values ('A', '1', 'Budi Santoso', 'X-1', 'Aktif')`);
  client = await school.as('bendahara');
  const answer = school.backend.fetch;
  school.backend.fetch = async request => {
    const reply = await answer(request);
    if (!losesAnswer || request.method === 'GET') return reply;
    throw new TypeError('Failed to fetch');
  };
});
afterAll(() => school.close());

let losesAnswer = false;
async function onBadLine(work: Promise<unknown>): Promise<void> {
  losesAnswer = true;
  await expect(work).rejects.toThrow('Failed to fetch');
  losesAnswer = false;
}

const newEntry = () => ({ id: crypto.randomUUID(), at: new Date() });

const entry = { kategori: 'Operasional - ATK', pihak: 'Toko', keterangan: 'Kertas', foto: null };
const expense = (dompet: string, nominal: number, status: 'CAIR' | 'PENDING' = 'CAIR') => ({
  ...entry,
  ...newEntry(),
  dompet,
  nominal,
  status,
  unit: 'Umum',
});

/** The answer of one of the screens' own queries, read afresh. */
const ask = <T>(options: { queryKey: readonly unknown[]; queryFn?: unknown }) =>
  new QueryClient().fetchQuery({ ...options, retry: false } as never) as Promise<T>;
const pageOf = (filter: LedgerFilter, page: number, view: LedgerView = 'BKU') =>
  ask<LedgerPage>(loadBkuPage('A', view, filter, page));

/** One line of the ledger that the test keeps in its head. */
interface Plain {
  id?: string;
  wallet: string;
  amount: number;
  state: 'CAIR' | 'PENDING' | 'APPROVED' | 'REJECTED';
  corrected?: boolean;
  /** Takes from the budget line of its wallet. */
  isSpent?: boolean;
  /** Asked for last year; it comes into this year's book when it is paid out. */
  isOld?: boolean;
}

const sum = (lines: readonly Plain[]) => lines.reduce((total, { amount }) => total + amount, 0);
const WALLETS = ['Yayasan / Komite', 'Dana BOS'];
const month = todayWib().slice(0, 7);

/** The words of a PDF, unpacked. */
const wordsOf = (bytes: ArrayBuffer) => {
  const text = Buffer.from(bytes).toString('latin1');
  return [...text.matchAll(/stream\n([\s\S]*?)\nendstream/g)]
    .map(([, packed]) => {
      try {
        return inflateSync(Buffer.from(packed!, 'latin1')).toString('latin1');
      } catch {
        return '';
      }
    })
    .join('\n');
};

async function compare(ledger: readonly Plain[]) {
  const posted = ledger.filter(({ state }) => state === 'CAIR');
  for (const filter of [NO_FILTER, ...WALLETS.map(dompet => ({ ...NO_FILTER, dompet }))]) {
    const own = filter === NO_FILTER ? posted : posted.filter(({ wallet }) => wallet === filter.dompet);
    let saldo = sum(own);
    for (let page = 1; page === 1 || (page - 1) * PAGE_SIZE < own.length; page++) {
      const { masuk, keluar, count, lines } = await pageOf(filter, page);
      expect([masuk - keluar, count]).toEqual([sum(own), own.length]);
      for (const line of lines) {
        expect(line.saldo).toBe(saldo);
        saldo += line.keluar - line.masuk;
      }
    }
    expect(saldo).toBe(0);
  }
  const balance = sum(posted);

  const report = { lines: await loadBkuExportRows('A', NO_FILTER), filter: NO_FILTER, kop: KOP };
  const { rows } = readSheet(await buildWorkbook(cashBookSheet(report)), 0);
  expect(rows.find(row => row[1] === 'Saldo Akhir')?.[2]).toBe(balance);
  expect(rows[5 + posted.length]?.[10]).toBe(balance);
  expect(wordsOf((await cashBookPdf(report)).output('arraybuffer'))).toContain(
    `SALDO AKHIR: ${formatRupiah(balance)}`,
  );

  const lines = postedLines(await ask<CashBookLine[]>(fetchBkuBulanan('A', month)));
  const flows = walletFlows(lines);
  for (const wallet of WALLETS) {
    const flow = flows.find(({ dompet }) => dompet === wallet);
    expect((flow?.masuk ?? 0) - (flow?.keluar ?? 0)).toBe(sum(posted.filter(own => own.wallet === wallet)));
  }
  const [year, number] = month.split('-') as [string, string];
  const book = auditSheet({ kind: 'buku_besar', rows: lines, kop: KOP, year, month: number });
  expect(readSheet(await buildWorkbook(book), 0).rows.at(-1)?.[8]).toBe(balance);

  // The command centre also counts what is asked for, but nothing that was refused.
  const { saldoAktif } = await ask<CommandCenterAnalytics>(commandCenterAnalytics('A', Number(year)));
  expect(saldoAktif).toBe(sum(ledger.filter(({ state, isOld }) => state !== 'REJECTED' && !isOld)));

  for (const { sumberDana, realisasi } of await ask<BudgetRealisationRow[]>(fetchRapbsRealisasi('A'))) {
    const spent = ledger.filter(
      line =>
        line.wallet === sumberDana &&
        line.isSpent &&
        !line.isOld &&
        !line.corrected &&
        line.state !== 'REJECTED',
    );
    expect(realisasi + sum(spent)).toBe(0);
  }
}

test('the balance equals that of a plain ledger, on every screen and in every export', async () => {
  const next = random('ledger');
  const budget = WALLETS.map(sumber_dana => ({
    ...newLine([sumber_dana], ['Umum']),
    kategori_utama: 'Operasional',
    sub_kategori: 'ATK',
    anggaran: 1,
  }));
  // Sent again after a lost answer, new lines are the same ones, also under another name.
  await onBadLine(
    saveBudget(
      'A',
      budget.map(line => ({ ...line, sub_kategori: 'Kertas' })),
      '',
    ),
  );
  await saveBudget('A', budget, '');
  expect((await readBudget('A', getActiveKodeTahunAjaran())).map(({ sub_kategori }) => sub_kategori)).toEqual(
    budget.map(() => 'ATK'),
  );
  const ledger: Plain[] = [];
  const wallet = () => next.pick(WALLETS);
  const amount = () => next.int(1, 900) * 1000;
  const book = (wallet: string, amount: number, state: Plain['state'] = 'CAIR', id?: string) =>
    void ledger.push({ wallet, amount, state, id });

  /** Some answers get lost. The form is then sent again, and may ask for another amount by now. */
  async function store<Form extends ExpenseForm | EntryForm>(
    save: (idSekolah: string, form: Form) => Promise<void>,
    form: Form,
    state: Plain['state'],
    sign: 1 | -1,
  ) {
    const lost = { ...form, nominal: next.pick([form.nominal, amount()]) };
    const isLost = next.chance(0.4);
    const isReplaced = isLost && lost.nominal !== form.nominal;
    if (isLost) await onBadLine(save('A', lost));
    await save('A', form);
    if (isReplaced && state === 'PENDING') book(form.dompet, sign * lost.nominal, 'REJECTED');
    else if (isReplaced) for (const way of [sign, -sign]) book(form.dompet, way * lost.nominal);
    // What took its place has an id of its own.
    book(form.dompet, sign * form.nominal, state, isReplaced ? uuidOf(`setelah ${form.id}`) : form.id);
  }

  const moves: (() => Promise<void>)[] = [
    () =>
      store(
        saveIncome,
        { ...entry, ...newEntry(), kategori: 'Hibah', dompet: wallet(), nominal: amount() },
        'CAIR',
        1,
      ),
    async () => {
      const line = next.pick(budget);
      const form = {
        ...expense(line.sumber_dana!, amount(), next.pick(['CAIR', 'PENDING', 'PENDING'])),
        kategori: `${line.kategori_utama} - ${line.sub_kategori}`,
      };
      await store(saveExpense, form, form.status, -1);
      const stored = ledger.at(-1)!;
      const isOld = form.status === 'PENDING' && next.chance(0.4);
      if (isOld)
        await school.db.pg.query(
          `update log_pengeluaran set waktu = waktu - interval '1 year', tahun_ajaran = layanan.kode_tahun_pada(waktu - interval '1 year')
           where id = $1`,
          [stored.id],
        );
      Object.assign(stored, { isSpent: true, isOld });
    },
    async () => {
      const line = next.pick(budget);
      line.sub_kategori = next.pick(['ATK', 'Alat Tulis', 'Kertas']);
      await saveBudget('A', [line], 'Nama baru');
    },
    async () => {
      const line = ledger.find(({ state }) => state === 'PENDING' || state === 'APPROVED');
      if (!line) return;
      const to: Decision =
        line.state === 'APPROVED' ? 'CAIR' : next.pick(['APPROVED', 'APPROVED', 'REJECTED']);
      await decide('A', line.id!, to);
      line.state = to;
      if (to === 'CAIR') line.isOld = false;
    },
    async () => {
      const [asal, tujuan] = next.chance(0.5) ? WALLETS : WALLETS.toReversed();
      const nominal = amount();
      const form = { ...newEntry(), asal: asal!, tujuan: tujuan!, nominal, catatan: '' };
      const lost = { ...form, nominal: next.pick([nominal, amount()]) };
      await onBadLine(transfer('A', lost));
      await transfer('A', form);
      const moved = lost.nominal === nominal ? [nominal] : [lost.nominal, -lost.nominal, nominal];
      for (const part of moved) {
        book(asal!, -part);
        book(tujuan!, part);
      }
    },
    async () => {
      const line = ledger.find(({ id, state, corrected }) => id && state === 'CAIR' && !corrected);
      if (!line) return;
      const wrong = {
        id_trx: line.id!,
        sumber_dana: line.wallet,
        masuk: Math.max(0, line.amount),
        keluar: Math.max(0, -line.amount),
      };
      // One's own correction is known again after a lost answer, a second one isn't made.
      if (next.chance(0.3)) await onBadLine(correct('A', wrong, 'Salah ketik'));
      await correct('A', wrong, 'Salah input');
      await expect(correct('A', wrong, 'Sekali lagi')).rejects.toThrow(AlreadyCorrected);
      line.corrected = true;
      book(line.wallet, -line.amount);
    },
    async () => {
      const nominal_masuk = amount();
      const own = { nis: '1', tahun_ajaran: getActiveKodeTahunAjaran() };
      const paid = ledger.filter(({ wallet }) => wallet === 'Tunai');
      const { error } = await client.rpc('proses_pembayaran_kasir_atomik', {
        p_id_sekolah: 'A',
        p_transaksi_list: [
          {
            ...own,
            kategori: 'SPP',
            bulan_keterangan: 'Bulan: Juli',
            asal: 'Tunai',
            waktu: new Date().toISOString(),
            nominal_masuk,
          },
        ],
        p_tagihan_updates: [{ ...own, jul: sum(paid) + nominal_masuk }],
        p_tabungan_list: [],
      });
      expect(error).toBeNull();
      book('Tunai', nominal_masuk);
    },
    async () => {
      const { masuk, keluar } = await pageOf(NO_FILTER, 1);
      const closing = { saldoSistem: masuk - keluar, kasFisik: amount(), keterangan: 'Tutup Kas Harian' };
      const counts = async () => (await school.db.pg.query('select from log_tutup_kas')).rows.length;
      const before = await counts();
      // Counted anew after a lost answer, which gets lost, too.
      const count = { ...closing, ...newEntry() };
      await onBadLine(closeCashBook('A', { ...count, kasFisik: 0 }));
      await onBadLine(closeCashBook('A', count));
      await closeCashBook('A', count);
      expect(await counts()).toBe(before + 2);
      expect(closing.saldoSistem).toBe(sum(ledger.filter(({ state }) => state === 'CAIR')));
    },
  ];
  for (let step = 1; step <= 90; step++) {
    await next.pick(moves)();
    if (step % 30 === 0) await compare(ledger);
  }
  const waiting = ledger.filter(({ state, isOld }) => state !== 'CAIR' && !(isOld && state === 'REJECTED'));
  expect((await pageOf(NO_FILTER, 1, 'APPROVAL')).count).toBe(waiting.length);
  const spending = { ...NO_FILTER, kategori: 'Operasional' };
  expect((await pageOf(spending, 1, 'APPROVAL')).count).toBe(waiting.length);
}, 120_000);

test('a locked budget has room for one of two expenses that arrive together', async () => {
  await school.db.pg.exec(`
    update config set pengaturan_keuangan = '{"budgetLock": true}' where id_sekolah = 'A';
    insert into rapbs (id_sekolah, tahun_ajaran, sumber_dana, unit_kerja, kategori_utama, sub_kategori, anggaran)
      values ('A', layanan.kode_tahun_aktif(), 'Dana Uji', 'Umum', 'Operasional', 'ATK', 1000000)`);
  const both = await Promise.allSettled([
    saveExpense('A', expense('Dana Uji', 600_000)),
    saveExpense('A', expense('Dana Uji', 600_000, 'PENDING')),
  ]);
  const refused = both.filter(({ status }) => status === 'rejected') as PromiseRejectedResult[];
  expect(refused).toHaveLength(1);
  expect(refused[0]!.reason).toBeInstanceOf(BudgetRefusal);
  expect(refused[0]!.reason).toMatchObject({
    title: 'Anggaran Terkunci!',
    message: expect.stringContaining('Sisa Anggaran: Rp 400.000'),
  });
  await expect(saveExpense('A', expense('Dana Lain', 1000))).rejects.toMatchObject({
    title: 'Anggaran Tidak Ditemukan!',
  });
  await saveExpense('A', { ...expense('Dana Lain', 1000), kategori: 'Jurnal Penyesuaian' });
  await school.db.pg.exec("update config set pengaturan_keuangan = null where id_sekolah = 'A'");
});

test.each([
  ['income', saveIncome],
  ['an expense', saveExpense],
] as const)('refuses %s that the book would never show', async (_, save) => {
  for (const kategori of ['Setor Tabungan', 'Tarik Tabungan - Budi'])
    await expect(save('A', { ...expense('Dana BOS', 1000), kategori })).rejects.toThrow('Kasir Utama');
});

test('a decision that somebody else has taken already is not undone', async () => {
  const request = expense('Dana BOS', 5000, 'PENDING');
  await saveExpense('A', request);
  await decide('A', request.id, 'REJECTED');
  await expect(decide('A', request.id, 'APPROVED')).rejects.toThrow('Status pengajuan sudah berubah');
});

test.each([
  ['bendahara', true],
  ['kepsek', true],
  ['kasir', false],
  ['guru', false],
  ['lain', false],
])('%s may write the book: %s', async (username, isAllowed) => {
  client = await school.as(username);
  const line = { id_trx: crypto.randomUUID(), sumber_dana: 'Dana BOS', masuk: 1000, keluar: 0 };
  const writes = [
    saveIncome('A', { ...entry, ...newEntry(), dompet: 'Dana BOS', nominal: 1000 }),
    saveExpense('A', expense('Dana BOS', 1000)),
    transfer('A', {
      ...newEntry(),
      ...{ asal: 'Dana BOS', tujuan: 'Yayasan / Komite', nominal: 1000, catatan: '' },
    }),
    correct('A', line, 'Salah'),
    closeCashBook('A', { ...newEntry(), saldoSistem: 0, kasFisik: 0, keterangan: '-' }),
  ];
  const outcomes = await Promise.allSettled(writes);
  expect(outcomes.map(({ status }) => status === 'fulfilled')).toEqual(writes.map(() => isAllowed));
  client = await school.as('bendahara');
});
