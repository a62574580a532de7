/*
 * Runs the teacher's attendance page for today. The day's data, the row queued on the device, the
 * clock and the live position are gathered into one set of facts, from which the card decides what
 * it shows and whether its button works. Holding the button and sending a leave request go through
 * the same gate, so neither can start while the other is under way. When the position fails, a
 * prompt takes the card's place and the header and history disappear, but leave can still be asked
 * for.
 */
import { useQuery } from '@tanstack/react-query';
import { ChevronRight, FileHeart } from 'lucide-react';
import { useRef, useState } from 'react';
import { useBranding } from '@/core/branding/BrandingProvider';
import { useClock } from '@/core/lib/useClock';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { cx } from '@/ui/cx';
import { ErrorState } from '@/ui/ErrorState';
import { haversineMeters } from '../gps/gpsRules';
import { useLiveGps } from '../gps/useLiveGps';
import { AttendanceHeader } from './AttendanceHeader';
import { CheckInCard } from './CheckInCard';
import type { CheckInFacts } from './checkInView';
import { dayState, tooEarlyToLeave } from './dayRules';
import { LeavePanel } from './LeavePanel';
import { LocationPrompt } from './LocationPrompt';
import { MonthHistory } from './MonthHistory';
import { teacherDay, useQueuedDay } from './queries';
import { submitAttendance } from './submitAttendance';

export function AbsensiGuru() {
  // Without a user nothing is drawn. A user without a school gets the error, as the queries
  // further down need a whole session.
  const user = useSession();
  if (user && !user.id_sekolah)
    return <ErrorState title="Sesi tidak valid, harap login ulang." text={null} />;
  return user && <TeacherAbsensi user={user} />;
}

/** Check-in and leave request are one at a time: both write the day's only row. */
function useOneAtATime() {
  // The ref closes the gate at once, even for a second call before the next render. The state is
  // there for drawing: it greys out the buttons.
  const isRunning = useRef(false);
  const [isSending, setSending] = useState(false);
  async function send<T>(work: () => Promise<T>): Promise<T | undefined> {
    // A call that is turned away resolves to undefined and its work is never started.
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setSending(true);
    try {
      // The await matters: without it the gate would open again as soon as the work had begun, not
      // when it had ended.
      return await work();
    } finally {
      // In finally, so that work that fails does not leave the page locked.
      isRunning.current = false;
      setSending(false);
    }
  }
  return { isSending, send };
}

function TeacherAbsensi({ user }: { user: SessionUser }) {
  const today = useToday();
  const now = useClock();
  const gps = useLiveGps();
  const { poweredBy } = useBranding();
  const day = useQuery(teacherDay(user, today));
  const queued = useQueuedDay(user, today);
  const { isSending, send } = useOneAtATime();
  // `opening` counts up with each opening and serves as the panel's key. Closing leaves it alone,
  // so the form is not reset while it slides away.
  const [leave, setLeave] = useState({ isOpen: false, opening: 0 });

  // Until data arrives the defaults assume a school point that is set and the teacher's own
  // device, so that no warning flashes up during loading.
  const {
    config,
    schoolPoint = 'set',
    jadwalData,
    riwayatData,
    absenData,
    validDevice = true,
  } = day.data ?? {};
  // The school's row wins; the queued one fills in only while the school has none.
  const row = absenData ?? queued;
  const state = dayState(row);
  const slots = jadwalData ?? [];
  // What the device remembers is shown at once, but nobody acts on it before the school has been asked.
  const isLoading = !day.isFetchedAfterMount;
  // The distance stays null until both a position and the school's latitude are known. Leaving too
  // early is asked only in state "in", and only once the school's settings are there.
  const facts: CheckInFacts = {
    gps,
    distance: gps.coordinates && config?.lat ? haversineMeters(gps.coordinates, config) : null,
    radius: config?.radius_meter ?? 0,
    schoolPoint,
    isLoading,
    isSending,
    isOwnDevice: validDevice,
    state,
    status: row?.status ?? '',
    isTooEarly: state === 'in' && !!config && tooEarlyToLeave(now, config, slots) !== null,
  };
  // The queued day goes in front of the history only if the history has loaded and the school has
  // no row for today: 5 rows become 6. Once the school has the row, adding it would show the day
  // twice. Null means that no history could be had.
  const days = riwayatData && queued && !absenData ? [queued, ...riwayatData] : (riwayatData ?? null);

  // Offered only after the school has answered, and only while the day has no row that counts; a
  // check-in or an earlier request takes the card away.
  const leaveCard = !isLoading && state === 'none' && (
    <button
      type="button"
      disabled={isSending}
      onClick={() => setLeave(({ opening }) => ({ isOpen: true, opening: opening + 1 }))}
      className="flex w-full items-center gap-3 rounded-card border border-line bg-card px-4 py-3 text-left transition-colors hover:border-edge disabled:opacity-50"
    >
      <FileHeart className="size-6 shrink-0 text-care" />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-sm">Tidak Bisa Hadir?</span>
        <span className="block text-muted text-sm">Ajukan Surat Izin / Sakit di sini</span>
      </span>
      <ChevronRight className="size-5 shrink-0 text-faint" />
    </button>
  );

  return (
    <div className="mx-auto max-w-5xl space-y-3 px-4 pt-[calc(var(--safe-top)+0.75rem)] pb-[calc(var(--safe-bottom)+1rem)] sm:px-6 lg:space-y-5 lg:pt-5">
      {!gps.error && <AttendanceHeader user={user} today={today} />}
      <main
        className={cx(
          'grid items-start gap-3 lg:gap-5',
          gps.error ? 'mx-auto max-w-md' : 'lg:grid-cols-[440px_minmax(0,1fr)]',
        )}
      >
        <div className="min-w-0 space-y-3">
          {gps.error ? (
            <LocationPrompt user={user} reason={gps.error} onRetry={gps.requestGPS} />
          ) : (
            <CheckInCard
              row={row}
              facts={facts}
              onHeld={() =>
                config &&
                void send(() => submitAttendance({ user, row, config, slots, coordinates: gps.coordinates }))
              }
            />
          )}
          {/* Whoever lies ill at home has no reason to share a position. */}
          {leaveCard}
        </div>
        {!gps.error && (
          <MonthHistory
            days={days}
            isLoading={day.isLoading}
            isFetching={day.isFetching}
            onRetry={() => void day.refetch()}
          />
        )}
      </main>
      <footer className="text-center text-muted text-xs">
        <p>Powered by {poweredBy}</p>
        <p>Sistem Informasi Akademik Terpadu</p>
      </footer>
      <LeavePanel
        // Every opening begins with an empty form.
        key={leave.opening}
        user={user}
        open={leave.isOpen}
        slots={jadwalData ?? null}
        send={send}
        onClose={() => setLeave(({ opening }) => ({ isOpen: false, opening }))}
      />
    </div>
  );
}
