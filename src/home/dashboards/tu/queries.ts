import { supabase } from '@/core/backend/client';
import { countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { ENROLLED_FILTER } from '@/core/lib/students';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { ClassGenders } from '../GenderChart';
import { periodQuery, readStaffAnnouncements } from '../queries';
import { gendersByClass } from './genders';

const NAME = 'dashboard_tu';

export const enrolledStudents = (record: SessionUser) =>
  periodQuery([NAME, 'siswa'], record, { total: 0, classes: [] as ClassGenders[] }, async () => {
    const students = rowsOf(
      await supabaseFetchAll(
        supabase
          .from('siswa')
          .select('kelas,jk')
          .eq('id_sekolah', record.id_sekolah)
          .not('status', 'in', ENROLLED_FILTER)
          .order('id'),
      ),
    );
    return { total: students.length, classes: gendersByClass(students) };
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
