import { useEffect, useEffectEvent } from 'react';
import { dialogService } from '@/core/app/dialogService';

const PAUSE_MS = 2000;

/** Tells once for each chosen day that requests wait, after the eye has found its way into the page. */
export function useLeaveNotice(day: string, waiting: number | undefined): void {
  const isKnown = waiting !== undefined;
  const tell = useEffectEvent(() => {
    if (!waiting) return;
    void dialogService.fire({
      title: `Ada ${waiting} pengajuan izin menunggu persetujuan!`,
      icon: 'info',
      toast: true,
      position: 'top-end',
      timer: 5000,
      timerProgressBar: true,
      showConfirmButton: false,
    });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another day is another notice
  useEffect(() => {
    if (!isKnown) return;
    const timer = setTimeout(tell, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [day, isKnown]);
}
