import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isUnread } from '@/ui/isUnread';
import { dialogService } from '../app/dialogService';
import { masterKop } from './masterKop';

/** The letterhead for a screen that prints. Until it is there, nothing is printed; its user hears why. */
export function useLetterhead(idSekolah: string, isWanted = true) {
  const letterhead = useQuery({ ...masterKop(idSekolah), enabled: isWanted });
  const isMissing = isUnread(letterhead);
  useEffect(() => {
    if (!isMissing) return;
    const text = 'Dokumen baru dapat dicetak setelah kop surat sekolah terbaca. Periksa koneksi internet.';
    dialogService.toast('Kop Surat Belum Bisa Dimuat', 'warning', text);
  }, [isMissing]);
  return letterhead;
}
