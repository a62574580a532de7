/*
 * Draws students against lesson sessions, building columns just for the sessions near the visible
 * stretch. Scrolling sets `view`, from which `from` and `to` follow; the sessions outside them are
 * replaced by one wide empty column on each side, so the whole width stays the same and the scroll
 * position keeps its meaning. The recap counts and the month headings are taken from all sessions,
 * whatever is drawn.
 */
import { useMemo, useState } from 'react';
import { Matrix, type MatrixCell, type MatrixColumn } from '@/ui/Matrix';
import { LETTER_TONES, numberedName } from './DailyView';
import {
  type MatrixStudent,
  monthsIn,
  type Pull,
  type Session,
  sessionCounts,
  sessionDate,
  sessionLetter,
} from './matriksData';

/**
 * In pixels. Session columns, gaps and the scroll arithmetic all use it, so a session drawn at
 * another width would put the wrong columns in sight.
 */
const WIDTH = 32;
/** Drawn beyond both edges, and how far one scrolls before the columns are chosen anew. */
const MARGIN = 16;
const STEP = 8;
const COUNTS = ['A', 'S', 'I'] as const;

const sessionColumn = (session: Session, group: string): MatrixColumn<MatrixStudent> => ({
  key: session.key,
  title: (
    <span title={session.mapel} className="flex flex-col items-center gap-1">
      <span className="max-h-26 overflow-hidden text-ellipsis whitespace-nowrap text-[10px] text-ink [writing-mode:vertical-rl] [transform:rotate(180deg)]">
        {session.mapel}
      </span>
      <span className="text-[10px]">{sessionDate(session)}</span>
    </span>
  ),
  name: `${sessionDate(session)} ${session.mapel}`,
  width: WIDTH,
  group,
});

/** Stands for the sessions on one side that are out of sight: a semester has hundreds. */
const gap = (key: string, sessions: number, group?: string): MatrixColumn<MatrixStudent>[] =>
  sessions > 0 ? [{ key, title: '', width: sessions * WIDTH, group }] : [];

/** A letter for each lesson session. */
export function SessionView({
  students,
  sessions,
  pull,
}: {
  students: readonly MatrixStudent[];
  sessions: readonly Session[];
  pull: Pull;
}) {
  // The 40 holds until a scroll reaches another step, as the width is measured only then. With the
  // margin it draws up to 56 sessions, or 1792 pixels.
  const [view, setView] = useState({ from: 0, count: 40 });
  // A shorter list may arrive while `view.from` lies beyond its end. With 20 sessions and a
  // `view.from` of 40, this gives 19 - 16 = 3, so the slice is not empty; with no sessions the
  // negative result is raised to 0.
  const from = Math.max(0, Math.min(view.from, sessions.length - 1) - MARGIN);
  const to = Math.min(sessions.length, view.from + view.count + MARGIN);
  // Independent of `from` and `to`, so scrolling doesn't count anew.
  const counts = useMemo(
    () => new Map(students.map(student => [student, sessionCounts(pull, student, sessions)])),
    [students, sessions, pull],
  );
  const columns = useMemo((): MatrixColumn<MatrixStudent>[] => {
    // Keyed by year and month, as "2025-01", which headOf cuts from the session's date; the date
    // must therefore be year first.
    const heads = new Map(
      monthsIn(sessions).map(({ key, label, count }) => [key, `${label} (${count} Sesi KBM)`]),
    );
    const headOf = ({ tanggal }: Session) => heads.get(tanggal.slice(0, 7))!;
    const numbers = new Map(students.map((student, index) => [student, index + 1]));
    // Each gap takes the heading of the drawn session next to it, so both stand under one group.
    // Without sessions there is no neighbour, and no heading is looked up.
    return [
      numberedName(
        ({ nama }) => nama,
        student => numbers.get(student)!,
      ),
      ...gap('sebelum', from, sessions[from] && headOf(sessions[from])),
      ...sessions.slice(from, to).map(session => sessionColumn(session, headOf(session))),
      ...gap('sesudah', sessions.length - to, sessions[to - 1] && headOf(sessions[to - 1]!)),
      ...COUNTS.map(letter => ({
        key: letter,
        title: letter,
        width: 32,
        held: 'right' as const,
        group: 'REKAP',
      })),
    ];
  }, [students, sessions, from, to]);
  const byKey = useMemo(() => new Map(sessions.map(session => [session.key, session])), [sessions]);

  function showCell(student: MatrixStudent, { key }: MatrixColumn<MatrixStudent>): MatrixCell | null {
    // Holds for drawn sessions; what is left are the totals, and the name column and the gaps,
    // which get null.
    const session = byKey.get(key);
    if (session) {
      const letter = sessionLetter(pull, student, session);
      return { value: letter, tone: LETTER_TONES[letter] ?? 'faint' };
    }
    if (!COUNTS.some(letter => letter === key)) return null;
    const count = counts.get(student)![key as (typeof COUNTS)[number]];
    return count > 0 ? { value: String(count), tone: 'strong' } : { value: '-', tone: 'faint' };
  }

  return (
    <div
      className="pt-3"
      onScrollCapture={({ target }) => {
        // Scroll events don't bubble, so this wrapper hears the inner scrolling element in the
        // capture phase.
        const { scrollLeft, clientWidth } = target as HTMLElement;
        // Rounded down to a multiple of STEP: at 1000 pixels 31 sessions have passed, which gives
        // 24. Smaller moves, and vertical ones, leave the state alone and cause no render.
        const next = Math.floor(scrollLeft / WIDTH / STEP) * STEP;
        // The added STEP makes up for the rounding, as up to 7 sessions after `next` may already
        // be out of sight. A width of 800 pixels gives 25 + 8 = 33.
        if (next !== view.from) setView({ from: next, count: Math.ceil(clientWidth / WIDTH) + STEP });
      }}
    >
      <Matrix
        label="Matriks per sesi mapel"
        rows={students}
        rowKey={({ nis, nama }) => nis ?? nama ?? ''}
        rowName={({ nama }) => nama ?? ''}
        columns={columns}
        cell={showCell}
        className="max-h-[60dvh] overflow-hidden rounded-card border border-line"
      />
    </div>
  );
}
