/*
 * Assembles the finance portal around one set of tabs, derived from the user's role. The menu, the
 * bottom bar, the command palette, alerts, the back button and incoming payments all change tabs
 * through the same `open`, while `mounted` decides which screens exist and `selected` which one is
 * visible. Dialogs for a student's payment, settings and the tour lie beside the frame, so they
 * work from any tab. Two hooks at the end bring in events from outside: addresses and window
 * events that lead to the counter, and realtime changes to QRIS invoices.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Compass, LayoutGrid, Settings } from 'lucide-react';
import { Activity, Suspense, useEffect, useEffectEvent, useState } from 'react';
import { Navigate, useSearchParams } from 'react-router';
import { ChatPlace } from '@/assistant/shared/ChatPlace';
import { useNeloBriefing } from '@/assistant/shared/useNeloBriefing';
import { dialogService } from '@/core/app/dialogService';
import { ErrorBoundary } from '@/core/app/ErrorBoundary';
import { ModuleLoader } from '@/core/app/ModuleLoader';
import { screen } from '@/core/app/screen';
import { usePalette } from '@/core/app/usePalette';
import { listenToChanges } from '@/core/backend/realtime';
import { useBranding } from '@/core/branding/BrandingProvider';
import { readSession, type SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { isNative } from '@/core/shell/nativeShell';
import { useCustomBack } from '@/core/shell/useCustomBack';
import { ModuleFrame } from '@/ui/ModuleFrame';
import { type Place, waitingMark } from '@/ui/places';
import { FinanceAlertsPanel } from './alerts/FinanceAlertsPanel';
import { CommandPaletteKeuangan } from './CommandPaletteKeuangan';
import { showLedger } from './cashbook/ledgerPlace';
import type { Customer } from './cashier/posting';
import { setCounterMode } from './counterMode';
import { MenuInfoButton } from './MenuInfoButton';
import { PortalHeader } from './PortalHeader';
import { waitingInvoices } from './payments/waitingInvoices';
import { formatCurrency } from './shared/keuanganUtils';
import { slots } from './slots';
import { barTabs, type FinanceTab, fetchHomeTab, financeMenu, hasFullFinanceAccess, screenOf } from './tabs';
import { useTabs } from './useTabs';

/**
 * Loaded by dynamic import, so each use needs a `Suspense` around it.
 */
const GuidedTour = screen(() => import('./GuidedTour'), 'GuidedTour');
const KasirModal = screen(() => import('./cashier/KasirModal'), 'KasirModal');

const PORTAL: Place = { id: 'portal', label: 'Portal TaviNelo', icon: LayoutGrid, path: '/' };

/** As the tour calls the entries whose tabs have another name. */
const ANCHORS: Partial<Record<FinanceTab['id'], string>> = { analytics: 'tour-home', rapbs: 'tour-rkas' };

// Runs as the module loads, ahead of the first render, and therefore reads the stored session
// directly instead of through the hook. Without a session the role is undefined.
fetchHomeTab(readSession()?.role);

/** The finance portal: every screen about money, each user with the tabs of their role. */
export function KeuanganDashboard() {
  const record = useSession();
  // A session without a school can't be shown any finances. The check stands outside `Portal` so
  // that the hooks there can count on a school id; `replace` keeps the rejected address out of the
  // history.
  if (!record?.id_sekolah) return <Navigate to="/login" replace />;
  return <Portal record={record} />;
}

function Portal({ record }: { record: SessionUser }) {
  const idSekolah = record.id_sekolah;
  // `||` rather than `??`, so an empty name falls through to the username as well.
  const namaPetugas = record.nama || record.username || 'Kasir';
  const hasFullAccess = hasFullFinanceAccess(record.role);
  const { appName, logoUrl } = useBranding();

  const menu = financeMenu(hasFullAccess);
  const tabs = menu.flatMap(group => group.tabs);
  const { selected, mounted, home, open } = useTabs(tabs.map(({ id }) => id));
  const [isSettingsOpen, setSettingsOpen] = useState(false);
  // Undefined stands for "may not change settings": the entry is then left out of the menu below,
  // and choosing it would do nothing.
  const openSettings = hasFullAccess ? () => setSettingsOpen(true) : undefined;

  const briefing = useNeloBriefing({ user: record, initialRole: 'admin_keuangan' });
  const [isTouring, setTouring] = useState(false);
  const startTour = () => setTouring(true);

  const palette = usePalette();
  // The student chosen in the palette. Any value opens the payment dialog over the current tab,
  // and null closes it.
  const [siswa, setSiswa] = useState<Customer | null>(null);

  const openQris = () => {
    // The mode goes first, so that it is already set when the counter is shown.
    setCounterMode('qris');
    open('kasir');
  };
  useArrivals(() => open('kasir'), openQris);
  useInvoiceFeed(idSekolah, openQris);
  const waiting = waitingMark(useQuery(waitingInvoices(idSekolah)), 'pembayaran QRIS menunggu verifikasi');

  // On a computer the same claim would make Escape leave the tab.
  useCustomBack(() => open(home), isNative() && selected !== home);

  // Turns a tab into a menu entry. `rapbs` gets the anchor `tour-rkas`, while `kasir`, having no
  // exception, gets `tour-kasir`; the guided tour's targets build on these names.
  const place = (tab: FinanceTab): Place => ({
    ...tab,
    mark: tab.id === 'kasir' ? waiting : undefined,
    anchor: ANCHORS[tab.id] ?? `tour-${tab.id}`,
    aside: <MenuInfoButton menuId={tab.id} variant="icon" />,
  });
  const bar = barTabs(hasFullAccess);
  // Whatever doesn't fit on the bar goes here. `includes` compares by identity, so `barTabs` has
  // to return the very objects that `financeMenu` holds; copies would appear in both places.
  const more = [
    ...tabs.filter(tab => !bar.includes(tab)).map(place),
    ...(openSettings ? [{ id: 'pengaturan', label: 'Pengaturan', icon: Settings }] : []),
    { id: 'tutorial', label: 'Tutorial', icon: Compass },
    { ...PORTAL, label: 'Portal' },
  ];

  return (
    <>
      <ModuleFrame
        menu={menu.map(group => ({ label: group.label, places: group.tabs.map(place) }))}
        bar={bar.map(tab => ({
          ...place(tab),
          label: tab.bar ?? tab.label,
          raised: tab.id === 'kasir' ? 'accent-gradient' : undefined,
        }))}
        barMenu={[{ label: 'Menu Lainnya', places: more }]}
        menuLabel="Lainnya"
        side={{
          name: record.nama_sekolah || appName,
          logo: { src: logoUrl || '/pwa-512x512.png', alt: `${appName} Logo` },
          last: PORTAL,
        }}
        header={
          <PortalHeader
            namaPetugas={namaPetugas}
            onSettings={openSettings}
            onTour={startTour}
            alerts={<FinanceAlertsPanel user={record} onNavigate={open} />}
            onBriefing={briefing.open}
          />
        }
        corner={<ChatPlace user={record} forcedRole="admin_keuangan" />}
        chosen={selected}
        onChoose={id => {
          // Settings and tutorial are actions dressed as menu entries, so they must be caught
          // before the id is taken for a tab.
          if (id === 'pengaturan') openSettings?.();
          else if (id === 'tutorial') startTour();
          else open(id);
        }}
      >
        {mounted.map(id => {
          // `screenOf` must give the same component for an id on every render; a new one would
          // make React remount the tab and lose its state. The error boundary inside each tab
          // confines a crash to that tab.
          const Screen = screenOf(id);
          return (
            // A hidden tab keeps what was typed, but answers no keys, uses no camera and reads nothing.
            <Activity key={id} mode={id === selected ? 'visible' : 'hidden'}>
              <div className="animate-fade">
                <ErrorBoundary>
                  <Suspense fallback={<ModuleLoader caption="Memuat modul keuangan..." />}>
                    <Screen
                      idSekolah={idSekolah}
                      namaPetugas={namaPetugas}
                      userRole={record.role || 'keuangan'}
                    />
                  </Suspense>
                </ErrorBoundary>
              </div>
            </Activity>
          );
        })}
      </ModuleFrame>
      <CommandPaletteKeuangan
        isOpen={palette.isOpen}
        onClose={palette.close}
        idSekolah={idSekolah}
        tabs={tabs}
        onSelect={open}
        onSelectSiswa={setSiswa}
      />
      {siswa && (
        <Suspense>
          <KasirModal
            siswa={siswa}
            idSekolah={idSekolah}
            namaPetugas={namaPetugas}
            onClose={() => setSiswa(null)}
            onSuccess={() => setSiswa(null)}
          />
        </Suspense>
      )}
      {briefing.dialog}
      {isTouring && (
        <Suspense>
          <GuidedTour run isKasirOnly={!hasFullAccess} onFinish={() => setTouring(false)} />
        </Suspense>
      )}
      {isSettingsOpen && (
        <Suspense>
          <slots.PengaturanKeuanganModal
            idSekolah={idSekolah}
            onClose={() => setSettingsOpen(false)}
            onSuccess={() => undefined}
          />
        </Suspense>
      )}
    </>
  );
}

/** Notices lead to the counter by address (`?tab=kasir&mode=qris`), other parts of the application by an event. */
function useArrivals(onCounter: () => void, onQris: () => void) {
  const [query] = useSearchParams();
  // An effect event sees the latest callbacks without being a dependency, so the effects below
  // don't run again merely because the host rendered and passed new functions.
  const arrive = useEffectEvent((mode: string | null) => {
    if (mode === 'qris') onQris();
    else onCounter();
  });
  const isForCounter = query.get('tab') === 'kasir';
  const mode = query.get('mode');
  // Depends on two plain values rather than the whole query, so a change to some other parameter
  // doesn't pull the user back to the counter. Without a mode, as in `?tab=kasir`, the counter
  // opens as it is.
  useEffect(() => {
    if (isForCounter) arrive(mode);
  }, [isForCounter, mode]);
  // Subscribes once for the life of the portal. The counter mode and the ledger are set through
  // imported functions rather than state of this component, so leaving the portal puts both back
  // to `loket` and `BKU`; otherwise a later visit could start in QRIS mode.
  useEffect(() => {
    const open = () => arrive('qris');
    window.addEventListener('open-kasir-qris', open);
    return () => {
      window.removeEventListener('open-kasir-qris', open);
      setCounterMode('loket');
      showLedger('BKU');
    };
  }, []);
}

const WAITING = 'waiting_verification';

/** Tells of QRIS payments the moment a parent has announced them. */
function useInvoiceFeed(idSekolah: string, onOpen: () => void) {
  const client = useQueryClient();
  const show = useEffectEvent(onOpen);
  useEffect(
    () =>
      listenToChanges('keuangan_qris_push_', idSekolah, [{ table: 'qris_mandiri_invoices' }], changes => {
        // Done for every batch of changes, not just new announcements, because an invoice that
        // stops waiting alters the count and the list too.
        void client.invalidateQueries({ queryKey: ['qris-mandiri-waiting-count', idSekolah] });
        void client.invalidateQueries({ queryKey: ['qris-mandiri-invoices', idSekolah] });
        // Only the step into waiting counts. A row that was waiting before and has merely been
        // edited raises no second notice.
        const announced = changes.filter(
          change => change.new.status === WAITING && change.old.status !== WAITING,
        );
        // If several payments arrive in one batch, a single toast speaks for the last of them; the
        // queries refreshed above cover the rest.
        const last = announced.at(-1)?.new;
        if (!last) return;
        const amount = formatCurrency(Number(last.total_bayar));
        // The toast closes by itself after 7 seconds. Only a confirmed answer opens the counter,
        // so letting it run out leaves the user where they are.
        void dialogService
          .fire({
            toast: true,
            position: 'top-end',
            icon: 'info',
            title: 'Pembayaran QRIS Masuk!',
            text: `${last.nama_siswa || 'Siswa'} • ${amount} (Klik untuk cek)`,
            showConfirmButton: true,
            confirmButtonText: 'Buka',
            timer: 7000,
            timerProgressBar: true,
          })
          .then(({ isConfirmed }) => isConfirmed && show());
      }),
    [client, idSekolah],
  );
}
