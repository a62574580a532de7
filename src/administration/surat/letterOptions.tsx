/*
 * Asks what to do with one letter of the register and does it: confirming opens the attachment,
 * denying leads to a second question and then the deletion, and closing the dialog does nothing.
 */
import { Paperclip } from 'lucide-react';
import { carryOut } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { deleteLetter } from './mutations';
import type { LetterRecord } from './queries';

/**
 * The address comes first. A file name without an address belongs to a letter that was printed but
 * not stored, so only its name can be shown. Nothing here is awaited, so the caller goes on at
 * once.
 */
function openAttachment({ file_url, file_name }: LetterRecord): void {
  if (file_url) {
    void hybridOpenUrl(file_url);
  } else if (file_name) {
    void dialogService.fire({
      title: 'Preview Lampiran',
      html: (
        <>
          File <b>{file_name}</b>
          <br />
          <small>(Surat ini dicetak tanpa disimpan di Cloud)</small>
        </>
      ),
      icon: 'info',
    });
  } else {
    void dialogService.fire(
      'Informasi',
      'Tidak ada file lampiran yang diunggah untuk surat ini.',
      'question',
    );
  }
}

async function askAndDelete(idSekolah: string, id: string): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Yakin hapus surat ini?',
    text: 'Data yang dihapus tidak bisa dikembalikan!',
    icon: 'warning',
    danger: true,
    restsOn: [],
    confirmButtonText: 'Ya, Hapus!',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // deleteLetter is handed over as a function so that it starts inside carryOut, and only after
  // the second question was confirmed.
  if (isConfirmed)
    await carryOut('Menghapus...', () => deleteLetter(idSekolah, id), 'Surat berhasil dihapus dari arsip.');
}

/** What can be done with a letter in the register. */
export async function showLetterOptions(idSekolah: string, letter: LetterRecord): Promise<void> {
  const { isConfirmed, isDenied } = await dialogService.fire({
    title: 'Opsi Arsip Surat',
    text: `${letter.nomor_surat ?? '-'} - ${letter.perihal ?? '-'}`,
    icon: 'info',
    confirmButtonText: 'Lihat Lampiran',
    confirmIcon: Paperclip,
    showDenyButton: true,
    denyButtonText: 'Hapus Surat',
    showCancelButton: true,
    cancelButtonText: 'Tutup',
  });
  if (isConfirmed) openAttachment(letter);
  if (isDenied) await askAndDelete(idSekolah, letter.id);
}
