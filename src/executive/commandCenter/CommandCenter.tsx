/*
 * Builds the executive dashboard around one chosen day. That day goes into useCommandCenter, and
 * the one data object it returns feeds the figures at the top, the tabs, the side panels and the
 * PDF button. Figures can also lead onward: a tap opens a panel or switches to a tab and scrolls
 * to a part of it. The chosen tab and the drawn tab are kept apart, so the scroll has to wait
 * until the drawn one has caught up.
 */
import { ChartNoAxesCombined, FileDown, Sparkles } from 'lucide-react';
import { lazy, Suspense, useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { useNeloBriefing } from '@/assistant/shared/useNeloBriefing';
import { usePlace } from '@/core/app/usePlace';
import { useNewest } from '@/core/backend/useNewest';
import { todayWib } from '@/core/lib/dates';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { Button } from '@/ui/Button';
import { DateField } from '@/ui/DateField';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Tabs } from '@/ui/Tabs';
import { useIsPhone } from '@/ui/useMediaQuery';
import type { GuruGroup } from '../shared/teacherRadar';
import { AcademicTab } from './AcademicTab';
import { downloadExecutiveSummary } from './downloadExecutiveSummary';
import { KeyFigures } from './KeyFigures';
import { MorningFigures } from './MorningFigures';
import { useCommandCenter } from './queries';
import { SecurityTab } from './SecurityTab';
import { StaffTab } from './StaffTab';
import { StudentsBelowKkm } from './StudentsBelowKkm';
import { TeacherGroupPanel } from './TeacherGroupPanel';
import { useLeaveNotice } from './useLeaveNotice';
import { WarningsTab } from './WarningsTab';

/**
 * React's lazy expects a module with a default export, so the named export is handed over under
 * that key.
 */
const RekapAbsensiGuruModal = lazy(() =>
  import('@/teacher-attendance/shared/RekapAbsensiGuruModal').then(module => ({
    default: module.RekapAbsensiGuruModal,
  })),
);

/**
 * Draws nothing without a session. The hooks live in School because they need a user, and hooks
 * may not follow an early return.
 */
export function CommandCenter() {
  const user = useSession();
  return user && <School user={user} />;
}

/**
 * These values are also the ones compared when a tab is drawn, so a new tab needs an entry here,
 * one in tabs and a branch in the markup.
 */
type TabName = 'matriks' | 'hrd' | 'anomali' | 'keamanan';

function School({ user }: { user: SessionUser }) {
  const today = useToday();
  const isPhone = useIsPhone();
  // Null means that the page follows useToday; a string pins a day. The date field stores null
  // when today is picked, so that choice goes on following, and it ignores an emptied field.
  const [chosenDay, setDay] = useState<string | null>(null);
  const day = chosenDay ?? today;
  const [activeTab, setTab] = usePlace<TabName>('tab', 'matriks');
  // Null keeps the teacher panel without a group. The morning figures and two of the tabs set it,
  // which is why it lives up here.
  const [group, setGroup] = useState<GuruGroup | null>(null);
  // Its code comes with the first opening.
  const [recap, setRecap] = useState({ isOpen: false, isNeeded: false });
  const [isBelowKkmOpen, setBelowKkmOpen] = useState(false);
  // The last argument turns true with the warnings tab or the panel of students below KKM. It
  // reads activeTab and not the deferred shownTab, so it changes with the tap and need not wait
  // for the drawing.
  const data = useCommandCenter(user, day, activeTab === 'anomali' || isBelowKkmOpen);
  const briefing = useNeloBriefing({ user, defaultDate: day });
  const { menunggu, standing, logKeamanan, isToday } = data;
  useLeaveNotice(day, menunggu.data?.length, activeTab === 'hrd');

  // Compares days in WIB, seven hours ahead of UTC: a failed login at 18:30 UTC on 1 May happened
  // at 01:30 on 2 May and counts for 2 May. The result is undefined until the log has loaded.
  const failedLogins = logKeamanan.data?.filter(
    ({ action, created_at }) => action === 'FAILED_LOGIN' && todayWib(new Date(created_at)) === day,
  ).length;
  // A count of 0 becomes undefined, so a tab gets no number instead of a zero. Purged data give no
  // warning count even if a total is there. The const assertion keeps the values as literals that
  // fit TabName.
  const tabs = [
    { value: 'matriks', label: isPhone ? 'Akademik' : 'Matriks & Akademik' },
    { value: 'hrd', label: isPhone ? 'HRD' : 'HRD & Disiplin', count: menunggu.data?.length || undefined },
    {
      value: 'anomali',
      label: 'Peringatan',
      count: (!data.isPurged && standing.data?.totalAnomali) || undefined,
    },
    { value: 'keamanan', label: 'Keamanan', count: failedLogins || undefined },
  ] as const;

  // A slow phone answers the tap at once and draws the long lists behind it.
  const shownTab = useDeferredValue(activeTab);
  /** A part that may lie further down in its tab. */
  const goal = useRef<string | null>(null);
  // Scrolls to the wanted part if there is one, then forgets it, found or not. Were it kept, a
  // later change of tab by hand would scroll as well.
  const reachGoal = () => {
    if (goal.current) document.getElementById(goal.current)?.scrollIntoView({ block: 'start' });
    goal.current = null;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the part stands there once its tab is drawn
  useLayoutEffect(reachGoal, [shownTab]);
  // Takes an element id that the target tab draws, such as "approval" in LeaveRequests or
  // "jadwal-kosong" in EmptyLessons. The id must be stored before the tab changes, since the
  // layout effect reads it after the new tab is in the document.
  const openPart = (tab: TabName, id: string) => {
    goal.current = id;
    setTab(tab);
    // If the tab is already drawn, shownTab does not change and the effect does not run, so the
    // scroll has to happen here.
    if (tab === shownTab) reachGoal();
  };

  // The wrapper keyed by shownTab is mounted anew for each tab: the entrance animation plays again
  // and local state inside a tab, such as a class filter, is lost on leaving it. The recap modal
  // behaves otherwise. Closing it leaves isNeeded true, so it stays mounted and is merely told
  // that it is closed.
  return (
    <div className="px-4 pt-[calc(var(--safe-top)+0.75rem)] pb-[calc(var(--safe-bottom)+1.5rem)] sm:px-6 lg:pt-5">
      <Page>
        <PageHeader
          module={ChartNoAxesCombined}
          back="/"
          title="Command Center"
          note={
            isPhone
              ? 'Executive Dashboard'
              : 'Pantau seluruh aktivitas akademik, kedisiplinan guru, dan metrik krusial sekolah secara real-time.'
          }
          actions={
            <>
              <DateField
                aria-label="Pilih Sesi Tanggal"
                value={day}
                onChange={next => next && setDay(next === today ? null : next)}
                className="text-ink max-sm:min-w-34 max-sm:flex-[3]! max-sm:px-0! sm:w-44"
              />
              <SummaryButton user={user} day={day} data={data} />
              <Button
                variant="light"
                icon={Sparkles}
                aria-label="Nelo AI"
                busy={briefing.isFetching}
                onClick={briefing.open}
                className="max-sm:size-control max-sm:flex-none! max-sm:px-0"
              >
                <span className="max-sm:hidden">Nelo AI</span>
              </Button>
            </>
          }
        />
        <div className="grid gap-3 lg:grid-cols-[3fr_4fr] lg:gap-5">
          <MorningFigures
            data={data}
            onMissing={() => setGroup('belumAbsen')}
            onRequests={() => openPart('hrd', 'approval')}
            onEmptyLessons={() => openPart('anomali', 'jadwal-kosong')}
          />
          <KeyFigures data={data} onAnomalies={() => setBelowKkmOpen(true)} />
        </div>
        <Tabs
          tabs={tabs}
          value={activeTab}
          onChange={setTab}
          isWhole
          className="[&>[role=tablist]]:sticky [&>[role=tablist]]:top-0 [&>[role=tablist]]:z-2 [&>[role=tablist]]:bg-page"
        >
          <div key={shownTab} className="animate-rise">
            {shownTab === 'matriks' && <AcademicTab data={data} />}
            {shownTab === 'hrd' && (
              <StaffTab
                // What was decided on one day is no news on another.
                key={day}
                idSekolah={user.id_sekolah}
                day={day}
                data={data}
                onDay={setDay}
                onGroup={setGroup}
                onRecap={() => setRecap({ isOpen: true, isNeeded: true })}
              />
            )}
            {shownTab === 'anomali' && (
              <WarningsTab
                day={day}
                isToday={isToday}
                data={data}
                onMissing={() => setGroup('belumAbsen')}
                onBelowKkm={() => setBelowKkmOpen(true)}
              />
            )}
            {shownTab === 'keamanan' && <SecurityTab log={logKeamanan} />}
          </div>
        </Tabs>
      </Page>
      <TeacherGroupPanel group={group} groups={data.absensiGuruGroups.data} onClose={() => setGroup(null)} />
      <StudentsBelowKkm
        open={isBelowKkmOpen}
        radar={data.radar}
        kkmMap={user.kkm_map}
        onClose={() => setBelowKkmOpen(false)}
      />
      {briefing.dialog}
      {recap.isNeeded && (
        <Suspense>
          <RekapAbsensiGuruModal
            isOpen={recap.isOpen}
            onClose={() => setRecap({ isOpen: false, isNeeded: true })}
            user={user}
          />
        </Suspense>
      )}
    </div>
  );
}

interface SummaryButtonProps {
  user: SessionUser;
  day: string;
  /**
   * Taken from the hook itself, so the type follows when the hook's result changes.
   */
  data: ReturnType<typeof useCommandCenter>;
}

/** Waits for all figures: a sheet must not state what could not be read. */
function SummaryButton({ user, day, data }: SummaryButtonProps) {
  const { totalSiswa, guruList, standing, absensiGuruGroups, isPurged } = data;
  // False if the data are purged or no class has a ranking. Before standing has loaded this is
  // true, which does no harm here because figures waits for standing as well.
  const isGraded = !isPurged && standing.data?.peringkatKelas.length !== 0;
  // The student count is compared with undefined because 0 is a valid count and would fail a plain
  // truth test; an empty teacher list is truthy anyway. As long as one part is missing the whole
  // expression is falsy and the button stays disabled. Figures that do not apply go into the sheet
  // as "-": the mean when purged, the anomalies also when nothing is graded.
  const figures = totalSiswa.data !== undefined &&
    guruList.data &&
    standing.data &&
    absensiGuruGroups.data && {
      day,
      totalSiswa: totalSiswa.data,
      rataSekolah: isPurged ? '-' : standing.data.rataSekolah,
      totalGuru: guruList.data.length,
      totalAnomali: isGraded ? standing.data.totalAnomali : '-',
      groups: absensiGuruGroups.data,
    };
  const newest = useNewest(figures);
  return (
    <Button
      variant="light"
      icon={FileDown}
      // Three things share a phone's row.
      className="max-sm:px-2 max-sm:[&>svg]:hidden"
      disabled={!figures}
      onClick={() => figures && void downloadExecutiveSummary(user, figures, newest)}
    >
      <span>
        <span className="max-sm:hidden">Download </span>
        <span className="max-sm:sr-only">Laporan </span>PDF
      </span>
    </Button>
  );
}
