import { useEffect, useEffectEvent } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { useDialogStore } from '@/core/app/dialogStore';
import { useIsPhone } from '@/ui/useMediaQuery';

const PAUSE_MS = 2000;
const HALF_HEIGHT = 33;

const titleOf = (waiting: number) => `Ada ${waiting} pengajuan izin menunggu persetujuan!`;

/** Tells once for each chosen day that requests wait, after the eye has found its way into the page. */
export function useLeaveNotice(day: string, waiting: number | undefined, isListed: boolean): void {
  const isPhone = useIsPhone();
  const isKnown = waiting !== undefined;
  const tell = useEffectEvent(() => {
    if (!waiting || isListed) return;
    // At a desk only the row of tabs has room at its end: above and below stand buttons and figures.
    const tabs = isPhone ? undefined : document.querySelector('[role=tablist]')?.getBoundingClientRect();
    void dialogService.fire({
      title: titleOf(waiting),
      icon: 'info',
      toast: true,
      position: 'top-end',
      top: tabs && Math.max((tabs.top + tabs.bottom) / 2 - HALF_HEIGHT, 12),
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
  // Whoever has followed it reads the names that it would lie on.
  useEffect(() => {
    const { toast } = useDialogStore.getState();
    if (isListed && waiting && toast?.title === titleOf(waiting))
      toast.settle({ isConfirmed: false, isDenied: false, isDismissed: true });
  }, [isListed, waiting]);
}
