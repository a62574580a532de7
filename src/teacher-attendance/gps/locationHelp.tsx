import { dialogService } from '@/core/app/dialogService';
import { isNative } from '@/core/shell/nativeShell';
import { openLocationSettings } from './location';

const PHONE_HELP = (
  <div className="text-left">
    <p>
      Sistem HP Anda memblokir izin lokasi karena sebelumnya Anda menekan <b>"Tolak"</b>. Untuk bisa absen
      kembali, ikuti langkah ini:
    </p>
    <ol className="mt-2 list-decimal space-y-1 pl-5">
      <li>
        Buka <b>Pengaturan HP</b> Anda.
      </li>
      <li>
        Pilih menu <b>Aplikasi / Apps</b>.
      </li>
      <li>Cari aplikasi ini.</li>
      <li>
        Masuk ke <b>Izin (Permissions)</b>.
      </li>
      <li>
        Ubah <b>Lokasi (Location)</b> menjadi <b>Izinkan (Allow)</b>.
      </li>
    </ol>
  </div>
);

const BROWSER_HELP = (
  <div className="text-left">
    <p>Browser Anda memblokir izin lokasi.</p>
    <p className="mt-2">
      <b>Cara memperbaiki:</b> Klik <b>ikon gembok / pengaturan</b> di sebelah kiri kolom alamat website (URL)
      di atas layar, lalu ubah izin <b>Lokasi (Location)</b> menjadi <b>Izinkan (Allow)</b>. Setelah itu
      Refresh halaman ini.
    </p>
  </div>
);

/** Nothing that the page does can bring the question back: the way through the settings is told. */
export function tellBlocked(): void {
  void dialogService.fire({
    title: '📍 Akses GPS Diblokir',
    html: isNative() ? PHONE_HELP : BROWSER_HELP,
    icon: 'warning',
    confirmButtonText: 'Saya Paham',
  });
}

/** Asks to switch the phone's positioning on, and leads there. Resolves to whether the user went. */
export async function askToSwitchOn(text: string): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    title: 'GPS Tidak Aktif',
    text,
    icon: 'warning',
    confirmButtonText: 'Aktifkan GPS',
    showCancelButton: true,
    cancelButtonText: 'Tutup',
  });
  if (isConfirmed)
    await openLocationSettings().catch(error => console.error('Gagal membuka pengaturan:', error));
  return isConfirmed;
}

let isOffered = false;

/** In the phone shell, once until the user comes back from the settings or closes the question. */
export function offerToSwitchOn(): void {
  if (!isNative() || isOffered) return;
  isOffered = true;
  void askToSwitchOn(
    'Aplikasi mendeteksi GPS (Location Services) di HP Anda sedang mati. Wajib aktifkan GPS untuk bisa absen.',
  ).then(isOnTheWay => {
    isOffered = isOnTheWay;
  });
}

export function resetGpsOffer(): void {
  isOffered = false;
}
