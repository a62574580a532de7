import { type ComponentType, type ReactNode, Suspense } from 'react';
import { Navigate, Outlet, useLocation } from 'react-router';
import { useAccent } from '@/ui/useAccent';
import { ImpersonationBanner } from '../session/ImpersonationBanner';
import { readSession, SESSION_KEYS } from '../session/sessionRecord';
import { ErrorBoundary } from './ErrorBoundary';
import { ModuleLoader } from './ModuleLoader';
import { getAccent } from './moduleSections';
import { PageContentWrapper } from './PageContentWrapper';

/**
 * Where to send a visitor without a session, or null. A link with `otoken` ends the session of this device:
 * it never signs anybody in.
 */
function signInPath(search: string): string | null {
  const query = new URLSearchParams(search);
  const endsSession = query.has('otoken');
  if (endsSession) localStorage.removeItem(SESSION_KEYS.user);
  else if (readSession()) return null;
  query.delete('otoken');
  const rest = query.toString();
  return rest ? `/login?${rest}` : '/login';
}

/** The frame of the launcher and the full-screen modules. */
export function ProtectedRoute({ children }: { children: ReactNode }) {
  const { pathname, search } = useLocation();
  useAccent(getAccent(pathname));
  const elsewhere = signInPath(search);
  if (elsewhere) return <Navigate to={elsewhere} replace />;
  return (
    <PageContentWrapper key={pathname.split('/')[1] || 'launcher'}>
      {/* A page that failed must not take the next one with it. */}
      <ErrorBoundary key={pathname}>
        <Suspense fallback={<ModuleLoader />}>
          {/* A module with a frame of its own fills the window, also below the banner. */}
          <div className="has-[.module-frame]:flex has-[.module-frame]:h-dvh has-[.module-frame]:flex-col print:block! print:h-auto!">
            <ImpersonationBanner />
            <div className="min-h-dvh has-[.module-frame]:min-h-0 has-[.module-frame]:flex-1">{children}</div>
          </div>
        </Suspense>
      </ErrorBoundary>
    </PageContentWrapper>
  );
}

/** The frame of the office pages: the layout stays while the page inside changes. */
export function OfficeRoute({ layout: Layout }: { layout: ComponentType<{ children: ReactNode }> }) {
  const { pathname, search } = useLocation();
  useAccent(getAccent(pathname));
  const elsewhere = signInPath(search);
  if (elsewhere) return <Navigate to={elsewhere} replace />;
  return (
    <ErrorBoundary>
      <Suspense fallback={<ModuleLoader />}>
        <Layout>
          <PageContentWrapper>
            <ErrorBoundary key={pathname}>
              <Suspense fallback={<ModuleLoader />}>
                <Outlet />
              </Suspense>
            </ErrorBoundary>
          </PageContentWrapper>
        </Layout>
      </Suspense>
    </ErrorBoundary>
  );
}
