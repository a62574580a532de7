import { useLayoutEffect, useState } from 'react';
import { create } from 'zustand';
import { useSession } from '../session/useSession';
import { type AcademicPeriod, activePeriod, type Semester } from './period';

/** `Other` names what a screen offers beside the two semesters: `usePeriod<'Semua'>()`. */
interface Choice<Other extends string> {
  tahun_ajaran: AcademicPeriod['tahun_ajaran'];
  semester: Semester | Other;
}

const useHolds = create(() => 0);

/** What is typed or moved and not yet saved belongs to the period on screen: until then the screen stays there. */
export function usePeriodHold(isUnsaved: boolean): void {
  useLayoutEffect(() => {
    if (!isUnsaved) return;
    useHolds.setState(count => count + 1);
    return () => useHolds.setState(count => count - 1);
  }, [isUnsaved]);
}

/**
 * The period that a screen works in, and how to choose another. It follows the school, also when that moves on while
 * the screen is open, until somebody chooses another period; choosing the running one follows again.
 */
export function usePeriod<Other extends string = never>() {
  const running: Choice<Other> = activePeriod(useSession());
  const isRunning = (period: Choice<Other>) =>
    period.tahun_ajaran === running.tahun_ajaran && period.semester === running.semester;
  const [shown, setShown] = useState(running);
  const [isChosen, setChosen] = useState(false);
  const isHeld = useHolds() > 0;

  const movesOn = !isChosen && !isHeld && !isRunning(shown);
  if (movesOn) setShown(running);

  const choose = (next: Choice<Other>) => {
    setShown(next);
    setChosen(!isRunning(next));
  };
  return [movesOn ? running : shown, choose] as const;
}
