/*
 * Shows the teacher's lessons of today, with the running one highlighted and a badge where
 * homework is due. The caller passes single periods already narrowed down to today. They are
 * merged into blocks, and each block becomes one Lesson row. Homework comes from a separate shared
 * query and is matched to the blocks here, so the lessons don't wait for it.
 */
import { CalendarX, Radio } from 'lucide-react';
import { Link } from 'react-router';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { weekdayName } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { homeworkFor } from '@/timetable/shared/homework';
import {
  isCurrentBlock,
  type LessonSlot,
  mergeTimetableBlocks,
  type TimetableBlock,
} from '@/timetable/shared/lessonBlocks';
import { useTugasCount } from '@/timetable/shared/useTugasCount';
import type { Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { ButtonLink } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { ListCard } from '@/ui/ListCard';
import { SkeletonRows } from '@/ui/Skeleton';

interface LessonProps {
  block: TimetableBlock;
  /**
   * Decided by the parent from its `now`; the row doesn't look at the time itself.
   */
  isCurrent: boolean;
  /** Due around this lesson. */
  homework: { id: string; judul: string } | undefined;
}

function Lesson({ block, isCurrent, homework }: LessonProps) {
  // A block from period 3 to 4 is labelled "3-4", one that starts and ends in period 3 just "3".
  // The clock times appear if both are known, so there is never half a range.
  const { jam_ke, jam_ke_end, jam_mulai, jam_selesai_end, mapel, ruang, kelas } = block;
  // A room that is missing, blank or "-" is replaced by the class name, so the line still says
  // where to go: " Lab " gives "Ruang Lab", "-" in class X-1 gives "Ruang X-1".
  const room = ruang?.trim();
  return (
    <li
      aria-current={isCurrent ? 'time' : undefined}
      className={cx('flex items-center gap-3 px-4 py-3 lg:px-5', isCurrent && 'bg-accent-soft')}
    >
      <span
        className={cx(
          'w-12 shrink-0 rounded-control py-1 text-center leading-tight',
          isCurrent ? 'bg-accent text-white' : 'bg-sunken',
        )}
      >
        <span className="block text-[11px]">Jam</span>
        <span className="block font-semibold tabular-nums">
          {jam_ke_end > jam_ke ? `${jam_ke}-${jam_ke_end}` : jam_ke}
        </span>
      </span>
      <span className="min-w-0 flex-1">
        <span className="block font-medium">
          {mapel}
          {isCurrent && (
            <Radio
              className="-mt-0.5 ml-2 inline size-4.5 animate-pulse text-accent"
              aria-label="Berlangsung"
            />
          )}
          {homework && (
            <Link
              to={`/penugasan?id=${homework.id}`}
              title={`Ada tugas PR "${homework.judul}" untuk kelas ini. Klik untuk verifikasi.`}
              className="ml-2"
            >
              <Badge tone="attention">Tagihan PR</Badge>
            </Link>
          )}
        </span>
        <span className="block text-muted text-sm tabular-nums">
          Ruang {room && room !== '-' ? room : kelas}
          {jam_mulai && jam_selesai_end && (
            <>
              {' • '}
              <span className="whitespace-nowrap">
                {jam_mulai}–{jam_selesai_end}
              </span>
            </>
          )}
        </span>
      </span>
      <Badge>{kelas}</Badge>
    </li>
  );
}

interface TodaysLessonsProps {
  record: SessionUser;
  /**
   * Today's periods in order of jam_ke. Nothing is filtered here, so a whole week would be shown
   * as one day.
   */
  query: Loadable<LessonSlot[]>;
  /** Nobody has lessons yet. */
  isUnplanned: boolean;
  /**
   * Names the day in the note and picks the current block. It must be the same moment by which the
   * caller chose the periods, or the note and the list could belong to different days around
   * midnight.
   */
  now: Date;
  /** How many the teacher has, once known. */
  subjects: number | undefined;
}

export function TodaysLessons({ record, query, isUnplanned, now, subjects }: TodaysLessonsProps) {
  // Undefined until loaded; the rows then appear without the homework badge and gain it later.
  const { data: homework } = useTugasCount();
  // A teacher can have several classes in the same period, so the key of a row joins the period
  // with the class.
  return (
    <ListCard
      className="flex-1"
      title="Jadwal Mengajar"
      note={`Hari ${weekdayName(now)}${subjects === undefined ? '' : ` • ${subjects} mapel`}`}
      actions={
        mayOpenPath(record, '/jadwal') && (
          <ButtonLink to="/jadwal" variant="ghost" size="sm">
            Lihat Semua
          </ButtonLink>
        )
      }
      query={query}
      errorTitle="Jadwal belum bisa dimuat"
      loading={<SkeletonRows rows={2} />}
      icon={CalendarX}
      empty={isUnplanned ? 'Jadwal pelajaran semester ini belum disusun' : 'Tidak ada jadwal hari ini'}
    >
      {slots => (
        <ul className="divide-y divide-line border-line border-t">
          {mergeTimetableBlocks(slots).map(block => (
            <Lesson
              key={`${block.jam_ke} ${block.kelas}`}
              block={block}
              isCurrent={isCurrentBlock(block, now)}
              homework={homework && homeworkFor(block, homework)}
            />
          ))}
        </ul>
      )}
    </ListCard>
  );
}
