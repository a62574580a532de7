import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { readEvidence } from '../shared/records';

/** Fetches a record's photo when somebody wants to see it, and shows it over the page. */
export function useEvidence(idSekolah: string) {
  const [photo, setPhoto] = useState<string | null>(null);
  const show = async (id: string) => {
    try {
      setPhoto(await readEvidence(idSekolah, id));
    } catch (error) {
      void dialogService.fire('Foto belum bisa dimuat', messageOf(error), 'error');
    }
  };
  const viewer = (
    <PhotoViewer
      photos={photo ? [{ src: photo, title: 'Dokumentasi Bukti Pelaksanaan' }] : []}
      at={photo ? 0 : null}
      onMove={() => setPhoto(null)}
    />
  );
  return { show, viewer };
}
