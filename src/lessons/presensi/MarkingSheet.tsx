import { CheckCheck } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { belowHeader, scrollToHeight } from '@/core/app/pageScroll';
import { useOfflineStore } from '@/core/app/stores';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { askedFor, marksFromPermits, type Permit } from '../shared/permits';
import type { Lesson } from './attendanceRows';
import { presensiDraftKey } from './draft';
import { tallyMarks, withNewLeaves } from './marks';
import { forgetUnanswered, type LessonState } from './queries';
import { RollList, type RollStudent } from './RollList';
import { type Departure, RollNotices } from './RollNotices';
import { RollSummary } from './RollSummary';
import { SaveBar } from './SaveBar';
import { SwipeDeck } from './SwipeDeck';
import { useMarks } from './useMarks';

interface MarkingSheetProps {
  teacher: SessionUser;
  lesson: Lesson;
  roll: readonly RollStudent[];
  permits: readonly Permit[];
  readPermits: () => Promise<readonly Permit[]>;
  departures: readonly Departure[];
  state: LessonState;
  warning: ReactNode;
}

/** As high as the room between a phone's header and its bar, whatever notices the cards share it with. */
const FITTED = 'min-h-[calc(100dvh-var(--safe-top)-70px-0.75rem-var(--page-end))] *:last:-mt-5';

/** Below the frame's header: right there where room is short, else with the chosen class still in sight. */
const sheetPlace = () => belowHeader(matchMedia('(width >= 48rem) and (height >= 47rem)').matches ? 100 : 12);

type View = 'deck' | 'list';

const VIEWS: { value: View; label: string }[] = [
  { value: 'deck', label: 'Kartu' },
  { value: 'list', label: 'Daftar' },
];
const VIEW_KEY = 'tavinelo-presensi-view';
const preferredView = (): View => (localStorage.getItem(VIEW_KEY) === 'list' ? 'list' : 'deck');

/** Where the students of one lesson are marked, by cards or in a list, and stay to be seen once they are saved. */
export function MarkingSheet({
  teacher,
  lesson,
  roll,
  permits,
  readPermits,
  departures,
  state,
  warning,
}: MarkingSheetProps) {
  const isSaved = state.place === 'saved';
  const isQueued = state.place === 'queued';
  const excused = marksFromPermits(permits);
  const known = isQueued ? state.marks : excused;
  const sheet = useMarks(roll, known, presensiDraftKey(lesson));
  const [view, setView] = useState(preferredView);
  const isNarrow = useMediaQuery('(width < 48rem)');
  const isReadOnly = isUserReadOnly(teacher.role);
  const isRecorded = isSaved && !sheet.isUnsaved;
  const marks = isRecorded ? state.marks : sheet.marks;
  // What waits on the device is there to be looked through; cards would only say that nobody is left.
  const isDone = isRecorded || (isQueued && !sheet.isUnsaved);
  // Left by a page that was closed before the school had answered it, or those of another subject: it has them back later.
  const isKnown =
    (isSaved || isQueued) &&
    sheet.isUnsaved &&
    (sheet.isBrought || roll.every(({ nis }) => !marks[nis] || marks[nis] === state.marks[nis]));
  const finish = useEffectEvent(() => {
    void forgetUnanswered(lesson);
    sheet.finish();
  });
  useEffect(() => {
    if (isKnown) finish();
  }, [isKnown]);
  const isDeck = isNarrow && !isReadOnly && !isDone && view === 'deck';

  const area = useRef<HTMLDivElement>(null);
  const isOpen = state.place === 'open';
  const { isOnline } = useOfflineStore();
  // Each notice moves the cards. Whoever marks in the list may be far down it when one arrives, and stays there.
  const around = isDeck && [departures.length, sheet.isRestored, !warning, isOnline].join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another subject is another lesson, and a saved one says so at its top
  useEffect(() => {
    // Cards end the page. Where notices and large type leave them no room, a thumb that scrolls on one would mark its student.
    const top = isDeck && !warning ? -innerHeight : sheetPlace();
    const timer = setTimeout(() => scrollToHeight(area.current, top), 300);
    return () => clearTimeout(timer);
  }, [lesson.mapel, isOpen, isDeck, around]);

  return (
    <div ref={area} className={cx('flex flex-col gap-3', isDeck && FITTED)}>
      {warning}
      <RollNotices
        lesson={lesson}
        departures={departures}
        place={state.place}
        isUnsaved={sheet.isUnsaved}
        isRestored={sheet.isRestored}
        onDiscard={isSaved || isQueued ? sheet.finish : sheet.discard}
        onHide={sheet.hideRestored}
      />
      <RollSummary tally={tallyMarks(roll, marks)} isRecorded={isRecorded} />
      {!isReadOnly && !isRecorded && (
        <div className="flex justify-between gap-2">
          <Button
            icon={CheckCheck}
            className="max-sm:px-2!"
            onClick={() => {
              sheet.markAllPresent(excused, askedFor(permits));
              // What is left to do is to find the few who are missing.
              setView('list');
            }}
          >
            Tandai Semua Hadir
          </Button>
          {isNarrow && !isDone && (
            <SegmentedControl
              className="shrink-0"
              label="Cara mengisi"
              options={VIEWS}
              value={view}
              onChange={next => {
                localStorage.setItem(VIEW_KEY, next);
                setView(next);
              }}
            />
          )}
        </div>
      )}
      {isDeck ? (
        <SwipeDeck roll={roll} marks={marks} onMark={sheet.markStudent} onUndo={sheet.undoLastMark} />
      ) : (
        <>
          {!isReadOnly && !isRecorded && (
            <p className="text-muted text-sm">
              Sentuh status kehadiran pada baris siswa. Draft tersimpan otomatis.
            </p>
          )}
          <Card flush>
            <RollList
              roll={roll}
              permits={permits}
              marks={marks}
              isReadOnly={isReadOnly}
              isRecorded={isRecorded}
              onMark={sheet.markStudent}
            />
          </Card>
        </>
      )}
      {!isReadOnly && (
        <SaveBar
          teacher={teacher}
          lesson={lesson}
          roll={roll}
          newestMarks={async () => withNewLeaves(marks, excused, marksFromPermits(await readPermits()))}
          isSaved={isSaved}
          isUnsaved={sheet.isUnsaved}
          onSaved={sheet.finish}
        />
      )}
    </div>
  );
}
