/*
 * Builds the school's own money records: the yearly ceilings, the pay settings and what one
 * finance day spends and receives. One table of monthly costs per student feeds both the ceilings
 * and the bills, so budget and spending share their categories. Pay comes from a tariff drawn from
 * the employee number alone, which lets settings, ceilings and payslips agree without passing it
 * around. For a single day the payslips come first, since their sum becomes the salary expense
 * and, twice a year, the basis of the foundation's subsidy.
 */
import { moment, weekdayOf } from './clock.ts';
import type { Employee, FinanceDay } from './finance.ts';
import { random, uuid } from './random.ts';
import type { Row, Rows } from './rows.ts';

interface Cost {
  /** Day of the month on which the bill comes. */
  tanggal: number;
  kategori: string;
  sub: string;
  /**
   * Stored as sumber_dana, in the ceilings as well as in the expenses.
   */
  dompet: 'Yayasan / Komite' | 'Dana BOS';
  unit: string;
  /**
   * Reaches the ceilings only; expense rows are written without it.
   */
  kode: string;
  /** A month's cost for each student. */
  perSiswa: number;
  uraian: string;
  pihak: string;
}

/**
 * Has no day and no cost per student, unlike the other lines: the ceiling works that out from the
 * staff, and the expense takes the sum of the payslips.
 */
const SALARIES = {
  kategori: 'Honor dan Gaji',
  sub: 'Gaji Bulanan',
  dompet: 'Yayasan / Komite',
  unit: 'Umum',
  kode: '5.1',
};

const cost = (
  tanggal: number,
  [kode, kategori, sub]: [string, string, string],
  [dompet, unit]: [Cost['dompet'], string],
  perSiswa: number,
  [uraian, pihak]: [string, string],
): Cost => ({ tanggal, kode, kategori, sub, dompet, unit, perSiswa, uraian, pihak });

/**
 * The pair of kategori and sub goes into the ids of ceilings and expenses, so no two lines may
 * share it, the salary line included.
 */
const COSTS: Cost[] = [
  cost(3, ['5.2', 'Operasional', 'ATK'], ['Dana BOS', 'Umum'], 9000, [
    'Kertas, tinta dan alat tulis',
    'Toko Buku Cendekia',
  ]),
  cost(6, ['5.2', 'Operasional', 'Kebersihan'], ['Yayasan / Komite', 'Sarpras'], 6000, [
    'Perlengkapan kebersihan',
    'Toko Bersih Jaya',
  ]),
  cost(8, ['5.2', 'Operasional', 'Listrik dan Air'], ['Dana BOS', 'Umum'], 17000, [
    'Tagihan listrik dan air',
    'Loket Pembayaran',
  ]),
  cost(10, ['5.2', 'Operasional', 'Internet'], ['Dana BOS', 'Kurikulum'], 4000, [
    'Langganan internet sekolah',
    'Penyedia Internet',
  ]),
  cost(13, ['5.3', 'Pembelajaran', 'Bahan Praktik'], ['Dana BOS', 'Kurikulum'], 8000, [
    'Bahan praktik laboratorium',
    'CV Sarana Ilmu',
  ]),
  cost(17, ['5.4', 'Kegiatan Siswa', 'Ekstrakurikuler'], ['Yayasan / Komite', 'Kesiswaan'], 7000, [
    'Honor pelatih dan perlengkapan ekskul',
    'Pembina Ekstrakurikuler',
  ]),
  cost(20, ['5.5', 'Sarana Prasarana', 'Pemeliharaan'], ['Yayasan / Komite', 'Sarpras'], 12000, [
    'Perbaikan ruang kelas dan mebel',
    'Pak Ujang Bangunan',
  ]),
  cost(23, ['5.4', 'Kegiatan Siswa', 'Lomba'], ['Dana BOS', 'Kesiswaan'], 5000, [
    'Transportasi dan pendaftaran lomba',
    'Panitia Lomba',
  ]),
];

/**
 * Rounds to whole thousands but never below one thousand: 2,499,600 becomes 2,500,000, and 300
 * becomes 1,000 instead of 0.
 */
const thousands = (amount: number) => Math.max(1, Math.round(amount / 1000)) * 1000;

/** The ceilings of one finance year, with the revisions that tell where they come from. */
export function budgetRows({ id_sekolah, kode, day, students, staff, bendahara }: FinanceDay): Rows {
  // Spreads the monthly pay over the students, so that salaries fit the same formula as the other
  // costs. There has to be at least one student, since their number is the divisor.
  const salaries = {
    ...SALARIES,
    perSiswa: staff.reduce((sum, person) => sum + usualPay(person), 0) / students.length,
  };
  // Each ceiling is rounded up to the next 100,000. Paper at 9,000 for each of 300 students gives
  // 2,700,000 a month, times 12.6 is 34,020,000, stored as 34,100,000.
  const rapbs = [salaries, ...COSTS].map(line => ({
    id: uuid(id_sekolah, 'rapbs', kode, line.kategori, line.sub),
    id_sekolah,
    tahun_ajaran: kode,
    sumber_dana: line.dompet,
    unit_kerja: line.unit,
    kode_rekening: line.kode,
    kategori_utama: line.kategori,
    sub_kategori: line.sub,
    anggaran: Math.ceil((line.perSiswa * students.length * 12.6) / 100_000) * 100_000,
  }));
  // Every ceiling gets one revision that raises it from 0 to its full amount. Its id derives from
  // the ceiling's id, and the account code is taken out before the remaining fields are copied.
  return {
    rapbs,
    log_revisi_anggaran: rapbs.map(({ id, kode_rekening: _, anggaran, ...line }) => ({
      ...line,
      id: uuid(id, 'revisi'),
      id_rapbs: id,
      waktu: moment(day, '09:10'),
      nominal_lama: 0,
      nominal_baru: anggaran,
      alasan_revisi: 'Penetapan Awal / Revisi Rutin',
      petugas: bendahara,
    })),
  };
}

/**
 * No day or school goes into the generator, so a person keeps one tariff through all months. The
 * draws happen in the order of the fields: a new one in between would change the values after it.
 */
function tariffOf({ nip, pengajar }: Employee) {
  const next = random('tarif', nip);
  return {
    gaji_pokok: next.int(18, 32) * 100_000,
    tarif_jtm: pengajar ? next.int(7, 9) * 5000 : 0,
    potongan_wajib: 50_000,
    potongan_bpjs: 35_000,
    sisa_kasbon: next.chance(0.12) ? next.int(2, 8) * 250_000 : 0,
  };
}

/**
 * 76 hours is the middle of what a payslip can draw, 14 to 24 times 4. With a base of 2,500,000
 * and 40,000 an hour this gives 5,540,000; whoever doesn't teach has an hourly rate of 0 and gets
 * the base alone. The homeroom allowance isn't counted.
 */
const usualPay = (person: Employee) => tariffOf(person).gaji_pokok + 76 * tariffOf(person).tarif_jtm;

/**
 * The key has to match the name in master_pendapatan below, where the school's kinds of income are
 * listed.
 */
const componentsOf = ({ wali }: Employee) => (wali ? { 'Tunjangan Wali Kelas': 200_000 } : {});

export const payrollSettings = (id_sekolah: string, staff: Employee[]): Rows => ({
  pengaturan_gaji: [
    {
      id_sekolah,
      master_pendapatan: ['Tunjangan Wali Kelas', 'Transport'],
      master_potongan: ['Koperasi'],
    },
  ],
  tarif_gaji: staff.map(person => ({
    id: uuid(id_sekolah, 'tarif', person.nip),
    id_sekolah,
    nip_nik: person.nip,
    nama_guru: person.nama,
    ...tariffOf(person),
    komponen_pendapatan: componentsOf(person),
  })),
});

/** Everybody's slip of this month: the newest wait for the principal in part, the earlier ones are paid. */
function payslips({ id_sekolah, day, staff, isLastMonth }: FinanceDay): Row<'log_gaji'>[] {
  // Year and month. It goes into the generator and the id, so each person has one slip a month,
  // whatever day it is made on.
  const periode = day.slice(0, 7);
  return staff.map((person, order) => {
    const next = random('slip', person.nip, periode);
    const { gaji_pokok, tarif_jtm, potongan_wajib, potongan_bpjs } = tariffOf(person);
    const beban_jam = person.pengajar ? next.int(14, 24) * 4 : 0;
    const izin = person.pengajar && next.chance(0.2) ? next.int(1, 4) : 0;
    // Hours of leave aren't paid: 76 planned hours less 2 at 40,000 give 2,960,000.
    const honor_jtm = (beban_jam - izin) * tarif_jtm;
    const pendapatan_custom = componentsOf(person);
    const income =
      gaji_pokok + honor_jtm + Object.values(pendapatan_custom).reduce((sum, each) => sum + each, 0);
    const taken = potongan_wajib + potongan_bpjs;
    // In the last month the slips at positions 0, 4, 8 and so on stay drafts, so ten employees
    // leave three to approve. The choice hangs on the order of the staff list.
    const status = isLastMonth ? (order % 4 === 0 ? 'Draft' : 'Approved') : 'Paid';
    return {
      id: uuid(id_sekolah, 'slip', person.nip, periode),
      id_sekolah,
      periode,
      detail_json: {
        nama_guru: person.nama,
        nip_nik: person.nip,
        jabatan: person.jabatan,
        kehadiran: { beban_jam, izin, alpa: 0, jtm_efektif: beban_jam - izin },
        pendapatan: { gaji_pokok, honor_jtm, pendapatan_custom, total: income },
        potongan: { kasbon: 0, potongan_wajib, potongan_bpjs, potongan_custom: {}, total: taken },
        thp_bersih: income - taken,
        status,
        approved_by: status === 'Draft' ? null : 'Kepala Sekolah',
      },
      waktu_cetak: moment(day, '08:20', order % 60),
    };
  });
}

/**
 * The column is plain JSON to the type checker, so the cast relies on payslips() having written
 * thp_bersih.
 */
const thpOf = (slip: Row<'log_gaji'>) => (slip.detail_json as { thp_bersih: number }).thp_bersih;

/** What the school itself spends and receives on this day. */
export function cashBookRows(today: FinanceDay): Rows {
  const { id_sekolah, kode, day, students, bendahara, isDue, isLast, isRecent, has, fee } = today;
  // Amounts and seconds of the whole day come from this one generator in the order of the calls
  // below, so an added draw changes everything after it.
  const next = random(id_sekolah, 'kas', day);
  const rows = {
    log_gaji: [] as Row<'log_gaji'>[],
    log_pengeluaran: [] as Row<'log_pengeluaran'>[],
    log_pemasukan_luar: [] as Row<'log_pemasukan_luar'>[],
  };
  // The id is made of school, day and this text, so the text must differ between the rows that one
  // table gets on a day.
  const common = (waktu: string, what: string) => ({
    id: uuid(id_sekolah, day, what),
    id_sekolah,
    tahun_ajaran: kode,
    waktu: moment(day, waktu, next.int(0, 59)),
  });
  // The status is part of the id, so a paid bill and a request for the same kind of cost can stand
  // on one day, as may happen on the 17th with Ekstrakurikuler.
  const spend = (
    time: string,
    line: Omit<Cost, 'tanggal' | 'kode' | 'perSiswa'>,
    amount: number,
    status = 'CAIR',
  ) => {
    if (!has(time)) return;
    rows.log_pengeluaran.push({
      ...common(time, `${line.kategori} ${line.sub} ${status}`),
      kategori: line.kategori,
      sub_kategori: line.sub,
      sumber_dana: line.dompet,
      unit_kerja: line.unit,
      nominal_keluar: thousands(amount),
      nama_pihak: line.pihak,
      keterangan: line.uraian,
      foto_nota: '-',
      petugas: bendahara,
      status_approval: status,
    });
  };
  // The category alone tells receipts of one day apart, so a category can come in only once a day.
  const receive = (
    time: string,
    kategori: string,
    sumber_dana: string,
    amount: number,
    pihak: string,
    keterangan: string,
  ) => {
    if (!has(time)) return;
    rows.log_pemasukan_luar.push({
      ...common(time, kategori),
      kategori,
      sumber_dana,
      nominal: thousands(amount),
      nama_pihak: pihak,
      keterangan,
      foto_bukti: '-',
      petugas: 'Administrator',
    });
  };

  // Checks the same time that the expense is booked at, so the slips and the expense appear
  // together or not at all.
  if (isDue(1) && has('08:20')) {
    rows.log_gaji = payslips(today);
    const total = rows.log_gaji.reduce((sum, slip) => sum + thpOf(slip), 0);
    // The total includes slips that are still drafts. The wallet is written out again because its
    // type in SALARIES has widened to string.
    spend(
      '08:20',
      {
        ...SALARIES,
        dompet: 'Yayasan / Komite',
        uraian: `Gaji pegawai ${day.slice(0, 7)}`,
        pihak: 'Pegawai',
      },
      total,
    );
    // What the fees don't carry comes from the foundation, half a year in advance: salaries are paid before the first fees.
    if (['01', '07'].includes(day.slice(5, 7))) {
      // Takes 115% of the salaries less 80% of the fees, but at least a quarter of the salaries.
      // With salaries of 100 million and 400 students paying 200,000, that is 115 - 64 = 51
      // million a month, so 306 million for six months.
      const missing = Math.max(total * 1.15 - fee * students.length * 0.8, total * 0.25);
      receive(
        '08:05',
        'Subsidi Yayasan',
        'Yayasan / Komite',
        missing * 6,
        'Yayasan',
        'Dukungan operasional satu semester',
      );
    }
  }
  // A bill lands between 75% and 115% of its monthly cost. Nothing is drawn for lines that aren't
  // due.
  for (const line of COSTS) {
    if (isDue(line.tanggal))
      spend('10:15', line, line.perSiswa * students.length * (0.75 + next.draw() * 0.4));
  }
  if (isDue(14) && ['02', '08'].includes(day.slice(5, 7))) {
    receive(
      '09:30',
      'Dana BOS Pusat',
      'Dana BOS',
      students.length * 550_000,
      'Kas Negara',
      'Pencairan Dana BOS',
    );
  }
  if (isDue(28))
    receive('11:00', 'Bunga Bank', 'Dana BOS', 40_000 + next.int(1, 90) * 1000, 'Bank', 'Jasa giro');
  if (weekdayOf(day) === 'Jumat') {
    receive(
      '12:45',
      'Infaq Jumat',
      'Yayasan / Komite',
      students.length * 1500,
      'Siswa dan guru',
      'Kotak infaq Jumat',
    );
  }
  // Requests that somebody has to decide on; older ones have been decided.
  const wish = COSTS[next.int(0, COSTS.length - 1)]!;
  // Keeps the category, wallet and unit of the cost it was copied from, so the request counts
  // against the same kind of spending.
  const request = { ...wish, uraian: `Pengajuan: ${wish.uraian.toLowerCase()}` };
  const amount = wish.perSiswa * students.length * 0.3;
  // The last day has a pending request as soon as 07:40 is reached. Recent days have one too,
  // pending in two cases of three because the word stands twice in the list. Of the older days,
  // one in twenty has a rejected one.
  if (isLast) spend('07:40', request, amount, 'PENDING');
  else if (isRecent) spend('07:40', request, amount, next.pick(['PENDING', 'PENDING', 'APPROVED']));
  else if (next.chance(0.05)) spend('07:40', request, amount, 'REJECTED');
  return rows;
}
