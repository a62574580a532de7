import { useState } from 'react';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetResult, uniqueNames } from '../ljk/exam';
import { ALL_CLASSES, resultsByNis } from '../ljk/roster';

interface QueueSources {
  students: readonly SheetStudent[];
  results: readonly AnswerSheetResult[];
  classOptions: readonly string[];
  initialClassFilter: string;
  startNis: string | null;
}

const inClass = (students: readonly SheetStudent[], kelas: string) =>
  kelas === ALL_CLASSES ? students : students.filter(student => student.kelas === kelas);

/** Whose sheet comes next. */
export function useScanQueue({
  students,
  results,
  classOptions,
  initialClassFilter,
  startNis,
}: QueueSources) {
  const savedByNis = resultsByNis(results);
  const queueClasses = uniqueNames([...classOptions, ...students.map(({ kelas }) => kelas)]);
  /** The first who has no result yet. */
  const firstOpen = (queue: readonly SheetStudent[]) =>
    Math.max(
      0,
      queue.findIndex(({ nis }) => !savedByNis.has(nis)),
    );

  const [classFilter, setClassFilter] = useState(() =>
    inClass(students, initialClassFilter).length > 0 ? initialClassFilter : ALL_CLASSES,
  );
  const queueStudents = queueClasses.length > 1 ? inClass(students, classFilter) : students;
  const [currentIndex, setCurrentIndex] = useState(() => {
    const at = queueStudents.findIndex(({ nis }) => nis === startNis);
    return at >= 0 ? at : firstOpen(queueStudents);
  });

  const count = queueStudents.length;
  return {
    savedByNis,
    queueClasses,
    queueStudents,
    classFilter,
    currentIndex,
    targetStudent: queueStudents[currentIndex] ?? null,
    choose: (nis: string) => setCurrentIndex(queueStudents.findIndex(student => student.nis === nis)),
    step: (by: number) => setCurrentIndex((currentIndex + by + count) % count),
    /** Goes on behind a student, and answers who is next. */
    moveOn(nis: string): { student: SheetStudent; position: number } | null {
      if (count < 2) return null;
      const next = (queueStudents.findIndex(student => student.nis === nis) + 1) % count;
      setCurrentIndex(next);
      return { student: queueStudents[next]!, position: next + 1 };
    },
    selectClassFilter(kelas: string) {
      setClassFilter(kelas);
      setCurrentIndex(firstOpen(inClass(students, kelas)));
    },
  };
}

export type ScanQueue = ReturnType<typeof useScanQueue>;
