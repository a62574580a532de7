import type { Database } from '@/core/backend/database.types';
import { normalizeNamaPegawai, plain } from '@/core/lib/text';

/** Amounts by the name of their component, in whole Rupiah. */
export type Components = Record<string, number>;

type TariffRow = Database['public']['Tables']['tarif_gaji']['Row'];

/** What one member of staff earns and owes every month. */
export interface SalaryTariff extends Omit<TariffRow, 'komponen_pendapatan' | 'komponen_potongan'> {
  komponen_pendapatan: Components;
  komponen_potongan: Components;
}

export interface Employee {
  id: string;
  nip_nik: string | null;
  nama: string;
  jabatan_struktural: string | null;
  tanggal_masuk?: string | null;
  tarif: SalaryTariff | null;
}

/** The hours and extras of one month. Without the two other amounts, its slip doesn't mention them. */
export interface MonthOfWork {
  bebanJam: number;
  izin: number;
  alpa: number;
  tunjanganLain?: number;
  potonganLain?: number;
  customPendapatan: Components;
  customPotongan: Components;
}

export interface PayslipDetail {
  nama_guru: string;
  nip_nik: string;
  jabatan: string | null;
  kehadiran: { beban_jam: number; izin: number; alpa: number; jtm_efektif: number };
  pendapatan: {
    gaji_pokok: number;
    honor_jtm: number;
    tunjangan_lain?: number;
    pendapatan_custom: Components;
    total: number;
  };
  potongan: {
    kasbon: number;
    potongan_wajib: number;
    potongan_bpjs: number;
    potongan_lain?: number;
    potongan_custom: Components;
    total: number;
  };
  thp_bersih: number;
  status: 'Draft' | 'Approved' | 'Paid';
  approved_by: string | null;
}

export interface Payslip {
  id: string;
  periode: string;
  waktu_cetak: string;
  detail: PayslipDetail;
}

export const sumOf = (components: Components): number =>
  Object.values(components).reduce((sum, amount) => sum + amount, 0);

/** The components of some columns, 0 where the month has none. */
export const inColumns = (components: Components, columns: readonly string[]): Components =>
  Object.fromEntries(columns.map(name => [name, components[name] ?? 0]));

/**
 * What remains of a month: each day of leave or absence costs one teaching period, and nobody is paid less than nothing. A
 * cash advance is taken as far as the pay covers it; the rest stays owed.
 */
export function computeTakeHomePay(tarif: SalaryTariff | null, month: MonthOfWork) {
  if (!tarif) return { thp: 0, pendapatan: 0, potongan: 0, kasbon: 0, jtmEfektif: 0, honorJtm: 0 };
  const { bebanJam, izin, alpa, tunjanganLain = 0, potonganLain = 0 } = month;
  const jtmEfektif = Math.max(0, bebanJam - izin - alpa);
  const honorJtm = jtmEfektif * tarif.tarif_jtm;
  const pendapatan = tarif.gaji_pokok + honorJtm + tunjanganLain + sumOf(month.customPendapatan);
  const others = tarif.potongan_wajib + tarif.potongan_bpjs + potonganLain + sumOf(month.customPotongan);
  const kasbon = Math.min(tarif.sisa_kasbon, Math.max(0, Math.floor(pendapatan - others)));
  const potongan = kasbon + others;
  return { thp: Math.max(0, pendapatan - potongan), pendapatan, potongan, kasbon, jtmEfektif, honorJtm };
}

/** The slip as it is stored; a draft until the principal has seen it. */
export function payslipOf(
  { nama, jabatan_struktural }: Employee,
  tarif: SalaryTariff,
  month: MonthOfWork,
): PayslipDetail {
  const { thp, pendapatan, potongan, kasbon, jtmEfektif, honorJtm } = computeTakeHomePay(tarif, month);
  const { bebanJam, izin, alpa, tunjanganLain, potonganLain, customPendapatan, customPotongan } = month;
  return {
    nama_guru: nama,
    nip_nik: tarif.nip_nik,
    jabatan: jabatan_struktural,
    kehadiran: { beban_jam: bebanJam, izin, alpa, jtm_efektif: jtmEfektif },
    pendapatan: {
      gaji_pokok: tarif.gaji_pokok,
      honor_jtm: honorJtm,
      ...(tunjanganLain !== undefined && { tunjangan_lain: tunjanganLain }),
      pendapatan_custom: customPendapatan,
      total: pendapatan,
    },
    potongan: {
      kasbon,
      potongan_wajib: tarif.potongan_wajib,
      potongan_bpjs: tarif.potongan_bpjs,
      ...(potonganLain !== undefined && { potongan_lain: potonganLain }),
      potongan_custom: customPotongan,
      total: potongan,
    },
    thp_bersih: thp,
    status: 'Draft',
    approved_by: null,
  };
}

const whole = new Intl.NumberFormat('id-ID', { maximumFractionDigits: 0 });

/** "Rp 1.250.000", rounded: an hourly rate may have had a fraction. */
export const rupiah = (amount: number | undefined): string => `Rp ${whole.format(amount ?? 0)}`;

const lines = (components: Components): string =>
  Object.entries(components)
    .map(([name, amount]) => `${name}: ${rupiah(amount)}`)
    .join('\n');

const aboveZero = (name: string, amount = 0): Components => (amount > 0 ? { [name]: amount } : {});

/** What a month has brought beside salary and lessons, as slips list it. */
export const extraIncome = ({ pendapatan }: PayslipDetail): Components => ({
  ...aboveZero('Pemasukan Lain', pendapatan?.tunjangan_lain),
  ...pendapatan?.pendapatan_custom,
});

export const extraDeductions = ({ potongan }: PayslipDetail): Components => ({
  ...aboveZero('Potongan Lain', potongan?.potongan_lain),
  ...potongan?.potongan_custom,
});

/** A slip as its owner gets it on the phone. */
export function payslipText({ periode, detail }: Payslip, school: string): string {
  const { pendapatan, potongan } = detail;
  return [
    `*SLIP GAJI - ${school || 'Sekolah'}*`,
    `Periode: ${periode}`,
    '',
    `Nama: ${detail.nama_guru}`,
    `Jabatan: ${detail.jabatan || '-'}`,
    '',
    '*PENDAPATAN:*',
    `Gaji Pokok: ${rupiah(pendapatan.gaji_pokok)}`,
    `Honor JTM: ${rupiah(pendapatan.honor_jtm)}`,
    lines(extraIncome(detail)),
    `*Total Pendapatan: ${rupiah(pendapatan.total)}*`,
    '',
    '*POTONGAN:*',
    `Potongan Wajib: ${rupiah(potongan.potongan_wajib)}`,
    `BPJS: ${rupiah(potongan.potongan_bpjs)}`,
    `Kasbon: ${rupiah(potongan.kasbon)}`,
    lines(extraDeductions(detail)),
    `*Total Potongan: ${rupiah(potongan.total)}*`,
    '',
    `*TAKE HOME PAY: ${rupiah(detail.thp_bersih)}*`,
    '',
    'Terima kasih atas dedikasi dan kerja keras Anda.\n',
  ].join('\n');
}

const MOST_NAMED = 5;

/** A slip keeps the number that its owner had then: once that is corrected, only the name tells whose it is. */
const ownerKeys = ({ nip_nik, nama_guru }: Pick<PayslipDetail, 'nip_nik' | 'nama_guru'>) => [
  nip_nik,
  normalizeNamaPegawai(nama_guru),
];

/** Who of some staff would get a second slip of the month, as the question before a run says it; empty for nobody. */
export function secondSlips(
  slips: readonly Payslip[],
  due: readonly Pick<PayslipDetail, 'nip_nik' | 'nama_guru'>[],
): string {
  const owners = new Set(due.flatMap(ownerKeys));
  const known = slips.filter(({ detail }) => ownerKeys(detail).some(key => owners.has(key)));
  const names = [...new Set(known.map(({ detail }) => detail.nama_guru))];
  if (names.length === 0) return '';
  const more = names.length - MOST_NAMED;
  const rest = more > 0 ? ` dan ${more} pegawai lain` : '';
  return `Sudah ada slip periode ini untuk ${names.slice(0, MOST_NAMED).join(', ')}${rest}. Slip yang lama tetap ada.`;
}

/** A search by name or number. */
export function findPayslips(slips: readonly Payslip[], search: string): Payslip[] {
  const text = plain(search);
  return slips.filter(({ detail: { nama_guru, nip_nik } }) =>
    [nama_guru, nip_nik].some(value => (value ?? '').toLowerCase().includes(text)),
  );
}
