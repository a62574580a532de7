/*
 * Frames the inventory module: the open tab, the menu and bar around it, and the counts of what
 * waits. Importing it already starts loading the first tab and its list; rendering then needs a
 * session with a school. The place kept under 'tab' decides which screen shows, and the menu, the
 * bar and the header's buttons all change it through `setChosen`. The error boundary is keyed by
 * tab, so a screen that failed doesn't block the next one.
 */
import { useQuery } from '@tanstack/react-query';
import { ArrowLeft } from 'lucide-react';
import { Suspense } from 'react';
import { Navigate, useNavigate } from 'react-router';
import { ErrorBoundary } from '@/core/app/ErrorBoundary';
import { ModuleLoader } from '@/core/app/ModuleLoader';
import { usePlace } from '@/core/app/usePlace';
import { queryClient } from '@/core/backend/queryClient';
import { useBranding } from '@/core/branding/BrandingProvider';
import { readSession, type SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { type Place, type PlaceMark, waitingMark } from '@/ui/places';
import { isInventoryManager } from './access';
import { activeLoanCount, pendingDamageCount } from './assets/queries';
import { InventoryHeader } from './InventoryHeader';
import { cataloguePage, FIRST_PAGE, NO_FILTER } from './katalog/catalogue';
import { fetchFirstTab, type TabId, tabsFor } from './tabs';

/**
 * Stands in the menu's side like a tab but is none: `onChoose` compares its id and leaves the
 * module, so no tab may use this id.
 */
const LEAVE: Place = { id: 'kembali', label: 'Kembali', icon: ArrowLeft };

// The first tab's code and its list come beside the frame's code, not one after the other.
fetchFirstTab();
/**
 * Runs at import, where no hook can be called, so the session is read directly.
 */
const record = readSession();
if (record?.id_sekolah)
  void queryClient.prefetchQuery(cataloguePage(record.id_sekolah, NO_FILTER, FIRST_PAGE));

/** The school's inventory: where each thing is, in what state, and who has it. */
export function InventarisDashboard() {
  const user = useSession();
  if (!user?.id_sekolah) return <Navigate to="/login" replace />;
  return <Inventory user={user} />;
}

/**
 * Shortens counts above nine on the pill only: 12 keeps `count` 12 and shows "9+", while 9, zero
 * or no mark pass unchanged.
 */
function markOf(query: Parameters<typeof waitingMark>[0], what: string): PlaceMark | undefined {
  const mark = waitingMark(query, what);
  return mark?.count && mark.count > 9 ? { ...mark, pill: '9+' } : mark;
}

function Inventory({ user }: { user: SessionUser }) {
  const { appName, logoUrl } = useBranding();
  const navigate = useNavigate();
  const isManager = isInventoryManager(user);
  const [chosen, setChosen] = usePlace<TabId>('tab', 'katalog');
  const loans = useQuery(activeLoanCount(user.id_sekolah));
  const damages = useQuery({ ...pendingDamageCount(user.id_sekolah), enabled: isManager });

  const tabs = tabsFor(isManager);
  // An id that `tabsFor` doesn't give this user falls back to the first tab, so that list must
  // never be empty.
  const tab = tabs.find(({ id }) => id === chosen) ?? tabs[0]!;
  const marks: Partial<Record<TabId, PlaceMark>> = {
    peminjaman: markOf(loans, 'peminjaman aktif'),
    laporan_kerusakan: markOf(damages, 'laporan rusak baru'),
  };
  const places = tabs.map(({ id, label, icon }) => ({ id, label, icon, mark: marks[id] }));
  // Tabs without a `bar` label are left out here but stay in the menu.
  const bar = tabs.flatMap(({ id, bar: label, icon }) =>
    label ? [{ id, label, icon, mark: marks[id] }] : [],
  );
  const leave = () => void navigate('/');

  return (
    <ModuleFrame
      menu={[{ label: 'Menu Utama', places }]}
      bar={bar}
      menuLabel="Lainnya"
      side={{
        name: 'Inventaris Aset',
        logo: { src: logoUrl || '/pwa-512x512.png', alt: `${appName} Logo` },
        last: LEAVE,
      }}
      header={
        <InventoryHeader
          user={user}
          title={tab.label}
          subtitle={tab.subtitle}
          isManager={isManager}
          loans={loans.data}
          damages={damages.data}
          onOpen={setChosen}
          onLeave={leave}
        />
      }
      chosen={tab.id}
      onChoose={id => (id === LEAVE.id ? leave() : setChosen(id as TabId))}
    >
      <ErrorBoundary key={tab.id}>
        <Suspense fallback={<ModuleLoader />}>
          <tab.Screen user={user} />
        </Suspense>
      </ErrorBoundary>
    </ModuleFrame>
  );
}
