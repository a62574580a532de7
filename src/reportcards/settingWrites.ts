import { dialogService } from '@/core/app/dialogService';
import { changeSettings } from '@/core/backend/writes';
import { changedFields, isRecord, settingChanges } from '@/core/lib/changes';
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

const hasGroups = (value: unknown): value is object =>
  isRecord(value) && Object.values(value).every(isRecord);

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
  const [change, merged] = settingChanges({ [key]: seen }, { [key]: setting });
  const known = new Map(Object.entries(seen ?? {}));
  // Weights are set by curriculum and report: a colleague may be at another of the four.
  const narrowed = Object.entries(change).map(([name, entries]) => [
    name,
    Object.fromEntries(
      Object.entries(entries as object).map(([entry, value]) => [
        entry,
        hasGroups(value) ? changedFields(known.get(entry) ?? {}, value) : value,
      ]),
    ),
  ]);
  const stored = await storeForSchool(idSekolah, Object.fromEntries(narrowed), merged);
  return stored && ((stored[key] as Setting | undefined) ?? setting);
}

/** A report that needs no answer, and stands in nobody's way. */
export const tellSaved = (title: string, text: string, timer = 2000) =>
  void dialogService.fire({ icon: 'success', title, text, toast: true, position: 'top-end', timer });
