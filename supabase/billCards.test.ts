/*
 * Plays random turns at a cash desk against a real test database and compares its books with a
 * simple model in memory. A cart is drawn, turned into the request that the payment function
 * takes, and sent; the model works out beforehand which answer must come and is changed only when
 * the payment went through. Ledger, savings, shares and money live at module level and grow from
 * turn to turn, so the turns depend on each other. Other turns repeat requests, tamper with them,
 * overwrite cards or give money back, and each ends with the same comparison.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';
import { type Random, random } from './seed/random.ts';

/**
 * Cashiers at work, with everything that goes wrong at a counter, against a plain list of what was paid for what. After
 * every turn cards, income lines, savings and list must say the same.
 */
const MONTHS = { jul: 'Juli', ags: 'Agustus', jun: 'Juni' };
/**
 * The second name has quotes and brackets, so it must survive JSON as well as the bracketed year
 * that marked() puts behind a name.
 */
const BILLS = ['Seragam', 'Buku "Paket" (1)'];
const YEARS = ['2425', '2526', '2627'];
const STUDENTS = ['01', '02', '03'];
const ACTIVE = '2627';

type Paid = Record<string, number>;

/** What was paid, by student, year and month or bill, as in "01 2627 jul". */
const ledger: Paid = {};
/**
 * The balance by student. A key appears with the first movement, just as the database lists no
 * balance before that.
 */
const savings: Paid = {};
/** What each line of income brought to which month or bill, by its moment and category. */
const shares = new Map<string, Paid>();
/**
 * Income less what was given back, to be compared with the cash book.
 */
let money = 0;

let school: TestBackend;
const cashiers: Client[] = [];

beforeAll(async () => {
  school = await startTestBackend();
  // The cards spell their school year in different ways, so the database has to recognise
  // '2024/2025' as '2425'. The 300 cards under 'X' belong to nobody in the test; books() leaves
  // them out by their number.
  await school.db.pg.exec(`
    insert into akun (username, id_sekolah, role) values ('kasir', 'A', 'kasir'), ('bendahara', 'A', 'keuangan');
    insert into siswa (id_sekolah, nis, nama, status) select 'A', nis, nis, 'Lulus' from unnest('{${STUDENTS}}'::text[]) as nis;
    insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran) values ('A', '01', '2024/2025'), ('A', '02', '20252026');
    insert into kartu_tagihan (id_sekolah, nis, tahun_ajaran) select 'A', 'X' || n, '2627' from generate_series(1, 300) n`);
  // The order matters: giveBack takes the cashier at 0 and the treasurer at 1.
  for (const username of ['kasir', 'bendahara']) cashiers.push(await school.as(username));
});
afterAll(() => school.close());

/**
 * books() puts the same text together in SQL, so the two forms must change together.
 */
const keyOf = (nis: string, year: string, item: string) => `${nis} ${year} ${item}`;
const copyOf = (paid: Paid): Paid => ({ ...paid });

interface Cart {
  nis: string;
  lines: { year: string; item: string; amount: number }[];
  asal: 'Tunai' | 'Tabungan';
  deposit: number;
}

function cartOf(next: Random): Cart {
  // Three years with three months and two bills each give 15 items. Cutting from one shuffled list
  // means that no item is in a cart twice.
  const items = YEARS.flatMap(year => [...Object.keys(MONTHS), ...BILLS].map(item => ({ year, item })));
  return {
    nis: next.pick(STUDENTS),
    lines: next
      .shuffled(items)
      .slice(0, next.int(1, 5))
      .map(line => ({ ...line, amount: next.pick([50, 75, 150]) * 1000 })),
    asal: next.chance(0.3) ? 'Tabungan' : 'Tunai',
    deposit: next.chance(0.4) ? next.int(1, 9) * 100_000 : 0,
  };
}

const isMonth = (item: string): item is keyof typeof MONTHS => item in MONTHS;
let turn = 0;

/**
 * Income for the active year has the bare name; another year is added, as in 'SPP (TA 2526)'.
 */
const marked = (name: string, year: string) => (year === ACTIVE ? name : `${name} (TA ${year})`);

/** The three lists that the payment cart sends, worked out from what it knew when it was opened. */
function requestOf({ nis, lines, asal, deposit }: Cart, known: Paid) {
  // Each request gets a minute of its own. That moment identifies its lines in shares and returns
  // in the reference of the savings, so two requests must not share it.
  turn += 1;
  const student = { nis, nama_siswa: `Siswa ${nis}`, kelas: 'X-1' };
  const waktu = new Date(Date.UTC(2026, 8, 1) + turn * 60_000).toISOString();
  const common = { ...student, tahun_ajaran: ACTIVE, waktu, petugas_tu: 'Dewi', asal };
  const p_transaksi_list: object[] = lines
    .filter(({ item }) => !isMonth(item))
    .map(({ year, item, amount }) => ({ ...common, kategori: marked(item, year), nominal_masuk: amount }));
  const p_tagihan_updates: object[] = [];
  // One card update for each year. Its months are put together in a single 'SPP' line, while each
  // bill has a line of its own.
  for (const year of new Set(lines.map(line => line.year))) {
    const ofYear = lines.filter(line => line.year === year);
    const months = ofYear.flatMap(line => (isMonth(line.item) ? [{ ...line, name: MONTHS[line.item] }] : []));
    if (months.length > 0) {
      p_transaksi_list.push({
        ...common,
        kategori: marked('SPP', year),
        nominal_masuk: months.reduce((sum, { amount }) => sum + amount, 0),
        bulan_keterangan: `Bulan: ${months.map(({ name }) => name).join(', ')}`,
      });
    }
    // Cards are sent totals and not additions: with 50000 known and 75000 in the cart, the request
    // says 125000. An outdated copy therefore leads to a wrong total, which partsOf has to
    // foresee.
    const total = (item: string) =>
      (known[keyOf(nis, year, item)] ?? 0) + (ofYear.find(line => line.item === item)?.amount ?? 0);
    // The other bills are sent just when the cart pays one of them in this year, but then all that
    // have been paid go along, not the chosen one alone.
    p_tagihan_updates.push({
      nis,
      tahun_ajaran: year,
      ...Object.fromEntries(months.map(({ item }) => [item, total(item)])),
      ...(months.length < ofYear.length && {
        tagihan_lain: Object.fromEntries(BILLS.map(bill => [bill, total(bill)]).filter(([, paid]) => paid)),
      }),
    });
  }
  const sum = lines.reduce((all, { amount }) => all + amount, 0);
  const reference = `(Ref: TRX-${Date.parse(waktu)}-7)`;
  const p_tabungan_list: object[] = [];
  if (deposit > 0) {
    const keterangan = `Setor Tunai ${reference}`;
    p_tabungan_list.push({ ...student, jenis: 'SETOR', nominal: deposit, keterangan, petugas: 'Dewi' });
  }
  // The withdrawal covers the whole cart and comes after the deposit, which may help to pay for
  // it.
  if (asal === 'Tabungan' && sum > 0) {
    const keterangan = `Pembayaran Tagihan ${reference}`;
    p_tabungan_list.push({ ...student, jenis: 'TARIK', nominal: sum, keterangan, petugas: 'Dewi' });
  }
  return { p_id_sekolah: 'A', p_transaksi_list, p_tagihan_updates, p_tabungan_list };
}

type Request = ReturnType<typeof requestOf>;

const send = async (client: Client, request: Request) => {
  const { data, error } = await client.rpc('proses_pembayaran_kasir_atomik', request as never);
  // Success and refusal both become one string, so a test can compare either with a single
  // expectation.
  return error ? error.message : JSON.stringify(data);
};
const DONE = '{"success":true}';

/**
 * A deposit in the same cart counts before the withdrawal: with nothing saved, 100000 paid in and
 * a cart of 150000, the result is -50000 and the payment must be refused.
 */
const balanceAfter = ({ nis, lines, asal, deposit }: Cart) =>
  (savings[nis] ?? 0) +
  deposit -
  (asal === 'Tabungan' ? lines.reduce((sum, { amount }) => sum + amount, 0) : 0);

/**
 * What each line of a cart pays: the cart asks for totals, and whatever has changed since its copy of the cards, the money
 * must reach them and no more. Null when it doesn't.
 */
function partsOf({ nis, lines }: Cart, known: Paid): number[] | null {
  // How far the copy is ahead of what is really paid. It is above zero after money was given back,
  // and below zero when somebody has paid since.
  const missing = (year: string, item: string) => {
    const key = keyOf(nis, year, item);
    return (known[key] ?? 0) - (ledger[key] ?? 0);
  };
  const parts = lines.map(({ year, item, amount }) => amount + missing(year, item));
  const fits = lines.every(({ year, item, amount }, at) => {
    // Other bills come along, and must not say more than is still paid.
    if (!isMonth(item)) return parts[at] === amount && BILLS.every(bill => missing(year, bill) <= 0);
    // The months of a year share one income line, so their differences must cancel out. Take 75000
    // each for July and August, with the copy 50000 too high for July and 50000 too low for
    // August: the parts become 125000 and 25000, still 150000 together.
    const months = lines.filter(line => line.year === year && isMonth(line.item));
    return parts[at]! > 0 && months.reduce((sum, line) => sum + missing(year, line.item), 0) === 0;
  });
  return fits ? parts : null;
}

function enter(
  cart: Cart,
  { p_transaksi_list: [line] }: Request,
  parts = cart.lines.map(line => line.amount),
) {
  // Without a deposit or withdrawal no key may be made, since the database would have no balance
  // to match it.
  if (cart.deposit > 0 || cart.asal === 'Tabungan') savings[cart.nis] = balanceAfter(cart);
  for (const [at, { year, item }] of cart.lines.entries()) {
    const key = keyOf(cart.nis, year, item);
    ledger[key] = (ledger[key] ?? 0) + parts[at]!;
    money += parts[at]!;
    // Months of one year fall under the same name, and their parts are gathered in one entry.
    // takeBack looks it up by the moment and category of the income line.
    const name = `${Date.parse((line as { waktu: string }).waktu)} ${marked(isMonth(item) ? 'SPP' : item, year)}`;
    shares.set(name, { ...shares.get(name), [key]: parts[at]! });
  }
}

async function books() {
  // Adding up no rows gives null for both objects but 0 for the money, and the comparison expects
  // just that.
  const { rows } = await school.db.pg.query<{ paid: Paid; money: number; savings: Paid }>(`select
    (select json_object_agg(nis || ' ' || layanan.kode_tahun(tahun_ajaran) || ' ' || coalesce(bulan, tagihan), isi.nominal)
       from kartu_tagihan kartu, layanan.isi_kartu(kartu) isi where nis < 'X' and isi.nominal > 0) as paid,
    (select coalesce(sum(masuk - keluar), 0)::int from v_bku) as money,
    (select json_object_agg(nis, saldo) from v_saldo_tabungan) as savings`);
  return rows[0]!;
}

interface Line {
  id: string;
  nis: string;
  kategori: string;
  waktu: Date;
  amount: number;
  asal: string;
}

/** Takes from the plain list just what the line had brought. */
function takeBack({ nis, kategori, waktu, amount, asal }: Line) {
  // The parts count here, not the amounts in the cart, because an outdated copy may have spread
  // the money differently. An amount may sink to zero while its key remains.
  for (const [key, part] of Object.entries(shares.get(`${+waktu} ${kategori}`)!)) ledger[key]! -= part;
  money -= amount;
  if (asal === 'Tabungan') savings[nis]! += amount;
}

/** The treasurer corrects a posting in the cash book, or a cashier voids the withdrawal that has paid it. */
async function giveBack(next: Random) {
  const { rows } = await school.db.pg.query<Line & { dikembalikan: Date | null }>(
    'select *, id_transaksi as id, nominal_masuk::int as amount from log_transaksi order by waktu, kategori',
  );
  // A line can be given back once. If none is open the turn changes nothing, and the books are
  // compared all the same.
  const open = rows.filter(({ dikembalikan }) => !dikembalikan);
  if (open.length === 0) return;
  const line = next.pick(open);
  if (line.asal === 'Tabungan' && next.chance(0.5)) {
    // One withdrawal pays for the whole cart, so voiding it concerns all lines of that student and
    // moment.
    const posting = rows.filter(({ nis, waktu }) => nis === line.nis && +waktu === +line.waktu);
    const entries = cashiers[0]!.from('log_tabungan').delete();
    const { error } = await entries.like('keterangan', `Pembayaran Tagihan (Ref: TRX-${+line.waktu}-%`);
    // If a line was already given back on its own, voiding the withdrawal would return that money
    // twice. The database must refuse, and the model stays as it is.
    if (posting.every(({ dikembalikan }) => !dikembalikan)) {
      expect(error).toBeNull();
      posting.forEach(takeBack);
    } else expect(error?.message).toMatch(/sudah dikembalikan/);
    return;
  }
  // The correction is an ordinary expense; the id within its text is what links it to the income
  // line. Money that came from savings goes back there, which takeBack does in the model.
  const { error } = await cashiers[1]!.from('log_pengeluaran').insert({
    id_sekolah: 'A',
    tahun_ajaran: ACTIVE,
    kategori: 'Jurnal Penyesuaian',
    nominal_keluar: line.amount,
    keterangan: `Reversal Jurnal Koreksi dari TRX: SPP_${line.id} - Alasan: salah siswa`,
  });
  expect(error).toBeNull();
  takeBack(line);
}

/**
 * The year is reduced to its short code, so that cards with different spellings find their keys in
 * the ledger.
 */
const cardsOf = (nis: string) =>
  school.db.pg.query<{ id: string; kode: string }>(
    `select id, layanan.kode_tahun(tahun_ajaran) as kode from kartu_tagihan where nis = $1 order by 2`,
    [nis],
  );

/** A screen writes back what it believes was paid; the one student's cards as it saw them. */
async function heal(client: Client, nis: string, known: Paid) {
  // The update itself must succeed, whatever the screen believed. That it doesn't shift what
  // counts as paid is shown by the comparison at the end of the turn.
  for (const { id, kode } of (await cardsOf(nis)).rows) {
    const paid = (item: string) => known[keyOf(nis, kode, item)] ?? 0;
    const months = Object.fromEntries(Object.keys(MONTHS).map(month => [month, paid(month)]));
    const tagihan_lain = JSON.stringify(Object.fromEntries(BILLS.map(bill => [bill, paid(bill)])));
    const { error } = await client
      .from('kartu_tagihan')
      .update({ ...months, tagihan_lain })
      .eq('id', id);
    expect(error).toBeNull();
  }
}

/**
 * Each one changes a correct request in place, so that cards, income and savings no longer fit
 * together. A cart has at least one line, so the first card and the first income line exist.
 */
const CHEATS: [name: string, change: (request: Request) => void][] = [
  ['cards without money', request => request.p_transaksi_list.splice(0)],
  ['money without cards', request => request.p_tagihan_updates.splice(0)],
  ['the same card twice', request => request.p_tagihan_updates.push(...request.p_tagihan_updates)],
  ['another month raised', request => Object.assign(request.p_tagihan_updates[0]!, { mei: 150_000 })],
  [
    'another bill raised',
    request => Object.assign(request.p_tagihan_updates[0]!, { tagihan_lain: { Study: 1 } }),
  ],
  ['a smaller amount', request => Object.assign(request.p_transaksi_list.at(-1)!, { nominal_masuk: 1 })],
  ['an amount below zero', request => Object.assign(request.p_transaksi_list[0]!, { nominal_masuk: -5 })],
  [
    'savings that nobody takes out',
    request => {
      for (const line of request.p_transaksi_list) Object.assign(line, { asal: 'Tabungan' });
      request.p_tabungan_list.splice(0);
    },
  ],
];

it('cards, income lines and savings agree with a plain ledger after every turn', async () => {
  const next = random('loket');
  // Begins with an empty copy, as a screen would have it before anything was paid.
  const copies: Paid[] = [{}];
  const sent: Request[] = [];
  const answers = new Set<string>();

  for (let round = 0; round < 120; round++) {
    const client = next.pick(cashiers);
    const cart = cartOf(next);
    // Names that stand twice come up twice as often, here two times in ten.
    const kind = next.pick([
      'fresh',
      'fresh',
      'old copy',
      'old copy',
      'repeated',
      'late heal',
      'behind',
      'cheat',
      'raised by hand',
      'given back',
    ]);
    // One of the last twelve states, so a copy is out of date by a few turns at most times and by
    // none at others.
    const old = next.pick(copies.slice(-12));
    if (kind === 'fresh' || kind === 'old copy') {
      const known = kind === 'fresh' ? ledger : old;
      const parts = partsOf(cart, known);
      const request = requestOf(cart, known);
      const answer = await send(client, request);
      // Changed cards are reported before a lack of savings, so the order of these checks is part
      // of what is tested.
      if (!parts) expect(answer).toBe('Tagihan siswa sudah berubah. Muat ulang sebelum membayar.');
      else if (balanceAfter(cart) < 0) expect(answer).toBe('Saldo tabungan tidak mencukupi.');
      else {
        expect(answer).toBe(DONE);
        enter(cart, request, parts);
        sent.push(request);
      }
      answers.add(answer);
    } else if (kind === 'repeated' && sent.length > 0) {
      // Voided since then, it is known all the same.
      expect([DONE, 'Transaksi ini sudah tercatat.']).toContain(await send(client, next.pick(sent)));
    } else if (kind === 'late heal') {
      await heal(client, cart.nis, old);
    } else if (kind === 'behind') {
      // A card restored from an old copy, and screens that find it so, one after the other.
      await school.db.pg.query(
        `update kartu_tagihan set jul = null, ags = ags / 2, tagihan_lain = null where nis = $1`,
        [cart.nis],
      );
      // The damage above clears July, halves August and drops the bills. The student must be
      // listed if one of these two months had been paid in some year; lost bills alone aren't
      // reported.
      const { data } = await client.rpc('kartu_tertinggal', { p_id_sekolah: 'A' });
      const fees = Object.entries(ledger).some(
        ([key, paid]) => paid > 0 && key.startsWith(cart.nis) && /jul|ags/.test(key),
      );
      expect(data).toEqual(fees ? [{ nis: cart.nis }] : []);
      // The cart has put the card right in its own view already, and pays on top of that.
      const request = requestOf(cart, ledger);
      const answer = await send(client, request);
      expect(answer).toBe(balanceAfter(cart) < 0 ? 'Saldo tabungan tidak mencukupi.' : DONE);
      if (answer === DONE) enter(cart, request);
      // First an outdated screen writes, then one that is up to date, and the books must be right
      // after both.
      await heal(client, cart.nis, next.pick(copies.slice(-12)));
      await heal(client, cart.nis, ledger);
    } else if (kind === 'given back') {
      await giveBack(next);
    } else if (kind === 'cheat') {
      const [name, change] = next.pick(CHEATS);
      // Paid in cash, so that the refusal comes from the change and not from a low balance.
      const request = requestOf({ ...cart, asal: 'Tunai' }, ledger);
      change(request);
      expect(await send(client, request), name).not.toBe(DONE);
    } else {
      // Raises all that the student has paid by 150000 and June to 900000, with no money behind
      // it. A 'repeated' turn also ends up here as long as nothing has been sent.
      const more = Object.fromEntries(Object.entries(ledger).map(([key, paid]) => [key, paid + 150_000]));
      await heal(client, cart.nis, { ...more, [keyOf(cart.nis, ACTIVE, 'jun')]: 900_000 });
    }
    // A copy is needed because the ledger itself goes on changing; it is kept after refused turns
    // too.
    copies.push(copyOf(ledger));
    // The database lists amounts above zero, so whatever was given back in full has to go from the
    // model's side as well.
    const paid = Object.fromEntries(Object.entries(ledger).filter(([, amount]) => amount > 0));
    expect(await books(), `${round}: ${kind}`).toEqual({
      paid: money ? paid : null,
      money,
      savings: Object.keys(savings).length ? savings : null,
    });
    // Whatever the turn did, no student may be left whose card is behind the payments.
    expect((await client.rpc('kartu_tertinggal', { p_id_sekolah: 'A' })).data).toEqual([]);
  }
  // Success, changed cards and too little savings must each have come up, or the run would have
  // left a branch untested.
  expect(answers.size).toBe(3);
}, 60_000);
