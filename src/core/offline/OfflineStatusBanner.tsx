/*
 * Shows a thin status line while the device is offline or writes are still queued, with a button
 * to send them now and one to open the refused writes. The line draws the connection state and the
 * count from useOfflineStore, and the refused items from useOfflineQueue. syncNow flushes the
 * queue, reads it again and words its closing dialog by what is left. While the line is mounted,
 * reserveRoom publishes its height as a CSS variable for the pages beneath it.
 */
import { CloudUpload, RefreshCw, WifiOff } from 'lucide-react';
import { Suspense, useState } from 'react';
import { cx } from '@/ui/cx';
import { dialogService } from '../app/dialogService';
import { screen } from '../app/screen';
import { useOfflineStore } from '../app/stores';
import { flushOfflineQueue } from './flush';
import { isHeldConflict } from './flushRules';
import { heldUserId, isRefusedHere, readOfflineQueue, useOfflineQueue } from './queueStore';

/**
 * The panel's code is imported on demand, which is why the banner renders it inside Suspense.
 */
const RefusedWrites = screen(() => import('./RefusedWrites'), 'RefusedWrites');

async function syncNow(): Promise<void> {
  // Without a connection a flush could send nothing, so the user is told so and the queue stays
  // untouched.
  if (!navigator.onLine) {
    await dialogService.fire({
      title: 'Koneksi Terputus',
      text: 'Tidak dapat melakukan sinkronisasi karena Anda sedang offline.',
      icon: 'warning',
    });
    return;
  }
  // Not awaited on purpose: the promise settles when the dialog closes, so waiting here would hold
  // back the flush that the dialog announces.
  void dialogService.fire({
    title: 'Menyinkronkan Data...',
    text: 'Mohon tunggu sebentar',
    allowOutsideClick: false,
    didOpen: () => dialogService.showLoading(),
  });
  await flushOfflineQueue();
  // The stored queue decides what is reported, not the flush itself: whatever is still in it has
  // not been sent.
  const left = await readOfflineQueue();
  if (left.length === 0) {
    await dialogService.fire({
      title: 'Sinkronisasi Berhasil',
      text: 'Semua data telah disinkronisasi dengan server.',
      icon: 'success',
    });
    return;
  }
  // The two counts are taken independently, so one item may be in both. With 3 items left, 1 of
  // them held and 2 of other accounts, the text says 3 remain and adds both notes; a count of 0
  // adds none.
  const held = left.filter(isHeldConflict).length;
  const owner = heldUserId();
  // Items filled in under another account are counted apart, because the user is told to sign in
  // with that account to send them.
  const others = left.filter(item => item.ownerAuthId !== owner).length;
  const othersNote = ` ${others} data menunggu akun yang mengisinya: login dengan akun itu di perangkat ini untuk mengirimnya.`;
  const heldNote = ` ${held} antrean presensi tertahan karena data untuk kelas/mapel/tanggal sudah ada di server. Periksa data server dan antrean sebelum mencoba lagi; jangan hapus antrean tanpa mencocokkannya.`;
  await dialogService.fire({
    title: 'Sinkronisasi Parsial',
    text: `Tersisa ${left.length} data yang belum tersinkron.${others > 0 ? othersNote : ''}${held > 0 ? heldNote : ''}`,
    icon: 'warning',
  });
}

/** Phone pages leave this much room at their end: the notices must not lie on a page's own buttons. */
function reserveRoom(notices: HTMLElement | null) {
  document.documentElement.style.setProperty('--notices-room', `${notices ? notices.offsetHeight + 8 : 0}px`);
}

/**
 * Tells on every page, in one thin line, that the device is offline and how many writes wait for the connection. On
 * wide screens it lies between the frame's header and the page's title, where it covers neither.
 */
export function OfflineStatusBanner() {
  const { isOnline, queueCount } = useOfflineStore();
  const refused = useOfflineQueue().filter(isRefusedHere);
  // The length is checked first because every() is true for an empty list. One refused item that
  // is not undecided is enough to show the number refused instead of the choice.
  const isToDecide = refused.length > 0 && refused.every(({ undecided }) => undecided);
  const [isOpen, setOpen] = useState(false);
  // Online with an empty queue there is nothing to tell. This return must stay below the hooks,
  // which React needs in the same order at every render.
  if (isOnline && queueCount === 0) return null;
  const IconPart = isOnline ? CloudUpload : WifiOff;
  return (
    <div
      role="status"
      ref={reserveRoom}
      className="pointer-events-none fixed inset-x-1.5 bottom-[calc(95px+var(--safe-bottom))] z-banner flex justify-center md:top-[calc(0.75rem+var(--safe-top))] md:bottom-auto md:in-[:has(.module-frame)]:top-[calc(56px+var(--safe-top))] print:hidden"
    >
      <p
        className={cx(
          'pointer-events-auto flex h-7 max-w-full animate-rise items-center gap-1 rounded-full border px-2 text-xs sm:gap-1.5 sm:px-2.5 shadow-float',
          isOnline
            ? 'border-info-line bg-info-soft text-info'
            : 'border-attention-line bg-attention-soft text-attention',
        )}
      >
        <IconPart className="size-4 shrink-0" aria-hidden />
        {/* Beside the button there is no room for both on a phone. */}
        <b className={cx('shrink-0 font-semibold', isOnline && 'max-sm:sr-only')}>
          {isOnline ? 'Menunggu Sinkronisasi' : 'Koneksi Terputus'}
        </b>
        <span className="truncate text-ink">
          {queueCount > 0 ? `Ada ${queueCount} data belum terkirim.` : 'Anda sedang dalam Mode Offline.'}
        </span>
        {refused.length > 0 && (
          <button
            type="button"
            onClick={() => setOpen(true)}
            className="relative shrink-0 font-semibold text-trouble underline underline-offset-2 after:absolute after:-inset-x-1 after:-inset-y-2.5"
          >
            {isToDecide ? 'Pilih nilai' : `${refused.length} ditolak`}
          </button>
        )}
        {isOnline && (
          <button
            type="button"
            aria-label="Sinkronkan sekarang"
            title="Sinkronkan sekarang"
            onClick={syncNow}
            className="relative -mr-1 grid size-6 shrink-0 place-items-center rounded-full after:absolute after:-inset-2.5 hover:bg-ink/6"
          >
            <RefreshCw className="size-4" aria-hidden />
          </button>
        )}
      </p>
      <Suspense>{isOpen && <RefusedWrites onClose={() => setOpen(false)} />}</Suspense>
    </div>
  );
}
