import { dialogService } from '../app/dialogService';
import { endBackendSession } from '../backend/client';
import { queryClient, removeUserQueryCache } from '../backend/queryClient';
import { removeFcmTokenFromServer } from '../notifications/pushTokens';
import { removeWebPush } from '../notifications/webPush';
import { countOutsideQueue } from '../offline/queue';
import { heldUserId, readOfflineQueue } from '../offline/queueStore';
import { showFarewell } from './FarewellScreen';
import { clearSessionIdentity } from './identity';
import { readAdminOriginal, readSession } from './sessionRecord';

const FAREWELL_MS = 700;
const UNREGISTER_MS = 2500;

/** This device stops getting the account's notices; a slow connection must not hold the user back. */
function unregisterPush(): Promise<unknown> {
  const done = Promise.allSettled([removeFcmTokenFromServer(), removeWebPush()]);
  return Promise.race([done, new Promise(resolve => setTimeout(resolve, UNREGISTER_MS))]);
}

/** What the user would leave behind on this device. A store that can't be read holds nobody back. */
async function countWaiting(): Promise<number> {
  const owner = heldUserId();
  const items = await readOfflineQueue().catch(() => null);
  return (items ?? []).filter(({ ownerAuthId }) => ownerAuthId === owner).length + countOutsideQueue();
}

/** Asks, then ends the session on this device. `leave` opens the sign-in page once nothing of the user is left. */
export async function confirmSignOut(logoUrl: string, leave: () => void): Promise<void> {
  const waiting = await countWaiting();
  const { isConfirmed } = await dialogService.fire({
    title: 'Keluar dari Sistem?',
    text: `Sesi Anda akan diakhiri dan Anda harus login kembali.${
      waiting > 0
        ? ` Ada ${waiting} data Anda yang belum terkirim; data itu menunggu di perangkat ini sampai Anda login lagi di sini.`
        : ''
    }`,
    icon: 'warning',
    showCancelButton: true,
    confirmButtonText: 'Ya, Keluar',
    cancelButtonText: 'Batal',
  });
  if (!isConfirmed) return;
  // The page behind changes as soon as the backend session is gone, so the cover comes first.
  const uncover = showFarewell(logoUrl);
  const shown = new Promise(resolve => setTimeout(resolve, FAREWELL_MS));
  // Whose cache it is stands in the record: asking the backend may take long without a connection.
  const userId = (readAdminOriginal() ?? readSession())?.auth_id;
  await unregisterPush();
  await endBackendSession();
  queryClient.clear();
  await removeUserQueryCache(userId).catch(failure =>
    console.warn('Cache akun tidak dapat dibersihkan:', failure),
  );
  clearSessionIdentity();
  await shown;
  leave();
  uncover();
}
