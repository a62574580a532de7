import { CloudUpload, RefreshCw, WifiOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import type { Icon } from '@/ui/icon';
import { dialogService } from '../app/dialogService';
import { useOfflineStore } from '../app/stores';
import { flushOfflineQueue } from './flush';
import { isHeldConflict } from './flushRules';
import { readOfflineQueue } from './queueStore';

async function syncNow(): Promise<void> {
  if (!navigator.onLine) {
    await dialogService.fire({
      title: 'Koneksi Terputus',
      text: 'Tidak dapat melakukan sinkronisasi karena Anda sedang offline.',
      icon: 'warning',
    });
    return;
  }
  void dialogService.fire({
    title: 'Menyinkronkan Data...',
    text: 'Mohon tunggu sebentar',
    allowOutsideClick: false,
    didOpen: () => dialogService.showLoading(),
  });
  await flushOfflineQueue();
  const left = await readOfflineQueue();
  if (left.length === 0) {
    await dialogService.fire({
      title: 'Sinkronisasi Berhasil',
      text: 'Semua data telah disinkronisasi dengan server.',
      icon: 'success',
    });
    return;
  }
  const held = left.filter(isHeldConflict).length;
  const heldNote = ` ${held} antrean presensi tertahan karena data untuk kelas/mapel/tanggal sudah ada di server. Periksa data server dan antrean sebelum mencoba lagi; jangan hapus antrean tanpa mencocokkannya.`;
  await dialogService.fire({
    title: 'Sinkronisasi Parsial',
    text: `Tersisa ${left.length} data yang belum tersinkron.${held > 0 ? heldNote : ''}`,
    icon: 'warning',
  });
}

interface NoticeProps {
  icon: Icon;
  tone: string;
  title: string;
  text: string;
  action?: ReactNode;
}

function Notice({ icon: IconPart, tone, title, text, action }: NoticeProps) {
  return (
    <div className="pointer-events-auto flex animate-rise items-center gap-3 rounded-card border border-line bg-card py-2 pr-2 pl-3 shadow-float md:h-9 md:gap-2 md:rounded-full md:px-1">
      <span className={cx('grid size-9 shrink-0 place-items-center rounded-full md:size-7', tone)}>
        <IconPart className="size-4.5 md:size-4" />
      </span>
      <div className="min-w-0 flex-1 items-baseline gap-2 md:flex md:pr-2">
        <p className="font-semibold text-sm">{title}</p>
        <p className="text-muted text-xs md:max-lg:hidden">{text}</p>
      </div>
      {action}
    </div>
  );
}

/** Phone pages leave this much room at their end: the notices must not lie on a page's own buttons. */
function reserveRoom(notices: HTMLElement | null) {
  document.documentElement.style.setProperty('--notices-room', `${notices ? notices.offsetHeight + 8 : 0}px`);
}

/**
 * Tells on every page that the device is offline, and how many writes wait for the connection. On wide screens it
 * lies between the frame's header and the page's title, where it covers neither.
 */
export function OfflineStatusBanner() {
  const { isOnline, queueCount } = useOfflineStore();
  if (isOnline && queueCount === 0) return null;
  return (
    <div
      role="status"
      // Called anew with every change, because a second notice makes them higher.
      ref={notices => reserveRoom(notices)}
      className="pointer-events-none fixed inset-x-4 bottom-[calc(90px+var(--safe-bottom))] z-banner flex flex-col gap-2 md:top-[calc(0.75rem+var(--safe-top))] md:bottom-auto md:flex-row md:justify-center md:in-[:has(.module-frame)]:top-[calc(56px+var(--safe-top))]"
    >
      {!isOnline && (
        <Notice
          icon={WifiOff}
          tone="bg-attention-soft text-attention animate-pulse"
          title="Koneksi Terputus"
          text="Anda sedang dalam Mode Offline."
        />
      )}
      {queueCount > 0 && (
        <Notice
          icon={CloudUpload}
          tone="bg-info-soft text-info"
          title="Menunggu Sinkronisasi"
          text={`Ada ${queueCount} data belum terkirim.`}
          action={isOnline && <IconButton icon={RefreshCw} label="Sinkronkan sekarang" onClick={syncNow} />}
        />
      )}
    </div>
  );
}
