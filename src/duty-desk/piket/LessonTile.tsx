/*
 * Draws one lesson as a button whose colour, icon and text follow from its state. lessonState
 * picks the state from the lesson and the time, and LOOK gives its appearance. The empty,
 * substitute and late states also get a note of one to three lines, put together from the covering
 * record or the leave. Present and waiting lessons show just the subject and the teacher.
 */
import { Check, CircleAlert, Clock, Hourglass, UserCheck } from 'lucide-react';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import {
  type DutyJournalEntry,
  formatNamaGuru,
  isFilled,
  isLate,
  type Lesson,
  type LessonState,
  lessonState,
  teacherOf,
} from '../shared/dutyDay';

/** Only what needs somebody is coloured: thirty green tiles would hide the two red ones. */
const LOOK: Record<LessonState, { hint: string; sign: Icon; tile: string; ink: string }> = {
  empty: {
    hint: 'Kelas Kosong / Butuh Inval',
    sign: CircleAlert,
    tile: 'border-trouble-line bg-trouble-soft',
    ink: 'text-trouble',
  },
  substitute: {
    hint: 'Ada Inval / Tugas',
    sign: UserCheck,
    tile: 'border-care-line bg-care-soft',
    ink: 'text-care',
  },
  late: {
    hint: 'Guru Terlambat',
    sign: Clock,
    tile: 'border-attention-line bg-attention-soft',
    ink: 'text-attention',
  },
  present: { hint: 'Guru Hadir', sign: Check, tile: 'border-line bg-card', ink: 'text-good' },
  waiting: {
    hint: 'Menunggu Konfirmasi',
    sign: Hourglass,
    tile: 'border-line bg-card',
    ink: 'text-attention',
  },
};

/**
 * Gives the substitute first and the quoted task after it. A task alone gets a heading line of its
 * own, and with neither the list is empty, which noteOf uses to fall back on the status.
 */
function substituteNote({ guru_inval, tugas_pengganti }: DutyJournalEntry): string[] {
  const task = isFilled(tugas_pengganti) && `"${tugas_pengganti}"`;
  if (isFilled(guru_inval)) return [`Inval: ${formatNamaGuru(guru_inval)}`, ...(task ? [task] : [])];
  return task ? ['Ada Tugas Pengganti', task] : [];
}

/** What stands in the note of a tile that needs somebody: the first line says what is, the others more. */
function noteOf({ covering, leave }: Lesson): string[] {
  if (!covering) {
    return leave
      ? ['Menunggu Inval / Tugas', 'Klik tentukan pengganti']
      : ['Lewat Batas Toleransi', 'Belum ada catatan aktivitas'];
  }
  const note = substituteNote(covering);
  // The late status is the first line already, so the heading for a lone task is dropped.
  // "Terlambat (15 mnt)" with a task gives two lines, the status and the quoted task; with a
  // substitute as well it gives three.
  if (isLate(covering.status_guru))
    return [covering.status_guru!, ...note.filter(line => line !== 'Ada Tugas Pengganti')];
  return note.length > 0 ? note : [covering.status_guru || 'Kosong', 'Klik tentukan pengganti'];
}

interface LessonTileProps {
  lesson: Lesson;
  now: Date;
  onOpen: () => void;
}

/** One class in one period. */
export function LessonTile({ lesson, now, onOpen }: LessonTileProps) {
  const { slot, covering, leave } = lesson;
  const state = lessonState(lesson, now);
  // The icon pulses only for an empty lesson with neither a record nor a leave; either of them
  // stops it.
  const { hint, sign: Sign, tile, ink } = LOOK[state];
  // An empty list switches the tile to its plain two-line layout. The lines after the first serve
  // as React keys, so they must differ within one tile.
  const note = state === 'present' || state === 'waiting' ? [] : noteOf(lesson);
  // The leave is shown in brackets only until something is recorded for the lesson; from then on
  // the note tells what was found.
  const teacher = formatNamaGuru(teacherOf(slot)) + (leave && !covering ? ` (${leave.status})` : '');
  return (
    <button
      type="button"
      onClick={onOpen}
      className={cx(
        'flex h-full min-h-19 w-full flex-col rounded-card border px-3 py-2 text-left text-xs transition-colors hover:border-edge',
        tile,
      )}
    >
      <span className="flex items-center justify-between gap-2">
        <span className="wrap-anywhere min-w-0 font-semibold text-base leading-snug">{slot.kelas}</span>
        <span role="img" aria-label={hint} title={hint} className={ink}>
          <Sign
            className={cx('size-4', state === 'empty' && !covering && !leave && 'animate-pulse')}
            strokeWidth={2.5}
          />
        </span>
      </span>
      {note.length > 0 ? (
        <>
          <span className="block truncate text-ink/80">
            {slot.mapel} · {teacher}
          </span>
          <span className={cx('block truncate font-semibold', ink)}>{note[0]}</span>
          {note.slice(1).map(line => (
            <span key={line} className="block truncate text-ink/70">
              {line}
            </span>
          ))}
        </>
      ) : (
        <>
          <span className="block truncate">{slot.mapel}</span>
          <span className="block truncate text-muted">{teacher}</span>
        </>
      )}
    </button>
  );
}
