import { useNilaiExcelTour, usePenugasanTour, useWaliKelasTour } from '@/core/tours/useFeatureTour';
import { useTugasCount } from '@/timetable/shared/useTugasCount';
import type { PlaceMark } from '@/ui/places';
import { useIzinWaliCount } from './queries';

/** The marks of the menu by the entry's path. */
export function useMenuMarks(): Partial<Record<string, PlaceMark>> {
  const leave = useIzinWaliCount();
  const homework = useTugasCount().data?.aktif ?? 0;
  const news = (isKnown: boolean, feature: string): PlaceMark | undefined =>
    isKnown ? undefined : { pill: 'BARU', title: `Fitur Baru: ${feature}` };
  const homeroomNews = news(useWaliKelasTour().isCompleted, 'Rekap 360°');
  return {
    '/nilai': news(useNilaiExcelTour().isCompleted, 'Template Excel & Kelola Nilai'),
    '/penugasan':
      news(usePenugasanTour().isCompleted, 'Penugasan & PR') ??
      (homework > 0
        ? { count: homework, pill: `${homework} PR`, title: `${homework} PR sedang berjalan` }
        : undefined),
    '/walikelas':
      leave > 0
        ? { count: leave, isUrgent: true, pill: `${leave} Izin`, title: `${leave} siswa mengajukan izin` }
        : homeroomNews,
  };
}
