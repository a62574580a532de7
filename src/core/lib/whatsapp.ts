import { settings } from '../settings';

/** Digits with the country code, also where a spreadsheet has taken the leading zero away. */
export function whatsappNumber(phone: string | null | undefined): string {
  return (phone ?? '').replace(/\D/g, '').replace(/^(0062|0|(?=8))/, '62');
}

/** A click-to-chat link: to a number, or a share link with the text alone. */
export function whatsappLink(text: string, phone?: string | null): string {
  const number = whatsappNumber(phone);
  const base = number ? `${settings.WHATSAPP_CHAT_URL}/${number}` : settings.WHATSAPP_SHARE_URL;
  return `${base}?text=${encodeURIComponent(text)}`;
}
