import { dialogService } from '../app/dialogService';
import { endBackendSession, supabase } from '../backend/client';
import { queryClient, removeUserQueryCache } from '../backend/queryClient';
import { clearSessionIdentity } from './identity';

/** Asks, then ends the session on this device. `leave` opens the sign-in page once nothing of the user is left. */
export async function confirmSignOut(leave: () => void): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Keluar dari Sistem?',
    text: 'Sesi Anda akan diakhiri dan Anda harus login kembali.',
    icon: 'warning',
    showCancelButton: true,
    confirmButtonText: 'Ya, Keluar',
    cancelButtonText: 'Batal',
    reverseButtons: true,
  });
  if (!isConfirmed) return;
  const { data } = await supabase.auth.getSession();
  await endBackendSession();
  queryClient.clear();
  await removeUserQueryCache(data.session?.user.id).catch(failure =>
    console.warn('Cache akun tidak dapat dibersihkan:', failure),
  );
  clearSessionIdentity();
  leave();
}
