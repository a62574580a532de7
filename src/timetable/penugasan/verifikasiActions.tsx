/*
 * Runs three homework actions behind dialogs: marking books complete, reminding the parents of a
 * class, and reminding those of one pupil. Each handler asks through `ask`, stops on a refusal,
 * calls `onStart` and then awaits its mutation inside a try. Success goes to `tell` and failure to
 * an error dialog, so a failed mutation doesn't reject the handler's promise.
 */
import type { ReactNode } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogIcon } from '@/core/app/dialogStore';
import type { RestsOn } from '@/core/backend/readAnew';
import { messageOf } from '@/core/lib/text';
import type { HomeworkTask } from '../shared/homework';
import { markAllComplete, remindParents } from './mutations';
import { type HomeworkSignOff, signOffsOf } from './queries';

async function ask(
  title: string,
  text: ReactNode,
  confirmButtonText: string,
  restsOn?: RestsOn,
): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'question',
    title,
    html: text,
    restsOn,
    confirmButtonText,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/** Called once the teacher has agreed: until then nothing runs. */
export type OnStart = () => void;

/** A report that closes by itself. */
const tell = (icon: DialogIcon, title: string, text: string, timer: number) =>
  void dialogService.fire({ icon, title, text, timer, showConfirmButton: false });

/** Goes through the class at once; only the pupils in sight are meant. */
export async function handleTandaiSemuaLengkap(
  tugas: HomeworkTask,
  shown: readonly HomeworkSignOff[],
  onStart: OnStart,
) {
  // Any status but 'lengkap' counts as open. Of five pupils shown with two complete, three are
  // named in the question and sent.
  const open = shown.filter(({ status_guru }) => status_guru !== 'lengkap');
  if (open.length === 0) {
    await dialogService.fire('Info', 'Semua siswa di daftar ini sudah berstatus Lengkap.', 'info');
    return;
  }
  const question = `Tandai ${open.length} siswa sekaligus sebagai 'Buku Lengkap'?`;
  // Another device may judge some of these books meanwhile.
  const books = [signOffsOf(tugas).queryKey];
  if (!(await ask('Verifikasi Cepat di Kelas', question, 'Ya, Tandai Lengkap', books))) return;
  onStart();
  try {
    // The ids were collected before the question, so the number agreed to, the ids sent and the
    // number reported agree.
    await markAllComplete(
      tugas,
      open.map(({ id }) => id),
    );
    tell('success', 'Verifikasi Berhasil', `${open.length} buku siswa berhasil diverifikasi lengkap!`, 1800);
  } catch (error) {
    // Not awaited: the handler settles while the dialog may still stand, so a caller needn't wait
    // for it to be closed.
    void dialogService.fire('Gagal', messageOf(error) || 'Gagal melakukan verifikasi massal.', 'error');
  }
}

/**
 * `unsigned` only fills the question; the mutation gets the task alone.
 */
export async function handleIngatkanOrtu(
  tugas: HomeworkTask,
  unsigned: number,
  onStart: OnStart,
): Promise<void> {
  const isWanted = await ask(
    'Kirim Pengingat ke Orang Tua?',
    <>
      Kirim notifikasi otomatis ke <b>{unsigned} orang tua</b> yang belum memaraf buku latihan fisik ananda?
    </>,
    'Ya, Kirim Pengingat',
  );
  if (!isWanted) return;
  onStart();
  try {
    const message = await remindParents(tugas);
    // Only a null or undefined message gives way to the standard text, whereas the `||` for errors
    // below also replaces an empty one.
    const text = message ?? 'Pengingat berhasil dikirimkan ke orang tua siswa.';
    tell('success', 'Pengingat Terkirim!', text, 2000);
  } catch (error) {
    const text = messageOf(error) || 'Terjadi kesalahan saat memicu pengingat notifikasi.';
    void dialogService.fire('Gagal Mengirim Pengingat', text, 'error');
  }
}

export async function handleIngatkanSiswa(
  tugas: HomeworkTask,
  nis: string,
  nama: string,
  onStart: OnStart,
): Promise<void> {
  const isWanted = await ask(
    'Kirim Pengingat Khusus?',
    <>
      Kirim notifikasi pengingat ke orang tua ananda <b>{nama}</b>?
    </>,
    'Ya, Kirim',
  );
  if (!isWanted) return;
  onStart();
  try {
    // Passing `nis` is what sets this call apart from the reminder for the class; `nama` serves
    // the texts alone.
    const message = await remindParents(tugas, nis);
    const text = message ?? `Pengingat berhasil dikirimkan ke orang tua ${nama}.`;
    tell('success', 'Pengingat Terkirim!', text, 1800);
  } catch (error) {
    const text = messageOf(error) || 'Gagal mengirimkan notifikasi pengingat.';
    void dialogService.fire('Gagal Mengirim', text, 'error');
  }
}
