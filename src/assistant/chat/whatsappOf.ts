import { whatsappLink, whatsappNumber } from '@/core/lib/whatsapp';

/** A chat with the number as people write it, also without its leading zero; null when it holds no digit. */
export function whatsappOf(telp: string | undefined, pesan: string): string | null {
  const number = whatsappNumber(telp).replace(/^8/, '628');
  return number && whatsappLink(pesan, number);
}
