import { settings } from '../settings';

/** A page's address for paper and messages. Inside the phone shell the page's own origin leads nowhere. */
export const publicAddress = (path: string): string =>
  `${settings.PUBLIC_APP_URL.replace(/\/+$/, '') || location.origin}${path}`;
