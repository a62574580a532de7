/*
 * Stores the two kinds of handover change, a make-up score and a message, through one backend
 * function. `markTuntasSusulan` and `saveNote` each build a payload and pass it to `saveEstafet`,
 * which reports failures itself, so they add only the success toast. The boolean they return tells
 * the screen whether to read the class again.
 */
import { dialogService } from '@/core/app/dialogService';
import { callFunction } from '@/core/backend/functions';
import type { EstafetEntry, OwedSubject } from './estafet';
import { refuseMakeUp } from './estafet';

type Payload = { nis: string; arsipKey: string } & (
  | { subAction: 'mark_tuntas'; mapel: string; nilaiSusulan: number }
  | { subAction: 'note'; catatanSerahTerima: string }
);

/** False, with the reason on the screen, when nothing was stored. */
export async function saveEstafet(idSekolah: string, payload: Payload): Promise<boolean> {
  const body = { action: 'save_estafet', idSekolah, ...payload };
  const { ok, data, error } = await callFunction<{ success?: boolean }>('semester-archiver', body);
  // Both must hold: the call went through, and the function itself reported success.
  if (ok && data?.success) return true;
  // The dialog isn't awaited, so the caller gets its false while the message is still open.
  void dialogService.fire('Gagal Menyimpan', error || 'Gagal menyimpan data estafet', 'error');
  return false;
}

const saved = (title: string) =>
  void dialogService.fire({ toast: true, position: 'top-end', timer: 2200, icon: 'success', title });

/** Asks for the score that clears a subject; true once it is stored. */
export async function markTuntasSusulan(
  idSekolah: string,
  { nis, nama, latestKey }: EstafetEntry,
  owed: OwedSubject,
): Promise<boolean> {
  const { mapel, kkm, nilai } = owed;
  const { isConfirmed, value } = await dialogService.fire<string>({
    title: `Tandai Tuntas Susulan — ${mapel}`,
    text: `Masukkan nilai perbaikan susulan untuk ${nama} (KKM: ${kkm}, nilai sebelumnya: ${nilai}):`,
    input: 'number',
    inputValue: String(kkm),
    // The same rule as in the tests: with a `kkm` of 75 the prefilled 75 already passes, and 74 or
    // 101 gets the reason as text.
    inputValidator: typed => refuseMakeUp(typed, owed),
    confirmButtonText: 'Simpan Tuntas',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Cancelling gives the same false as a failed save, since in both cases there is nothing new to
  // read.
  if (!isConfirmed) return false;
  const payload = { subAction: 'mark_tuntas', nis, arsipKey: latestKey, mapel } as const;
  const isStored = await saveEstafet(idSekolah, { ...payload, nilaiSusulan: Number(value) });
  if (isStored) saved(`${mapel} (${nama}) ditandai tuntas susulan`);
  return isStored;
}

export async function saveNote(idSekolah: string, nis: string, arsipKey: string, text: string) {
  // A message of spaces alone is sent as an empty string.
  const catatanSerahTerima = text.trim();
  const isStored = await saveEstafet(idSekolah, { subAction: 'note', nis, arsipKey, catatanSerahTerima });
  if (isStored) saved('Pesan estafet wali kelas tersimpan');
  return isStored;
}
