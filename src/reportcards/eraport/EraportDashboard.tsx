/*
 * Frames the report card module: navigation, filters, the chosen tab and any open dialog. A
 * signed-in user with a school is required before the state is set up; useEraport then supplies
 * one object that the filters, tabs and dialogs share. The tab and the dialog are separate, so a
 * dialog opens over a tab without leaving it. Both tabs and dialogs wait for the report settings
 * to be read.
 */
import { BookOpenCheck, ClipboardList, LayoutDashboard, LayoutGrid, Settings, Sprout } from 'lucide-react';
import { useState } from 'react';
import { Navigate } from 'react-router';
import { usePlace } from '@/core/app/usePlace';
import { useBranding } from '@/core/branding/BrandingProvider';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { AsyncView } from '@/ui/AsyncView';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { Page } from '@/ui/Page';
import type { PlaceGroup } from '@/ui/places';
import { SkeletonCard } from '@/ui/Skeleton';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { EraportDialogs, type OpenDialog } from './EraportDialogs';
import { EraportFilters } from './EraportFilters';
import { EraportHeader } from './EraportHeader';
import { OverviewTab } from './OverviewTab';
import { SettingsTab } from './SettingsTab';
import { StudentsTab } from './StudentsTab';
import { useEraport } from './useEraport';

/**
 * Only these ids are tabs. The menu also holds ids that lead to another page or open a dialog.
 */
export type EraportTab = 'overview' | 'data' | 'settings';

/**
 * An entry with a path points to a route; those without one are meant for onChoose below.
 */
const PORTAL = { id: 'portal', label: 'Kembali ke Portal', icon: LayoutGrid, path: '/' };
const OVERVIEW = { id: 'overview', label: 'Dashboard Overview', icon: LayoutDashboard };
const DATA = { id: 'data', label: 'Data Siswa & Rapor', icon: ClipboardList };
/**
 * Has neither a path nor a tab: onChoose catches this id and opens the dialog of the same name.
 */
const OBJECTIVES = { id: 'tp', label: 'Bank CP / TP Kurmer', icon: BookOpenCheck };
const P5 = { id: 'p5', label: 'Raport P5 (Pancasila)', icon: Sprout, path: '/p5' };
/**
 * The id must equal a member of EraportTab, because onChoose casts it without a check.
 */
const MASTER = { id: 'settings', label: 'Pengaturan Master', icon: Settings };

/** Report cards: how ready a class is, its recaps and its prints, and what the school's cards are made with. */
export function EraportDashboard() {
  const user = useSession();
  // Returning here is why Dashboard is a component of its own: its hooks need a user, and hooks
  // can't follow an early return.
  if (!user?.id_sekolah) return <Navigate to="/login" replace />;
  // The key mounts everything anew for another username, so an open dialog or other local state
  // doesn't pass from one user to the next.
  return <Dashboard key={user.username} user={user} />;
}

function Dashboard({ user }: { user: SessionUser }) {
  const eraport = useEraport(user);
  const { appName, logoUrl } = useBranding();
  const [tab, setTab] = usePlace<EraportTab>('tab', 'overview');
  // null means closed. The tabs get the setter as onOpen, and the dialogs get it too, so one
  // dialog can replace itself with another.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const isDesktop = useIsDesktop();

  // On a computer the same claim would make Escape leave the tab.
  useCustomBack(() => setTab('overview'), isNative() && tab !== 'overview');

  // The entry for the master settings is offered only to those who can manage them.
  const places = [OVERVIEW, DATA, OBJECTIVES, P5, ...(eraport.canManage ? [MASTER] : [])];
  const menu: PlaceGroup[] = [{ label: 'Navigasi Utama', places }];
  // The bar has room for two tabs of its own; the other places go into its menu, with the way back
  // to the portal last. The side menu gets that one separately, as `last`.
  const more = [OBJECTIVES, P5, ...(eraport.canManage ? [MASTER] : []), PORTAL];

  // While the objectives dialog is open the menu marks 'tp' as chosen, though `tab` keeps its
  // value; closing the dialog brings the mark back to that tab. The filters sit in the header on a
  // desktop and above the content elsewhere, where the settings tab goes without them.
  return (
    <>
      <ModuleFrame
        menu={menu}
        bar={[
          { ...OVERVIEW, label: 'Overview' },
          { ...DATA, label: 'Data Siswa' },
        ]}
        barMenu={[{ label: 'Navigasi Utama', places: more }]}
        side={{
          name: 'E-Raport Enterprise System',
          logo: { src: logoUrl || '/pwa-512x512.png', alt: `${appName} Logo` },
          last: PORTAL,
        }}
        header={
          <EraportHeader user={user}>{isDesktop && <EraportFilters eraport={eraport} />}</EraportHeader>
        }
        chosen={dialog?.name === 'tp' ? 'tp' : tab}
        onChoose={id => (id === 'tp' ? setDialog({ name: 'tp' }) : setTab(id as EraportTab))}
      >
        <Page>
          {!isDesktop && tab !== 'settings' && <EraportFilters eraport={eraport} />}
          <AsyncView
            query={eraport.config}
            loading={<SkeletonCard className="h-64" />}
            errorTitle="Pengaturan rapor belum bisa dimuat"
          >
            {settings => (
              <>
                {tab === 'overview' && (
                  <OverviewTab eraport={eraport} onOpen={setDialog} onShowStudents={() => setTab('data')} />
                )}
                {tab === 'data' && <StudentsTab eraport={eraport} onOpen={setDialog} />}
                {tab === 'settings' && (
                  <SettingsTab
                    eraport={eraport}
                    settings={settings}
                    onOpen={setDialog}
                    onLeave={() => setTab('overview')}
                  />
                )}
              </>
            )}
          </AsyncView>
        </Page>
      </ModuleFrame>
      {dialog && eraport.config.data && (
        <EraportDialogs
          dialog={dialog}
          eraport={eraport}
          settings={eraport.config.data}
          onOpen={setDialog}
          onClose={() => setDialog(null)}
        />
      )}
    </>
  );
}
