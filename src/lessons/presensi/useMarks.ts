import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { AttendanceStatus } from '@/core/lib/attendance';
import { readDraft, writeDraft } from './draft';
import { type Marks, markAllPresent, type Student, withNewLeaves, withoutMark } from './marks';

/**
 * The marks of the roll on screen, kept on the device after every change. Until the teacher changes something they
 * follow what is known of the lesson; from then on nothing that is loaded afterwards can take a mark away.
 */
export function useMarks(roll: readonly Student[], known: Marks, draftKey: string) {
  const [chosen, setChosen] = useState(() => readDraft(draftKey, roll));
  const [isRestored, setRestored] = useState(chosen !== null);
  // Marks go along to another subject. Where there are none to take, its own come back.
  const [madeFor, setMadeFor] = useState(draftKey);
  if (chosen === null && madeFor !== draftKey) {
    setMadeFor(draftKey);
    const left = readDraft(draftKey, roll);
    setChosen(left);
    setRestored(left !== null);
  }
  const marks = chosen ?? known;
  const isUnsaved = chosen !== null && Object.keys(chosen).length > 0;

  useEffect(() => {
    if (!isUnsaved) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [isUnsaved]);

  // A leave may be approved while the roll is open.
  const seen = useRef({ draftKey, known });
  const takeUpLeaves = useEffectEvent(() => {
    // What waits here of another subject is no leave.
    if (isUnsaved && seen.current.draftKey === draftKey)
      change(withNewLeaves(chosen, seen.current.known, known));
    seen.current = { draftKey, known };
  });
  const excused = Object.keys(known).length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever is excused stays so; there can only be more
  useEffect(() => takeUpLeaves(), [excused, draftKey]);

  function change(next: Marks) {
    setChosen(next);
    setMadeFor(draftKey);
    writeDraft(draftKey, next);
  }

  function startOver(next: Marks | null) {
    setChosen(next);
    setRestored(false);
    writeDraft(draftKey, {});
  }

  return {
    marks,
    isUnsaved,
    /** They were made for another subject of the class. */
    isBrought: madeFor !== draftKey,
    isRestored,
    hideRestored: () => setRestored(false),
    markStudent: (nis: string, status: AttendanceStatus) => change({ ...marks, [nis]: status }),
    markAllPresent: (excused: Marks, asked: readonly string[]) =>
      change(markAllPresent(roll, marks, excused, asked)),
    undoLastMark: (nis: string) => change(withoutMark(marks, nis)),
    /** Gives up the marks, those of the permits too. */
    discard: () => startOver({}),
    /** After a save: what was saved is what is known now. */
    finish: () => startOver(null),
  };
}
