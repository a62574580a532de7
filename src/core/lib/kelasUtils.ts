import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { countOf, READING, rowsOf, supabaseFetchAll } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { parseAssignmentList } from './assignments';
import { sortedClasses } from './classNames';
import { ENROLLED_FILTER } from './students';

const FRESH_MS = 5 * 60_000;

/** The distinct classes of the school's enrolled students, in the school's order: one list for all screens. */
export const schoolClasses = (idSekolah: string) =>
  queryOptions({
    queryKey: ['kelas_sekolah', idSekolah],
    queryFn: async () => {
      const classes = supabase.rpc('kelas_sekolah', { p_id_sekolah: idSekolah }, READING).select('kelas');
      return sortedClasses(rowsOf(await supabaseFetchAll(classes)).map(({ kelas }) => kelas));
    },
    // A new school gets its first classes while others are already looking.
    staleTime: ({ state }) => (state.data?.length ? FRESH_MS : 0),
    // Without a connection the read must fail, not keep its readers waiting.
    networkMode: 'always',
  });

/** The same for other reads that need it. Throws when the classes cannot be read. */
export const fetchGlobalClasses = (idSekolah: string): Promise<string[]> =>
  queryClient.fetchQuery(schoolClasses(idSekolah));

/**
 * How the school writes its classes, those included that only former students, timetable or accounts know: in July whole
 * levels stand empty, and whoever types their names must not give them others.
 */
export const writtenClasses = (idSekolah: string) =>
  queryOptions({
    queryKey: ['kelas_tertulis', idSekolah],
    queryFn: async () => {
      const school = { p_id_sekolah: idSekolah };
      const everybody = { ...school, p_terdaftar: false };
      const accounts = supabase.from('akun').select('kelas,wali_kelas').eq('id_sekolah', idSekolah);
      const [present, former, planned, teachers] = await Promise.all([
        fetchGlobalClasses(idSekolah),
        supabaseFetchAll(supabase.rpc('kelas_sekolah', everybody, READING).select('kelas')).then(rowsOf),
        supabaseFetchAll(supabase.rpc('mapel_kelas', school, READING).select('kelas')).then(rowsOf),
        supabaseFetchAll(accounts.order('username')).then(rowsOf),
      ]);
      const taught = teachers.flatMap(({ kelas, wali_kelas }) =>
        [wali_kelas, kelas].flatMap(assigned => parseAssignmentList(assigned)),
      );
      return [...new Set([...present, ...[...former, ...planned].map(({ kelas }) => kelas), ...taught])];
    },
    staleTime: 0,
  });

/** How many students the school has, those included whose class or sex nobody has entered yet. */
export const studentCount = (idSekolah: string) =>
  queryOptions({
    queryKey: ['jumlah_siswa', idSekolah],
    queryFn: async () =>
      countOf(
        await supabase
          .from('siswa')
          .select('nis', { count: 'exact', head: true })
          .eq('id_sekolah', idSekolah)
          .not('status', 'in', ENROLLED_FILTER),
      ),
  });
