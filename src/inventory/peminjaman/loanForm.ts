import { addDays, todayWib } from '@/core/lib/dates';
import { normalizeRoles } from '@/core/session/roles';

/** A request for a loan as it is being written, by the borrower or at the counter. */
export interface LoanForm {
  id_aset: string;
  jumlah: number | null;
  nama_peminjam: string;
  id_peminjam: string;
  role_peminjam: string;
  keperluan: string;
  tanggal_pinjam: string;
  tanggal_kembali_rencana: string;
}

export function emptyLoan(now = new Date()): LoanForm {
  const today = todayWib(now);
  return {
    id_aset: '',
    jumlah: 1,
    nama_peminjam: '',
    id_peminjam: '',
    role_peminjam: 'siswa',
    keperluan: '',
    tanggal_pinjam: today,
    tanggal_kembali_rencana: addDays(today, 1),
  };
}

/** What keeps a request from being sent, in words; null when nothing does. */
export function loanProblem(form: LoanForm, stock: number, most = 'Maksimal'): string | null {
  const { id_aset, nama_peminjam, jumlah, tanggal_pinjam: from, tanggal_kembali_rencana: until } = form;
  if (!id_aset) return 'Silakan pilih barang yang akan dipinjam';
  if (!nama_peminjam.trim()) return 'Nama peminjam wajib diisi';
  if (jumlah === null || jumlah < 1 || !Number.isInteger(jumlah))
    return 'Jumlah pinjam harus bilangan bulat, minimal 1';
  if (jumlah > stock) return `Stok tidak mencukupi. ${most}: ${stock}`;
  if (!form.keperluan.trim()) return 'Keperluan peminjaman wajib diisi';
  if (!from || !until) return 'Tanggal pinjam dan rencana kembali wajib diisi';
  return until < from ? 'Rencana kembali tidak boleh sebelum tanggal pinjam' : null;
}

/** As what somebody who manages the inventory borrows, unless told otherwise. */
export const ownRole = (roleText: string): string =>
  normalizeRoles(roleText).includes('guru') ? 'guru' : 'staf';
