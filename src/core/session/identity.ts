import { settings } from '../settings';
import { removeSessionKeys } from './sessionRecord';

/** The login name as the authentication service knows it: lower-case letters and digits alone. */
export const loginName = (username: string): string => username.toLowerCase().replace(/[^a-z0-9]/g, '');

export const loginEmail = (username: string): string =>
  `${loginName(username)}@${settings.LOGIN_EMAIL_DOMAIN}`;

const LJK_PREFIX = 'TaviNelo_LJK_';

/** Answer-sheet data on the device belongs to the person who made it. */
export function clearLjkLocalData(): void {
  try {
    for (const key of Object.keys(localStorage)) if (key.startsWith(LJK_PREFIX)) localStorage.removeItem(key);
  } catch {
    // Without storage there is nothing to clear.
  }
}

export function clearSessionIdentity(): void {
  clearLjkLocalData();
  removeSessionKeys('user', 'adminOriginal', 'school', 'branding');
}
