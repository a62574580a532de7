/*
 * Gets one fresh position behind a loading dialog and turns each failure into a message and null,
 * so callers only have to test the result. The loading dialog is closed before anything else is
 * shown.
 */
import { dialogService } from '@/core/app/dialogService';
import { isNative } from '@/core/shell/nativeShell';
import { currentFix, type Fix, mayLocate } from '../gps/location';
import { askToSwitchOn, tellBlocked } from '../gps/locationHelp';

/** Where the device stands right now, as exactly as it can tell; null, with the reason told, when it can't. */
export async function locateCurrentPosition(): Promise<Fix | null> {
  dialogService.loading('Mendapatkan Lokasi...');
  try {
    // A refusal is told apart from a failed fix, because it needs other help.
    if (!(await mayLocate(false))) {
      dialogService.close();
      tellBlocked();
      return null;
    }
    // A maximum age of 0 rules out a cached position; after 15 seconds without a fix the catch
    // takes over.
    const fix = await currentFix({ enableHighAccuracy: true, timeout: 15_000, maximumAge: 0 });
    dialogService.close();
    dialogService.toast(
      'Lokasi Terkunci!',
      'success',
      'Titik koordinat berhasil diperbarui berdasarkan lokasi Anda saat ini.',
    );
    return fix;
  } catch (error) {
    console.error('Lokasi tidak didapat:', error);
    dialogService.close();
    if (isNative()) {
      void askToSwitchOn(
        'Sistem mendeteksi GPS (Location Services) di HP Anda sedang mati. Mohon aktifkan GPS.',
      );
    } else {
      void dialogService.fire('Gagal', 'Tidak bisa mendapatkan lokasi. Pastikan izin GPS menyala.', 'error');
    }
    return null;
  }
}
