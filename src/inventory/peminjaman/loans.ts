import { parseDay } from '@/core/lib/dates';
import { plain } from '@/core/lib/text';
import type { Tone } from '@/ui/Badge';
import type { AssetLoan } from '../assets/assets';

export type LoanTab = 'aktif' | 'riwayat';

/** Every status of a loan. Those under "aktif" also stand in the database's `layanan.pinjaman_terbuka`. */
const STATUSES: Record<string, { tone: Tone; tab: LoanTab }> = {
  pending: { tone: 'neutral', tab: 'aktif' },
  disetujui: { tone: 'info', tab: 'aktif' },
  dipinjam: { tone: 'attention', tab: 'aktif' },
  terlambat: { tone: 'trouble', tab: 'aktif' },
  ditolak: { tone: 'trouble', tab: 'riwayat' },
  dikembalikan: { tone: 'good', tab: 'riwayat' },
};

const statusesOf = (tab: LoanTab) => Object.keys(STATUSES).filter(status => STATUSES[status]!.tab === tab);
/** Loans that hold units of the stock: a request does so from the moment it is made. */
export const STATUS_PEMINJAMAN_AKTIF = statusesOf('aktif');
export const STATUS_PEMINJAMAN_RIWAYAT = statusesOf('riwayat');

export const isActive = (status: string): boolean => STATUS_PEMINJAMAN_AKTIF.includes(status);
/** The units are out of the house. */
export const isLent = (status: string): boolean => isActive(status) && status !== 'pending';

export const loanTone = (status: string): Tone => STATUSES[status]?.tone ?? 'neutral';
export const loanLabel = (status: string): string =>
  status === 'pending' ? 'Menunggu' : status.charAt(0).toUpperCase() + status.slice(1);

/** The moment that a stored text means: a day alone begins at midnight of the device. */
function momentOf(stored: string): Date | null {
  if (!/^\d{4}-\d{2}-\d{2}/.test(stored)) return null;
  const moment = stored.length === 10 ? parseDay(stored) : new Date(stored);
  return Number.isNaN(moment.getTime()) ? null : moment;
}

const dateText = (month: 'long' | 'short') => {
  const format = new Intl.DateTimeFormat('id', { day: '2-digit', month, year: 'numeric' });
  return (stored: string | null | undefined): string => {
    if (!stored) return '-';
    const moment = momentOf(stored);
    return moment ? format.format(moment) : stored;
  };
};
/** "05 Juli 2027" */
export const formatTanggalPanjang = dateText('long');
/** "05 Jul 2027" */
export const formatTanggalSingkat = dateText('short');

/** Late from the beginning of the day on which a thing is due: it must be back that day. */
export function isLewatTenggat(stored: string | null | undefined, now = Date.now()): boolean {
  const moment = stored ? momentOf(stored) : null;
  return moment !== null && moment.getTime() < now;
}

export interface LoanCounts {
  menunggu: number;
  dipinjam: number;
  terlambat: number;
  selesai: number;
}

type Dated = Pick<AssetLoan, 'status' | 'tanggal_kembali_rencana'>;

export function countLoans(loans: readonly Dated[], now = Date.now()): LoanCounts {
  const lent = loans.filter(({ status }) => isLent(status));
  return {
    menunggu: loans.filter(({ status }) => status === 'pending').length,
    dipinjam: lent.length,
    terlambat: lent.filter(
      ({ status, tanggal_kembali_rencana }) =>
        status === 'terlambat' || isLewatTenggat(tanggal_kembali_rencana, now),
    ).length,
    selesai: loans.filter(({ status }) => STATUS_PEMINJAMAN_RIWAYAT.includes(status)).length,
  };
}

type Named = Pick<AssetLoan, 'status' | 'nama_barang' | 'nama_peminjam' | 'keperluan'>;

export function filterLoans<Loan extends Named>(loans: readonly Loan[], tab: LoanTab, search: string) {
  const wanted = plain(search);
  const words = tab === 'aktif' ? STATUS_PEMINJAMAN_AKTIF : STATUS_PEMINJAMAN_RIWAYAT;
  return loans.filter(
    ({ status, nama_barang, nama_peminjam, keperluan }) =>
      words.includes(status) &&
      [nama_barang, nama_peminjam, keperluan].some(text => (text ?? '').toLowerCase().includes(wanted)),
  );
}

/** "2 unit", with the asset's own word for its units. */
export const loanUnits = (jumlah: number, satuan: string | null | undefined): string =>
  `${jumlah} ${satuan || 'Unit'}`;

/** What people call a loan by: on the receipt and at the counter. */
export const registerNumber = (id: string): string => id.split('-')[0]!.toUpperCase();

/** A borrower's signature. Anything but a picture that stands in the record itself would be fetched from elsewhere. */
export const signatureOf = ({ tanda_tangan }: Pick<AssetLoan, 'tanda_tangan'>): string | null =>
  tanda_tangan?.startsWith('data:image/png;base64,') ? tanda_tangan : null;
