/*
 * Maps addresses to lazily loaded screens and builds the router's tree from them. Public screens
 * are listed here with their paths, while the other pages take their roles and frame from `PAGES`
 * and their component from `SCREENS`. `fetchFirstScreen` uses the same tables to start downloads
 * before anything is drawn, and `screensOf` uses them to name the screens within a user's or
 * visitor's reach. A new page therefore needs its rule in the page table and its screen here.
 */
import { type ComponentType, type ReactNode, Suspense } from 'react';
import { Navigate, Route, Routes } from 'react-router';
import { ErrorBoundary } from './core/app/ErrorBoundary';
import { OfficeRoute, ProtectedRoute } from './core/app/frames';
import { ModuleLoader } from './core/app/ModuleLoader';
import { PAGES, type PagePath, type PageRule, pageAt } from './core/app/pageTable';
import { mayOpenPath, RoleGuard } from './core/app/RoleGuard';
import { screen } from './core/app/screen';
import { readSession, type SessionUser } from './core/session/sessionRecord';
import { DashboardRouter } from './home/dashboards/DashboardRouter';

/**
 * Both extras are optional because a plain component may stand in the tables too:
 * `DashboardRouter` is imported directly instead of going through `screen()`. Code that reads
 * `load` or `screen` from a table entry must allow for their absence.
 */
type Screen = ComponentType & { load?: () => Promise<unknown>; screen?: string };

/**
 * Made once and shared by three paths, so they all use the same component and the same download.
 */
const GatePass = screen(() => import('./duty-desk/gate/PublicGatePass'), 'PublicGatePass');

/** Pages that open without a session. */
const PUBLIC_SCREENS: Record<string, Screen> = {
  '/login': screen(() => import('./core/session/Login'), 'Login'),
  '/public/peminjaman/:id_sekolah': screen(
    () => import('./inventory/publik/PublicPeminjaman'),
    'PublicPeminjaman',
  ),
  '/validasi/:id': screen(() => import('./reportcards/validasi/ValidasiDokumen'), 'ValidasiDokumen'),
  '/gate': GatePass,
  '/gate/:id': GatePass,
  '/gate-pass': GatePass,
};

const Penugasan = screen(() => import('./timetable/penugasan/PenugasanGuruPage'), 'PenugasanGuruPage');

/**
 * The `Record` type makes the compiler demand a screen for each `PagePath`. The order of the
 * entries doesn't matter for routing, since `pagesIn` walks `PAGES`. The second argument is the
 * name of the module's export, which can differ from the file's: `BukuInduk` exports
 * `BukuIndukSiswa`.
 */
const SCREENS: Record<PagePath, Screen> = {
  '/akun': screen(() => import('./administration/akun/DataAkun'), 'DataAkun'),
  '/jabatan': screen(() => import('./administration/jabatan/TugasJabatan'), 'TugasJabatan'),
  '/pegawai': screen(() => import('./administration/pegawai/DataPegawai'), 'DataPegawai'),
  '/pengaturan': screen(() => import('./administration/pengaturan/Pengaturan'), 'Pengaturan'),
  '/eraport': screen(() => import('./reportcards/eraport/EraportDashboard'), 'EraportDashboard'),
  '/surat': screen(() => import('./administration/surat/PusatPersuratan'), 'PusatPersuratan'),
  '/': screen(() => import('./home/launcher/Launcher'), 'Launcher'),
  '/absensi': screen(() => import('./teacher-attendance/absensi/AbsensiGuru'), 'AbsensiGuru'),
  '/absensi/pengaturan': screen(
    () => import('./teacher-attendance/pengaturan/PengaturanAbsensi'),
    'PengaturanAbsensi',
  ),
  '/command-center': screen(() => import('./executive/commandCenter/CommandCenter'), 'CommandCenter'),
  '/bk': screen(() => import('./discipline/bk/BKDashboard'), 'BKDashboard'),
  '/bk/sesi': screen(() => import('./discipline/bk/BKSesi'), 'BKSesi'),
  '/e-office': DashboardRouter,
  '/dashboard-guru': screen(() => import('./home/dashboards/guru/DashboardGuru'), 'DashboardGuru'),
  '/presensi': screen(() => import('./lessons/presensi/Presensi'), 'Presensi'),
  '/kalender': screen(() => import('./home/kalender/Kalender'), 'Kalender'),
  '/keuangan': screen(() => import('./finance/KeuanganDashboard'), 'KeuanganDashboard'),
  '/penugasan': Penugasan,
  '/piket': screen(() => import('./duty-desk/piket/PiketDesk'), 'PiketDesk'),
  '/tugas': Penugasan,
  '/pengumuman': screen(() => import('./home/pengumuman/ManajemenPengumuman'), 'ManajemenPengumuman'),
  '/ibadah': screen(() => import('./worship/BinaIbadah'), 'BinaIbadah'),
  '/idcard': screen(() => import('./students/idcard/IdCard'), 'IdCard'),
  '/inventaris': screen(() => import('./inventory/InventarisDashboard'), 'InventarisDashboard'),
  '/inventaris/lapor-rusak': screen(
    () => import('./inventory/kerusakan/PelaporanKerusakan'),
    'PelaporanKerusakan',
  ),
  '/jadwal': screen(() => import('./timetable/jadwal/JadwalGuru'), 'JadwalGuru'),
  '/jadwal-master': screen(() => import('./timetable/jadwalMaster/JadwalMaster'), 'JadwalMaster'),
  '/jurnal': screen(() => import('./lessons/jurnal/JurnalMengajar'), 'JurnalMengajar'),
  '/bank-soal': screen(() => import('./exams/bankSoal/BankSoalDashboard'), 'BankSoalDashboard'),
  '/bank-soal/editor': screen(() => import('./exams/bankSoal/BankSoalEditor'), 'BankSoalEditor'),
  '/evaluasi': screen(() => import('./lessons/evaluasi/Evaluasi'), 'Evaluasi'),
  '/games': screen(() => import('./exams/games/TaviGames'), 'TaviGames'),
  '/ljk': screen(() => import('./exams/ljk/LjkScannerPage'), 'LjkScannerPage'),
  '/mutasi': screen(() => import('./students/mutasi/ArsipMutasi'), 'ArsipMutasi'),
  '/nilai': screen(() => import('./grades/nilai/InputNilai'), 'InputNilai'),
  '/p5': screen(() => import('./p5/P5Dashboard'), 'P5Dashboard'),
  '/rekap': screen(() => import('./lessons/rekap/RekapData'), 'RekapData'),
  '/siswa': screen(() => import('./students/portal/DataSiswa'), 'DataSiswa'),
  '/snbp': screen(() => import('./grades/snbp/AnalitikSNBP'), 'AnalitikSNBP'),
  '/tatib': screen(() => import('./discipline/tatib/TataTertib'), 'TataTertib'),
  '/tu': screen(() => import('./students/bukuinduk/BukuInduk'), 'BukuIndukSiswa'),
  '/walikelas': screen(() => import('./homeroom/RuangWaliKelas'), 'RuangWaliKelas'),
};

/**
 * Kept out of `SCREENS` because it is no page of its own but the layout around the office pages.
 */
const MainLayout = screen(() => import('./home/office/MainLayout'), 'MainLayout');

/** What a first page can't be drawn without: asked for while its code is still on the way. */
const FIRST_READS: { [path: string]: (user: SessionUser) => Promise<unknown> } = {
  '/presensi': async user => {
    // Imported on demand, so that the roll's code isn't part of the bundle that everybody loads
    // first.
    const { prepareFirstRoll } = await import('./lessons/presensi/firstRoll');
    await prepareFirstRoll(user);
  },
};

/** Fetches the first page's code, while the session is still being read or the new user greeted. */
export function fetchFirstScreen(): Promise<unknown> {
  const user = readSession();
  // Somebody with a session who stands at `/login` is treated as if at `/`, the launcher. Without
  // a session it is the login screen that gets fetched, whatever the address.
  const path = user ? location.pathname.replace('/login', '/') : '/login';
  // The screen itself asks again after a failure.
  if (user) FIRST_READS[path]?.(user).catch(() => undefined);
  // An office page needs two pieces of code, the layout and the page, and both are requested
  // together below instead of one after the other.
  const frame = pageAt(path)?.frame === 'office' ? MainLayout : undefined;
  // The lookup is by exact text, so `/validasi/abc` doesn't find `/validasi/:id`. The cast hides
  // that `page` may be undefined, hence the `?.` when it is loaded.
  const page = PUBLIC_SCREENS[path] ?? SCREENS[path as PagePath];
  // From the launcher most people go on into the office: its frame is ready when they do.
  if (path === '/') setTimeout(() => MainLayout.load().catch(() => undefined), 2000);
  // A failure is met again, and told, when the screen is drawn.
  return Promise.allSettled([frame?.load(), page?.load?.()]);
}

/** Names of the screens that a user may open, or of the one that a visitor has before him. */
export function screensOf(user: SessionUser | null): string[] {
  const [, module] = location.pathname.split('/');
  // A visitor's screens are matched by the first segment alone: at `/gate/12` the module is
  // `gate`, which finds `/gate` and `/gate/:id` but not `/gate-pass`.
  const screens = user
    ? Object.entries(SCREENS).filter(([path]) => mayOpenPath(user, path))
    : Object.entries(PUBLIC_SCREENS).filter(([path]) => path.split('/')[1] === module);
  // Screens without a name drop out through the empty array, and the `Set` leaves one name where
  // several paths share a screen.
  return [...new Set(screens.flatMap(([, { screen: name }]) => name ?? []))];
}

/**
 * Builds one route from an entry of the page table, with the role check inside whatever `wrap`
 * puts around it. It has to be called as a function and not used as `<page />`, because `Routes`
 * accepts only `Route` elements and fragments as children.
 */
function page([path, { roles }]: [string, PageRule], wrap: (content: ReactNode) => ReactNode) {
  // Needs the capital letter: JSX would take a lowercase name for an HTML tag.
  const Screen = SCREENS[path as PagePath];
  const content =
    // The launcher is also the way out: somebody whose account was blocked signs out there.
    path === '/' ? (
      <Screen />
    ) : (
      <RoleGuard allowedRoles={roles}>
        <Screen />
      </RoleGuard>
    );
  return <Route key={path} path={path} element={wrap(content)} />;
}

const pagesIn = (frame: PageRule['frame']) =>
  Object.entries<PageRule>(PAGES).filter(([, rule]) => rule.frame === frame);

export function AppRoutes() {
  // Module pages are wrapped in `ProtectedRoute` one by one, whereas office pages are nested under
  // a single route without a path, so their frame can stay mounted while the user moves between
  // them. The router ranks routes by how specific they are, so `*` catches what no other route
  // matches. `replace` keeps the unknown address out of the history, and the back button doesn't
  // lead into it again.
  return (
    <Routes>
      {Object.entries(PUBLIC_SCREENS).map(([path, Screen]) => (
        <Route
          key={path}
          path={path}
          element={
            <ErrorBoundary>
              <Suspense fallback={<ModuleLoader />}>
                <Screen />
              </Suspense>
            </ErrorBoundary>
          }
        />
      ))}
      {pagesIn('module').map(entry => page(entry, content => <ProtectedRoute>{content}</ProtectedRoute>))}
      <Route element={<OfficeRoute layout={MainLayout} />}>
        {pagesIn('office').map(entry => page(entry, content => content))}
      </Route>
      <Route path="*" element={<Navigate to="/" replace />} />
    </Routes>
  );
}
