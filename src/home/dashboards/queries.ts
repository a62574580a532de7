import { queryOptions } from '@tanstack/react-query';
import { readAuditTrail } from '@/core/audit/trail';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { ClassGenders } from './GenderChart';

type Period = Pick<SessionUser, 'id_sekolah' | 'tahun_ajaran' | 'semester'>;

/** One part of an office dashboard. A school without a period has nothing to show yet: its answer is `empty`. */
export function periodQuery<T>(
  [dashboard, ...part]: readonly string[],
  { id_sekolah, tahun_ajaran, semester }: Period,
  empty: T,
  read: () => Promise<T>,
) {
  return queryOptions({
    queryKey: [dashboard, id_sekolah, tahun_ajaran, semester, ...part],
    enabled: Boolean(id_sekolah),
    queryFn: () => (tahun_ajaran && semester ? read() : empty),
  });
}

/** Boys and girls of each class with enrolled students. */
export async function readClassGenders(idSekolah: string): Promise<ClassGenders[]> {
  const classes = rowsOf(await supabase.rpc('get_admin_demografi', { p_id_sekolah: idSekolah }, READING));
  return classes.map(({ kelas, l, p }) => ({ name: kelas, 'Laki-laki': l, Perempuan: p }));
}

/** The newest entries of the activity log; read afresh at every opening. */
export const recentActivity = (record: Period) => ({
  ...periodQuery(['dashboard_audit'], record, [], () => readAuditTrail(record.id_sekolah, 6)),
  ...AROUND_THE_WORK,
  staleTime: 0,
});

/** The newest announcements for teachers and staff. */
export async function readStaffAnnouncements(idSekolah: string) {
  return rowsOf(
    await supabase
      .from('pengumuman')
      .select('id,judul,isi,target_level,link_url,created_at')
      .eq('id_sekolah', idSekolah)
      .eq('is_for_guru', true)
      .eq('status', 'AKTIF')
      .order('created_at', { ascending: false })
      .limit(3),
  );
}
