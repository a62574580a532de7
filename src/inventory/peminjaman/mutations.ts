import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { storeRows } from '@/core/backend/writes';
import type { SessionUser } from '@/core/session/sessionRecord';
import { writeAssetLog } from '../assets/assetLog';
import { refreshInventory } from '../assets/queries';
import type { LoanForm } from './loanForm';
import type { WholeLoan } from './queries';

const refreshLoans = () =>
  refreshInventory(
    'inventaris_peminjaman',
    'inventaris_peminjaman_active',
    'inventaris_aset_borrowable',
    'peminjaman_active_count',
  );
const refreshAssets = () =>
  refreshInventory(
    'inventaris_aset',
    'inventaris_aset_laporan',
    'inventaris_log',
    'inventaris_log_global',
    'inventaris_log_laporan',
  );

/** The request's `id` is made with its form: sent again after a lost answer, it is stored once. */
export async function createLoan(
  user: SessionUser,
  request: LoanForm & { id: string; nama_barang: string; jumlah: number },
): Promise<void> {
  const row = { ...request, id_sekolah: user.id_sekolah, status: 'pending' };
  try {
    await storeRows('inventaris_peminjaman', [row]);
  } finally {
    // After a refusal too: somebody else was faster.
    void refreshLoans();
  }
}

export type Decision = 'disetujui' | 'ditolak';

/** Answers a request that nobody has answered yet. */
export async function storeDecision(
  user: SessionUser,
  { id }: WholeLoan,
  decision: Decision,
  note: string,
): Promise<void> {
  try {
    const answer = {
      status: decision === 'disetujui' ? 'dipinjam' : decision,
      catatan_admin: note,
      id_admin: user.username,
      nama_admin: user.nama,
    };
    const loans = supabase.from('inventaris_peminjaman');
    const own = { id, id_sekolah: user.id_sekolah };
    const changed = await loans
      .update(answer)
      .match({ ...own, status: 'pending' })
      .select('id');
    if (rowsOf(changed).length > 0) return;
    // Perhaps it was this very answer, and only the word that it arrived got lost.
    changedRows(
      await loans.select('id').match({ ...own, ...answer }),
      'Pengajuan ini sudah diproses petugas lain.',
    );
  } finally {
    void refreshLoans();
  }
}

/** Writes an approved loan into its asset's history. */
export async function logHandover(user: SessionUser, loan: WholeLoan, note: string): Promise<void> {
  if (!loan.id_aset) return;
  const catatan = `Dipinjamkan ke ${loan.nama_peminjam} (${loan.jumlah} unit). ${note}`;
  await writeAssetLog(user, { id_aset: loan.id_aset, aksi: 'peminjaman', catatan }, 'Sistem');
  void refreshAssets();
}

export type ReturnCondition = 'baik' | 'rusak';

/** Takes a thing back. The database moves damaged units and writes the history in the same step. */
export async function returnLoan(id: string, condition: ReturnCondition, note: string): Promise<void> {
  try {
    const { error } = await supabase.rpc('kembalikan_pinjaman', {
      p_id: id,
      p_kondisi: condition,
      p_catatan: note,
    });
    if (error) throw new Error(error.message);
  } finally {
    void refreshLoans();
    void refreshAssets();
  }
}
