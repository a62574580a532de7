import { useEffect, useEffectEvent } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useIsPhone } from '@/ui/useMediaQuery';

const PAUSE_MS = 2000;

/** Tells once for each chosen day that requests wait, after the eye has found its way into the page. */
export function useLeaveNotice(day: string, waiting: number | undefined): void {
  const isPhone = useIsPhone();
  const isKnown = waiting !== undefined;
  const tell = useEffectEvent(() => {
    if (!waiting) return;
    // At a desk the date and the report's button stand where toasts do.
    const header = isPhone ? null : document.querySelector('header');
    void dialogService.fire({
      title: `Ada ${waiting} pengajuan izin menunggu persetujuan!`,
      icon: 'info',
      toast: true,
      position: 'top-end',
      top: header ? Math.max(header.getBoundingClientRect().bottom, 0) + 12 : undefined,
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
