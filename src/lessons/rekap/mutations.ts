import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { subjectKey } from '@/core/lib/subjects';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { FilledMeanwhile, tellCorrected, updateInGroups } from '../scoreEdits';
import { recapsOf } from './queries';

type NewLesson = Omit<RowOf<'absensi'>, 'id'>;

interface AttendanceChanges {
  added: NewLesson[];
  changed: { id: string; value: AttendanceStatus; before: string | null }[];
}

const withId = (row: NewLesson) => ({
  ...row,
  id: `ABS_${row.nis}_${Date.now()}_${Math.floor(Math.random() * 9999)}`,
});

/** Whether the school has all of these already: sent before, and the answer got lost. */
async function areStored(lessons: readonly NewLesson[]): Promise<boolean> {
  const { id_sekolah, kelas, mapel } = lessons[0]!;
  const valuesOf = (column: 'nis' | 'tanggal') => [...new Set(lessons.map(row => row[column] ?? ''))];
  const reply = await supabase
    .from('absensi')
    .select('nis,tanggal,status')
    .match({ id_sekolah, kelas, kunci_mapel: subjectKey(mapel) })
    .in('nis', valuesOf('nis'))
    .in('tanggal', valuesOf('tanggal'));
  const nameOf = ({ nis, tanggal, status }: Pick<NewLesson, 'nis' | 'tanggal' | 'status'>) =>
    JSON.stringify([nis, tanggal, status]);
  const stored = new Set(rowsOf(reply).map(nameOf));
  return lessons.every(lesson => stored.has(nameOf(lesson)));
}

function refreshAttendance(idSekolah: string): Promise<void> {
  void queryClient.invalidateQueries({ queryKey: ['check_presensi', idSekolah] });
  return queryClient.invalidateQueries({ queryKey: recapsOf(idSekolah) });
}

/** Writes corrected days of a class. What was stored keeps its lesson and its day. */
export async function saveAttendance(
  idSekolah: string,
  { added, changed }: AttendanceChanges,
): Promise<void> {
  try {
    if (added.length > 0) {
      const reply = await supabase.from('absensi').insert(added.map(withId)).select('id');
      const isTaken = reply.error?.code === '23505';
      if (isTaken && !(await areStored(added))) throw new FilledMeanwhile();
      if (!isTaken) rowsOf(reply);
    }
    await updateInGroups('absensi', idSekolah, 'status', changed);
    tellCorrected('absensi', idSekolah, changed);
  } catch (error) {
    // Part of it may be stored. On a dead line reading again would take as long as the save has.
    void refreshAttendance(idSekolah);
    throw error;
  }
  await refreshAttendance(idSekolah);
}
