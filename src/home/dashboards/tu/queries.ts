import { supabase } from '@/core/backend/client';
import { countOf } from '@/core/backend/paged';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { comparePlain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { ClassGenders } from '../GenderChart';
import { periodQuery, readClassGenders, readStaffAnnouncements } from '../queries';

const NAME = 'dashboard_tu';

export const enrolledStudents = (record: SessionUser) =>
  periodQuery([NAME, 'siswa'], record, { total: 0, classes: [] as ClassGenders[] }, async () => {
    const [students, classes] = await Promise.all([
      supabase
        .from('siswa')
        .select('id', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah)
        .not('status', 'in', ENROLLED_FILTER),
      readClassGenders(record.id_sekolah),
    ]);
    return { total: countOf(students), classes: classes.sort((a, b) => comparePlain(a.name, b.name)) };
  });

export const staffCount = (record: SessionUser) =>
  periodQuery([NAME, 'pegawai'], record, 0, async () =>
    countOf(
      await supabase
        .from('pegawai')
        .select('id', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah),
    ),
  );

/** Who has moved to another school; graduates are no transfers. */
export const transferCount = (record: SessionUser) =>
  periodQuery([NAME, 'mutasi'], record, 0, async () =>
    countOf(
      await supabase
        .from('siswa')
        .select('id', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah)
        .in('status', ['Mutasi Keluar', 'Mutasi', 'Pindah']),
    ),
  );

export const announcements = (record: SessionUser) => ({
  ...periodQuery([NAME, 'pengumuman'], record, [], () => readStaffAnnouncements(record.id_sekolah)),
  staleTime: 0,
});
