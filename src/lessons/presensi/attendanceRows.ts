import { clockWithPoint, slashDate } from '@/core/lib/dates';
import type { Marks, Student } from './marks';

/** One subject taught to one class, and the period in which it counts. */
export interface Lesson {
  id_sekolah: string;
  kelas: string;
  mapel: string;
  tahun_ajaran: string;
  semester: string;
}

/** One row for each student with a mark, all with the same day and time; whoever has none gets no row. */
export function buildAttendanceRows(roll: readonly Student[], marks: Marks, lesson: Lesson, now: Date) {
  const tanggal = slashDate(now);
  const jam = clockWithPoint(now);
  return roll.flatMap(({ nis, nama }, position) => {
    const status = marks[nis];
    if (!status) return [];
    const id = `ABS_${nis || 'X'}_${Date.now()}_${position}_${Math.floor(Math.random() * 9999)}`;
    return [{ ...lesson, id, nis, nama, tanggal, jam, status }];
  });
}

export type AttendanceRow = ReturnType<typeof buildAttendanceRows>[number];
