/*
 * Checks the payroll's pure calculations without a database: pay from a tariff and a month, the
 * stored slip and its phone text, the matching of attendance and timetable rows to people, and the
 * rules of the monthly run. Small builders supply a default tariff, employee and month, and each
 * case overrides just what it is about. The expected amounts follow from those defaults, so
 * changing one shifts the results of several tests.
 */
import { describe, expect, test } from 'vitest';
import { sharedNames } from '@/core/lib/ownRows';
import {
  computeTakeHomePay,
  type Employee,
  payslipOf,
  payslipText,
  type SalaryTariff,
  secondSlips,
} from './payslip';
import { monthBounds, type PresenceRows, presenceOf, signaturesIn } from './presence';
import { monthOf, startColumns, startRow, tickedFor, withInval, withPresence } from './run';

/**
 * With 24 periods and nobody away, this tariff earns 1,500,000 + 24 × 20,000 = 1,980,000 and loses
 * 80,000 in fixed deductions.
 */
const tariff = (changes: Partial<SalaryTariff> = {}): SalaryTariff => ({
  id: 't1',
  id_sekolah: 'A',
  nip_nik: '1',
  nama_guru: 'Siti',
  gaji_pokok: 1_500_000,
  tarif_jtm: 20_000,
  potongan_wajib: 50_000,
  potongan_bpjs: 30_000,
  sisa_kasbon: 0,
  komponen_pendapatan: {},
  komponen_potongan: {},
  ...changes,
});

/**
 * The changes go into the nested tariff; fields of the employee itself have to be spread over the
 * result.
 */
const employee = (changes: Partial<SalaryTariff> = {}): Employee => ({
  id: 'p1',
  nip_nik: '1',
  nama: 'Siti',
  jabatan_struktural: 'Guru',
  tarif: tariff(changes),
});

/**
 * Leaves out tunjanganLain and potonganLain on purpose: the slip made by hand below must lack
 * those keys, which a 0 here would add.
 */
const month = { bebanJam: 24, izin: 2, alpa: 1, customPendapatan: {}, customPotongan: {} };

describe('take-home pay', () => {
  // The first case: 24 − 2 − 1 = 21 periods at 20,000 make 420,000; with the base salary that is
  // 1,920,000, less 80,000 gives 1,840,000. With an advance of 9,000,000 the same 1,840,000 is all
  // that can be taken, so the pay ends at 0 and not below.
  test.each([
    ['each day away costs a period', {}, {}, { jtmEfektif: 21, honorJtm: 420_000, thp: 1_840_000 }],
    ['more days away than periods', {}, { izin: 20, alpa: 9 }, { jtmEfektif: 0, thp: 1_420_000 }],
    [
      'components and other amounts',
      {},
      {
        customPendapatan: { Transport: 100_000 },
        customPotongan: { Koperasi: 25_000 },
        tunjanganLain: 5000,
        potonganLain: 1000,
      },
      { pendapatan: 2_025_000, potongan: 106_000, thp: 1_919_000 },
    ],
    [
      'a cash advance above the pay: the rest stays owed',
      { sisa_kasbon: 9_000_000 },
      {},
      { kasbon: 1_840_000, potongan: 1_920_000, thp: 0 },
    ],
    [
      'other deductions above the pay leave nothing for the advance',
      { sisa_kasbon: 9_000_000, potongan_wajib: 5_000_000 },
      {},
      { kasbon: 0, potongan: 5_030_000, thp: 0 },
    ],
  ])('%s', (_, tarif, changes, expected) => {
    expect(computeTakeHomePay(tariff(tarif), { ...month, ...changes })).toMatchObject(expected);
  });

  test('without a tariff there is none', () => {
    expect(computeTakeHomePay(null, month).thp).toBe(0);
  });
});

// Koperasi occurs in the first employee's tariff alone, yet Rita's slip must show it as 0, because
// the columns are gathered from all staff. Her month is spread over startRow, whose zeros for the
// two other amounts survive and put tunjangan_lain on the slip.
test('a slip of the run names every column; one made by hand leaves out what its form has no field for', () => {
  const rita = { ...employee({ komponen_pendapatan: { Transport: 100_000 } }), id: 'p2' };
  const staff = [employee({ komponen_potongan: { Koperasi: 25_000 } }), rita];
  const columns = startColumns(staff);
  const slip = payslipOf(
    rita,
    rita.tarif!,
    monthOf({ ...startRow(rita), ...month, customPendapatan: rita.tarif!.komponen_pendapatan }, columns),
  );
  expect(slip.pendapatan).toEqual({
    gaji_pokok: 1_500_000,
    honor_jtm: 420_000,
    tunjangan_lain: 0,
    pendapatan_custom: { Transport: 100_000 },
    total: 2_020_000,
  });
  expect(slip.potongan.potongan_custom).toEqual({ Koperasi: 0 });
  expect(payslipOf(rita, rita.tarif!, month).pendapatan).not.toHaveProperty('tunjangan_lain');
});

describe('the month’s records', () => {
  const rows = (changes: Partial<PresenceRows>): PresenceRows => ({
    absensi: [],
    jadwal: [],
    jurnal: [],
    akun: [],
    ...changes,
  });
  const siti = { id: 'p1', nama: ' Siti ', nip_nik: '198' };

  // Statuses are searched for words, not compared whole, which is why a pending request already
  // counts as leave. One that matches neither pattern, such as lateness or duty elsewhere, costs
  // no period.
  test.each([
    ['Pending - Izin', { izin: 1, alpa: 0 }],
    ['Sakit', { izin: 1, alpa: 0 }],
    ['Tanpa Keterangan', { izin: 0, alpa: 1 }],
    ['Alpha', { izin: 0, alpa: 1 }],
    ['Dinas Luar', { izin: 0, alpa: 0 }],
    ['Telat', { izin: 0, alpa: 0 }],
  ])('"%s" counts as %s', (status, expected) => {
    const absensi = [{ username: '198', nama_guru: null, tanggal: '2027-02-01', status }];
    expect(presenceOf(rows({ absensi }))(siti)).toMatchObject(expected);
  });

  // Rows signed with the name alone count for both namesakes, while a row with a login goes to its
  // owner. Siti has day 1 twice and day 2, so 2 days; the other has those two plus days 3 and 4,
  // so 4.
  test('a day that stands under login and name is one, and a namesake’s are hers alone', () => {
    const day = (tanggal: string, username: string, nama_guru: string | null) => ({
      tanggal: `2027-02-0${tanggal}`,
      username,
      nama_guru,
      status: 'Izin',
    });
    const absensi = [day('1', 'siti01', 'Siti'), day('1', '', 'SITI'), day('2', '', 'Siti')];
    const other = { id: 'p2', nama: 'Siti', nip_nik: '199' };
    const records = rows({
      absensi: [...absensi, day('3', 'siti02', 'Siti'), day('4', '199', 'Siti')],
      jadwal: [
        ...Array(8).fill({ username_guru: 'Siti01', nama_guru: 'Siti' }),
        ...Array(24).fill({ username_guru: 'siti02', nama_guru: 'Siti' }),
      ],
      akun: [
        { id: 'p1', username: 'siti01' },
        { id: 'p2', username: 'siti02' },
      ],
    });
    const of = presenceOf(records);
    expect([of(siti), of(other)]).toMatchObject([
      { izin: 2, jam: 8 },
      { izin: 4, jam: 24 },
    ]);
    // The name is reported as shared only while some row rests on it alone. Without the attendance
    // rows, what remains is signed with logins and nothing is ambiguous.
    expect(sharedNames([siti, other], signaturesIn(records))).toEqual(['Siti']);
    expect(sharedNames([siti, other], signaturesIn({ ...records, absensi: [] }))).toEqual([]);
  });

  // The number 198 is Siti's, but p2 has it as username, so it is dropped from Siti's keys and the
  // lesson goes to Budi alone.
  test('a staff number that a colleague bore by mistake, and kept as his username, pays nobody his hours', () => {
    const of = presenceOf(
      rows({
        jadwal: [{ username_guru: '198', nama_guru: 'Budi' }],
        akun: [{ id: 'p2', username: '198' }],
      }),
    );
    expect([of(siti).jam, of({ id: 'p2', nama: 'Budi', nip_nik: '199' }).jam]).toEqual([0, 1]);
  });

  // Six weekly periods times four weeks make 24 for the month. Case and outer spaces don't matter
  // in a substitute's name, and a dash or null belongs to nobody, which leaves 2 of the 4 lessons.
  test('hours that were typed stay, absences are replaced, and substitutes are paid anew', () => {
    const records = presenceOf(
      rows({
        jadwal: Array(6).fill({ username_guru: '198', nama_guru: 'Siti' }),
        jurnal: [{ guru_inval: 'siti' }, { guru_inval: '-' }, { guru_inval: null }, { guru_inval: 'Siti ' }],
      }),
    )(siti);
    expect(records).toEqual({ izin: 0, alpa: 0, jam: 6, inval: 2 });
    const row = { ...startRow(employee()), izin: 4, customPendapatan: { 'Honor Inval': 1 } };
    expect(withPresence(row, records)).toMatchObject({ bebanJam: 24, izin: 0 });
    expect(withPresence({ ...row, bebanJam: 30 }, records).bebanJam).toBe(30);
    // 32 equals the 8 × 4 that the earlier records gave, so it counts as filled in and is
    // replaced; the 30 above matches no such value and is kept as typed.
    expect(withPresence({ ...row, bebanJam: 32 }, records, { ...records, jam: 8 }).bebanJam).toBe(24);
    expect(withInval(row, records, 25_000).customPendapatan).toEqual({ 'Honor Inval': 50_000 });
  });

  // Covers a leap year, a month of 30 days and December, where the day count comes from day 0 of
  // the following January.
  test.each([
    ['2028-02', '2028-02-29'],
    ['2027-04', '2027-04-30'],
    ['2027-12', '2027-12-31'],
  ])('%s ends on %s', (periode, last) => {
    expect(monthBounds(periode)).toEqual([`${periode}-01`, last]);
  });
});

// An extra amount of 0 gets no line, unlike the fixed deductions, and the empty list of extras
// leaves the blank line before the total. The income is 1,500,000 + 480,000 + 70,000 + 150,000 =
// 2,200,000.
test('a slip on the phone lists the fixed deductions also when they are nothing', () => {
  const detail = payslipOf(
    { ...employee(), jabatan_struktural: null },
    tariff({ potongan_wajib: 0, potongan_bpjs: 0 }),
    {
      ...month,
      izin: 0,
      alpa: 0,
      tunjanganLain: 70_000,
      potonganLain: 0,
      customPendapatan: { Transport: 100_000, 'Wali Kelas': 50_000 },
    },
  );
  const text = payslipText({ id: 's', periode: '2027-01', waktu_cetak: '', detail }, '');
  expect(text).toBe(`*SLIP GAJI - Sekolah*
Periode: 2027-01

Nama: Siti
Jabatan: -

*PENDAPATAN:*
Gaji Pokok: Rp 1.500.000
Honor JTM: Rp 480.000
Pemasukan Lain: Rp 70.000
Transport: Rp 100.000
Wali Kelas: Rp 50.000
*Total Pendapatan: Rp 2.200.000*

*POTONGAN:*
Potongan Wajib: Rp 0
BPJS: Rp 0
Kasbon: Rp 0

*Total Potongan: Rp 0*

*TAKE HOME PAY: Rp 2.200.000*

Terima kasih atas dedikasi dan kerja keras Anda.
`);
});

// Employee 1 has two slips but is named once, and names are taken from the slips, hence without
// the title that the staff list carries. Beyond five names the rest are counted: seven give "2
// pegawai lain". The last case matches by name although the number differs.
test('the question before a run names whom it would pay twice', () => {
  const slips = ['1', '1', '2', '3', '4', '5', '6', '7'].map((nip_nik, index) => ({
    id: String(index),
    periode: '2027-01',
    waktu_cetak: '',
    detail: {
      ...payslipOf(employee(), tariff(), { ...startRow(employee()) }),
      nip_nik,
      nama_guru: `Guru ${nip_nik}`,
    },
  }));
  const due = (...numbers: string[]) =>
    numbers.map(nip_nik => ({ nip_nik, nama_guru: `Guru ${nip_nik}, S.Pd.` }));
  expect(secondSlips(slips, due('8'))).toBe('');
  expect(secondSlips(slips, due('1', '3'))).toContain('untuk Guru 1, Guru 3. Slip');
  expect(secondSlips(slips, due('1', '2', '3', '4', '5', '6', '7'))).toContain('Guru 5 dan 2 pegawai lain.');
  expect(secondSlips(slips, [{ nip_nik: '99', nama_guru: 'Guru 1' }])).toContain('untuk Guru 1. Slip');
});

test('ticks nobody for a month before the first day at work', () => {
  // The cast is enough because tickedFor reads just these three fields.
  const member = (id: string, tanggal_masuk: string | null, tarif = {}) =>
    ({ id, tanggal_masuk, tarif }) as unknown as Employee;
  const staff = [
    member('lama', '2020-07-15'),
    member('baru', '2027-01-04'),
    member('tanpa tanggal', null),
    { ...member('tanpa tarif', null), tarif: null },
  ];
  // Someone without a start date counts as having begun long ago; someone without a tariff is not
  // ticked.
  expect([...tickedFor(staff, '2026-12')]).toEqual(['lama', 'tanpa tanggal']);
  // Moving on to January keeps the choice made for December, so the unticked "tanpa tanggal" stays
  // out, while "baru" began in between and is ticked afresh. Moving back drops "baru" again.
  const january = tickedFor(staff, '2027-01', { periode: '2026-12', ticked: new Set(['lama']) });
  expect([...january]).toEqual(['lama', 'baru']);
  expect([...tickedFor(staff, '2026-12', { periode: '2027-01', ticked: january })]).toEqual(['lama']);
});
