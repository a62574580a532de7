/*
 * Shows a signed-in teacher the lessons of one chosen weekday, each with the reminders of its
 * class. School and period form the scope under which lessons and reminders are fetched
 * separately. The clock decides which weekday is today and which lesson is running, and the ticked
 * reminders are shared by the cards and the notices.
 */
import { useQuery } from '@tanstack/react-query';
import { CalendarX } from 'lucide-react';
import { useState } from 'react';
import { WEEKDAYS, type Weekday, weekdayName } from '@/core/lib/dates';
import { useClock } from '@/core/lib/useClock';
import { usePeriod } from '@/core/lib/usePeriod';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonCard } from '@/ui/Skeleton';
import { useIsUnplanned } from '../shared/hasTimetable';
import { isCurrentBlock, mergeTimetableBlocks, type TimetableBlock } from '../shared/lessonBlocks';
import { NoTimetable } from '../shared/NoTimetable';
import type { TimetableScope } from '../slots';
import { LessonCard } from './LessonCard';
import { ownLessons, ownReminders } from './queries';
import { ReminderPanel } from './ReminderPanel';
import { useDoneReminders } from './useDoneReminders';
import { useLessonNotices } from './useLessonNotices';

/**
 * Monday to Saturday: Sunday comes first in WEEKDAYS and can't be picked.
 */
const DAYS = WEEKDAYS.slice(1);

export function JadwalGuru() {
  const teacher = useSession();
  // Nothing is drawn without a session. The hooks sit in the inner component because they need a
  // teacher and must not be called conditionally.
  return teacher && <DailyTimeline teacher={teacher} />;
}

/** A lesson without times is never in progress here: nobody said when it is. */
const isRunning = (block: TimetableBlock, now: Date) =>
  Boolean(block.jam_mulai && block.jam_selesai_end) && isCurrentBlock(block, now);

/**
 * One array for all renders. A fresh [] each time would look like changed data to whatever
 * compares by reference while a query has no data yet.
 */
const NONE: never[] = [];

function DailyTimeline({ teacher }: { teacher: SessionUser }) {
  const [period] = usePeriod();
  const scope: TimetableScope = { id_sekolah: teacher.id_sekolah, ...period };
  const now = useClock();
  const today = weekdayName(now);
  // Read on the first render alone: when the page stays open past midnight, today moves on but the
  // chosen day stays. Sunday is no option, so it opens on Monday.
  const [hari, setHari] = useState<Weekday>(today === 'Minggu' ? 'Senin' : today);
  const lessons = useQuery(ownLessons(teacher, scope));
  const reminders = useQuery(ownReminders(teacher, scope));
  // Three answers: undefined means not known yet, and the view below then gets no data, so that it
  // doesn't call a day free too early.
  const isUnplanned = useIsUnplanned(teacher, lessons.data);
  const { done, toggle } = useDoneReminders();
  // Gets the lessons of all days, not those of the chosen one, so picking another day leaves the
  // notices as they are.
  useLessonNotices({ slots: lessons.data ?? NONE, reminders: reminders.data ?? NONE, done, now });

  // The timeline waits for the lessons alone. While reminders load or fail, the cards appear
  // without them. The panel beside it gets one class per lesson slot of any day, repeats included.
  return (
    <Page width="text">
      <PageHeader title="Jadwal Harian" note="Kelola jam mengajar dan pengingat kelas Anda." />
      <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,2fr)_minmax(0,1fr)] lg:gap-5">
        <section aria-label="Timeline Mengajar" className="space-y-4">
          <div className="flex items-center justify-between gap-3">
            <h2 className="text-base">Timeline Mengajar</h2>
            <Badge>Dikelola Admin</Badge>
          </div>
          <SegmentedControl
            label="Hari"
            options={DAYS}
            value={hari}
            onChange={setHari}
            wide
            className="max-sm:[&_label]:px-1"
          />
          <AsyncView
            // Nobody is told to rest before it is known that there is a timetable.
            query={isUnplanned === undefined ? { ...lessons, data: undefined } : lessons}
            errorTitle="Jadwal belum bisa dimuat"
            loading={
              <>
                <SkeletonCard />
                <SkeletonCard />
              </>
            }
          >
            {slots => {
              // Has to come before the filter by day: a teacher without a timetable has no lessons
              // on any day and would be told to relax.
              if (isUnplanned)
                return (
                  <Card>
                    <NoTimetable />
                  </Card>
                );
              // Case is ignored, so a stored "SENIN" still falls under "Senin".
              const day = slots.filter(slot => slot.hari.toLowerCase() === hari.toLowerCase());
              if (day.length === 0) return <FreeDay hari={hari} />;
              // A block is marked as running only while the chosen weekday is today's. Reminders
              // go by class, so two blocks of one class on a day show the same ones, and a tick on
              // either changes both.
              return (
                <ol className="space-y-3">
                  {mergeTimetableBlocks(day).map((block, at) => (
                    <LessonCard
                      // biome-ignore lint/suspicious/noArrayIndexKey: an import may have stored one lesson twice
                      key={`${at} ${block.jam_ke} ${block.kelas} ${block.mapel}`}
                      block={block}
                      isCurrent={hari === today && isRunning(block, now)}
                      reminders={(reminders.data ?? NONE).filter(({ kelas }) => kelas === block.kelas)}
                      done={done}
                      onToggle={toggle}
                    />
                  ))}
                </ol>
              );
            }}
          </AsyncView>
        </section>
        <ReminderPanel
          teacher={teacher}
          scope={scope}
          reminders={reminders}
          lessonClasses={(lessons.data ?? NONE).map(({ kelas }) => kelas)}
        />
      </div>
    </Page>
  );
}

function FreeDay({ hari }: { hari: string }) {
  return (
    <Card>
      <EmptyState
        icon={CalendarX}
        title="Hari Kosong"
        text={
          <>
            Bebas tugas mengajar pada hari <b>{hari}</b>. Waktunya bersantai atau membuat materi!
          </>
        }
      />
    </Card>
  );
}
