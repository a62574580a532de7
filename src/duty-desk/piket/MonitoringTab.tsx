/*
 * Shows the lessons of the day one period at a time, beside figures for empty classes and late
 * teachers. MonitoringTab waits for the day to load and hands it to Board, which works out the
 * counts and divides the screen into the period strip, the bar with the state of the period and
 * the tiles. The shown period belongs to the caller: a tap on the strip calls onJam, and the new
 * jam comes back as a prop. Board itself remembers only which overlay is open.
 */
import { CalendarDays, CalendarOff, CircleCheck, ClipboardCheck, Zap } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { ifRecorded } from '@/core/lib/coverage';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { useIsUnplanned } from '@/timetable/shared/hasTimetable';
import { NoTimetable } from '@/timetable/shared/NoTimetable';
import { AsyncView, type Loadable } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { Notice } from '@/ui/Notice';
import { ScrollStrip } from '@/ui/ScrollStrip';
import { Skeleton } from '@/ui/Skeleton';
import {
  arrivalsOf,
  guruTerlambatCount,
  kelasKosongList,
  type Lesson,
  openLessons,
  ringkasanJam,
  runningLesson,
} from '../shared/dutyDay';
import type { PiketDayState } from '../shared/useDutyDay';
import { EmptyClassSheet } from './EmptyClassSheet';
import { inputOtomatisJam, menuInputOtomatis } from './inputOtomatis';
import { JadwalPerKelasModal } from './JadwalPerKelasModal';
import { LessonTile } from './LessonTile';
import { useDeskWork } from './mutations';

interface MonitoringTabProps {
  user: SessionUser;
  day: Loadable<PiketDayState>;
  now: Date;
  /** The period that runs now. */
  running: number | null;
  /** The period that is shown. */
  jam: number;
  /**
   * Has to lead to a new jam, since no copy of the period is kept here; otherwise a tap on the
   * strip changes nothing.
   */
  onJam: (jam: number) => void;
  /**
   * Called for a tapped tile and for a lesson picked in the sheet of empty classes.
   */
  onOpen: (slot: DaySlot) => void;
  /**
   * Reached in two ways: by the figure for late teachers and by the Rekap Guru button.
   */
  onRecap: () => void;
}

/** Which classes have no teacher, period by period. */
export function MonitoringTab({ day, ...rest }: MonitoringTabProps) {
  return (
    <AsyncView
      query={day}
      errorTitle="Jadwal dan jurnal hari ini belum bisa dimuat"
      loading={
        <div className="grid grid-cols-2 gap-3 lg:grid-cols-6">
          {Array.from({ length: 18 }, (_, tile) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the tiles are all alike
            <Skeleton key={tile} className="h-19 rounded-card" />
          ))}
        </div>
      }
    >
      {data => <Board day={data} {...rest} />}
    </AsyncView>
  );
}

/**
 * The day has arrived by now, so nothing in here deals with loading. A holiday adds a notice and
 * blanks the first figure, but does not hide the periods: whether those appear depends on the
 * slots and on isUnplanned.
 */
function Board({
  user,
  day,
  now,
  running,
  jam,
  onJam,
  onOpen,
  onRecap,
}: Omit<MonitoringTabProps, 'day'> & { day: PiketDayState }) {
  // One value for both overlays, so they can't be open together.
  const [open, setOpen] = useState<'kosong' | 'jadwal' | null>(null);
  // Locks both buttons for automatic input, the general menu and the one for the shown period, so
  // that no second run starts from here while desk work is going on.
  const { isBusy } = useDeskWork();
  const { lessons, slots } = day;
  // Can hold lessons of several periods; it fills the sheet and marks the periods in the strip.
  // The figure counts the running lesson alone, so it can show 0 and still open the sheet because
  // of another period.
  const empty = kelasKosongList(lessons, now);
  const current = runningLesson(lessons, now);
  // Shown as a number only when there is a timetable, no holiday and current.isKnown holds;
  // otherwise a dash stands there, so that a count nobody can vouch for does not read as zero. At
  // zero the note says "aman" only if openLessons has nothing to report.
  const waiting = current.kosong.length;
  const late = guruTerlambatCount(slots, day.entries, day.staff);
  // The figure asks for exactly false, so an answer that is still undefined gives a dash. The
  // board below replaces the periods with NoTimetable only for a true answer.
  const isUnplanned = useIsUnplanned(user, slots);

  return (
    <div className="grid items-start gap-4 lg:grid-cols-[15.5rem_1fr]">
      <aside className="space-y-3">
        <Figures
          label="Keadaan sekarang"
          className="lg:grid-cols-1"
          figures={[
            {
              key: 'kosong',
              label: 'Kelas Kosong',
              value: isUnplanned === false && !day.holiday && current.isKnown ? waiting : '–',
              note:
                (isUnplanned !== false && 'tanpa jadwal') ||
                (day.holiday && 'libur') ||
                (waiting > 0 ? 'butuh inval' : (openLessons(current) ?? 'aman')),
              tone: waiting > 0 ? 'trouble' : undefined,
              onClick: empty.length > 0 ? () => setOpen('kosong') : undefined,
            },
            {
              key: 'terlambat',
              label: 'Guru Terlambat',
              value: late,
              note:
                late > 0
                  ? 'presensi & kelas'
                  : ifRecorded(arrivalsOf(slots, day.staff), 'tepat waktu').toLowerCase(),
              tone: late > 0 ? 'attention' : undefined,
              onClick: onRecap,
            },
          ]}
        />
        <div className="grid grid-cols-[auto_auto_auto] gap-2 lg:grid-cols-1">
          <Button
            icon={ClipboardCheck}
            onClick={onRecap}
            className="max-lg:px-1 lg:justify-start max-lg:[&>svg]:hidden"
          >
            Rekap Guru
          </Button>
          <Button
            icon={CalendarDays}
            onClick={() => setOpen('jadwal')}
            className="max-lg:px-1 lg:justify-start max-lg:[&>svg]:hidden"
          >
            Jadwal Kelas
          </Button>
          <Button
            icon={Zap}
            title="Menu Input Otomatis Hadir Massal"
            disabled={isBusy}
            onClick={() => void menuInputOtomatis(user, lessons, jam)}
            className="max-lg:px-1 lg:justify-start max-lg:[&>svg]:hidden"
          >
            Input Otomatis
          </Button>
        </div>
      </aside>

      <section className="min-w-0 space-y-3">
        <header className="flex flex-wrap items-baseline gap-x-3">
          <h2 className="text-base">Monitoring Kelas</h2>
          {running !== null && day.slots.length > 0 && !day.holiday && (
            <p className="text-muted text-sm">Jam berjalan: Ke-{running}</p>
          )}
        </header>
        {day.holiday && <Notice title={`Hari libur: ${day.holiday}`} />}
        {isUnplanned ? (
          <NoTimetable />
        ) : slots.length === 0 ? (
          <EmptyState
            icon={CalendarOff}
            title="Belum Ada Jadwal"
            text="Tidak ada jadwal KBM yang ditemukan untuk hari ini."
          />
        ) : (
          <>
            <Periods slots={slots} empty={empty} running={running} jam={jam} onJam={onJam} />
            <PeriodBar lessons={lessons} jam={jam} running={running}>
              {count => (
                <Button
                  icon={Zap}
                  size="sm"
                  disabled={isBusy}
                  onClick={() => void inputOtomatisJam(user, lessons, jam)}
                >
                  Input Otomatis Jam {jam}
                  <Badge tone="attention">{count} Kelas</Badge>
                </Button>
              )}
            </PeriodBar>
            <Tiles lessons={lessons} jam={jam} now={now} onOpen={onOpen} />
          </>
        )}
      </section>

      {open === 'kosong' && (
        <EmptyClassSheet
          lessons={empty}
          jam={current.jam}
          unchecked={current.belumDicek}
          onOpen={slot => {
            // The picked lesson may belong to another period than the one on screen. The sheet
            // closes and the board moves to that period along with opening the lesson, so its tile
            // is among those shown behind it.
            setOpen(null);
            onJam(slot.jam_ke);
            onOpen(slot);
          }}
          onClose={() => setOpen(null)}
        />
      )}
      {open === 'jadwal' && <JadwalPerKelasModal slots={slots} onClose={() => setOpen(null)} />}
    </div>
  );
}

interface PeriodsProps {
  slots: readonly DaySlot[];
  /**
   * Needed only for the period numbers in it: one empty class is enough to mark its period.
   */
  empty: readonly Lesson[];
  running: number | null;
  jam: number;
  onJam: (jam: number) => void;
}

function Periods({ slots, empty, running, jam, onJam }: PeriodsProps) {
  // Many classes share a period, so the set leaves one button for each. The compare function is
  // needed because a plain sort goes by text and would put 10 before 2: periods 2, 10, 1, 2 become
  // 1, 2, 10.
  const periods = [...new Set(slots.map(({ jam_ke }) => jam_ke))].sort((a, b) => a - b);
  const withEmpty = new Set(empty.map(({ slot }) => slot.jam_ke));
  return (
    <ScrollStrip
      label="Jam pelajaran"
      current={jam}
      className="max-lg:sticky max-lg:-top-4 max-lg:z-10 max-lg:bg-page max-lg:py-2"
    >
      {periods.map(period => {
        // With no period running this is null, which equals no period, so no button is marked as
        // running.
        const isRunning = period === running;
        // Running comes before empty: a running period that also has an empty class gets the hint
        // and dot colour of the running one. Without a hint there is no dot at all.
        const hint = isRunning ? 'Jam Berjalan' : withEmpty.has(period) ? 'Ada Kelas Kosong' : undefined;
        return (
          <button
            key={period}
            type="button"
            title={hint}
            aria-pressed={period === jam}
            onClick={() => onJam(period)}
            className={cx(
              'flex min-h-control items-center gap-1.5 whitespace-nowrap rounded-full border px-3.5 font-medium text-sm tabular-nums',
              period === jam
                ? 'border-accent bg-accent text-white'
                : 'border-edge/70 bg-card hover:border-edge',
            )}
          >
            Jam {period}
            {hint && (
              <span
                className={cx(
                  'size-2 animate-pulse rounded-full ring-2 ring-card',
                  isRunning ? 'bg-trouble' : 'bg-chart-3',
                )}
              />
            )}
          </button>
        );
      })}
    </ScrollStrip>
  );
}

interface PeriodBarProps {
  lessons: readonly Lesson[];
  jam: number;
  running: number | null;
  /** What can be done about lessons that nobody has looked at. */
  children: (unchecked: number) => ReactNode;
}

/**
 * The children are a function, called only while lessons are unchecked and given their number.
 * This way the bar does the counting, and Board decides what the button does.
 */
function PeriodBar({ lessons, jam, running, children }: PeriodBarProps) {
  // Twelve classes with ten present and none unchecked read "12 Kelas • 10 Hadir • Selesai", with
  // a plain line that all classes are checked; with twelve present the line is green and says that
  // all teachers came. The tests for total above zero matter in a period without classes, where 0
  // present of 0 would otherwise pass for everybody present.
  const { total, hadir, belumDicek } = ringkasanJam(lessons, jam);
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <p className="text-sm">
        <b className="font-semibold">Jam Pelajaran Ke-{jam}</b>{' '}
        {jam === running && <Badge tone="accent">Sedang Berjalan</Badge>}
        <span className="block text-muted tabular-nums">
          {total} Kelas • {hadir} Hadir
          {belumDicek > 0 ? ` • ${belumDicek} Belum dicek` : total > 0 && ' • Selesai'}
        </span>
      </p>
      {belumDicek > 0
        ? children(belumDicek)
        : total > 0 && (
            <span className={cx('flex items-center gap-1.5 text-sm', hadir === total && 'text-good')}>
              <CircleCheck className="size-4" />{' '}
              {hadir === total ? `Semua Guru Jam ${jam} Hadir` : `Semua Kelas Jam ${jam} Sudah Dicek`}
            </span>
          )}
    </div>
  );
}

/**
 * Takes the lessons of the whole day; the choice of period is made inside.
 */
interface TilesProps {
  lessons: readonly Lesson[];
  jam: number;
  now: Date;
  /**
   * Gets the slot alone, not the lesson with its record.
   */
  onOpen: (slot: DaySlot) => void;
}

function Tiles({ lessons, jam, now, onOpen }: TilesProps) {
  // The period comes from the caller and need not occur in the timetable. If the lessons cover
  // periods 1 to 8 and jam is 9, nothing is left here, and a message asks for another period
  // instead of leaving a blank space.
  const shown = lessons.filter(({ slot }) => slot.jam_ke === jam);
  if (shown.length === 0)
    return (
      <EmptyState
        icon={CalendarOff}
        title={`Tidak ada jadwal KBM pada Jam ke-${jam}`}
        text="Silakan pilih jam pelajaran lain pada navigasi di atas."
      />
    );
  return (
    <ul className="grid grid-cols-2 gap-2 sm:grid-cols-3 xl:grid-cols-6">
      {shown.map(lesson => (
        <li key={lesson.slot.id} className="min-w-0">
          <LessonTile lesson={lesson} now={now} onOpen={() => onOpen(lesson.slot)} />
        </li>
      ))}
    </ul>
  );
}
