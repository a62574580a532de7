/*
 * Puts a closing notice over the whole page through coverPage, with the given logo, or the app
 * icon when isSafeUrl turns the address down.
 */
import { isSafeUrl } from '../lib/html';
import { coverPage } from './coverPage';

const APP_ICON = '/pwa-512x512.png';

/** Covers the page while the session ends; the returned function takes the cover away. */
export function showFarewell(logoUrl: string): () => void {
  // 280 is the fade-out in milliseconds; the entrance takes its own times from the class names.
  return coverPage(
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
    'animate-fade bg-page [animation-duration:260ms]',
    280,
  );
}
