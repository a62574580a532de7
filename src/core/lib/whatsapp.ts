import { settings } from '../settings';

/**
 * Digits with the country code, also where a spreadsheet has taken the leading zero away; empty for what is too short or
 * too long to be a number.
 */
export function normalizeWaNumber(phone: string | null | undefined): string {
  const digits = (phone ?? '').replace(/\D/g, '').replace(/^((00)?620?|0|(?=8))/, '62');
  return digits.length >= 9 && digits.length <= 15 ? digits : '';
}

/** A click-to-chat link: to a number, or a share link with the text alone. */
export function buildWaChatLink(text: string, phone?: string | null): string {
  const number = normalizeWaNumber(phone);
  const base = number ? `${settings.WHATSAPP_CHAT_URL}/${number}` : settings.WHATSAPP_SHARE_URL;
  return `${base}?text=${encodeURIComponent(text)}`;
}
