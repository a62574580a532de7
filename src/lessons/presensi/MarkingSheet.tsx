import { CheckCheck, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { isUserReadOnly } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { useMediaQuery } from '@/ui/useMediaQuery';
import type { Lesson } from './attendanceRows';
import { presensiDraftKey } from './draft';
import { tallyMarks } from './marks';
import { marksFromPermits, type Permit } from './permits';
import type { LessonState } from './queries';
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
  departures: readonly Departure[];
  state: LessonState;
}

type View = 'deck' | 'list';

const VIEWS: { value: View; label: string }[] = [
  { value: 'deck', label: 'Kartu' },
  { value: 'list', label: 'Daftar' },
];
const VIEW_KEY = 'tavinelo-presensi-view';
const preferredView = (): View => (localStorage.getItem(VIEW_KEY) === 'list' ? 'list' : 'deck');

/** Where the students of one lesson are marked, by cards or in a list. */
export function MarkingSheet({ teacher, lesson, roll, permits, departures, state }: MarkingSheetProps) {
  const sheet = useMarks(roll, marksFromPermits(permits), presensiDraftKey(lesson));
  const [view, setView] = useState(preferredView);
  const isNarrow = useMediaQuery('(width < 48rem)');
  const isReadOnly = isUserReadOnly(teacher.role);
  const isSaved = state === 'saved';
  const { marks } = sheet;
  const tally = tallyMarks(roll, marks);
  const isDeck = isNarrow && !isReadOnly && view === 'deck';

  return (
    <div className="space-y-3">
      <RollNotices
        departures={departures}
        isQueued={state === 'queued'}
        isRestored={sheet.isRestored}
        onDiscard={sheet.discard}
        onHide={sheet.hideRestored}
      />
      {isSaved && !sheet.isUnsaved && !isReadOnly ? (
        <Card>
          <EmptyState
            icon={CircleCheck}
            title="Presensi tersimpan"
            text={`Kehadiran kelas ${lesson.kelas} untuk ${lesson.mapel} sudah dicatat.`}
          />
        </Card>
      ) : (
        <>
          <RollSummary tally={tally} />
          {!isReadOnly && (
            <div className="flex justify-between gap-2">
              <Button
                icon={CheckCheck}
                onClick={() => {
                  sheet.markAllPresent();
                  // What is left to do is to find the few who are missing.
                  setView('list');
                }}
              >
                Tandai Semua Hadir
              </Button>
              {isNarrow && (
                <SegmentedControl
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
              {!isReadOnly && (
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
                  onMark={sheet.markStudent}
                />
              </Card>
            </>
          )}
        </>
      )}
      {!isReadOnly && (
        <SaveBar
          teacher={teacher}
          lesson={lesson}
          roll={roll}
          marks={marks}
          isSaved={isSaved}
          isUnsaved={sheet.isUnsaved}
          onSaved={sheet.finish}
        />
      )}
    </div>
  );
}
