import { useState } from 'react';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetResult, uniqueNames } from '../ljk/exam';
import { ALL_CLASSES, resultsByNis } from '../ljk/roster';

interface QueueSources {
  students: readonly SheetStudent[];
  results: readonly AnswerSheetResult[];
  /** The lists are there: before that the first student would seem to be the one whose sheet is missing. */
  isKnown: boolean;
  classOptions: readonly string[];
  initialClassFilter: string;
  startNis: string | null;
  /** Sheets come in the order of the list. Else each says whose it is, or somebody does. */
  isInOrder: boolean;
}

const inClass = (students: readonly SheetStudent[], kelas: string) =>
  kelas === ALL_CLASSES ? students : students.filter(student => student.kelas === kelas);

/** Whose sheet comes next. */
export function useScanQueue({
  students,
  results,
  isKnown,
  classOptions,
  initialClassFilter,
  startNis,
  isInOrder,
}: QueueSources) {
  const savedByNis = resultsByNis(results);
  const queueClasses = uniqueNames([...classOptions, ...students.map(({ kelas }) => kelas)]);
  const [classFilter, setClassFilter] = useState(() =>
    inClass(students, initialClassFilter).length > 0 ? initialClassFilter : ALL_CLASSES,
  );
  const queueStudents = queueClasses.length > 1 ? inClass(students, classFilter) : students;
  const [chosenNis, choose] = useState(startNis);
  const placeOf = (nis: string | null) => queueStudents.findIndex(student => student.nis === nis);
  const isChosen = placeOf(chosenNis) >= 0;
  // The turn is the first one's who has no result yet.
  const firstOpen = Math.max(
    0,
    queueStudents.findIndex(({ nis }) => !savedByNis.has(nis)),
  );
  const currentIndex = isChosen ? placeOf(chosenNis) : isInOrder && isKnown ? firstOpen : -1;

  const count = queueStudents.length;
  return {
    isKnown,
    savedByNis,
    queueClasses,
    queueStudents,
    classFilter,
    currentIndex,
    /** Whose sheet is expected: chosen by somebody, or next in order. */
    targetStudent: queueStudents[currentIndex] ?? null,
    choose,
    step: (by: 1 | -1) =>
      choose(
        queueStudents[currentIndex < 0 ? (by > 0 ? 0 : count - 1) : (currentIndex + by + count) % count]!.nis,
      ),
    /** Goes on behind a student, and answers who is next. */
    moveOn(nis: string): { student: SheetStudent; position: number } | null {
      const next = (placeOf(nis) + 1) % count;
      const student = isInOrder && count > 1 ? queueStudents[next]! : null;
      // Nobody has been chosen for the next sheet.
      choose(student?.nis ?? null);
      return student && { student, position: next + 1 };
    },
    selectClassFilter(kelas: string) {
      setClassFilter(kelas);
      choose(null);
    },
  };
}

export type ScanQueue = ReturnType<typeof useScanQueue>;
