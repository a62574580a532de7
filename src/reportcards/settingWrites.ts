import { dialogService } from '@/core/app/dialogService';
import { changeSettings } from '@/core/backend/writes';
import { settingChanges } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';

/** For settings of which this device keeps a copy: whoever sees them saved here must know that the school hasn't got them. */
export async function storeForSchool(
  idSekolah: string,
  ...change: [change: object, merged?: string[]]
): Promise<Record<string, unknown> | null> {
  try {
    return await changeSettings(idSekolah, 'pengaturan_akademik', ...change);
  } catch (error) {
    console.error('Gagal menyimpan pengaturan rapor:', error);
    void dialogService.fire({
      icon: 'warning',
      title: 'Baru Tersimpan di Perangkat Ini',
      text: `Pengaturan belum sampai ke sekolah, jadi belum berlaku bagi pengguna lain. Buka dan simpan lagi nanti. (${messageOf(error)})`,
      confirmButtonText: 'Mengerti',
    });
    return null;
  }
}

/**
 * Stores what differs in one setting from what the school was seen to have; resolves to the whole setting as it is
 * there now, or null when it could not be stored.
 */
export async function storeChanges<Setting extends object>(
  idSekolah: string,
  key: 'bobot_nilai' | 'rapor_pts',
  seen: Setting | undefined,
  setting: Setting,
): Promise<Setting | null> {
  const stored = await storeForSchool(idSekolah, ...settingChanges({ [key]: seen }, { [key]: setting }));
  return stored && ((stored[key] as Setting | undefined) ?? setting);
}

/** A report that needs no answer, and stands in nobody's way. */
export const tellSaved = (title: string, text: string, timer = 2000) =>
  void dialogService.fire({ icon: 'success', title, text, toast: true, position: 'top-end', timer });
