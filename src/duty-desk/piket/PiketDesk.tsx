/*
 * Runs the duty desk screen: it joins the session, the clock and the day's data and hands them to
 * the three tabs and the dialogs. `PiketDesk` waits for a signed-in user; `Desk` holds the state
 * that the parts share, namely the tab, the period on the board, the class whose form is open and
 * the open dialog. The tabs change that state through the callbacks passed to them. `useRadar` can
 * move it without a tap, by handing over a slot.
 */
import { useQuery } from '@tanstack/react-query';
import { Bell, BookOpenCheck, ClipboardList, FileText, Megaphone, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { usePlace } from '@/core/app/usePlace';
import { useBranding } from '@/core/branding/BrandingProvider';
import { firstName } from '@/core/lib/greeting';
import { useClock } from '@/core/lib/useClock';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { schoolRoll } from '@/discipline/shared/roll';
import { RekapAbsensiGuruModal } from '@/teacher-attendance/shared/RekapAbsensiGuruModal';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { lessonPeriodAt } from '@/timetable/shared/lessonClock';
import { CountMark } from '@/ui/CountMark';
import { cx } from '@/ui/cx';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { PageHeader } from '@/ui/PageHeader';
import type { Place } from '@/ui/places';
import { leaveWithTasks } from '../shared/dutyDay';
import { useDutyDay } from '../shared/useDutyDay';
import { IzinTab } from './IzinTab';
import { KondisiKelasModal } from './KondisiKelasModal';
import { LaporanTab } from './LaporanTab';
import { MonitoringTab } from './MonitoringTab';
import { PanggilSiswaModal } from './PanggilSiswaModal';
import { PemberitahuanInvalModal } from './PemberitahuanInvalModal';
import { useLiveDesk } from './queries';
import { useRadar } from './useRadar';

/**
 * The ids do double duty: they are the value that `usePlace` keeps and what the body compares to
 * pick a tab.
 */
const MONITORING: Place = { id: 'monitoring', label: 'KBM', icon: BookOpenCheck };
const PERMITS: Place = { id: 'izin', label: 'Izin', icon: ClipboardList };
const REPORTS: Place = { id: 'laporan', label: 'Laporan', icon: FileText };
const PLACES = [MONITORING, PERMITS, REPORTS];
const MENU = [{ label: 'Meja Piket', places: PLACES }];

/**
 * Built once at load rather than at each render; it gives day and short month, such as '5 Mei'.
 */
const headDay = new Intl.DateTimeFormat('id', { day: 'numeric', month: 'short' });

/** The desk where a school day is kept running: which class has no teacher, who is out, who is called. */
export function PiketDesk() {
  // Without a session nothing is drawn. The school as `key` remounts the desk when the school
  // changes, so a period, form or dialog of one school can't carry over to another.
  const user = useSession();
  return user && <Desk key={user.id_sekolah} user={user} />;
}

function Desk({ user }: { user: SessionUser }) {
  const today = useToday();
  const now = useClock();
  const { appName } = useBranding();
  const day = useDutyDay(user, today);
  useLiveDesk(user.id_sekolah);
  // Without a connection permits are still written, for students whom this device knows.
  useQuery(schoolRoll(user.id_sekolah));

  const [place, setPlace] = usePlace('tab', MONITORING.id);
  // Chosen once; from then on the board stays where the duty teacher has put it.
  const [chosen, setJam] = useState<number | null>(null);
  // The running period follows the clock, while `jam`, the period on the board, doesn't: with 3
  // chosen, the start of period 4 moves `running` alone.
  const running = lessonPeriodAt(now);
  // Outside lesson hours the day's first slot stands in: no running period and slots that begin at
  // 2 give 2. A day without slots gives null.
  const first = running ?? day.data?.slots[0]?.jam_ke ?? null;
  // Setting state during render makes React render again before it draws the children. The null
  // check ends that after one round, and waiting for `day.data` keeps the choice open until the
  // slots are there.
  if (chosen === null && first !== null && day.data) setJam(first);
  // Period 1 is the last resort, for a day without slots or one still loading outside lesson
  // hours.
  const jam = chosen ?? first ?? 1;

  // Kept apart from `open`, so a class's form can stand while one of the other dialogs opens.
  const [condition, setCondition] = useState<DaySlot | null>(null);
  // One value for three dialogs: opening one replaces another.
  const [open, setOpen] = useState<'panggil' | 'inval' | 'rekap' | null>(null);
  const close = () => setOpen(null);

  // A slot that the radar reports brings its period onto the board, even over a choice made by
  // hand.
  useRadar(user, today, day.data, slot => {
    setJam(slot.jam_ke);
    // The tab stays, and with it what somebody is writing there; so does another class's form.
    setCondition(current => current ?? slot);
  });

  // On a computer the same claim would make Escape leave the tab.
  useCustomBack(() => setPlace(MONITORING.id), isNative() && place !== MONITORING.id);

  // Worked out anew at each render, so that the bell's count and the dialog's list agree; until
  // the day has loaded it is empty and the bell stays still.
  const tasks = day.data ? leaveWithTasks(day.data.staff, day.data.slots) : [];
  return (
    <ModuleFrame
      menu={MENU}
      bar={PLACES}
      barMenu={[]}
      chosen={place}
      onChoose={setPlace}
      header={tabs => (
        <PageHeader
          module={ShieldCheck}
          back="/"
          title={`Halo, ${firstName(user.nama)}`}
          note={
            <>
              Tim Meja Piket <span className="max-sm:hidden">· {user.username} </span>
              <span className="whitespace-nowrap">· {headDay.format(now)}</span>
              <span className="max-lg:hidden"> · {appName} Piket</span>
            </>
          }
          actions={
            <>
              {tabs}
              <button
                type="button"
                aria-label={
                  tasks.length > 0 ? `Pemberitahuan Inval, ${tasks.length} guru` : 'Pemberitahuan Inval'
                }
                title="Pemberitahuan Inval"
                onClick={() => setOpen('inval')}
                className="relative grid size-11 place-items-center rounded-control hover:bg-white/15"
              >
                <Bell className={cx('size-5.5', tasks.length > 0 && 'origin-top animate-ring')} />
                <CountMark count={tasks.length} className="top-1 right-0.5" />
              </button>
            </>
          }
          // Beside the bell a phone has less room for the name.
          className="py-3.5! max-sm:[&_div:has(>h1)]:basis-32"
        />
      )}
    >
      {/* Room for the round button below the last card. */}
      <div className="pb-18">
        {place === MONITORING.id && (
          <MonitoringTab
            user={user}
            day={day}
            now={now}
            running={running}
            jam={jam}
            onJam={setJam}
            onOpen={setCondition}
            onRecap={() => setOpen('rekap')}
          />
        )}
        {place === PERMITS.id && <IzinTab user={user} today={today} />}
        {place === REPORTS.id && <LaporanTab user={user} today={today} now={now} day={day} />}
      </div>

      <button
        type="button"
        aria-label="Panggil Siswa"
        title="Panggil Siswa"
        onClick={() => setOpen('panggil')}
        className="accent-gradient fixed right-4 bottom-[calc(var(--safe-bottom)+6rem+var(--notices-room,0px))] z-bar grid size-14 place-items-center rounded-full shadow-float active:scale-95 md:right-6 md:bottom-6"
      >
        <Megaphone className="size-6" />
      </button>

      {condition && day.data && (
        <KondisiKelasModal
          key={condition.id}
          user={user}
          slot={condition}
          day={day.data}
          onClose={() => setCondition(null)}
        />
      )}
      {open === 'panggil' && <PanggilSiswaModal user={user} onClose={close} />}
      {open === 'inval' && <PemberitahuanInvalModal teachers={tasks} onClose={close} />}
      <RekapAbsensiGuruModal isOpen={open === 'rekap'} onClose={close} user={user} />
    </ModuleFrame>
  );
}
