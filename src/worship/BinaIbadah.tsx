/*
 * Draws the worship page once somebody is signed in, as three tabs inside one frame. The list of
 * students, today's prayers and the current prayer session are read here and handed down, so the
 * tabs work from the same data. Choosing a tab changes `place`, which adds the tab to `visited`
 * and decides which of the visited ones shows. Beside the tabs, the page uploads scans waiting on
 * the device and lets the browser ask before it closes while there are some.
 */
import { useQuery } from '@tanstack/react-query';
import { ChartColumn, FileText, HandHeart } from 'lucide-react';
import { Activity, useEffect, useLayoutEffect, useState } from 'react';
import { usePlace } from '@/core/app/usePlace';
import { firstName } from '@/core/lib/greeting';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { PageHeader } from '@/ui/PageHeader';
import type { Place } from '@/ui/places';
import { followDeviceLists, useWaitingScans } from './deviceLists';
import { type EntryKind, EntryTab } from './EntryTab';
import { cancelUpload, uploadFullBuffer } from './mutations';
import { useTodaysPrayers, worshipStudents } from './queries';
import { ReportTab } from './ReportTab';
import { StatisticsTab } from './StatisticsTab';
import { usePrayerSession } from './usePrayerSession';

const ENTRY: Place = { id: 'presensi', label: 'Presensi', icon: HandHeart };
const STATISTICS: Place = { id: 'statistik', label: 'Statistik', icon: ChartColumn };
const REPORT: Place = { id: 'laporan', label: 'Laporan', icon: FileText };
const MENU = [{ label: 'Ubudiyyah Harian', places: [STATISTICS, ENTRY, REPORT] }];
const BAR = [STATISTICS, { ...ENTRY, raised: 'accent-gradient' }, REPORT];

const headDay = new Intl.DateTimeFormat('id', { day: 'numeric', month: 'short' });

/** The daily worship of the school: who came to pray, who recited what, and what it came to. */
export function BinaIbadah() {
  const user = useSession();
  // The hooks of `WorshipBook` need a user, and hooks can't stand behind a condition, so the check
  // is made out here.
  return user && <WorshipBook user={user} />;
}

function WorshipBook({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  const today = useToday();
  const session = usePrayerSession();
  // `session` remembers for which prayer session `chosen` was picked. Statistics may look at
  // another session, while entry stays with the current one.
  const [view, setView] = useState({ session, chosen: session });
  // When the current session moves on, statistics go back to it. Setting state while rendering
  // makes React render again before the children do, and the comparison ends the loop: afterwards
  // both are equal.
  if (view.session !== session) setView({ session, chosen: session });
  const [place, setPlace] = usePlace('tab', ENTRY.id);
  // Grows only, so a tab is first mounted when it is opened and stays mounted from then on. The
  // entry tab is in it from the start, hidden if the page opens on another one.
  const [visited, setVisited] = useState([ENTRY.id]);
  const [kind, setKind] = useState<EntryKind>('presensi');
  const body = useQuery(worshipStudents(idSekolah));
  const { prayers, noted } = useTodaysPrayers(idSekolah, today);
  useScansOfThisDevice(user);

  if (!visited.includes(place)) setVisited([...visited, place]);

  // Both must hold: the entry tab showing another kind isn't home either. Going back therefore
  // sets both, and one step is enough from anywhere.
  const isHome = place === ENTRY.id && kind === 'presensi';
  useCustomBack(
    () => {
      setPlace(ENTRY.id);
      setKind('presensi');
    },
    // On a computer the same claim would make Escape leave the tab.
    isNative() && !isHome,
  );

  return (
    <ModuleFrame
      menu={MENU}
      bar={BAR}
      barMenu={[]}
      chosen={place}
      onChoose={setPlace}
      header={tabs => (
        <PageHeader
          module={HandHeart}
          back="/"
          title="Ubudiyyah Harian"
          note={`Halo, ${firstName(user.nama)} · ${headDay.format(new Date())}`}
          actions={tabs}
          className="py-3.5!"
        />
      )}
    >
      {visited.map(id => (
        // What was typed or chosen is still there on the way back; a hidden place uses no camera and reads nothing.
        <Activity key={id} mode={id === place ? 'visible' : 'hidden'}>
          <div className="space-y-4 lg:space-y-5">
            {id === ENTRY.id && (
              <EntryTab
                user={user}
                session={session}
                kind={kind}
                onKind={setKind}
                body={body}
                noted={noted[session]}
              />
            )}
            {id === STATISTICS.id && (
              <StatisticsTab
                user={user}
                session={view.chosen}
                onSession={chosen => setView({ session, chosen })}
                body={body}
                prayers={prayers}
                noted={noted[view.chosen]}
                today={today}
              />
            )}
            {id === REPORT.id && <ReportTab user={user} today={today} body={body} />}
          </div>
        </Activity>
      ))}
    </ModuleFrame>
  );
}

/** Scans of an earlier visit are still here, and none is forgotten with the page. */
function useScansOfThisDevice(user: SessionUser) {
  // Kept as a boolean, so the effect below runs again only between none and some: going from three
  // scans to two leaves its listener in place.
  const hasScans = useWaitingScans(user.id_sekolah).length > 0;
  // Before anything is painted: the page may have served somebody else.
  useLayoutEffect(followDeviceLists, []);
  useEffect(() => {
    uploadFullBuffer(user);
    // Runs when the page goes and also before another user's upload starts.
    return cancelUpload;
  }, [user]);
  useEffect(() => {
    if (!hasScans) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [hasScans]);
}
