import type { AttendanceStatus } from '@/core/lib/attendance';

export const REST = { x: 0, y: 0 };

/** What a card stands for that was pulled this far, in pixels from its place; sideways wins over up and down. */
export function swipedStatus({ x, y }: typeof REST, limit: number): AttendanceStatus | null {
  if (x > limit) return 'Hadir';
  if (x < -limit) return 'Alpha';
  if (y < -limit) return 'Izin';
  return y > limit ? 'Sakit' : null;
}
