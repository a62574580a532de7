import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { Navigate, Route, Routes } from 'react-router';
import { ErrorBoundary } from './core/app/ErrorBoundary';
import { OfficeRoute, ProtectedRoute } from './core/app/frames';
import { ModuleLoader } from './core/app/ModuleLoader';
import { ModulePlaceholder } from './core/app/ModulePlaceholder';
import { PAGES, type PagePath, type PageRule } from './core/app/pageTable';
import { RoleGuard } from './core/app/RoleGuard';
import { DashboardRouter } from './home/dashboards/DashboardRouter';

/** A screen whose code is fetched on first use. */
function screen<Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name) {
  return lazy(async () => ({ default: (await load())[name] }));
}

const Login = screen(() => import('./core/session/Login'), 'Login');

/** The modules that stand; a page without a screen shows the placeholder. */
const SCREENS: Partial<Record<PagePath, ComponentType>> = {
  '/': screen(() => import('./home/launcher/Launcher'), 'Launcher'),
  '/e-office': DashboardRouter,
  '/dashboard-guru': screen(() => import('./home/dashboards/guru/DashboardGuru'), 'DashboardGuru'),
  '/presensi': screen(() => import('./lessons/presensi/Presensi'), 'Presensi'),
  '/kalender': screen(() => import('./home/kalender/Kalender'), 'Kalender'),
  '/pengumuman': screen(() => import('./home/pengumuman/ManajemenPengumuman'), 'ManajemenPengumuman'),
  '/jurnal': screen(() => import('./lessons/jurnal/JurnalMengajar'), 'JurnalMengajar'),
};

const MainLayout = lazy(async () => ({ default: (await import('./home/office/MainLayout')).MainLayout }));

function page([path, { roles }]: [string, PageRule], wrap: (content: ReactNode) => ReactNode) {
  const Screen = SCREENS[path as PagePath] ?? ModulePlaceholder;
  const content = (
    <RoleGuard allowedRoles={roles}>
      <Screen />
    </RoleGuard>
  );
  return <Route key={path} path={path} element={wrap(content)} />;
}

const pagesIn = (frame: PageRule['frame']) =>
  Object.entries<PageRule>(PAGES).filter(([, rule]) => rule.frame === frame);

export function AppRoutes() {
  return (
    <Routes>
      <Route
        path="/login"
        element={
          <ErrorBoundary>
            <Suspense fallback={<ModuleLoader />}>
              <Login />
            </Suspense>
          </ErrorBoundary>
        }
      />
      {pagesIn('module').map(entry => page(entry, content => <ProtectedRoute>{content}</ProtectedRoute>))}
      <Route element={<OfficeRoute layout={MainLayout} />}>
        {pagesIn('office').map(entry => page(entry, content => content))}
      </Route>
      <Route
        path="/:moduleId"
        element={
          <ProtectedRoute>
            <ModulePlaceholder />
          </ProtectedRoute>
        }
      />
      <Route path="*" element={<Navigate to="/" replace />} />
    </Routes>
  );
}
