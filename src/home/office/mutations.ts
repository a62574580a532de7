import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { messageOf } from '@/core/lib/text';
import { PASSWORD_MARKER, SHORTEST_PASSWORD } from '@/core/session/password';
import { isImpersonating, type SessionUser } from '@/core/session/sessionRecord';

/**
 * Sets the signed-in user's password. An administrator who acts as somebody else still holds their own backend
 * session: without the check they would change their own password under another's name.
 */
export async function changeOwnPassword(record: SessionUser, password: string): Promise<void> {
  if (password.length < SHORTEST_PASSWORD)
    throw new Error(`Password baru minimal ${SHORTEST_PASSWORD} karakter!`);
  const { data } = await supabase.auth.getUser();
  if (isImpersonating() || !data.user || data.user.id !== record.auth_id) {
    throw new Error('Sandi hanya dapat diubah oleh pemilik akun setelah masuk dengan akunnya sendiri.');
  }
  changedRows(
    await supabase
      .from('akun')
      .update({ password: PASSWORD_MARKER })
      .eq('username', record.username)
      .eq('id_sekolah', record.id_sekolah)
      .select('username'),
    'Akun tidak dapat diperbarui. Login kembali, lalu coba lagi.',
  );
  // Last, so that the message the user gets is about the password itself.
  const { error } = await supabase.auth.updateUser({ password });
  if (error) throw new Error(`Gagal sinkronisasi sandi: ${messageOf(error)}`);
}
