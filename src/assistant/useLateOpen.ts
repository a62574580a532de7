import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';

/** What a press opens and the page can do without: its code is fetched first, and a missing one is told. */
export function useLateOpen(part: { load: () => Promise<unknown> }) {
  const [isOpen, setOpen] = useState(false);
  const [isFetching, setFetching] = useState(false);
  const open = async () => {
    setFetching(true);
    try {
      await part.load();
      setOpen(true);
    } catch {
      dialogService.toast(
        'Nelo belum bisa dibuka',
        'error',
        'Periksa koneksi internet Anda, lalu coba lagi.',
      );
    }
    setFetching(false);
  };
  return { isOpen, isFetching, open: () => void open(), close: () => setOpen(false) };
}
