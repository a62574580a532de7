import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { compareKelasOrder } from '@/core/lib/classNames';
import { useIsPurged } from '@/core/lib/schoolPeriods';
import { usePeriod, usePeriodHold } from '@/core/lib/usePeriod';
import { useOfflineQueue } from '@/core/offline/queueStore';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { classesIn, type LessonChoice } from '@/lessons/shared/lessonChoice';
import { periodRoll } from '@/lessons/shared/periodRoll';
import { taughtLessons, useRollsAhead } from '@/lessons/shared/taughtLessons';
import { hasMeaningfulText } from '../shared/eraportUtils';
import { kkmForClass } from '../shared/kkm';
import { draftKey, useDrafts } from './drafts';
import { type GradeScope, loadSavedEvaluations, queuedScores } from './queries';
import { findSavedEvaluation, isSameName } from './savedEvaluations';
import { changedScores, type Scores } from './scores';
import { useEvaluationNames } from './useEvaluationNames';
import { useGradeSaver } from './useGradeSaver';

export type GradeTab = 'scanner' | 'kelas' | 'kelola';

/** Whoever teaches nothing yet still gets a subject to choose, without a class. */
function offeredLessons(lessons: readonly LessonChoice[]): readonly LessonChoice[] {
  const named = lessons.filter(({ mapel }) => hasMeaningfulText(mapel));
  return named.length > 0 ? named : [{ mapel: 'Umum', kelas: [] }];
}

/** What is open of the book of grades: a class, a subject, a period and one evaluation with its unsaved scores. */
export function useGradeBook(teacher: SessionUser, tab: GradeTab) {
  const { id_sekolah, role, kkm_map } = teacher;
  const options = useQuery(taughtLessons(teacher));
  useRollsAhead(id_sekolah, options.data);
  const lessons = offeredLessons(options.data ?? []);
  const [period, setPeriod] = usePeriod();
  const [chosenMapel, setMapel] = useState('');
  const [chosenKelas, setKelas] = useState('');
  const mapel = lessons.find(lesson => lesson.mapel === chosenMapel)?.mapel ?? lessons[0]!.mapel;
  const classes = classesIn(lessons, mapel).toSorted(compareKelasOrder);
  const kelas = classes.find(name => name === chosenKelas) ?? classes[0] ?? '';
  const scope: GradeScope = { id_sekolah, kelas, mapel, ...period };

  const names = useEvaluationNames(teacher);
  const saver = useGradeSaver(names.addCustomEvaluation);
  const drafts = useDrafts(id_sekolah);
  // The grid follows the name once it is written, not letter by letter.
  const [typedName, setTypedName] = useState('Tugas Harian');
  const [jenis, setJenis] = useState(typedName);

  const roll = useQuery({
    ...periodRoll(id_sekolah, period, kelas),
    enabled: tab === 'kelas' && kelas !== '',
  });
  const saved = useQuery({ ...loadSavedEvaluations(scope), enabled: tab !== 'scanner' && kelas !== '' });
  const known = saved.data ?? [];
  const evaluations = known.filter(({ isForeign }) => !isForeign);
  const existing = findSavedEvaluation(evaluations, jenis);
  const name = existing?.jenis ?? names.spelled(jenis);
  const stored = new Map([
    ...[...known.filter(other => isSameName(other.jenis, name)), ...(existing ? [existing] : [])]
      .flatMap(({ rows }) => rows)
      .flatMap(({ nis, skor }) => (skor === null ? [] : [[nis, skor] as const])),
    ...queuedScores(useOfflineQueue(), scope, jenis),
  ]);
  const key = draftKey(scope, jenis);
  const draft = drafts.get(key);
  // A draft may name students who have left the class since.
  const members = new Set(roll.data?.map(({ nis }) => nis));
  const changed = new Map([...changedScores(draft.scores, stored)].filter(([nis]) => members.has(nis)));
  usePeriodHold(changed.size > 0);

  // What an old draft says has been saved since, here or elsewhere: shown later, it would undo newer corrections.
  const isOutdated =
    draft.isRestored && changed.size === 0 && members.size > 0 && saved.isSuccess && !saved.isFetching;
  const dropDraft = useEffectEvent(() => drafts.drop(key));
  useEffect(() => {
    if (isOutdated) dropDraft();
  }, [isOutdated]);

  function openEvaluation(name: string) {
    setTypedName(name);
    setJenis(name);
  }

  /** A corrected name takes the scores along that were typed under the old one, unless they belong to something saved.
   * Answers what was moved, if anything. */
  function finishName(): { from: string; to: string } | null {
    const next = draftKey(scope, typedName);
    const isFree = next && next !== key && Object.keys(drafts.get(next).scores).length === 0;
    setJenis(typedName);
    if (!isFree || existing || findSavedEvaluation(evaluations, typedName)) return null;
    drafts.put(next, draft.scores, draft.isRestored);
    drafts.drop(key);
    return { from: jenis.trim(), to: typedName.trim() };
  }

  return {
    teacher,
    options,
    lessons,
    classes,
    scope,
    period,
    setPeriod,
    /** The school has closed the period and wiped its scores: nothing can be entered any more. Not known at first. */
    isPurged: useIsPurged(id_sekolah, period),
    setMapel,
    setKelas,
    isReadOnly: isUserReadOnly(role),
    kkm: kkmForClass(kelas, kkm_map, mapel),
    names,
    saver,
    drafts,
    roll,
    saved,
    evaluations,
    /** With those of other classes that some students have scores in. */
    known,
    typedName,
    setTypedName,
    finishName,
    openEvaluation,
    /** The evaluation in the grid, under the name that it is stored by. */
    jenis: name,
    existing,
    stored,
    draft,
    changed,
    writeScores: (scores: Scores) => drafts.put(key, scores, draft.isRestored),
    hideRestored: () => drafts.put(key, draft.scores),
    discard: () => drafts.drop(key),
    sendDraft: (send: () => Promise<boolean>) => drafts.whileSending(key, send),
    /** After a save of what is in the grid now. */
    settleSaved: () => drafts.settle(key, draft.scores),
  };
}

export type GradeBook = ReturnType<typeof useGradeBook>;
