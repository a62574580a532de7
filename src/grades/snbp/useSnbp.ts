import { useQuery } from '@tanstack/react-query';
import { useDeferredValue, useEffect, useMemo, useState } from 'react';
import type { SubjectKey } from '@/core/lib/subjects';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { loadSnbpBase, type SnbpBaseStudent, snbpLive, snbpWeighting } from './queries';
import { rankSnbpStudents, type SnbpConfig } from './ranking';
import { classOptions, type SnbpScope } from './scope';
import { loadSnbpConfig, saveSnbpConfig } from './snbpConfig';
import { type LiveSemesterRow, mergeSnbpSemesters } from './studentHistory';

const NOBODY: readonly SnbpBaseStudent[] = [];
const UNKNOWN = { kurikulum: 'MERDEKA', bobotConfig: null } as const;

const numbersOf = (students: readonly SnbpBaseStudent[]) => students.flatMap(student => student.nis || []);

/** What each student has achieved, by NIS. */
const historiesOf = (
  students: readonly SnbpBaseStudent[],
  marks: ReadonlyMap<string, readonly LiveSemesterRow[]> | undefined,
) =>
  new Map(
    students.map(student => [
      student.nis,
      mergeSnbpSemesters(student, student.archived, marks?.get(student.nis) ?? []),
    ]),
  );

/** The students that the user may see, ranked under the rules of this device. */
export function useSnbp({ id_sekolah: idSekolah }: SessionUser, scope: SnbpScope) {
  const [isLive, setLive] = useState(true);
  const [config, setConfig] = useState(() => loadSnbpConfig(idSekolah));
  useEffect(() => saveSnbpConfig(idSekolah, config), [idSekolah, config]);

  const base = useQuery({ ...loadSnbpBase(idSekolah, scope), enabled: Boolean(idSekolah) });
  // Thousands of students take a moment to rank: the page goes on meanwhile.
  const loaded = base.data ?? NOBODY;
  const students = useDeferredValue(loaded);
  const nis = useMemo(() => numbersOf(loaded), [loaded]);
  const weighting = useQuery({ ...snbpWeighting(idSekolah), enabled: Boolean(idSekolah) });
  // Both answers take a second or more: a leader's marks, those of the whole school, don't wait for the archives.
  const live = useQuery({
    ...snbpLive(idSekolah, scope, nis, weighting.data ?? UNKNOWN),
    enabled: isLive && weighting.isSuccess && (scope.isLeader || base.isSuccess),
  });

  // A changed rule answers at once; the old ranking stays until the new one is ready.
  const rules = useDeferredValue(config);
  const marks = useDeferredValue(isLive ? live.data : undefined);
  const histories = useMemo(() => historiesOf(students, marks), [students, marks]);
  const ranked = useMemo(() => rankSnbpStudents(students, histories, rules), [students, histories, rules]);
  const mapels = useMemo(() => {
    const names = new Map<SubjectKey, string>();
    for (const semesters of histories.values())
      for (const { detailMapel } of semesters)
        for (const [key, { mapel }] of detailMapel) names.set(key, mapel);
    return uniqueSorted(names.values());
  }, [histories]);

  return {
    idSekolah,
    scope,
    base,
    live,
    isLive,
    setLive,
    /** While there is nothing to show yet. */
    isLoading: base.isLoading || students !== loaded || (isLive && base.isSuccess && live.isLoading),
    /** The rules as they were chosen last, and those that the ranking on screen follows. */
    config,
    rules,
    change: (changes: Partial<SnbpConfig>) => setConfig(old => ({ ...old, ...changes })),
    students,
    ranked,
    mapels,
    classes: useMemo(() => classOptions(students, scope), [students, scope]),
    majors: useMemo(
      () =>
        uniqueSorted(
          ranked.map(({ jurusan }) => jurusan),
          comparePlain,
        ),
      [ranked],
    ),
    archiveCount: useMemo(() => ranked.filter(({ arsipCount }) => arsipCount > 0).length, [ranked]),
    liveCount: useMemo(() => ranked.filter(({ liveCount }) => liveCount > 0).length, [ranked]),
  };
}

export type Snbp = ReturnType<typeof useSnbp>;
