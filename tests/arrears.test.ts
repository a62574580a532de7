/*
 * Plays a school's life day by day on a test backend and keeps a simple model beside it in
 * `pupils`, `first` and `fee`. Each entry of `STEPS` brings an event to both sides; `agree` then
 * works out the debts from the model with `owedBy` and compares them with what the application's
 * queries and the database answer. The tests share this state, so `setUp` has to come before
 * `setFee` and the steps, while `first` is set by the test itself. The clock is faked, because
 * prices and debts depend on the current month. Other tests check single database functions.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import type { Semester } from '@/core/lib/period';
import { isOwed, priceList, restOf, studentBills, sumOfRests } from '@/finance/cashier/bills';
import { buildPosting } from '@/finance/cashier/posting';
import { tagihanSiswa } from '@/finance/cashier/queries';
import { currentDebts, tunggakanSekolah } from '@/finance/cashier/radar/queries';
import { kodeTahunAjaranOfDate } from '@/finance/shared/keuanganUtils';
import { random } from '../supabase/seed/random.ts';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/**
 * Schools from the day on which they enter their first fee, against a plain list of who was there, what was paid and what a
 * month cost. After every turn counter, radar, notices and dashboards must ask for the same as the list.
 */

const session = vi.hoisted(() => ({ client: null as unknown }));
// The getter reads `session.client` at each access, so `signIn` can change the user after the
// modules under test have been imported. Vitest moves this mock above the imports, which is why
// `session` has to be hoisted too.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return session.client;
  },
}));
vi.stubGlobal('localStorage', { getItem: () => null });

interface Beginning {
  /** When the school is set up, and with which semester; the first school has noted neither. */
  config?: [day: string, tahun_ajaran: string, semester: Semester];
  /** When it enters its fees. */
  day: string;
  /** The first month that anybody owes. */
  first: string;
  /**
   * The month in which the random turns end, itself included.
   */
  last: string;
}
/**
 * The keys serve as test titles and also as school ids, so they must differ from each other and
 * hold no single quote: `setUp` puts them into SQL text as they are.
 */
const BEGINNINGS: Record<string, Beginning> = {
  'with its fees, in January': { day: '2027-01-04', first: '2027-01', last: '2028-12' },
  'in July, set up on 21 June': {
    ...{ day: '2027-06-21', first: '2027-07', last: '2028-08' },
    config: ['2027-06-21', '2027/2028', 'Ganjil'],
  },
  'in January, set up on 30 December': {
    ...{ day: '2026-12-30', first: '2027-01', last: '2027-08' },
    config: ['2026-12-30', '2026/2027', 'Genap'],
  },
  'in October': {
    ...{ day: '2026-10-05', first: '2026-10', last: '2027-08' },
    config: ['2026-10-05', '2026/2027', 'Ganjil'],
  },
  'in July, with its fees in January': {
    ...{ day: '2027-01-11', first: '2027-01', last: '2027-08' },
    config: ['2026-07-06', '2026/2027', 'Ganjil'],
  },
};
/**
 * In calendar order: the index plus one is the month's number, and an index below 6 lies in the
 * second half of a school year.
 */
const KEYS = ['jan', 'feb', 'mar', 'apr', 'mei', 'jun', 'jul', 'ags', 'sep', 'okt', 'nov', 'des'];
const school = { id_sekolah: '' };

interface Month {
  paid: number;
  /** Paid in full at the price of that day. */
  isSettled: boolean;
}
/**
 * The spans are in order of time, and only the last can be open. A `null` at its end means that
 * the student is still there, which is what `isThere` looks at.
 */
interface Pupil {
  /** First and last month of each time at the school. */
  spans: [from: string, to: string | null][];
  /**
   * Holds only months for which something was paid; `owedBy` takes a missing one as nothing paid.
   */
  months: Map<string, Month>;
  /** What a month of each school year costs this student. */
  prices: Map<string, number>;
}

let backend: TestBackend;
let client: Client;
const pupils = new Map<string, Pupil>();
let first: string;
/**
 * `null` while the school has no fee, which is not the same as a fee of 0.
 */
let fee: number | null = null;

const monthNow = () => new Date().toISOString().slice(0, 7);
/**
 * The middle of the month keeps clear of its edges, so no time zone can move the date into a
 * neighbouring month.
 */
const yearOf = (month: string) => kodeTahunAjaranOfDate(`${month}-15T05:00:00Z`);
const isJune = () => monthNow().endsWith('-06');
const isThere = ({ spans }: Pupil) => spans.at(-1)![1] === null;

const monthsUntil = (last: string) => {
  const months: string[] = [];
  // Starting on the 15th, adding a month can't skip a short one, as it would from the 31st. If
  // `first` is still ahead, the list is empty: with `first` at 2027-07, nothing is owed in June
  // 2027.
  for (let at = new Date(`${first}-15`); at.toISOString().slice(0, 7) <= last; at.setMonth(at.getMonth() + 1))
    months.push(at.toISOString().slice(0, 7));
  return months;
};

/**
 * Adds up what is missing in each month from `first` to the current one. With a price of 120,000
 * and 50,000 paid, a month adds 70,000; a settled month adds nothing, even if the price has risen
 * since.
 */
function owedBy(pupil: Pupil): number {
  let sum = 0;
  for (const month of monthsUntil(monthNow())) {
    const year = yearOf(month);
    const { paid, isSettled } = pupil.months.get(month) ?? { paid: 0, isSettled: false };
    const wasThere = pupil.spans.some(([from, to]) => from <= month && month <= (to ?? month));
    // While the school asks for no fee, the running year is nobody's debt. From June on it is judged by its cards.
    const isAsked = fee !== null || year !== yearOf(monthNow()) || !isThere(pupil) || isJune();
    // The price must be known by now, or the sum becomes NaN; `agree` enters it before calling
    // this. A month paid above a price that fell later counts as 0 and doesn't lower the other
    // debts.
    if (wasThere && isAsked && !isSettled) sum += Math.max(0, pupil.prices.get(year)! - paid);
  }
  return sum;
}

/**
 * The client returns a database error instead of throwing it, so an unchecked write could fail and
 * leave only the model changed.
 */
const done = async (answer: PromiseLike<{ error: unknown }>) => expect((await answer).error).toBeNull();
const billsOf = async (nis: string) => {
  const year = yearOf(monthNow());
  const student = { nis, nama: nis, kelas: 'X-1' };
  const account = await queryClient.fetchQuery(tagihanSiswa(school.id_sekolah, student, year));
  return {
    ...account,
    bills: studentBills(priceList(account.categories), account.cards, account.payer, year),
  };
};

async function agree(turn: string) {
  const year = yearOf(monthNow());
  // The radar is asked before the counter because students get their cards of a new school year
  // when it is opened.
  const radar = await queryClient.fetchQuery(tunggakanSekolah(school.id_sekolah, year, () => undefined));
  // The running year follows the fee: after a rise from 100,000 to 120,000 its unsettled months
  // cost 120,000. Earlier years keep their last price, and so does the running year for students
  // who have left, in June, and while there is no fee.
  if (fee !== null && !isJune())
    for (const pupil of pupils.values()) if (isThere(pupil)) pupil.prices.set(year, fee);
  const expected = Object.fromEntries([...pupils].map(([nis, pupil]) => [nis, owedBy(pupil)]));
  const counter: Record<string, number> = {};
  for (const nis of pupils.keys()) {
    const { bills } = await billsOf(nis);
    counter[nis] = sumOfRests([...bills.arrears, ...bills.months].filter(isOwed));
  }
  expect(counter, turn).toEqual(expected);
  // The counter is compared for every student, but radar, notices and dashboard leave out those
  // who have gone, even if they still owe something.
  const debtors = Object.fromEntries(
    Object.entries(expected).filter(([nis, sum]) => sum > 0 && isThere(pupils.get(nis)!)),
  );
  const owing = radar.flatMap(({ nis, owed }) => (owed.length > 0 ? [[nis, sumOfRests(owed)] as const] : []));
  expect(Object.fromEntries(owing), turn).toEqual(debtors);
  const notices = await currentDebts(school.id_sekolah, year, 'semua', radar);
  expect(Object.fromEntries(notices.map(({ nis, tunggakan }) => [nis, tunggakan])), turn).toEqual(debtors);
  // All students are in X-1, so the database returns a single row for that class, or none at all
  // if nobody owes anything.
  const { data } = await client.rpc('tunggakan_spp', { p_id_sekolah: school.id_sekolah });
  const sum = Object.values(debtors).reduce((all, one) => all + one, 0);
  expect(data, turn).toEqual(sum ? [{ kelas: 'X-1', siswa: owing.length, nominal: sum }] : []);
}

/**
 * Changes the fee on both sides but not the students' prices; these follow at the next `agree`.
 */
const setFee = async (nominal_default: number) => {
  fee = nominal_default;
  await done(
    client
      .from('kategori_keuangan')
      .insert({ ...school, nama_tagihan: 'SPP', nominal_default, target_kelas: '["X"]' }),
  );
};

/**
 * All schools draw from this one generator in turn, so one more draw anywhere changes the choices
 * that come after it.
 */
const next = random('tunggakan');
/**
 * Every step has to change database and model alike. One that doesn't fit the moment returns
 * without a change, and the comparison runs all the same.
 */
const STEPS: Record<string, (nis: string, pupil: Pupil) => Promise<void>> = {
  async pays(nis, pupil) {
    const { bills, cards } = await billsOf(nis);
    // Takes every bill with a rest, without the `isOwed` filter of `agree`, so a month can also be
    // paid before it is owed.
    const open = [...bills.arrears, ...bills.months].filter(bill => restOf(bill) > 0);
    const lines = next
      .shuffled(open)
      .slice(0, next.int(1, 6))
      .map(bill => {
        const max = restOf(bill);
        return {
          id: bill.id,
          name: bill.name,
          bill,
          max,
          nominal: next.chance(0.3) ? Math.ceil(max / 2) : max,
        };
      });
    if (lines.length === 0) return;
    const posting = buildPosting({
      ...{
        lines,
        cards,
        mode: 'Tunai',
        idSekolah: school.id_sekolah,
        namaPetugas: 'Dewi',
        activeYear: yearOf(monthNow()),
      },
      siswa: { nis, nama: nis, kelas: 'X-1' },
      entry: { id: crypto.randomUUID(), at: new Date() },
    });
    // Transactions and card updates go to the database in one call, as the counter sends them.
    await done(
      client.rpc('proses_pembayaran_kasir_atomik', {
        p_id_sekolah: school.id_sekolah,
        p_transaksi_list: posting.transaksiList as never,
        p_tagihan_updates: posting.tagihanUpdates as never,
        p_tabungan_list: [],
      }),
    );
    for (const { bill, nominal } of lines) {
      const at = KEYS.indexOf(bill.key);
      // The year code holds two digits for each calendar year. For 2728, `jul` has index 6 and
      // gives 2027-07, while `jan` has index 0, takes the last two digits and gives 2028-01.
      const month = `20${bill.year.slice(at < 6 ? 2 : 0, at < 6 ? 4 : 2)}-${String(at + 1).padStart(2, '0')}`;
      const paid = (pupil.months.get(month)?.paid ?? 0) + nominal;
      const running = yearOf(monthNow());
      // Decides whether the bill costs what the fee says today or keeps the price noted for its
      // year. This mirrors the rule in `agree`, with later years following the fee as well.
      const isFollowing = bill.year > running || (bill.year === running && isThere(pupil) && !isJune());
      const price = isFollowing ? (fee ?? 150_000) : pupil.prices.get(bill.year)!;
      // Payments add up, and the month is settled once they reach the price of this day. 100,000
      // paid at a fee of 100,000 stays settled at 120,000, but after a half payment of 50,000 the
      // rest grows to 70,000.
      pupil.months.set(month, { paid, isSettled: paid >= price });
    }
  },
  async 'leaves or comes back'(...one) {
    // If somebody is away, that student comes back, whoever was drawn. So no more than one is away
    // at a time.
    const [nis, pupil] = [...pupils].find(([, each]) => !isThere(each)) ?? one;
    const own = { ...school, nis };
    const day = new Date().toISOString().slice(0, 10);
    // Before anybody has opened the radar in July, nobody has a card of the new year.
    if (!pupil.prices.has(yearOf(monthNow()))) return;
    if (isThere(pupil)) {
      await done(client.from('siswa').update({ status: 'Mutasi Keluar', tgl_mutasi: day }).match(own));
      // The month of leaving still counts as attended. If the student returns within it, two spans
      // cover that month, but `owedBy` counts it once.
      pupil.spans.at(-1)![1] = monthNow();
    } else {
      // Some offices enter the day of return over that of the first arrival.
      const tgl_masuk = next.chance(0.5) ? { tgl_masuk: day } : {};
      await done(
        client
          .from('siswa')
          .update({ status: 'Aktif', ...tgl_masuk })
          .match(own),
      );
      pupil.spans.push([monthNow(), null]);
    }
  },
  async 'another fee'() {
    if (isJune() || fee === null) return;
    fee += next.pick([-10_000, 20_000, 30_000]);
    // The filter names only the school, which is enough here because `setFee` enters no more than
    // one category at a time.
    await done(client.from('kategori_keuangan').update({ nominal_default: fee }).match(school));
  },
  async 'the fee is deleted, or added again'() {
    if (isJune()) return;
    if (fee === null) await setFee(120_000);
    else {
      await done(client.from('kategori_keuangan').delete().match(school));
      fee = null;
    }
  },
};

beforeAll(async () => {
  // Only `Date` is faked; real timers keep running, so that waiting for the backend doesn't hang.
  vi.useFakeTimers({ toFake: ['Date'] });
  backend = await startTestBackend();
});
afterAll(async () => {
  await backend.close();
  vi.useRealTimers();
});

/**
 * Emptying the cache keeps answers of an earlier day or another school out of the next comparison.
 * The account must exist already, so `setUp` inserts it first.
 */
const signIn = async () => {
  session.client = client = await backend.as(`kepsek ${school.id_sekolah}`);
  queryClient.clear();
};

/**
 * Starts the model afresh and enters the same four students in the database, with different notes
 * on their arrival. The clock stands first at the day of the set-up and then moves to the day of
 * the fees.
 */
async function setUp(id: string, { config, day }: Pick<Beginning, 'config' | 'day'>) {
  school.id_sekolah = id;
  pupils.clear();
  fee = null;
  vi.setSystemTime(new Date(`${config?.[0] ?? day}T02:00:00Z`));
  await backend.db.pg.exec(`insert into sekolah (id_sekolah, nama_sekolah) values ('${id}', 'SMA ${id}');
    insert into akun (username, id_sekolah, role) values ('kepsek ${id}', '${id}', 'kepsek');
    insert into siswa (id_sekolah, nis, nama, kelas, tgl_masuk) values ('${id}', '1', '1', 'X-1', null),
      ('${id}', '2', '2', 'X-1', null), ('${id}', '3', '3', 'X-1', '2025-07-14'), ('${id}', '4', '4', 'X-1', '${day}')`);
  if (config)
    await backend.db.pg.query('insert into config (id_sekolah, tahun_ajaran, semester) values ($1, $2, $3)', [
      id,
      ...config.slice(1),
    ]);
  for (const nis of ['1', '2', '3', '4'])
    pupils.set(nis, { spans: [['2025-07', null]], months: new Map(), prices: new Map() });
  vi.setSystemTime(new Date(`${day}T02:00:00Z`));
  await signIn();
}

// The statements build on each other, so their order matters. A fee for something else or one of 0
// starts nothing, and a start in June is moved to July.
test('the fee is owed from the month in which the school set its first one', async () => {
  const since = async (sql: string) => {
    await backend.db.pg.exec(sql);
    const { rows } = await backend.db.pg.query("select layanan.awal_spp('B')::text as since");
    return rows;
  };
  expect(
    await since(`insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, created_at) values
      ('B', 'Seragam', 9, '2026-07-01'), ('B', 'SPP', 0, '2026-08-01')`),
  ).toEqual([{ since: null }]);
  // It is December in Jakarta already.
  expect(
    await since(`insert into kategori_keuangan (id_sekolah, nama_tagihan, nominal_default, created_at)
      values ('B', 'Syahriyah', 9, '2026-11-30T18:00:00Z')`),
  ).toEqual([{ since: '2026-12-01' }]);
  // A counter's clock stood wrong.
  expect(
    await since(
      `insert into log_transaksi (id_sekolah, nis, waktu, kategori, nominal_masuk) values ('B', '1', '2015-10-01', 'SPP', 9)`,
    ),
  ).toEqual([{ since: '2026-12-01' }]);
  expect(await since(`update layanan.tarif_pertama set sejak = '2026-06-01' where id_sekolah = 'B'`)).toEqual(
    [{ since: '2026-07-01' }],
  );
});

test.each(Object.entries(BEGINNINGS))(
  'of a school that begins %s, counter, radar, notices and dashboards ask for what a plain ledger says',
  async (name, beginning) => {
    // `setUp` leaves `first` alone, and `monthsUntil` needs it from the first comparison on.
    ({ first } = beginning);
    await setUp(name, beginning);
    await setFee(100_000);
    await agree('the first day');
    await STEPS.pays!(...[...pupils][0]!);
    await agree('the first payment');
    for (const month of monthsUntil(beginning.last)) {
      for (const day of ['05', '12', '26']) {
        // A school that starts on 2027-01-11 skips the 5th and has its first random turn on the
        // 12th.
        if (`${month}-${day}` < beginning.day) continue;
        vi.setSystemTime(new Date(`${month}-${day}T02:00:00Z`));
        await signIn();
        // `pays` stands in the list four times out of seven, so that most turns move money.
        const kind = next.pick(['pays', 'pays', 'pays', ...Object.keys(STEPS)]);
        const [nis, pupil] = next.pick([...pupils]);
        await STEPS[kind]!(nis, pupil);
        await agree(`${month}-${day}: ${nis} ${kind}`);
      }
    }
  },
  120_000,
);

test('a counter whose clock was ahead keeps nobody from a card', async () => {
  first = '2027-08';
  await setUp('C', { day: '2027-08-03' });
  await backend.db.pg.exec(
    "insert into log_transaksi (id_sekolah, nis, waktu, kategori, nominal_masuk) values ('C', '9', '2027-12-30', 'SPP', 9)",
  );
  await setFee(100_000);
  await STEPS.pays!(...[...pupils][0]!);
  const { data: cards } = await client.rpc('kartu_terdaftar', { p_id_sekolah: 'C' });
  // Only one student has paid and the log holds an entry months ahead, yet all four must have a
  // card.
  expect(cards).toHaveLength(pupils.size);
});

type Change = Partial<Record<'status' | 'tgl_masuk' | 'tgl_mutasi' | 'kelas' | 'sekolah_asal', string>>;
/**
 * Each student has the expected months first and then the dated changes, of which the first is the
 * insert. 0000-01 and 9999-12 stand for an open beginning and end.
 */
const STUDENTS: Record<string, [months: string[], ...[day: string, change: Change][]]> = {
  'has always been there': [['0000-01/9999-12'], ['2029-07-13', {}]],
  'came back in February, which then stood as the day of entry': [
    ['2028-07/2029-11', '2030-02/9999-12'],
    ['2029-07-13', { tgl_masuk: '2028-07-14' }],
    ['2029-11-12', { status: 'Pindah', tgl_mutasi: '2029-11-09' }],
    ['2030-02-08', { status: 'Aktif', tgl_masuk: '2030-02-08' }],
    ['2030-02-08', { kelas: 'X-2' }],
  ],
  'came back, and left once more without a day': [
    ['0000-01/2029-11', '2030-02/2030-04'],
    ['2029-07-13', {}],
    ['2029-11-12', { status: 'Pindah', tgl_mutasi: '2029-11-09' }],
    ['2030-02-08', { status: 'Aktif' }],
    ['2030-04-08', { status: 'Pindah' }],
  ],
  'left later than the office thought at first': [
    ['0000-01/2029-10'],
    ['2029-07-13', {}],
    ['2029-11-12', { status: 'Pindah', tgl_mutasi: '2029-09-30' }],
    ['2029-11-13', { tgl_mutasi: '2029-10-02' }],
  ],
  'graduated, and was marked in July': [
    ['0000-01/2030-06'],
    ['2029-07-13', {}],
    ['2030-07-20', { status: 'Lulus' }],
  ],
  'came from another school, nobody wrote when': [
    ['2029-11/9999-12'],
    ['2029-11-12', { sekolah_asal: 'SMA B' }],
  ],
  'came from another school in July, and was entered later': [
    ['2029-07/9999-12'],
    ['2029-11-12', { sekolah_asal: 'SMA B', tgl_masuk: '2029-07-16' }],
  ],
  'was entered as gone, without a day': [['0000-01/2029-06'], ['2030-01-04', { status: 'Pindah' }]],
};

test('the months that each student was at the school', async () => {
  await setUp('A', { day: '2029-07-13' });
  const entries = Object.entries(STUDENTS).flatMap(([nis, [, ...changes]]) =>
    changes.map(([day, change], at) => ({ nis, day, change, isFirst: at === 0 })),
  );
  // All students share one clock, so their changes are merged by date. The sort is stable, which
  // keeps two changes of the same day in the order of the list.
  for (const { nis, day, change, isFirst } of entries.sort((a, b) => a.day.localeCompare(b.day))) {
    vi.setSystemTime(new Date(`${day}T02:00:00Z`));
    await signIn();
    const students = client.from('siswa');
    const own = { ...school, nis };
    await done(
      isFirst
        ? students.insert({ ...own, nama: nis, kelas: 'X-1', ...change })
        : students.update(change).match(own),
    );
  }
  // `setUp` has added four students of its own, which this filter leaves out.
  const { data } = await client.rpc('pembayar', { p_id_sekolah: 'A' }).in('nis', Object.keys(STUDENTS));
  expect(Object.fromEntries(data!.map(({ nis, masa }) => [nis, masa]))).toEqual(
    Object.fromEntries(Object.entries(STUDENTS).map(([nis, [months]]) => [nis, months])),
  );
});
