import { createRoot } from 'react-dom/client';
import { isSafeUrl } from '../lib/html';

const APP_ICON = '/pwa-512x512.png';

const LEAVE_MS = 280;

/**
 * Covers the page while the session ends. It stands outside the application's tree, which the end of the session
 * replaces; the returned function takes the cover away.
 */
export function showFarewell(logoUrl: string): () => void {
  const cover = document.createElement('div');
  cover.className =
    'fixed inset-0 z-curtain grid animate-fade place-items-center bg-page transition-opacity duration-260 [animation-duration:260ms]';
  document.body.append(cover);
  const root = createRoot(cover);
  root.render(
    <div
      role="status"
      className="flex animate-rise flex-col items-center px-6 text-center [animation-duration:240ms]"
    >
      <img
        src={isSafeUrl(logoUrl, true) ? logoUrl : APP_ICON}
        alt=""
        className="size-16 object-contain opacity-70 grayscale"
      />
      <h1 className="mt-5 text-2xl">Sesi Diakhiri</h1>
      <p className="mt-1 text-muted">Menutup Workspace Aman...</p>
    </div>,
  );
  return () => {
    cover.style.opacity = '0';
    setTimeout(() => {
      root.unmount();
      cover.remove();
    }, LEAVE_MS);
  };
}
