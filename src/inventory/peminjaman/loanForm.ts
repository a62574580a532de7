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
export function loanProblem(
  { id_aset, nama_peminjam, jumlah }: LoanForm,
  stock: number,
  most = 'Maksimal',
): string | null {
  if (!id_aset) return 'Silakan pilih barang yang akan dipinjam';
  if (!nama_peminjam.trim()) return 'Nama peminjam wajib diisi';
  if (jumlah === null || jumlah < 1 || !Number.isInteger(jumlah))
    return 'Jumlah pinjam harus bilangan bulat, minimal 1';
  return jumlah > stock ? `Stok tidak mencukupi. ${most}: ${stock}` : null;
}

/** The same at the counter, where nobody can be asked later what the loan was for. */
export function counterProblem(form: LoanForm, stock: number): string | null {
  const problem = loanProblem(form, stock, 'Maksimal dipinjam');
  if (problem) return problem;
  if (!form.keperluan.trim()) return 'Keperluan peminjaman wajib diisi';
  if (!form.tanggal_pinjam || !form.tanggal_kembali_rencana)
    return 'Tanggal pinjam dan rencana kembali wajib diisi';
  return form.tanggal_kembali_rencana < form.tanggal_pinjam
    ? 'Rencana kembali tidak boleh sebelum tanggal pinjam'
    : null;
}

/** As what the writer of a loan borrows, unless told otherwise. */
export function ownRole(roleText: string): string {
  const roles = normalizeRoles(roleText).join();
  return ['guru', 'staf'].find(word => roles.includes(word)) ?? 'siswa';
}
