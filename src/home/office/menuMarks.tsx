import { useNilaiExcelTour, usePenugasanTour, useWaliKelasTour } from '@/core/tours/useFeatureTour';
import { Badge } from '@/ui/Badge';
import { CountMark } from '@/ui/CountMark';
import { useIzinWaliCount } from './queries';

/** What a menu entry has to tell: how much waits behind it, or that something there is new. */
export interface MenuMark {
  count?: number;
  /** Beside the entry's label. */
  pill?: string;
  title: string;
}

/** The marks of the menu by the entry's path. */
export type MenuMarks = Partial<Record<string, MenuMark>>;

export function useMenuMarks(): MenuMarks {
  const leave = useIzinWaliCount();
  const news = (isKnown: boolean, feature: string): MenuMark | undefined =>
    isKnown ? undefined : { pill: 'BARU', title: `Fitur Baru: ${feature}` };
  const homeroomNews = news(useWaliKelasTour().isCompleted, 'Rekap 360°');
  return {
    '/nilai': news(useNilaiExcelTour().isCompleted, 'Template Excel & Kelola Nilai'),
    '/penugasan': news(usePenugasanTour().isCompleted, 'Penugasan & PR'),
    '/walikelas':
      leave > 0
        ? { count: leave, pill: `${leave} Izin`, title: `${leave} siswa mengajukan izin` }
        : homeroomNews,
  };
}

/** A red dot on the corner of an icon. */
export const Dot = () => (
  <span className="absolute -top-0.5 -right-0.5 size-2.5 rounded-full border-2 border-card bg-trouble" />
);

export function MenuCorner({ mark }: { mark?: MenuMark }) {
  if (!mark) return null;
  return mark.count ? <CountMark count={mark.count} className="-top-2 -right-2.5" /> : <Dot />;
}

export function MenuPill({ mark }: { mark?: MenuMark }) {
  return mark ? <Badge tone={mark.count ? 'trouble' : 'accent'}>{mark.pill}</Badge> : null;
}
