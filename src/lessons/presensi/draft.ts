import { dayKey } from '@/core/lib/dates';
import type { Lesson } from './attendanceRows';
import type { Marks, Student } from './marks';

export const presensiDraftKey = ({ id_sekolah, kelas, mapel, tanggal }: Lesson): string =>
  `draft_absensi_${id_sekolah}_${kelas}_${mapel}_${dayKey(tanggal)}`;

/** The marks that were left unsaved, unless they are all of students who have gone since. */
export function readDraft(key: string, roll: readonly Student[]): Marks | null {
  try {
    const stored = JSON.parse(localStorage.getItem(key) ?? 'null') as Marks | null;
    if (stored && roll.some(({ nis }) => stored[nis])) return stored;
    localStorage.removeItem(key);
  } catch {
    // An unreadable draft is no reason to keep the teacher from marking.
  }
  return null;
}

export function writeDraft(key: string, marks: Marks): void {
  try {
    if (Object.keys(marks).length > 0) localStorage.setItem(key, JSON.stringify(marks));
    else localStorage.removeItem(key);
  } catch {
    // Without storage the marks still hold until the page closes.
  }
}
