import { normalizeNamaPegawai } from '@/core/lib/text';
import { storedRoleWords } from '@/core/session/roles';

/** "Kelas VII-A" and "VII-A" are one class. */
export const plainClass = (kelas: string | null | undefined): string =>
  (kelas ?? '').replace(/kelas/i, '').trim();

export interface HomeroomAccount {
  nama: string | null;
  /** One class or several, joined by commas; "-" for none. */
  wali_kelas: string | null;
  role?: string | null;
}

const isBlocked = ({ role }: HomeroomAccount) => storedRoleWords(role).includes('nonaktif');

/** Who leads each class, by `plainClass`. A blocked account names the teacher only until somebody follows. */
export function homeroomTeachers(accounts: readonly HomeroomAccount[]): Map<string, string> {
  const inOrder = accounts.toSorted((a, b) => Number(isBlocked(b)) - Number(isBlocked(a)));
  return new Map(
    inOrder.flatMap(({ nama, wali_kelas }) =>
      (wali_kelas ?? '')
        .split(',')
        .map(plainClass)
        .filter(kelas => kelas && kelas !== '-' && nama)
        .map((kelas): [string, string] => [kelas, nama!]),
    ),
  );
}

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
