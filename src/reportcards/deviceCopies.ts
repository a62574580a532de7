/** The device's copies of a school's report settings, shown until the school's own are read. */

/** The copy of the school's learning objectives. */
export const ERAPORT_TP_STORAGE_KEY = 'eraport_tp_kurmer_config';

/** Which school a copy is of: somebody may work for two. */
const ownerKey = (key: string) => `${key}_sekolah`;

/** A copy of this school's setting; undefined when there is none, or only another school's. */
export function readDeviceCopy(key: string, idSekolah: string): unknown {
  try {
    const text = localStorage.getItem(ownerKey(key)) === idSekolah ? localStorage.getItem(key) : null;
    if (text === null) return undefined;
    // Single words are kept as they are.
    return /^[[{]/.test(text) ? JSON.parse(text) : text;
  } catch {
    return undefined;
  }
}

/** Letterheads with images fill the device's store: a copy that finds no room is left out. */
export function writeDeviceCopy(key: string, idSekolah: string, value: unknown): void {
  try {
    localStorage.removeItem(ownerKey(key));
    localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
    localStorage.setItem(ownerKey(key), idSekolah);
  } catch (error) {
    console.warn('[Rapor] Salinan pengaturan di perangkat tidak tersimpan:', key, error);
  }
}
