/*
 * Writes a school's money day by day into the database. openFinance lays down bills and settings
 * and then has fillFinance walk from the start of the previous finance year; a later run of
 * fillFinance goes on from the stored books, which readBooks loads. Each open day yields rows for
 * the cash book and the counter, gathered in a batch that store writes from time to time. The
 * cards are shared: cardOf hands them to the counter, and store writes the same objects back. Cash
 * counts come last, because their balance is read from the finished books.
 */
import type { PGlite } from '@electric-sql/pglite';
import { addDays } from '../../src/core/lib/dates.ts';
import { SISWA_LEAVING_STATUSES } from '../../src/core/lib/students.ts';
import { budgetRows, cashBookRows, payrollSettings } from './cashBook.ts';
import { moment, periodOf, weekdayOf } from './clock.ts';
import { random, uuid } from './random.ts';
import { insertRows, type Rows } from './rows.ts';
import type { Span } from './schoolDay.ts';
import { billRows, type Card, counterRows, MONTHS } from './studentFees.ts';

/**
 * A student as readBooks selects them: those with a leaving status and those whose class has no
 * monthly fee are left out.
 */
export interface Payer {
  nis: string;
  nama: string;
  kelas: string;
  /**
   * Empty when no entry date is known. It is compared as text, so an empty one counts as having
   * been here before.
   */
  masuk: string;
  /** Balance of the savings. */
  tabungan: number;
  /** The compulsory bills of the class besides the monthly fee. */
  tagihan: Record<string, number>;
  /** Those of them that were asked for in earlier years too. */
  tagihanLama: Record<string, number>;
  /**
   * The fee of this year; cardOf takes 25,000 off for a new card of an earlier year.
   */
  spp: number;
  /** A QRIS payment waits for the treasurer: nobody pays the same month at the counter. */
  menunggu: boolean;
}

export interface Employee {
  nip: string;
  nama: string;
  jabatan: string | null;
  /**
   * True when the position begins with "Guru" or a subject is entered.
   */
  pengajar: boolean;
  /**
   * Read from the subjects too: true when "Wali Kelas" stands among them.
   */
  wali: boolean;
}

/** One day of the school's money. */
export interface FinanceDay {
  id_sekolah: string;
  /** YYYY-MM-DD in Jakarta. */
  day: string;
  /** The finance year, as `2627`. */
  kode: string;
  students: Payer[];
  staff: Employee[];
  kasir: string;
  bendahara: string;
  /** The usual monthly fee. */
  fee: number;
  /** The newest day of the books, and a day of their newest days, month and finance year. */
  isLast: boolean;
  /**
   * With 2026-11-10 as the last day, this holds from 2026-11-06 on.
   */
  isRecent: boolean;
  isLastMonth: boolean;
  isThisYear: boolean;
  /** Whether this is the first open day since that day of the month. */
  isDue(dayOfMonth: number): boolean;
  /** A time of this day that has passed and isn't filled yet. */
  has(time: string): boolean;
}

/**
 * 2026/2027 becomes 2627.
 */
const codeOf = (day: string) => {
  const { tahun_ajaran } = periodOf(day);
  return tahun_ajaran.slice(2, 4) + tahun_ajaran.slice(7, 9);
};

/** The class one year earlier; parallel classes are dealt anew every summer. */
function classBefore({ nis, kelas }: Payer): string {
  // Drawn from the student number alone, so a student gets the same earlier class on every day of
  // the run.
  const parallel = random('kelas lalu', nis).int(1, 4);
  // XII has to be tested before XI, since it begins with the same letters.
  if (kelas.startsWith('XII')) return kelas.replace('XII', 'XI');
  if (kelas.startsWith('XI')) return `X-${parallel}`;
  if (kelas.startsWith('TK')) return 'TK A';
  if (kelas.startsWith('IX')) return kelas.replace('IX', 'VIII');
  // The first grade comes from kindergarten. The non-digit keeps grades such as 10 out of that
  // case; otherwise the leading number drops by one, as from 3A to 2A.
  return /^1\D/.test(kelas) ? 'TK B' : kelas.replace(/^\d+/, grade => String(Number(grade) - 1));
}

/**
 * Takes the books as they stand, including what people have entered since the last run. The start
 * of this finance year separates the bills that were already there last year from the newer ones.
 */
async function readBooks(pg: PGlite, id_sekolah: string, summer: string) {
  // The school is always $1, so further parameters count from $2.
  const read = async <T>(sql: string, ...more: unknown[]) =>
    (await pg.query<T>(sql, [id_sekolah, ...more])).rows;
  // Fee and bills are worked out once per class and then joined to its students. A class without
  // compulsory bills gets an empty object instead of null.
  const students = await read<Payer>(
    `with kelas as materialized (
       select kelas, layanan.tarif_spp($1, kelas)::int as spp, coalesce(semua, '{}') as tagihan, coalesce(lama, '{}') as "tagihanLama"
       from (select distinct kelas from siswa where id_sekolah = $1) as ada, lateral (
         select json_object_agg(nama_tagihan, nominal_default) as semua,
           json_object_agg(nama_tagihan, nominal_default) filter (where created_at < $3) as lama
         from kategori_keuangan
         where id_sekolah = $1 and sifat = 'Wajib' and not layanan.bulanan(nama_tagihan)
           and layanan.berlaku_untuk(target_kelas, kelas)) as tagihan)
     select siswa.nis, siswa.nama, siswa.kelas, coalesce(tgl_masuk, '') as masuk, coalesce(saldo, 0)::int as tabungan,
       spp, tagihan, "tagihanLama", exists (select from qris_mandiri_invoices q where q.id_sekolah = $1 and q.nis = siswa.nis
         and q.status in ('pending', 'waiting_verification')) as menunggu
     from siswa join kelas using (kelas) left join v_saldo_tabungan saldo using (id_sekolah, nis)
     where id_sekolah = $1 and status <> all ($2) and spp is not null order by siswa.kelas, siswa.nama, siswa.nis`,
    [...SISWA_LEAVING_STATUSES],
    moment(summer, '00:00'),
  );
  const staff = await read<Employee>(
    `select nip_nik as nip, nama, jabatan_struktural as jabatan, mata_pelajaran like '%Wali Kelas%' as wali,
       jabatan_struktural like 'Guru%' or mata_pelajaran <> '' as pengajar
     from pegawai where id_sekolah = $1 and status_aktif and nip_nik is not null order by nama, nip_nik`,
  );
  // The months are columns of their own, hence the loose record type. Once the named fields are
  // taken out below, the rest holds the months, and an empty one counts as 0.
  const cards = await read<
    Record<string, number | null> & {
      id: string;
      nis: string;
      kode: string;
      kelas: string;
      lain: string | null;
      harga: string | null;
    }
  >(
    `select *, layanan.kode_tahun(tahun_ajaran) as kode, tagihan_lain as lain, harga_lain as harga from kartu_tagihan where id_sekolah = $1`,
  );
  // Only national holidays close the books here; Sundays are left to isOpen.
  const closed = await read<{ tanggal: string }>(
    `select tanggal from kalender where id_sekolah = $1 and jenis = 'Libur Nasional'`,
  );
  // An aggregate without grouping returns one row even when the school has no accounts, so there
  // are always names. Without a cashier the finance officer stands in.
  const [officers] = await read<{ kasir: string; bendahara: string }>(
    `select coalesce(min(nama) filter (where role = 'kasir'), min(nama) filter (where role like '%keuangan%'), 'Kasir') as kasir,
       coalesce(min(nama) filter (where role like '%keuangan%'), 'Bendahara') as bendahara from akun where id_sekolah = $1`,
  );
  return {
    students,
    staff,
    ...officers!,
    holidays: new Set(closed.map(({ tanggal }) => tanggal)),
    cards: new Map(
      cards.map(({ id, nis, kode, kelas, nominal, lain, harga, ...paid }) => [
        `${nis} ${kode}`,
        {
          id,
          kelas,
          spp: nominal ?? 0,
          bulan: MONTHS.map(month => paid[month] ?? 0),
          lain: lain ? JSON.parse(lain) : {},
          harga: harga ? JSON.parse(harga) : {},
        } as Card,
      ]),
    ),
  };
}

/** A merchant's code as banks print it, of a merchant that doesn't exist. */
function staticQris(name: string): string {
  // Tag, length in two digits, value: the country field 58 with ID becomes 5802ID.
  const field = (tag: string, value: string) => `${tag}${String(value.length).padStart(2, '0')}${value}`;
  const account = field('00', 'ID.CO.QRIS.WWW') + field('02', 'ID0000000000000') + field('03', 'UMI');
  const fields = [
    ['00', '01'],
    ['01', '11'],
    ['51', account],
    ['52', '8211'],
    ['53', '360'],
    ['58', 'ID'],
    ['59', name.slice(0, 25)],
    ['60', 'BOGOR'],
  ];
  // The checksum also covers its own tag and length, so 6304 is appended before it is computed.
  const text = `${fields.map(([tag, value]) => field(tag!, value!)).join('')}6304`;
  // A 16-bit CRC, bit by bit from the highest. The mask cuts off what the shift pushes past 16
  // bits, and the padding below keeps the result at the four characters announced.
  let crc = 0xffff;
  for (const byte of Buffer.from(text)) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = ((crc << 1) ^ (crc & 0x8000 ? 0x1021 : 0)) & 0xffff;
  }
  return text + crc.toString(16).toUpperCase().padStart(4, '0');
}

/** As they stand now, in place of what is stored. */
const STORE_CARDS = `
  insert into kartu_tagihan (id, id_sekolah, nis, tahun_ajaran, kelas, nominal, tagihan_lain, harga_lain, lunas, ${MONTHS.join(', ')})
  select id, id_sekolah, nis, tahun_ajaran, kelas, nominal, tagihan_lain, harga_lain, lunas, ${MONTHS.join(', ')}
  from jsonb_populate_recordset(null::kartu_tagihan, $1)
  on conflict (id) do update set tagihan_lain = excluded.tagihan_lain, lunas = excluded.lunas, ${MONTHS.map(month => `${month} = excluded.${month}`).join(', ')}`;

/** The cash counts, against what the books said at that moment. */
const COUNT_CASH = `
  insert into log_tutup_kas (id, id_sekolah, tahun_ajaran, waktu, saldo_sistem, kas_fisik, selisih, keterangan, petugas)
  select id, id_sekolah, tahun_ajaran, waktu, saldo, saldo + selisih, selisih, 'Tutup Kas Bulanan', 'Administrator'
  from jsonb_populate_recordset(null::log_tutup_kas, $1) as hitung, lateral (
    select coalesce(sum(masuk - keluar), 0)::bigint as saldo from v_bku
    where v_bku.id_sekolah = hitung.id_sekolah and v_bku.tahun_ajaran = hitung.tahun_ajaran and v_bku.waktu <= hitung.waktu
      and status_approval = 'CAIR') as buku
  on conflict do nothing`;

/** The books begin every year at nothing: what the last one left is entered as its first income. */
async function openingBalance(
  pg: PGlite,
  { id_sekolah, day, kode, students, fee }: FinanceDay,
  last: string,
): Promise<Rows> {
  // Only paid-out or received entries with status CAIR count. Without any the sum is 0, and the
  // cast makes it a plain number.
  const { rows } = await pg.query<{ saldo: number }>(
    `select coalesce(sum(masuk - keluar), 0)::float8 as saldo from v_bku
     where id_sekolah = $1 and tahun_ajaran = $2 and status_approval = 'CAIR'`,
    [id_sekolah, last],
  );
  // Before the first year there are no books, and a year may also end at or below zero. Then one
  // month's fees stand in: 300,000 for 40 students gives 12,000,000.
  const saldo = rows[0]!.saldo > 0 ? rows[0]!.saldo : Math.round(fee * students.length);
  return {
    log_pemasukan_luar: [
      {
        id: uuid(id_sekolah, 'saldo awal', kode),
        id_sekolah,
        tahun_ajaran: kode,
        waktu: moment(day, '07:01'),
        kategori: 'Saldo Awal',
        sumber_dana: 'Yayasan / Komite',
        nominal: saldo,
        nama_pihak: '-',
        keterangan: 'Saldo tahun ajaran sebelumnya',
        foto_bukti: '-',
        petugas: 'Administrator',
      },
    ],
  };
}

/** The first day of the finance year, which turns with the school year. */
const summerOf = (day: string) => `${periodOf(day).tahun_ajaran.slice(0, 4)}-07-01`;

/**
 * Counted in open days, this limits how many rows wait in memory for one insert.
 */
const DAYS_AT_ONCE = 60;

/** Writes the school's money on from where it stands: who has paid at the counter meanwhile doesn't pay again. */
export async function fillFinance(pg: PGlite, id_sekolah: string, { after, until }: Span): Promise<void> {
  const last = until.slice(0, 10);
  const { cards, holidays, ...school } = await readBooks(pg, id_sekolah, summerOf(last));
  // Also keeps the average below from dividing by zero.
  if (school.students.length === 0) return;
  const fee = school.students.reduce((sum, { spp }) => sum + spp, 0) / school.students.length;
  // The last day is open even on a Sunday or holiday, so the books always reach it.
  const isOpen = (day: string) => day === last || (weekdayOf(day) !== 'Minggu' && !holidays.has(day));

  const cardOf = (kode: string, isThisYear: boolean) => (payer: Payer) => {
    // For 2526 the limit is 2026-07: whoever entered in that month or later wasn't here yet and
    // has no card for that year.
    if (!isThisYear && payer.masuk >= `20${kode.slice(2)}-07`) return null;
    const key = `${payer.nis} ${kode}`;
    // A stored card keeps its own prices; only a missing one is made from the present fees and
    // bills.
    const card = cards.get(key) ?? {
      id: uuid(id_sekolah, 'kartu', key),
      kelas: isThisYear ? payer.kelas : classBefore(payer),
      // Fees rise a little every summer.
      spp: isThisYear ? payer.spp : payer.spp - 25_000,
      harga: isThisYear ? payer.tagihan : payer.tagihanLama,
      bulan: MONTHS.map(() => 0),
      lain: {},
    };
    // Later calls must get this same object, and store looks it up under the same key.
    cards.set(key, card);
    return card;
  };

  let rows: Rows[] = [];
  async function store() {
    // The lines come first: a card never tells more than they do.
    await insertRows(pg, ...rows);
    // Only cards with new payment lines are written. The lines must carry the short year code, as
    // the cards are keyed by it.
    const paid = rows.flatMap(({ log_transaksi = [] }) =>
      log_transaksi.map(line => `${line.nis} ${line.tahun_ajaran}`),
    );
    rows = [];
    // A student may pay several times in one batch, but the upsert can't touch the same row twice
    // in one statement, so each key is kept once.
    const changed = [...new Set(paid)].map(key => {
      const [nis, tahun_ajaran] = key.split(' ');
      const { id, kelas, spp, bulan, lain, harga } = cards.get(key)!;
      // An unpaid month is stored as null, not as 0.
      const months = Object.fromEntries(MONTHS.map((month, at) => [month, bulan[at] || null]));
      const tagihan_lain = Object.keys(lain).length > 0 ? JSON.stringify(lain) : null;
      const prices = { nominal: spp, harga_lain: JSON.stringify(harga) };
      // A month counts as settled once the full fee is reached: 150,000 of 300,000 isn't enough.
      // Other bills are listed by name in capitals.
      const lunas = [
        ...MONTHS.filter((_, at) => bulan[at]! >= spp),
        ...Object.keys(lain).flatMap(name => (lain[name]! >= harga[name]! ? name.toUpperCase() : [])),
      ];
      return { id, id_sekolah, nis, tahun_ajaran, kelas, tagihan_lain, lunas, ...prices, ...months };
    });
    // The setting ends with the transaction, so ordinary triggers stay silent for this upsert only
    // and still run for other inserts.
    await pg.transaction(async tx => {
      // The cards say themselves what is paid in full.
      await tx.query('set local session_replication_role = replica');
      await tx.query(STORE_CARDS, [JSON.stringify(changed)]);
    });
  }

  const counts: object[] = [];
  // Looks for the last open day before the span, which isDue and the change of year need. From a
  // Monday it goes back past Sunday to Saturday, or further over holidays.
  let before = addDays(after.slice(0, 10), -1);
  while (!isOpen(before)) before = addDays(before, -1);
  let count = 0;
  // The first day may be half filled already; has leaves out its earlier times. ISO dates sort
  // correctly as text.
  for (let day = after.slice(0, 10); day <= last; day = addDays(day, 1)) {
    if (!isOpen(day)) continue;
    // In a new month nothing has been covered yet, so it starts at 0.
    const since = before.slice(0, 7) === day.slice(0, 7) ? Number(before.slice(8)) : 0;
    const kode = codeOf(day);
    const isThisYear = kode === codeOf(last);
    const today: FinanceDay = {
      id_sekolah,
      day,
      kode,
      fee,
      isThisYear,
      ...school,
      isLast: day === last,
      isRecent: day > addDays(last, -5),
      isLastMonth: day.slice(0, 7) === last.slice(0, 7),
      // If the 27th is a Sunday, Saturday gives 26 and Monday is the 28th: 26 < 27 <= 28, so it
      // falls due on Monday. On Tuesday since is 28 and it doesn't repeat.
      isDue: dayOfMonth => since < dayOfMonth && dayOfMonth <= Number(day.slice(8)),
      // The start is excluded and the end included, so two spans that meet at 12:00 fill that time
      // once.
      has: time => `${day} ${time}` > after && `${day} ${time}` <= until,
    };
    if (codeOf(before) !== kode) {
      // The opening balance is summed in the database, so the old year's waiting rows have to be
      // there first.
      await store();
      rows.push(budgetRows(today), await openingBalance(pg, today, codeOf(before)));
    }
    rows.push(cashBookRows(today), counterRows(today, cardOf(kode, isThisYear)));
    if (today.isDue(27) && today.has('12:55')) {
      const selisih = random(id_sekolah, 'opname', day).chance(0.15) ? -15_000 : 0;
      const id = uuid(id_sekolah, 'opname', day);
      // Kept until the end, since the balance at that moment can only be read once its lines are
      // stored.
      counts.push({ id, id_sekolah, tahun_ajaran: kode, waktu: moment(day, '12:55'), selisih });
    }
    before = day;
    if (++count % DAYS_AT_ONCE === 0) await store();
  }
  // Writes the remaining days; the cash counts would otherwise miss their entries.
  await store();
  await pg.query(COUNT_CASH, [JSON.stringify(counts)]);
}

/** Sets the finance module up and gives it this school year and the one before. */
export async function openFinance(pg: PGlite, id_sekolah: string, until: string): Promise<void> {
  const summer = summerOf(until);
  // The day before 2026-07-01 lies in the previous school year, which gives 2025-07-01.
  const first = summerOf(addDays(summer, -1));
  const { rows } = await pg.query<{ jenis: 'SD' | 'MTS' | 'SMA'; nama: string }>(
    `select case when nama_sekolah like 'SD%' then 'SD' when nama_sekolah like 'MTs%' then 'MTS' else 'SMA' end as jenis,
       nama_sekolah as nama
     from sekolah where id_sekolah = $1`,
    [id_sekolah],
  );
  const { jenis, nama } = rows[0]!;
  await insertRows(pg, billRows(id_sekolah, jenis, first, summer), {
    qris_mandiri_settings: [{ id_sekolah, is_active: true, static_payload: staticQris(nama) }],
    // The local stand-in for the gateways asks for no key.
    payment_config: [{ id_sekolah, provider: 'midtrans', is_active: true, has_keys: true }],
  });
  await pg.query('insert into layanan.tarif_pertama values ($1, $2) on conflict do nothing', [
    id_sekolah,
    moment(first, '08:00'),
  ]);
  // Only the staff is used here. fillFinance reads the books again and so sees the bills entered
  // above.
  const { staff } = await readBooks(pg, id_sekolah, summer);
  await insertRows(pg, payrollSettings(id_sekolah, staff));
  await fillFinance(pg, id_sekolah, { after: `${first} 00:00`, until });
}
