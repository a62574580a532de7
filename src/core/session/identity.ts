import { settings } from '../settings';
import { removeSessionKeys } from './sessionRecord';

/** The login name as the authentication service knows it: lower-case letters and digits alone. */
export const loginName = (username: string): string => username.toLowerCase().replace(/[^a-z0-9]/g, '');

export const loginEmail = (username: string): string =>
  `${loginName(username)}@${settings.LOGIN_EMAIL_DOMAIN}`;

const OWN_KEYS = /^(TaviNelo_LJK_|ibadah_riwayat_ui$)/;

/** Answer sheets, and whom somebody noted at prayer last, are no business of the device's next user. */
export function clearLjkLocalData(): void {
  try {
    for (const key of Object.keys(localStorage)) if (OWN_KEYS.test(key)) localStorage.removeItem(key);
  } catch {
    // Without storage there is nothing to clear.
  }
}

export function clearSessionIdentity(): void {
  clearLjkLocalData();
  removeSessionKeys('user', 'adminOriginal', 'school', 'branding');
}
