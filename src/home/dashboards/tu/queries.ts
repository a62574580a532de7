/*
 * Builds the query options for one dashboard's figures: students, staff, transfers and
 * announcements. Each goes through periodQuery with the session record and a key that begins with
 * the same name, and reads the school named in that record. The two direct counts ask for `head:
 * true`, so the number arrives without the rows.
 */
import { supabase } from '@/core/backend/client';
import { countOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { compareKelasOrder } from '@/core/lib/classNames';
import { studentCount } from '@/core/lib/kelasUtils';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { ClassGenders } from '../GenderChart';
import { periodQuery, readClassGenders, readStaffAnnouncements } from '../queries';

const NAME = 'dashboard_tu';

export const enrolledStudents = (record: SessionUser) =>
  periodQuery([NAME, 'siswa'], record, { total: 0, classes: [] as ClassGenders[] }, async () => {
    // Both reads run at once; if either fails the whole query fails, so a total never arrives
    // without its classes.
    const [total, classes] = await Promise.all([
      queryClient.fetchQuery(studentCount(record.id_sekolah)),
      readClassGenders(record.id_sekolah),
    ]);
    return { total, classes: classes.sort((a, b) => compareKelasOrder(a.name, b.name)) };
  });

/**
 * Only an explicit false in status_aktif leaves somebody out; staff where it is null are counted.
 */
export const staffCount = (record: SessionUser) =>
  periodQuery([NAME, 'pegawai'], record, 0, async () =>
    countOf(
      await supabase
        .from('pegawai')
        .select('id', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah)
        .not('status_aktif', 'is', false),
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

/**
 * staleTime must follow the spread to win over whatever periodQuery sets.
 */
export const announcements = (record: SessionUser) => ({
  ...periodQuery([NAME, 'pengumuman'], record, [], () => readStaffAnnouncements(record.id_sekolah)),
  staleTime: 0,
});
