import { useNilaiExcelTour, usePenugasanTour, useWaliKelasTour } from '@/core/tours/useFeatureTour';
import type { PlaceMark } from '@/ui/places';
import { useIzinWaliCount } from './queries';

/** The marks of the menu by the entry's path. */
export function useMenuMarks(): Partial<Record<string, PlaceMark>> {
  const leave = useIzinWaliCount();
  const news = (isKnown: boolean, feature: string): PlaceMark | undefined =>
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
