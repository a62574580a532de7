/*
 * Gathers what the screens need to show an exam's results for one class or all. Two queries bring
 * students and stored results, the results are scored anew against the current exam, and roster,
 * figures and gradable results all follow from the chosen class. That choice is the only state
 * held here; the rest is derived on each render.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import type { AcademicPeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetExam, getUjianTargetClasses, isTrial, scoredAnew } from './exam';
import { ljkResults, ljkStudents } from './queries';
import { ALL_CLASSES, buildRoster, resultsByNis, rosterFigures } from './roster';

/** The students and results of an exam, for one of its classes or all. */
export function useResults(
  teacher: SessionUser,
  exam: AnswerSheetExam | null,
  ownClasses: readonly string[],
  period: AcademicPeriod,
) {
  const { id_sekolah, username, kkm_map } = teacher;
  const examId = exam?.id ?? '';
  // The class is kept with the exam it was chosen for, so it lapses without an effect when the
  // exam changes. Going back to that exam before choosing another class brings it back.
  const [chosen, setChosen] = useState({ examId, kelas: ALL_CLASSES });
  // Another exam begins with all its classes.
  const kelas = chosen.examId === examId ? chosen.kelas : ALL_CLASSES;

  const targetClasses = useMemo(() => getUjianTargetClasses(exam), [exam]);
  // An exam without target classes falls back to the teacher's first class; if there is none
  // either, the student query stays off.
  const studentClasses = targetClasses.length > 0 ? targetClasses : ownClasses.slice(0, 1);
  const studentQuery = useQuery({
    ...ljkStudents(id_sekolah, studentClasses, period),
    enabled: studentClasses.length > 0,
  });
  const resultQuery = useQuery({ ...ljkResults(examId, id_sekolah, username), enabled: examId !== '' });
  const students = studentQuery.data ?? NOBODY;
  const results = useMemo(
    () => (exam && resultQuery.data ? scoredAnew(exam, resultQuery.data) : NO_RESULTS),
    [exam, resultQuery.data],
  );

  const { roster, resultsInView } = useMemo(
    () => buildRoster(students, results, kelas),
    [students, results, kelas],
  );
  const isKnown = Boolean((studentClasses.length === 0 || studentQuery.data) && resultQuery.data);
  const isAll = kelas === ALL_CLASSES;
  const kelasInView = (isAll ? exam?.kelas || studentClasses[0] : kelas) ?? '';
  // One pass mark serves the whole view: with all of X-1 and X-2 shown, it is that of X-1.
  const kkm = kkmForClass(isAll ? (targetClasses[0] ?? kelasInView) : kelas, kkm_map, exam?.mapel);
  return {
    // Without a class there is nobody to wait for.
    studentQuery:
      studentClasses.length > 0 ? studentQuery : { ...studentQuery, data: NOBODY as SheetStudent[] },
    resultQuery,
    students,
    results,
    /** Both lists have been read: before that nobody knows whose sheet is missing. */
    isKnown,
    retry:
      isKnown || studentQuery.isLoading || resultQuery.isLoading
        ? null
        : () => {
            void studentQuery.refetch();
            void resultQuery.refetch();
          },
    byNis: useMemo(() => resultsByNis(results), [results]),
    targetClasses,
    kelas,
    setKelas: (name: string) => setChosen({ examId, kelas: name }),
    kelasInView,
    kkm,
    roster,
    resultsInView,
    /** Those that belong into the book of grades. */
    gradable: resultsInView.filter(result => !isTrial(result)),
    figures: rosterFigures(resultsInView, kkm),
  };
}

/**
 * Shared constants keep the same reference between renders, so the memos above don't run again
 * while data is still missing.
 */
const NOBODY: never[] = [];
const NO_RESULTS: never[] = [];

export type ExamResults = ReturnType<typeof useResults>;
