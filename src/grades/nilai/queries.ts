import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { subjectKey } from '@/core/lib/subjects';
import { isSetAside, payloadRows } from '@/core/offline/flushRules';
import type { OfflineQueueItem } from '@/core/offline/queueStore';
import { withFormerScores } from '@/lessons/shared/formerScores';
import { periodRoll } from '@/lessons/shared/periodRoll';
import type { GradeEntry } from '../shared/gradeRows';
import { SAVED_EVALUATIONS } from '../shared/marksChanged';
import { readSchoolNames } from '../shared/schoolEvaluations';
import { groupEvaluations, isSameName } from './savedEvaluations';

/** What an evaluation belongs to. */
export interface GradeScope {
  id_sekolah: string;
  /** Empty while the teacher has none. */
  kelas: string;
  mapel: string;
  tahun_ajaran: string;
  semester: string;
}

/** The names that the school gives its evaluations. */
export const schoolEvaluationNames = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['inputnilai_config', idSekolah],
    queryFn: async () => {
      const [config] = rowsOf(
        await supabase.from('config').select('master_evaluasi').eq('id_sekolah', idSekolah),
      );
      return readSchoolNames(config?.master_evaluasi);
    },
  });

/**
 * The evaluations that students of the class have scores in, the newest first. Scores stay with a student who changes class,
 * and each evaluation knows only one of his.
 */
export const loadSavedEvaluations = ({ id_sekolah, kelas, mapel, tahun_ajaran, semester }: GradeScope) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: [SAVED_EVALUATIONS, id_sekolah, kelas, mapel, tahun_ajaran, semester],
    // A colleague may have corrected a score a minute ago.
    staleTime: 0,
    queryFn: async () => {
      const period = { tahun_ajaran, semester };
      const roll = await queryClient.fetchQuery(periodRoll(id_sekolah, period, kelas));
      const stored = supabase
        .from('nilai')
        .select('id,nis,nama,kelas,jenis,skor,tanggal')
        .match({ id_sekolah, kunci_mapel: subjectKey(mapel), ...period })
        .in(
          'nis',
          roll.map(({ nis }) => nis),
        )
        .order('created_at', { ascending: false })
        // The sheets of one workbook are stored in the same moment.
        .order('jenis')
        .order('id');
      const scores = rowsOf(await supabaseFetchAll(stored));
      const [own, former] = [true, false].map(isOwn => scores.filter(row => (row.kelas === kelas) === isOwn));
      const held = withFormerScores(own!, former!, roll.length);
      const isHeld = new Set(held.map(({ id }) => id));
      return [
        ...groupEvaluations(held),
        ...groupEvaluations(scores.filter(({ id }) => !isHeld.has(id))).map(brought => ({
          ...brought,
          isForeign: true,
        })),
      ];
    },
  });

/** Scores of one evaluation that still wait on this device. What the school has refused isn't among them. */
export function queuedScores(
  queue: readonly OfflineQueueItem[],
  scope: GradeScope,
  jenis: string,
): Map<string, number> {
  const { kelas: _, mapel, ...key } = scope;
  const rows = queue
    .filter(item => item.table === 'nilai' && !isSetAside(item))
    .flatMap(payloadRows) as Partial<GradeEntry>[];
  return new Map(
    rows.flatMap(({ nis, skor, ...row }) => {
      const isHere = Object.entries(key).every(
        ([column, value]) => row[column as keyof typeof row] === value,
      );
      const isEvaluation = subjectKey(row.mapel) === subjectKey(mapel) && isSameName(row.jenis ?? '', jenis);
      return isHere && isEvaluation && nis && typeof skor === 'number' ? [[nis, skor] as const] : [];
    }),
  );
}
