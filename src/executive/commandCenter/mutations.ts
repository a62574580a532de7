import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { staffDay } from '@/teacher-attendance/shared/staffDay';
import { decidedStatus } from '../shared/teacherRadar';

export type Decision = 'Setujui' | 'Tolak';

interface DecidedRequest {
  id: string;
  status: string;
}

const OVERTAKEN = 'Pengajuan ini sudah berubah atau sudah diputuskan orang lain. Daftar dimuat ulang.';

/**
 * Decides a leave request as it was shown: one that somebody else has decided meanwhile stays as it is. Only the status
 * may be sent: the database refuses a decision that changes anything else.
 */
export async function decideLeaveRequest(
  idSekolah: string,
  day: string,
  { id, status }: DecidedRequest,
  decision: Decision,
): Promise<string> {
  const next = decidedStatus(status, decision);
  const { queryKey } = staffDay(idSekolah, day);
  try {
    const decided = supabase
      .from('absensi_guru')
      .update({ status: next })
      .match({ id, id_sekolah: idSekolah, status })
      .select('id');
    changedRows(await decided, OVERTAKEN);
    queryClient.setQueryData(queryKey, rows =>
      rows?.map(row => (row.id === id ? { ...row, status: next } : row)),
    );
    return next;
  } finally {
    void queryClient.invalidateQueries({ queryKey: ['absensi_guru'] });
    void queryClient.invalidateQueries({ queryKey: ['layout-notices'] });
  }
}
