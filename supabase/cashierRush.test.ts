/*
 * Lets cashier clients run side by side against one test database, with the application's own
 * functions computing the bills and building the postings. A visit in serve reads the cards, picks
 * bills and hands a posting to confirm, which repeats it until an answer is heard; a refusal sends
 * serve back to fresh cards. Triggers that raise errors at random and calls or answers dropped by
 * chance provide the disturbance. What the counters believe to be booked is gathered as receipts
 * and compared with cards, payment log and savings.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { BillCategory } from '../src/finance/bills/billCategories.ts';
import type { BillCard } from '../src/finance/cashier/billCard.ts';
import { priceList, restOf, studentBills } from '../src/finance/cashier/bills.ts';
import { buildPosting, type CartLine } from '../src/finance/cashier/posting.ts';
import type { CashierPosting } from '../src/finance/useKeuanganQueries.ts';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';
import { type Random, random } from './seed/random.ts';

/**
 * The first Monday of the month: eight counters take money from five students at the same moment, and connections are
 * cut before, within and after every posting. In the end each counter's own list must agree with the books.
 */
const COUNTERS = 8;
/**
 * Counted per counter: 8 times 10 makes 80 visits to five students, so counters compete for the
 * same bills.
 */
const PARENTS = 10;
const STUDENTS = ['01', '02', '03', '04', '05'];
const YEAR = '2627';

let school: TestBackend;
const run = (sql: string) => school.db.pg.exec(sql);

beforeAll(async () => {
  school = await startTestBackend();
  // The triggers are created last, so the seed rows cannot fail. An exception in a row trigger
  // aborts the whole statement, and the chance applies per row: a posting that writes three such
  // rows gets through with about 0.92 cubed, or 78 percent.
  await run(`
    insert into akun (username, nama, id_sekolah, role)
      select 'kasir' || n, 'Kasir ' || n, 'A', 'kasir' from generate_series(1, ${COUNTERS}) n;
    insert into siswa (id_sekolah, nis, nama, status) select 'A', nis, nis, 'Lulus' from unnest('{${STUDENTS}}'::text[]) as nis;
    insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, sifat) values
      ('A', 'SPP', 150000, 'Wajib'), ('A', 'Seragam', 400000, 'Wajib'), ('A', 'LKS', 90000, 'Wajib');
    insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran, nominal) values ('A', '01', '2025/2026', 100000);
    select setseed(0.5);
    create function putus() returns trigger language plpgsql as $$
      begin
        if random() < 0.08 then raise exception 'putus'; end if;
        return null;
      end $$;
    create trigger putus after insert or update on kartu_tagihan for each row execute function putus();
    create trigger putus after insert on log_transaksi for each row execute function putus();
    create trigger putus after insert on log_tabungan for each row execute function putus()`);
});
afterAll(() => school.close());

/**
 * What a counter takes for booked. The paid amount leaves out the deposit, which stands in saved,
 * because the two end up in different tables.
 */
interface Receipt {
  nis: string;
  waktu: string;
  paid: number;
  saved: number;
}

/** Sends a posting until an answer comes through: true when it is booked, false when the database has refused it. */
async function confirm(client: Client, posting: CashierPosting, next: Random): Promise<boolean> {
  for (;;) {
    // The request is lost before it leaves: the database sees nothing, and the same posting is
    // tried again.
    if (next.chance(0.15)) continue;
    const { error } = await client.rpc('proses_pembayaran_kasir_atomik', {
      p_id_sekolah: 'A',
      p_transaksi_list: posting.transaksiList as never,
      p_tagihan_updates: posting.tagihanUpdates as never,
      p_tabungan_list: posting.tabunganList as never,
    });
    // Here the answer is lost after the database has acted. The identical posting then goes out
    // again, so the procedure has to accept a repeat without error and without booking twice; an
    // error would make serve treat paid money as refused and leave it without a receipt.
    if (!next.chance(0.2)) return !error;
  }
}

/** One parent at one counter: after a refusal the bills are read again, and what is still owed is asked for. */
async function serve(client: Client, namaPetugas: string, next: Random, turn: number): Promise<Receipt[]> {
  const nis = next.pick(STUDENTS);
  const own = { id_sekolah: 'A', nis };
  const deposit = next.chance(0.4) ? next.int(1, 9) * 10_000 : 0;
  // Chosen on the first reading and kept through refusals, so that a retry asks for the same bills
  // and not for new ones. An empty choice is kept as well, since only null is replaced.
  let wanted: string[] | null = null;
  for (;;) {
    const cards = await client.from('kartu_tagihan').select('*').match(own);
    const categories = await client.from('kategori_keuangan').select('*').order('urut');
    const { months, others, arrears } = studentBills(
      priceList(categories.data as BillCategory[]),
      cards.data as BillCard[],
      { kelas: 'X-1', status: 'Aktif', masa: ['2024-07/9999-12'], spp_sejak: '2024-07' },
      YEAR,
    );
    const owed = [...arrears, ...months, ...others].filter(bill => restOf(bill) > 0);
    wanted ??= next
      .shuffled(owed)
      .slice(0, next.int(1, 4))
      .map(({ id }) => id);
    // Built anew from the latest cards. If two months of 150000 were wanted and another counter
    // has booked one meanwhile, the retry asks for 150000 instead of 300000.
    const lines: CartLine[] = owed
      .filter(({ id }) => wanted!.includes(id))
      .map(bill => ({ id: bill.id, name: bill.name, nominal: restOf(bill), max: restOf(bill), bill }));
    // Summed before the savings line is added, so the deposit stays out of it.
    const paid = lines.reduce((sum, { nominal }) => sum + nominal, 0);
    if (deposit > 0)
      lines.push({ id: 'SETOR', name: 'Setor Tabungan', nominal: deposit, max: deposit, savings: 'SETOR' });
    if (lines.length === 0) return [];
    // A turn has a second to itself: the third parent at the counter with index 3 gets 2 * 8 + 3 =
    // 19 seconds. No two receipts share a time, which the grouping and sorting at the end depend
    // on.
    const now = new Date(Date.UTC(2026, 8, 7) + turn * 1000);
    const posting = buildPosting({
      lines,
      mode: 'Tunai',
      idSekolah: 'A',
      namaPetugas,
      activeYear: YEAR,
      entry: { id: crypto.randomUUID(), at: now },
      siswa: { nis, nama: `Siswa ${nis}`, kelas: 'X-1' },
      cards: cards.data as BillCard[],
    });
    if (await confirm(client, posting, next))
      return [{ nis, waktu: now.toISOString(), paid, saved: deposit }];
  }
}

it('many counters at once and cut connections lose and invent no rupiah', async () => {
  const counters = await Promise.all(
    Array.from({ length: COUNTERS }, async (_, index) => {
      const client = await school.as(`kasir${index + 1}`);
      // A generator per counter keeps its draws independent of how the other counters' calls
      // interleave.
      const next = random(`loket ${index}`);
      const served: Receipt[] = [];
      for (let parent = 0; parent < PARENTS; parent++)
        served.push(...(await serve(client, `Kasir ${index + 1}`, next, parent * COUNTERS + index)));
      return served;
    }),
  );
  const receipts = counters.flat();
  const sum = (of: (receipt: Receipt) => number, nis?: string) =>
    receipts.filter(receipt => !nis || receipt.nis === nis).reduce((all, receipt) => all + of(receipt), 0);

  // The sums come from separate sources, so money booked in one and missing in another shows up.
  // Deposits belong to saldo alone and must not appear in masuk.
  const { rows: students } = await school.db.pg.query(`
    select nis, sum(kartu)::int as kartu,
      (select sum(nominal_masuk)::int from log_transaksi t where t.nis = k.nis) as masuk,
      (select coalesce(sum(saldo), 0)::int from v_saldo_tabungan s where s.nis = k.nis) as saldo
    from (select nis, isi.nominal as kartu from kartu_tagihan kartu, layanan.isi_kartu(kartu) isi) k
    group by nis order by nis`);
  expect(students).toEqual(
    STUDENTS.map(nis => {
      const paid = sum(receipt => receipt.paid, nis);
      return { nis, kartu: paid, masuk: paid, saldo: sum(receipt => receipt.saved, nis) };
    }),
  );
  // A receipt gathers the lines of one student and moment.
  const { rows: printed } = await school.db.pg.query<{ waktu: Date; nis: string; paid: number }>(
    'select nis, waktu, sum(nominal_masuk)::int as paid from log_transaksi group by nis, waktu order by waktu',
  );
  // Visits with a deposit alone are left out, as they add nothing to the payment log. ISO times of
  // equal length sort as text in the order of time.
  expect(printed.map(({ nis, waktu, paid }) => [nis, waktu.toISOString(), paid])).toEqual(
    receipts
      .filter(({ paid }) => paid > 0)
      .sort((a, b) => a.waktu.localeCompare(b.waktu))
      .map(({ nis, waktu, paid }) => [nis, waktu, paid]),
  );
  // Nobody has paid a month or a bill twice.
  const { rows: most } = await school.db.pg.query(
    'select max(isi.nominal)::int as most from kartu_tagihan kartu, layanan.isi_kartu(kartu) isi where bulan is not null',
  );
  // The seeded price of SPP, exactly: a month booked twice would give 300000, and no paid month at
  // all would fail too.
  expect(most).toEqual([{ most: 150_000 }]);
}, 120_000);
