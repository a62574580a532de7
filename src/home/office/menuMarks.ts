/*
 * Works out the badge beside each menu entry from live counts and from the feature tours that the
 * user has not completed. Work and news compete for one place, and each entry settles the order
 * itself: on homework the news wins, on the homeroom the leave requests do.
 */
import { useNilaiExcelTour, usePenugasanTour, useWaliKelasTour } from '@/core/tours/useFeatureTour';
import { useTugasCount } from '@/timetable/shared/useTugasCount';
import { type PlaceMark, waitingMark } from '@/ui/places';
import { useIzinWaliCount } from './queries';

/** The marks of the menu by the entry's path. */
export function useMenuMarks(): Partial<Record<string, PlaceMark>> {
  const leave = waitingMark(useIzinWaliCount(), 'siswa mengajukan izin');
  // Zero until the count has arrived, which leaves the homework entry without a pill.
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
    '/walikelas': leave
      ? { ...leave, isUrgent: Boolean(leave.count), pill: `${leave.count ?? '?'} Izin` }
      : homeroomNews,
  };
}
