import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { quoted } from '@/core/backend/filters';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { sortedClasses } from '@/core/lib/classNames';
import { coverageOf } from '@/core/lib/coverage';
import { groupBy } from '@/core/lib/groupBy';
import { classMembers, type PeriodColumns } from '@/core/lib/schoolPeriods';
import { burdenOf, isOffence } from '../../shared/points';
import { type ConductRecord, type LatenessEntry, readConduct, readLate } from '../../shared/records';
import { type DisciplineHistoryItem, historyOf } from '../history';

/** One student's standing in the class recap. */
export interface ClassRecapEntry {
  nis: string;
  nama: string;
  kelas: string;
  totalTelat: number;
  totalPelanggaran: number;
  totalPoin: number;
  riwayat: DisciplineHistoryItem[];
}

const LARGEST_INDEX = 2 ** 32 - 1;
/** Numbers first, by size; numbers with a leading zero and other keys after them, as they came. */
function numberOf(nis: string): number {
  return /^(0|[1-9]\d*)$/.test(nis) && Number(nis) < LARGEST_INDEX ? Number(nis) : LARGEST_INDEX;
}

type Member = Pick<ClassRecapEntry, 'nis' | 'nama' | 'kelas'>;

export function recapOf(
  members: readonly Member[],
  late: readonly LatenessEntry[],
  conduct: readonly ConductRecord[],
): ClassRecapEntry[] {
  const lateOf = groupBy(late, ({ nis }) => nis);
  const conductOf = groupBy(conduct, ({ nis }) => nis);
  return (
    members
      // Nobody's parents are written to because of an award.
      .filter(({ nis }) => lateOf.has(nis) || conductOf.get(nis)?.some(isOffence))
      .map(member => {
        const { nis } = member;
        const own = { late: lateOf.get(nis) ?? [], conduct: conductOf.get(nis) ?? [] };
        return {
          ...member,
          totalTelat: own.late.length,
          totalPelanggaran: own.conduct.filter(isOffence).length,
          totalPoin: burdenOf(own.late, own.conduct),
          riwayat: historyOf(own.late, own.conduct),
        };
      })
      .sort((a, b) => b.totalPoin - a.totalPoin || numberOf(a.nis) - numberOf(b.nis))
  );
}

/**
 * Everything on file about the students who are in the class now, of all periods: whoever sat there last year is in
 * another class, and his parents would read of this one.
 */
export const fetchRekapKelas = (id_sekolah: string, period: PeriodColumns, kelas: string) =>
  queryOptions({
    queryKey: ['tatib_rekap_kelas', id_sekolah, period.tahun_ajaran, period.semester, kelas],
    // Parents sign what it says.
    staleTime: 0,
    queryFn: async () => {
      const students = classMembers(id_sekolah, period, kelas).select('nis,nama,kelas');
      const members = rowsOf(await supabaseFetchAll(students.order('nis'))).map(student => ({
        ...student,
        kelas,
      }));
      if (members.length === 0) return { members, entries: [] };
      const scope = { id_sekolah, nis: members.map(({ nis }) => nis) };
      const [late, conduct] = await Promise.all([readLate(scope), readConduct(scope)]);
      return { members, entries: recapOf(members, late, conduct) };
    },
  });

/** Whether the class's attendance was taken for each student this semester: an empty list says nothing before that. */
export const classRecords = (id_sekolah: string, period: PeriodColumns, kelas: string) =>
  queryOptions({
    queryKey: ['tatib_rekap_kelas', id_sekolah, period.tahun_ajaran, period.semester, kelas, 'tercatat'],
    queryFn: async () => {
      const asked = {
        p_id_sekolah: id_sekolah,
        p_tahun_ajaran: period.tahun_ajaran,
        p_semester: period.semester,
        p_kelas: [quoted(kelas)],
      };
      const [found] = rowsOf(await supabase.rpc('siswa_tercatat', asked, READING));
      const { siswa: expected, dipresensi: recorded } = found!;
      return coverageOf({
        recorded,
        expected,
        gap: () => `${recorded} dari ${expected} siswa sudah dipresensi`,
      });
    },
  });

/** Classes of students who have left are offered too: their records are still there. */
export const everyClass = (idSekolah: string) =>
  queryOptions({
    queryKey: ['kelas_sekolah_semua', idSekolah],
    queryFn: async () => {
      const classes = supabase
        .rpc('kelas_sekolah', { p_id_sekolah: idSekolah, p_terdaftar: false }, READING)
        .select('kelas');
      return sortedClasses(rowsOf(await supabaseFetchAll(classes)).map(({ kelas }) => kelas));
    },
  });
