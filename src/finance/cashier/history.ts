import type { Database } from '@/core/backend/database.types';

type Tables = Database['public']['Tables'];

/** One line of the counter's history: a payment's, or a movement of savings. */
export interface CounterHistoryRow {
  _type: 'trx' | 'tab';
  id: string;
  waktu: string;
  nis: string;
  nama_siswa: string;
  kelas: string;
  kategori: string;
  nominal_masuk: number;
  nominal_keluar: number;
  petugas_tu: string | null;
  bulan_keterangan: string | null;
  /** When the money went back. */
  dikembalikan?: string | null;
}

export const isDeposit = ({ jenis }: { jenis: string }): boolean => jenis.toUpperCase() === 'SETOR';

/** A withdrawal that nobody was handed: it has paid bills. */
export const paysBills = (keterangan: string | null): boolean =>
  keterangan?.startsWith('Pembayaran Tagihan (Ref: TRX-') ?? false;

export const paymentRow = (row: Tables['log_transaksi']['Row']): CounterHistoryRow => ({
  _type: 'trx',
  id: row.id,
  waktu: row.waktu,
  nis: row.nis,
  nama_siswa: row.nama_siswa || 'Siswa',
  kelas: row.kelas || '-',
  kategori: row.kategori,
  nominal_masuk: row.nominal_masuk,
  nominal_keluar: 0,
  petugas_tu: row.petugas_tu,
  bulan_keterangan: row.bulan_keterangan,
  dikembalikan: row.dikembalikan,
});

export function savingsRow(
  row: Tables['log_tabungan']['Row'],
  student?: { nama: string; kelas: string | null },
): CounterHistoryRow {
  const isIn = isDeposit(row);
  return {
    _type: 'tab',
    id: row.id,
    waktu: row.created_at,
    nis: row.nis,
    nama_siswa: student?.nama ?? 'Siswa',
    kelas: student?.kelas || '-',
    kategori: isIn ? 'Setor Tabungan' : 'Tarik Tabungan',
    nominal_masuk: isIn ? row.nominal : 0,
    nominal_keluar: isIn ? 0 : row.nominal,
    petugas_tu: row.petugas,
    bulan_keterangan: row.keterangan || '-',
  };
}

/** Where a page begins in each of the two tables. */
export interface PageStart {
  trx: number;
  tab: number;
}

/** One page of both lists together, newest first, and where the next one begins. */
export function mergePage(
  payments: readonly CounterHistoryRow[],
  savings: readonly CounterHistoryRow[],
  start: PageStart,
  size: number,
): { rows: CounterHistoryRow[]; next: PageStart } {
  const rows = [...payments, ...savings]
    .sort((a, b) => Date.parse(b.waktu) - Date.parse(a.waktu))
    .slice(0, size);
  const taken = rows.filter(({ _type }) => _type === 'trx').length;
  return { rows, next: { trx: start.trx + taken, tab: start.tab + rows.length - taken } };
}
