import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { groupBy } from '@/core/lib/groupBy';
import { mapInSlices } from '@/core/lib/slices';
import { type BobotConfig, ERAPORT_BOBOT_STORAGE_KEY, normalizeBobotConfig } from '../shared/bobotUtils';
import { parseJsonOr } from '../shared/eraportUtils';
import { FROM_MARKS } from '../shared/marksChanged';
import { readSchoolGrades } from '../shared/schoolGrades';
import { snbpKelasKey } from './classNames';
import type { SnbpStudent } from './ranking';
import type { SnbpScope } from './scope';
import {
  buildArchiveHistory,
  type GradeRow,
  type LiveSemesterRow,
  type SnbpSemester,
  summarizeNilaiRowsBySemester,
} from './studentHistory';

const MINUTE = 60_000;

/** Large answers that are replaced whole: comparing them with the old ones would take longer than drawing. */
const WHOLE = {
  staleTime: 5 * MINUTE,
  gcTime: 15 * MINUTE,
  structuralSharing: false,
  refetchOnWindowFocus: true,
} as const;

export interface SnbpBaseStudent extends SnbpStudent {
  archived: readonly SnbpSemester[];
}

interface Weighting {
  bobotConfig: BobotConfig | null;
  kurikulum: 'K13' | 'MERDEKA';
}

function weightsOnDevice(): BobotConfig | null {
  const stored = parseJsonOr<unknown>(localStorage.getItem(ERAPORT_BOBOT_STORAGE_KEY), null);
  return stored === null ? null : normalizeBobotConfig(stored);
}

type Archived = { nis: string; nama: string | null; kelas: string | null; arsip: Json };

/** A whole school's marks are megabytes: who may see a few classes reads no others. */
const classKeys = ({ isLeader, classes }: SnbpScope) => (isLeader ? null : classes.map(snbpKelasKey));

async function readStudents(idSekolah: string, classes: string[] | null): Promise<SnbpBaseStudent[]> {
  const asked = { p_id_sekolah: idSekolah, ...(classes && { p_kelas: classes }) };
  const reply = await supabase.rpc('arsip_nilai', asked, READING);
  const students = rowsOf(reply as unknown as { data: Archived[]; error: null; status: number });
  return mapInSlices(students, ({ nis, nama, kelas, arsip }) => ({
    nis: nis.trim(),
    nama: nama ?? '',
    kelas,
    archived: buildArchiveHistory({ kelas, arsip_akademik: arsip }),
  }));
}

/** Everybody whose archive may take earlier semesters, graduates included, by NIS: older lists have former ones, too. */
export async function knownStudents(idSekolah: string): Promise<Map<string, SnbpStudent>> {
  const siswa = supabase.from('siswa').select('nis,nama,kelas').eq('id_sekolah', idSekolah);
  const [students, renumbered] = await Promise.all([
    supabaseFetchAll(siswa.order('nis')),
    supabaseFetchAll(supabase.rpc('nis_berganti', { p_id_sekolah: idSekolah }, READING).select('lama,baru')),
  ]);
  // A number of zeros alone keeps one: a row without a number is nobody's.
  const byNumber = groupBy(rowsOf(students), ({ nis }) => nis.replace(/^0+(?=.)/, ''));
  // A spreadsheet takes the zeros off a number; what two students share then is nobody's.
  const bare = [...byNumber].flatMap(([nis, alike]) =>
    alike.length === 1 ? [[nis, alike[0]!] as const] : [],
  );
  const known = new Map([...bare, ...rowsOf(students).map(student => [student.nis, student] as const)]);
  for (const { lama, baru } of rowsOf(renumbered)) {
    const student = known.get(baru);
    if (student) known.set(lama, student);
  }
  return known;
}

/** What the school's final grades are worked out by. */
export const snbpWeighting = (idSekolah: string) =>
  queryOptions({
    ...WHOLE,
    queryKey: ['snbp-weighting', idSekolah],
    queryFn: async (): Promise<Weighting> => {
      const settings = await supabase
        .from('config')
        .select('bobot:pengaturan_akademik->bobot_nilai,kurikulum:pengaturan_akademik->kurikulum')
        .eq('id_sekolah', idSekolah);
      const [config] = rowsOf(settings);
      const kurikulum = typeof config?.kurikulum === 'string' ? config.kurikulum : '';
      return {
        bobotConfig: config?.bobot ? normalizeBobotConfig(config.bobot) : weightsOnDevice(),
        kurikulum: kurikulum.includes('13') ? 'K13' : 'MERDEKA',
      };
    },
  });

/** The students that the user may see, with their closed semesters. */
export const loadSnbpBase = (idSekolah: string, scope: SnbpScope) =>
  queryOptions({
    ...WHOLE,
    queryKey: ['snbp-base', idSekolah, classKeys(scope)],
    queryFn: async (): Promise<readonly SnbpBaseStudent[]> => {
      const [students] = await Promise.all([
        readStudents(idSekolah, classKeys(scope)),
        // Without them there is nothing to rank by.
        queryClient.fetchQuery({ ...snbpWeighting(idSekolah), staleTime: 0 }),
      ]);
      return students;
    },
  });

/** The semesters that still stand in the grade book, by student. `isWhole` says that these are all that are enrolled. */
async function fetchSnbpLiveSummary(
  idSekolah: string,
  nis: readonly string[],
  isWhole: boolean,
  { kurikulum, bobotConfig }: Weighting,
): Promise<Map<string, readonly LiveSemesterRow[]>> {
  const whom = isWhole ? { isEnrolled: true } : { nis };
  const grades = await readSchoolGrades({ idSekolah, kurikulum, bobotConfig, ...whom });
  const students = groupBy(grades, grade => grade.nis.trim());
  const summaries = await mapInSlices(isWhole ? [...students.keys()] : nis, one => {
    // A final grade comes out of the weights as it went in.
    const rows = (students.get(one) ?? []).flatMap(({ mapel, ...semester }) =>
      Object.entries(mapel).map(([name, skor]): GradeRow => ({ ...semester, mapel: name, jenis: '', skor })),
    );
    return [one, summarizeNilaiRowsBySemester(rows, kurikulum, bobotConfig)] as const;
  });
  return new Map(summaries);
}

export const snbpLive = (
  idSekolah: string,
  scope: SnbpScope,
  nis: readonly string[],
  { kurikulum, bobotConfig }: Weighting,
) =>
  queryOptions({
    ...WHOLE,
    ...FROM_MARKS,
    queryKey: ['snbp-live-summary', idSekolah, classKeys(scope), kurikulum, bobotConfig],
    queryFn: () => fetchSnbpLiveSummary(idSekolah, nis, scope.isLeader, { kurikulum, bobotConfig }),
  });
