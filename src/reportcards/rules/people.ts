import { normalizeNamaPegawai } from '@/core/lib/text';

/** A class as papers name it after the word "Kelas". */
export const plainClass = (kelas: string | null | undefined): string =>
  (kelas ?? '').replace(/kelas/i, '').trim();

/** Finds what belongs to a person by name: as it is written, else without degrees. */
export function byPersonName<T>(entries: readonly (readonly [nama: string | null, value: T])[]) {
  const exact = new Map<string, T>();
  const plain = new Map<string, T>();
  for (const [nama, value] of entries) {
    if (!nama?.trim()) continue;
    exact.set(nama.toLowerCase().trim(), value);
    const key = normalizeNamaPegawai(nama);
    if (!plain.has(key)) plain.set(key, value);
  }
  return (nama: string): T | undefined =>
    exact.get(nama.toLowerCase().trim()) ?? plain.get(normalizeNamaPegawai(nama));
}
