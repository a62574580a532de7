import { clockWithPoint } from '@/core/lib/dates';
import type { Marks, Student } from './marks';

/** One subject taught to one class on one day, and the period in which it counts. */
export interface Lesson {
  id_sekolah: string;
  kelas: string;
  mapel: string;
  /** DD/MM/YYYY. */
  tanggal: string;
  tahun_ajaran: string;
  semester: string;
}

/** One row for each student with a mark, all with the same time; whoever has none gets no row. */
export function buildAttendanceRows(
  roll: readonly Student[],
  marks: Marks,
  lesson: Lesson,
  now = new Date(),
) {
  const jam = clockWithPoint(now);
  return roll.flatMap(({ nis, nama }, position) => {
    const status = marks[nis];
    if (!status) return [];
    const id = `ABS_${nis || 'X'}_${Date.now()}_${position}_${Math.floor(Math.random() * 9999)}`;
    return [{ ...lesson, id, nis, nama, jam, status }];
  });
}

export type AttendanceRow = ReturnType<typeof buildAttendanceRows>[number];
