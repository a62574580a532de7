import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { groupBy } from '@/core/lib/groupBy';
import { mapInSlices } from '@/core/lib/slices';
import { type BobotConfig, ERAPORT_BOBOT_STORAGE_KEY, normalizeBobotConfig } from '../shared/bobotUtils';
import { parseJsonOr } from '../shared/eraportUtils';
import { readSchoolGrades } from '../shared/schoolGrades';
import type { SnbpStudent } from './ranking';
import {
  buildArchiveHistory,
  type GradeRow,
  type LiveSemesterRow,
  type SnbpSemester,
  summarizeNilaiRowsBySemester,
} from './studentHistory';

const MINUTE = 60_000;

/** Large answers that are replaced whole: comparing them with the old ones would take longer than drawing. */
const WHOLE = { staleTime: 5 * MINUTE, gcTime: 15 * MINUTE, structuralSharing: false } as const;

export interface SnbpBaseStudent extends SnbpStudent {
  archived: readonly SnbpSemester[];
}

export interface SnbpBase {
  students: readonly SnbpBaseStudent[];
  bobotConfig: BobotConfig | null;
  kurikulum: 'K13' | 'MERDEKA';
}

function weightsOnDevice(): BobotConfig | null {
  const stored = parseJsonOr<unknown>(localStorage.getItem(ERAPORT_BOBOT_STORAGE_KEY), null);
  return stored === null ? null : normalizeBobotConfig(stored);
}

type Archived = { nis: string; nama: string | null; kelas: string | null; arsip: Json };

async function readStudents(idSekolah: string): Promise<SnbpBaseStudent[]> {
  const reply = await supabase.rpc('arsip_nilai', { p_id_sekolah: idSekolah }, READING);
  const students = rowsOf(reply as unknown as { data: Archived[]; error: null; status: number });
  return mapInSlices(students, ({ nis, nama, kelas, arsip }) => ({
    ...{ nis: nis.trim(), nama: nama ?? '', kelas },
    archived: buildArchiveHistory({ kelas, arsip_akademik: arsip }),
  }));
}

/** Everybody whose archive may take earlier semesters, graduates included, by NIS. */
export async function knownStudents(idSekolah: string): Promise<Map<string, SnbpStudent>> {
  const students = supabase.from('siswa').select('nis,nama,kelas').eq('id_sekolah', idSekolah);
  const rows = rowsOf(await supabaseFetchAll(students.order('nis')));
  return new Map(rows.filter(({ nis }) => nis).map(student => [student.nis, student]));
}

/** The enrolled students with their closed semesters, and what its grades are worked out by. */
export const loadSnbpBase = (idSekolah: string) =>
  queryOptions({
    ...WHOLE,
    queryKey: ['snbp-base', idSekolah],
    queryFn: async (): Promise<SnbpBase> => {
      const [students, settings] = await Promise.all([
        readStudents(idSekolah),
        supabase
          .from('config')
          .select('bobot:pengaturan_akademik->bobot_nilai,kurikulum:pengaturan_akademik->kurikulum')
          .eq('id_sekolah', idSekolah),
      ]);
      const [config] = rowsOf(settings);
      const kurikulum = typeof config?.kurikulum === 'string' ? config.kurikulum : '';
      return {
        students,
        bobotConfig: config?.bobot ? normalizeBobotConfig(config.bobot) : weightsOnDevice(),
        kurikulum: kurikulum.includes('13') ? 'K13' : 'MERDEKA',
      };
    },
  });

/** The semesters that still stand in the grade book, by student. */
export async function fetchSnbpLiveSummary(
  idSekolah: string,
  nis: readonly string[],
  kurikulum: string,
  bobotConfig: BobotConfig | null,
): Promise<Map<string, readonly LiveSemesterRow[]>> {
  const grades = await readSchoolGrades({ idSekolah, kurikulum, bobotConfig, isEnrolled: true });
  const students = groupBy(grades, grade => grade.nis.trim());
  const summaries = await mapInSlices(nis, one => {
    // A final grade comes out of the weights as it went in.
    const rows = (students.get(one) ?? []).flatMap(({ mapel, ...semester }) =>
      Object.entries(mapel).map(([name, skor]): GradeRow => ({ ...semester, mapel: name, jenis: '', skor })),
    );
    return [one, summarizeNilaiRowsBySemester(rows, kurikulum, bobotConfig)] as const;
  });
  return new Map(summaries);
}

/** `scope` names the students: "all", or the homeroom classes that they belong to. */
export const snbpLive = (
  idSekolah: string,
  scope: string,
  nis: readonly string[],
  { kurikulum, bobotConfig }: Pick<SnbpBase, 'kurikulum' | 'bobotConfig'>,
) =>
  queryOptions({
    ...WHOLE,
    queryKey: ['snbp-live-summary', idSekolah, scope, kurikulum, bobotConfig],
    queryFn: () => fetchSnbpLiveSummary(idSekolah, nis, kurikulum, bobotConfig),
  });
