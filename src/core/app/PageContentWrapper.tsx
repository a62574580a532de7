import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocation } from 'react-router';
import { getTransitionGradient, isSameModuleSection } from './moduleSections';
import { useLiteModeStore } from './stores';

/** Kept for the whole page: a wrapper that is mounted anew must still know where the user came from. */
const memory = { current: location.pathname, previous: location.pathname, hasNavigated: false };

function remember(path: string) {
  if (path === memory.current) return;
  memory.previous = memory.current;
  memory.current = path;
  memory.hasNavigated = true;
}

/** For browsers that don't run its animation. */
const CURTAIN_MS = 300;

const useFromPath = () => (useLocation().state as { fromPath?: string } | null)?.fromPath;

function PageTransition({ path, children }: { path: string; children: ReactNode }) {
  const fromPath = useFromPath();
  const [isCovered, setCovered] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setCovered(false), CURTAIN_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <>
      {isCovered &&
        createPortal(
          <div
            aria-hidden
            data-accent={getTransitionGradient(path, fromPath ?? memory.previous)}
            className="page-curtain accent-gradient pointer-events-none fixed inset-x-0 top-0 z-curtain h-[114dvh] print:hidden"
            onAnimationEnd={event => event.target === event.currentTarget && setCovered(false)}
          >
            <div className="grid h-dvh place-items-center">
              <img src="/pwa-512x512.png" alt="Logo" className="page-curtain-icon size-20 rounded-panel" />
            </div>
          </div>,
          document.body,
        )}
      <div className="page-content-rise">{children}</div>
    </>
  );
}

/** Draws the module's curtain when the user moves from one module to another. */
export function PageContentWrapper({ children }: { children: ReactNode }) {
  const { pathname } = useLocation();
  const fromPath = useFromPath();
  // Decided once on arrival: switching the lite mode must not build the page anew.
  const isPlain = useMemo(() => {
    remember(pathname);
    return (
      useLiteModeStore.getState().liteMode ||
      // The sign-in page has its own way of revealing the first screen.
      fromPath === '/login' ||
      isSameModuleSection(memory.previous, pathname) ||
      (!memory.hasNavigated && pathname === '/')
    );
  }, [pathname, fromPath]);
  if (isPlain) return children;
  return (
    <PageTransition key={pathname} path={pathname}>
      {children}
    </PageTransition>
  );
}
