import { useEffect } from 'react';
import { useLocation } from 'react-router';

export function ScrollToTop() {
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new path starts at its top
  useEffect(() => {
    window.scrollTo(0, 0);
    document.getElementById('main-scroll-container')?.scrollTo(0, 0);
  }, [pathname]);
  return null;
}
