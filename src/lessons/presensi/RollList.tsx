import { memo, useCallback, useLayoutEffect, useRef } from 'react';
import { scrollToHeight } from '@/core/app/pageScroll';
import { ATTENDANCE_TONES, type AttendanceStatus } from '@/core/lib/attendance';
import { isNewTransfer } from '@/core/lib/students';
import { buzz } from '@/core/widgets/buzz';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { Person } from '@/ui/Person';
import { StatusButtons } from '@/ui/StatusButtons';
import { type Permit, permitBadge } from '../shared/permits';
import { type Marks, nextUnmarked, type Student } from './marks';

const LABELS: [status: AttendanceStatus, label: string][] = [
  ['Hadir', 'HADIR'],
  ['Terlambat', 'TELAT'],
  ['Izin', 'IZIN'],
  ['Sakit', 'SAKIT'],
  ['Alpha', 'ALPHA'],
];
const ATTENDANCE_STATUS_BUTTONS = LABELS.map(([value, label]) => ({
  value,
  label,
  tone: ATTENDANCE_TONES[value],
}));

export interface RollStudent extends Student {
  tgl_masuk: string | null;
  sekolah_asal: string | null;
}

/** The buttons and not the row: badges make some rows higher. */
const buttonsOf = (nis: string) => document.querySelector(`#student-row-${CSS.escape(nis)} fieldset`);

interface RollListProps {
  roll: readonly RollStudent[];
  permits: readonly Permit[];
  marks: Marks;
  /** Shown, but not to be marked by this user. */
  isReadOnly: boolean;
  /** What was recorded stands beside each name, and nothing can be changed any more. */
  isRecorded: boolean;
  onMark: (nis: string, status: AttendanceStatus) => void;
}

/** The whole roll, each student with the five statuses a tap away. */
export function RollList({ roll, permits, marks, isReadOnly, isRecorded, onMark }: RollListProps) {
  function mark(nis: string, status: AttendanceStatus) {
    buzz();
    const top = buttonsOf(nis)?.getBoundingClientRect().top ?? 0;
    onMark(nis, status);
    const next = nextUnmarked(roll, { ...marks, [nis]: status }, nis);
    // The next student's buttons come to where these stood, and the thumb stays in its place.
    if (next && top > 0) setTimeout(() => scrollToHeight(buttonsOf(next.nis), top), 50);
  }
  // The same for all drawings, so that a tap draws one row and not the whole roll.
  const latest = useRef(mark);
  useLayoutEffect(() => {
    latest.current = mark;
  });
  const markLatest = useCallback<typeof mark>((nis, status) => latest.current(nis, status), []);
  return (
    <ul className="divide-y divide-line">
      {roll.map(student => (
        <RollRow
          key={student.nis}
          student={student}
          permit={permits.find(({ nis }) => nis === student.nis)}
          mark={marks[student.nis]}
          isReadOnly={isReadOnly}
          isRecorded={isRecorded}
          onMark={markLatest}
        />
      ))}
    </ul>
  );
}

interface RollRowProps extends Pick<RollListProps, 'isReadOnly' | 'isRecorded' | 'onMark'> {
  student: RollStudent;
  permit: Permit | undefined;
  mark: AttendanceStatus | undefined;
}

const RollRow = memo(({ student, permit, mark, isReadOnly, isRecorded, onMark }: RollRowProps) => (
  <li
    id={`student-row-${student.nis}`}
    // A layer of its own each: a tap would repaint all rows.
    className={cx('isolate items-center gap-4 px-3 py-2 md:flex md:px-5', isRecorded && 'flex')}
  >
    <RollName student={student} permit={permit} />
    {isRecorded ? (
      <Recorded status={mark} />
    ) : (
      <StatusButtons
        label={student.nama}
        options={ATTENDANCE_STATUS_BUTTONS}
        value={mark}
        onChange={status => onMark(student.nis, status)}
        disabled={isReadOnly}
        // Whole words, also in large type on a small phone.
        className="max-md:auto-cols-[minmax(max-content,1fr)]! max-md:gap-1! max-md:*:px-0! md:w-92"
      />
    )}
  </li>
));

/** Nobody who looks through a saved roll searches for those who were there. */
function Recorded({ status }: { status: AttendanceStatus | undefined }) {
  if (!status) return <span className="text-faint text-sm">Kosong</span>;
  if (status === 'Hadir') return <span className="font-medium text-good text-sm">Hadir</span>;
  return <Badge tone={ATTENDANCE_TONES[status]}>{status}</Badge>;
}

function RollName({ student, permit }: { student: RollStudent; permit: Permit | undefined }) {
  const leave = permit && permitBadge(permit);
  return (
    <Person
      name={student.nama.toUpperCase()}
      note={`NIS: ${student.nis}`}
      className="flex-1 max-md:has-[+fieldset]:mb-1.5"
    >
      {isNewTransfer(student) && <Badge tone="info">🔄 Mutasi Masuk</Badge>}
      {leave && (
        <Badge
          tone={leave.tone}
          className={cx('max-w-full whitespace-normal', leave.tone !== 'good' && 'animate-pulse')}
        >
          {leave.text}
        </Badge>
      )}
    </Person>
  );
}
